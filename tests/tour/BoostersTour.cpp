#include "GiveItems.h"
#include "QuietHub.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Tour.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "ui/AbstractModalController.h"

// Boosters: bought, and chosen for the next race.

using namespace Kwy;

static Task GiveBoosters(std::vector<BoosterRewardData> boosters) {
    Answer<> given;
    GiveItems(BoostersManager::GiveBoosters_AddToCollection(boosters), given);
    co_await given;
    BoostersManager::Instance().OnBoosterChanged();
}

TOUR_STEP("boosters-none", 210) {
    co_await QuietHub(tour);
    co_await tour.Frames(60);
    Need(BoosterSelectionWidget::InScene()).OpenClicked();
    co_await tour.Frames(120);
}

TOUR_STEP("boosters-price", 210) {
    Need(App::Current().Find<Kwy::ScreenManager>())
        .BuyBoosterPopup()
        ->Setup(*FindBoosterStaticData(BoosterType::BOOSTER_TYPE_1_CANNONBALL));
    co_await tour.Frames(60);
}

TOUR_STEP("boosters-chosen", 210) {
    Need(App::Current().Find<AbstractModalController>()).Close();
    co_await GiveBoosters({{BoosterType::BOOSTER_TYPE_1_CANNONBALL, 5},
                           {BoosterType::BOOSTER_TYPE_4_DANCER, 1},
                           {BoosterType::BOOSTER_TYPE_8_POLICEMAN, 2}});
    PlayerProfile& player = PlayerProfile::Instance();
    player.SetSelectedBooster(1, BoosterType::BOOSTER_TYPE_1_CANNONBALL);
    player.SetSelectedBooster(2, BoosterType::BOOSTER_TYPE_4_DANCER);
    BoostersManager::Instance().OnBoosterChanged();
    co_await tour.Frames(60);
}

TOUR_STEP("boosters-drawer", 210) {
    Need(BoosterSelectionWidget::InScene()).CloseClicked();
    co_await tour.Frames(60);
    co_await tour.Tap("teamButton");
    co_await tour.Frames(120);
}

TOUR_STEP("boosters-stage", 210) {
    co_await tour.Tap("burgerButton");
    co_await tour.Frames(40);
    co_await tour.Tap("careerButton");
    co_await tour.Frames(60);
    co_await tour.Tap("mainParent");
    co_await tour.Frames(60);
    co_await tour.Tap("startButton");
    co_await tour.Frames(120);
}
