#include "GiveItems.h"
#include "QuietHub.h"
#include "app/startup/DaysAhead.h"
#include "camp/BuildingMaster.h"
#include "camp/CampEntryPoint.h"
#include "camp/TechnologyTree.h"
#include "camp/UpgradePopup.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "sponsors/SponsorRewardPopup.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamData.h"
#include "team/TeamManagmentScreen.h"
#include "ui/AbstractModalController.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

// The camp behind the hub, from a new team's three houses to a street that is complete.

using namespace Kwy;
using namespace Kwy::CampBuilder;

namespace {

Task GiveToCamp(ItemsCollection items) {
    Answer<> given;
    GiveItems(std::move(items), given);
    co_await given;
    Answer<> seen;
    TheCamp()->ReloadCamp(seen);
    co_await seen;
}

template <typename Popup>
Popup* Open() {
    for (Popup* popup : App::Current().FindAll<Popup>())
        if (popup->IsStillOpen())
            return popup;
    return nullptr;
}

// A higher level opens much, and each thing has its popup, some of them late. The news of a cup
// covers the street.
Task TakeGreetings(Tour& tour) {
    for (int calm = 0; calm < 10; ++calm) {
        co_await tour.Frames(40);
        if (AbstractModalController* popup = Open<AbstractModalController>()) {
            popup->onConfirm();
            calm = 0;
        }
        for (Hub::Unfolding* open : App::Current().FindAll<Hub::Unfolding>())
            open->Fold();
    }
}

// Unlocks all houses and brings each to this level.
Task Grow(Tour& tour, int level, int ofAcademy) {
    ItemsCollection houses{{"C_SOFT", 200000}, {"C_HARD", 900}};
    for (const auto& house : TheCamp()->GetBuildings()) {
        PlayerProfile::Instance().SetProperty("Lock_" + house->GetType(), 1);
        const int wished = house->GetType() == CAMP_ACADEMY_TYPE ? ofAcademy : level;
        for (int each = 2; each <= wished; ++each)
            houses[fmt::format("camp_b_{}_lvl{}", house->GetType(), each)] = 1;
    }
    co_await GiveToCamp(houses);
    co_await TakeGreetings(tour);
}

BuildingMaster& House(std::string_view type) {
    return *Need(App::Current().ById(type)).Get<BuildingMaster>();
}

Task ShowRider(Tour& tour, CyclistPtr rider, CyclistDetailScreen::Content content) {
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const auto screen = screens->Screen<CyclistDetailScreen>("CyclistDetailScreen");
    screen->Setup(std::make_shared<CyclistData>(rider), nullptr, nullptr, content);
    screens->Change(screen);
    co_await tour.Frames(60);
}

Task Close(Tour& tour) {
    CloseUpgradePopup();
    co_await tour.Frames(10);
}

} // namespace

TOUR_STEP("camp-new", 240) {
    co_await QuietHub(tour);
    co_await tour.Frames(260);
}

TOUR_STEP("camp-closed", 240) {
    co_await tour.Drag("training_ground", -900, 0);
    co_await tour.Frames(60);
}

TOUR_STEP("camp-open", 240) {
    House("training_ground").Tutorial_ShowSelectedState();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-popup", 241) {
    House("training_ground").Upgrade();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-popup-running", 241) {
    co_await Close(tour);
    co_await GiveToCamp({{"C_SOFT", 5000}});
    House("training_ground").GetDataHandler()->StartUpgrade();
    co_await tour.Wait(
        [] { return !House("training_ground").GetDataHandler()->IsWaitingForServerResponse(); });
    House("training_ground").Upgrade();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-popup-busy", 241) {
    House("hangar").Upgrade();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-builders", 241) {
    co_await Close(tour);
    House("training_ground").Tutorial_ShowSelectedState();
    co_await tour.Frames(60);
    Need(CampEntryPoint::Instance()).Tutorial_HideOpenedBuildings();
    co_await tour.Frames(10);
}

TOUR_STEP("camp-popup-builder", 241) {
    Neighbours::GoToCamp("camp_w_1"); // not reachable in the game yet
    co_await tour.Frames(60);
}

TOUR_STEP("camp-academy-missing", 241) {
    co_await tour.Tap("buttonClose");
    KWYScreenManager::Instance()->ToTeam(3);
    co_await tour.Frames(60);
}

TOUR_STEP("camp-hall-missing", 241) {
    co_await GiveToCamp({{"C_SOFT", 5000}});
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (CyclistData(rider).GetOverallValue_RiderOnly() > 41) {
            co_await GiveToCamp({{"I_Cyclist_" + std::to_string(rider->CyclistId), 1}});
            co_await ShowRider(tour, rider, CyclistDetailScreen::Content::Training_General);
            break;
        }
}

