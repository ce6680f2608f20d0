#include "QuietHub.h"

#include "app/hub/KWYScreenManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "player/LevelUpModalController.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

constexpr int QUIET_FRAMES = 90; // one popup comes after the other

Task QuietHub(Tour& tour) {
    co_await tour.Scene("MainMenu");
    for (int quiet = 0; quiet < QUIET_FRAMES; ++quiet) {
        const auto menu = KWYScreenManager::Instance();
        for (AbstractModalController* popup :
             menu->object->InScene().Root().FindAll<AbstractModalController>(false)) {
            if (dynamic_cast<LevelUpModalController*>(popup))
                popup->onConfirm(); // it would come again until it is claimed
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

} // namespace Kwy
