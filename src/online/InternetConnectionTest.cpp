#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Accounts.h"
#include "backend/model/Errors.h"
#include "engine/App.h"
#include "engine/Component.h"
#include "online/OrbituneManager.h"
#include "runtime/NetworkReturn.h"

#include <utility>

namespace Kwy {

using Larkvane::Orbitune::ServerUnreachableException;
using Larkvane::Orbitune::Services::Registry;

// Keeps asking the backend for its version, so that the player hears when the connection goes, and
// when it comes back.
class InternetConnectionTest : public Component {
protected:
    void OnStart() override { Start(Watch()); }

private:
    static constexpr double SECONDS_ONLINE = 5, SECONDS_OFFLINE = 1; // between two questions
    // A request may be tried for over a minute before it fails. The player is told sooner.
    static constexpr double LONGEST_SILENCE = 25;

    Task Watch() {
        co_await Until([] { return Registry::IsConfigured(); });
        bool isLost = false;
        while (true) {
            const auto request = Registry::UtilsRequestFactory().PrepareGetVersionRequest();
            const double latest = App::Current().RealTime() + LONGEST_SILENCE;
            Start(request->Send());
            co_await Until(
                [=] { return request->IsFinished() || App::Current().RealTime() > latest; });
            isLost |= !request->IsFinished();
            if (!request->IsFinished())
                OrbituneManager::Instance().HandleErrors(
                    std::make_shared<ServerUnreachableException>("no answer"), {});
            co_await Until([=] { return request->IsFinished(); });
            isLost |= !request->IsSuccessful();
            if (request->IsSuccessful())
                OrbituneManager::Instance().SetNoInternetDetected(false);
            else
                OrbituneManager::Instance().HandleErrors(request->Error(), {});
            if (request->IsSuccessful() && std::exchange(isLost, false))
                NetworkIsBack(); // also during a race, where no menu hears of it
            co_await RealSeconds(request->IsSuccessful() ? SECONDS_ONLINE : SECONDS_OFFLINE);
        }
    }
};

REGISTER_COMPONENT(InternetConnectionTest);

} // namespace Kwy
