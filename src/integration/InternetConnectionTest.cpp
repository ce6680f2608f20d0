#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Accounts.h"
#include "engine/Component.h"
#include "integration/OrbituneManager.h"

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

// Keeps asking the backend for its version, so that the player hears when the connection goes, and
// when it comes back.
class InternetConnectionTest : public Component {
protected:
    void OnStart() override { Start(Watch()); }

private:
    static constexpr double SECONDS_ONLINE = 5, SECONDS_OFFLINE = 1; // between two questions

    Task Watch() {
        co_await Until([] { return Registry::IsConfigured(); });
        while (true) {
            const auto request = Registry::UtilsRequestFactory().PrepareGetVersionRequest();
            co_await request->Send();
            if (request->IsSuccessful())
                OrbituneManager::Instance().SetNoInternetDetected(false);
            else
                OrbituneManager::Instance().HandleErrors(request->Error(), {});
            co_await RealSeconds(request->IsSuccessful() ? SECONDS_ONLINE : SECONDS_OFFLINE);
        }
    }
};

REGISTER_COMPONENT(InternetConnectionTest);

} // namespace Kwy
