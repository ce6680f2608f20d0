#include "StartedGame.h"

#include "app/startup/LocalStore.h"
#include "app/startup/OrbituneSDK.h"
#include "app/startup/StartSceneLoader.h"
#include "backend/TestClient.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "menu/ContextTutorials.h"
#include "menu/HubFeatures.h"
#include "player/PlayerProfile.h"
#include "runtime/Controller.h"
#include "runtime/Globals.h"
#include "shop/packs/Chance.h"
#include "tutorial/TutorialController.h"

#include <filesystem>

#include <unistd.h>

namespace Kwy {

constexpr const char* ADDRESS = "http://127.0.0.1:80";
constexpr double LONGEST_START = 100; // seconds

StartedGame::StartedGame(Options options)
    : HeadlessGame(options), scene(options.scene), hasLessons(options.hasLessons),
      backend(std::move(options.backend)) {
    if (!backend)
        backend = std::make_shared<LocalBackend::Backend>(
            LocalBackend::TestOptions(HomeBackend::ShippedContent()));
    Start();
}

void StartedGame::KillAndStart() {
    KillAndLaunch();
    Start();
}

void StartedGame::TakeAccountOf(StartedGame& other) {
    Phone().preferences = other.Phone().preferences; // which account is logged in
    Phone().credentials = other.Phone().credentials;
    KillAndStart();
}

void StartedGame::Start() {
    // Requests of a killed process are lost with it.
    Phone().http = std::make_shared<DirectHttp>(
        [this](const LocalBackend::Request& request) { return Answer(request); });
    Phone().store = MakeLocalStore(
        Phone(),
        [this](const std::string& identity) {
            payments += !identity.empty();
            return backend->Sign(identity);
        },
        [this] { Phone().Die(); });
    *OrbituneSDK::FindBackend = []() -> TaskOf<BackendPlace> {
        // Forked processes share it.
        static const std::filesystem::path cache =
            std::filesystem::temp_directory_path() / ("kwy-cache-" + std::to_string(getpid()));
        std::filesystem::create_directories(cache);
        co_return {ADDRESS, LocalBackend::APPLICATION, "", cache.string()};
    };
    *Hub::IS_QUIET = !hasLessons;
    Controller::Instance();
    const bool isBeginning = scene == Globals::START_SCENE_NAME;
    if (!isBeginning) {
        Phone().preferences->SetNumber("KWY_GDPR_MAIN_HANDLED_KEY_V9", 2); // already answered
        *Loaders::StartSceneLoader::otherTarget = scene;
    }
    TheApp().LoadScene(Globals::START_SCENE_NAME);
    if (!isBeginning)
        WaitForScene(scene);
}

LocalBackend::Response StartedGame::Answer(const LocalBackend::Request& request) {
    return backend->Handle(request);
}

// Call this before the menu checks which lesson comes next.
void StartedGame::SkipLessons() const {
    if (hasLessons || !GameDataManager::Instance().isDynamicDataLoaded)
        return;
    auto& profile = Player::PlayerProfile::Instance();
    if (profile.GetTutorialStep() < int(GlobalTutorialStep::END))
        profile.SetTutorialStep(int(GlobalTutorialStep::END), true);
    auto& lessons = Tutorial::TutorialStateData::Instance();
    while (TutorialData* lesson =
               lessons.GetTutorialOfTypeIfNotFinished(TutorialType::CAREER_RECOMMENDATIONS))
        lesson->NextStep();
}

void StartedGame::DrawNoCoins() {
    Chance::Current().share = [] { return 0.5 + Random().Share() / 2; };
}

void StartedGame::WaitForScene(const std::string& name) {
    PlayStartUntil([&] { return TheApp().ActiveScene() == name; });
}

void StartedGame::PlayStartUntil(const std::function<bool()>& condition) {
    for (const double end = TheApp().RealTime() + LONGEST_START; !condition(); Frame()) {
        SkipLessons();
        if (TheApp().RealTime() > end)
            throw std::runtime_error("the start never comes so far");
    }
}

void StartedGame::WaitUntil(const std::function<bool()>& condition, double seconds) {
    for (const double end = TheApp().RealTime() + seconds; !condition(); Frame())
        if (TheApp().RealTime() > end)
            throw std::runtime_error("what the test waits for does not happen");
}

} // namespace Kwy
