#include "QuietHub.h"

#include "engine/App.h"
#include "engine/Component.h"
#include "engine/Object.h"
#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "player/LevelUpModalController.h"
#include "race/view/GameplayController.h"
#include "ui/AbstractModalController.h"

#include <chrono>
#include <thread>

namespace Kwy {

constexpr int QUIET_FRAMES = 90; // one popup comes after the other

Task QuietHub(Tour& tour) {
    co_await tour.Scene("MainMenu");
    for (int quiet = 0; quiet < QUIET_FRAMES; ++quiet) {
        const auto menu = KWYScreenManager::Instance();
        for (AbstractModalController* popup :
             menu->object->InScene().Root().FindAll<AbstractModalController>(false)) {
            // Rewards would open again until they are claimed.
            if (dynamic_cast<LevelUpModalController*>(popup) ||
                popup->object->id == "LeagueRewardsModal")
                popup->onConfirm();
            else
                popup->Close();
            quiet = 0;
        }
        co_await tour.Frames(1);
    }
    if (const auto menu = KWYScreenManager::Instance();
        !menu->IsCurrent(KWYScreenManager::MainScreen)) {
        menu->GoTo(KWYScreenManager::MainScreen);
        co_await tour.Frames(60);
    }
}

Task HearOfLeague(Tour& tour) {
    co_await tour.Wait([] { return OrbituneManager::Instance().AllLeaguesDataInitialized(); });
    co_await tour.Frames(60); // then the hub tells him
    const Object* button = App::Current().ById("confirmButton");
    if (button && button->IsActive())
        co_await tour.Tap("confirmButton");
    co_await tour.Frames(120);
}

Task RideOn(Tour& tour, std::function<bool()> isOver) {
    co_await tour.Wait([&isOver] {
        const GameplayController* race = GameplayController::Instance();
        if (race && !race->IsWinAnimationPlaying())
            SetTimeScale(FAST);
        return isOver();
    });
    SetTimeScale(1);
}

Task WaitForBackend(std::function<bool()> condition) {
    while (!condition()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        co_await NextFrame();
    }
}

} // namespace Kwy
