#include "app/startup/OrbituneSDK.h"

#include "app/startup/StartPopups.h"
#include "backend/client/Registry.h"
#include "base/Log.h"
#include "engine/Object.h"
#include "engine/phone/LocalFolders.h"
#include "online/GDPRService.h"
#include "runtime/Answer.h"
#include "runtime/ServiceLocator.h"
#include "team/TeamFreshness.h"

namespace Kwy {

REGISTER_COMPONENT(OrbituneSDK);

const PerRun<OrbituneSDK::Search> OrbituneSDK::FindBackend;

constexpr double SECONDS_BETWEEN_TRIES = 5; // used in scenes without popups

void OrbituneSDK::OnCreate() {
    object->MakePersistent();
    Start(ConfigureClient());
}

Task OrbituneSDK::ConfigureClient() {
    // A new player first sees a question about his data. It must appear quickly, so the backend is
    // started a frame later.
    if (!ServiceLocator::Instance().GDPR->IsGDPRQuestionAsked())
        co_await EndOfFrame();
    while (true) {
        ErrorPtr failure;
        try {
            const BackendPlace place = co_await (*FindBackend)();
            ConfigureBackendClient(place,
                                   place.cacheFolder.empty() ? CacheFolder() : place.cacheFolder);
            *TeamFreshness::IS_BACKEND_SHARED = place.isShared;
        } catch (...) {
            failure = CaughtError();
        }
        if (!failure)
            break;
        co_await TellAndWait(failure);
    }
    using Larkvane::Orbitune::Services::Registry;
    Log::Info("ServerUrl: " + Registry::PlatformURL());
    Log::Info("API Version of SDK: " + Registry::VersionAPI());
}

Task OrbituneSDK::TellAndWait(ErrorPtr failure) {
    Log::Error("OrbituneSDK::ConfigureClient - " + failure->FullText());
    Answer<> anotherTry;
    if (StartPopups::ShowError(failure->Message(), anotherTry))
        co_await anotherTry;
    else
        co_await RealSeconds(SECONDS_BETWEEN_TRIES);
}

} // namespace Kwy