TOUR_STEP("camp-workshop-missing", 241) {
    BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(1)->UpgradeData.Levels[0] = 3;
    co_await ShowRider(tour, FindCyclistStaticData(1), CyclistDetailScreen::Content::Bike);
}

TOUR_STEP("camp-part-missing", 241) {
    co_await tour.Tap("partsPanelList");
    co_await tour.Frames(60);
}

TOUR_STEP("camp-strategy-room-missing", 241) {
    ActionLevelingData& action = *ActionsLevelingManager::Instance().GetActionData_AllowNull(
        CyclistActionType::GROUP_SLIPSTREAM);
    action.Level = action.TargetLevel = 2;
    KWYScreenManager::Instance()->ToTeam(2);
    co_await tour.Frames(60);
    TeamManagmentScreen::TryToUpgradeAction(CyclistActionType::GROUP_SLIPSTREAM);
    co_await tour.Frames(60);
}

TOUR_STEP("camp-popup-done", 242) {
    co_await tour.Tap("requirement"); // leads to that room
    co_await tour.Frames(60);
    co_await Close(tour);
    DaysAhead::Set(1);
    House("training_ground").Upgrade();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-closed-by-level", 242) {
    co_await Close(tour);
    DaysAhead::Set(0);
    House("training_ground").GetDataHandler()->SpeedupUpgrade();
    co_await tour.Wait(
        [] { return !House("training_ground").GetDataHandler()->IsWaitingForServerResponse(); });
    House("march_shop").Tutorial_ShowSelectedState();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-popup-closed", 242) {
    PlayerState().SetXP(2000);
    House("march_shop").Upgrade();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-half", 242) {
    co_await Close(tour);
    co_await Grow(tour, 3, 3);
    for (const auto& house : TheCamp()->GetBuildings())
        PlayerProfile::Instance().SetProperty("CP_" + house->GetType(), "01/01/2026 00:00:00");
    co_await TakeGreetings(tour);
}

TOUR_STEP("camp-popup-needs", 242) {
    co_await GiveToCamp({{"camp_b_march_shop_lvl4", 1}}); // level 5 needs an academy of level 4
    House("march_shop").Upgrade();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-popup-details", 242) {
    House("club_lounge").DetailsOpen();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-technologies", 243) {
    co_await Close(tour);
    co_await GiveToCamp({{"camp_t_sprint_school_lvl1", 1},
                         {"camp_t_sprint_school_lvl2", 1},
                         {"camp_t_sprint_school_lvl3", 1},
                         {"camp_t_flat_school_lvl1", 1},
                         {"camp_t_mountain_school_lvl1", 1}});
    KWYScreenManager::Instance()->ToTeam(3);
    co_await tour.Frames(60);
    TheCamp()->GetTechnology("breakaway_school")->StartUpgrade();
    co_await tour.Wait(
        [] { return !TheCamp()->GetTechnology("breakaway_school")->IsWaitingForServerResponse(); });
    co_await tour.Frames(90);
}

TOUR_STEP("camp-technologies-workshop", 243) {
    Need(App::Current().Find<TechnologyTreeMaster>()).ShowTree("workshop");
    co_await tour.Frames(30);
}

TOUR_STEP("camp-popup-technology", 243) {
    ShowTechnology(TheCamp()->GetTechnology("flat_school"));
    co_await tour.Frames(60);
}

TOUR_STEP("camp-complete", 244) {
    co_await Close(tour);
    KWYScreenManager::Instance()->ToMainHub();
    co_await Grow(tour, 5, 5);
    co_await tour.Frames(80);
}

TOUR_STEP("camp-complete-open", 244) {
    House("march_shop").Tutorial_ShowSelectedState();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-popup-highest", 244) {
    House("garage").Upgrade();
    co_await tour.Frames(60);
}

TOUR_STEP("camp-sponsors", 245) {
    co_await Close(tour);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SponsorsScreen);
    co_await tour.Frames(60);
}

TOUR_STEP("camp-sponsor-details", 245) {
    co_await tour.Tap("sponsorCard");
    co_await tour.Frames(30);
}

TOUR_STEP("camp-sponsor-reward", 245) {
    co_await tour.Tap("signButton");
    co_await tour.Wait([] { return Open<SponsorRewardPopup>() != nullptr; });
    co_await tour.Frames(60);
}

TOUR_STEP("camp-sponsor-signed", 245) {
    Open<SponsorRewardPopup>()->onConfirm();
    co_await tour.Frames(200);
}

TOUR_STEP("camp-sponsor-cancel", 245) {
    co_await tour.Tap("sponsorCard");
    co_await tour.Frames(30);
}

TOUR_STEP("camp-sponsor-question", 245) {
    co_await tour.Tap("cancelButton");
    co_await tour.Frames(40);
}
