#include "GiveItems.h"
#include "data/ItemDatabase.h"
#include "engine/Tour.h"
#include "menu/TeamPage.h"
#include "runtime/Answer.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "ui/ScreenManager.h"

// One rider and one bike, as their player looks after them.

namespace Kwy {

static Task ShowDetails(Tour& tour, int riderId, CyclistDetailScreen::Content content) {
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const Ref<CyclistDetailScreen> screen =
        screens->Screen<CyclistDetailScreen>("CyclistDetailScreen");
    screen->Setup(std::make_shared<CyclistData>(FindCyclistStaticData(riderId)), nullptr, nullptr,
                  content);
    screens->Change(screen);
    co_await tour.Frames(60);
}

} // namespace Kwy

using namespace Kwy;
using Content = CyclistDetailScreen::Content;

TOUR_STEP("team-rider", 71) {
    co_await tour.Scene("TeamRoom");
    co_await ShowDetails(tour, 1, Content::Rider);
}

TOUR_STEP("team-rider-skills", 72) {
    co_await ShowDetails(tour, 1, Content::Skills_RiderMountain);
}

TOUR_STEP("team-rider-overall", 72) {
    co_await ShowDetails(tour, 1, Content::Skills_RiderOverall);
}

TOUR_STEP("team-rider-bike-overall", 72) {
    co_await ShowDetails(tour, 1, Content::Skills_BikeOverall);
}

TOUR_STEP("team-rider-bike-parts", 72) {
    co_await ShowDetails(tour, 1, Content::Skills_BikeParts);
}

TOUR_STEP("team-rider-camp", 72) {
    co_await ShowDetails(tour, 1, Content::Training_GeneralMulti);
}

TOUR_STEP("team-rider-not-for-sale", 72) {
    co_await tour.Tap("sellButton");
    co_await tour.Frames(60);
}

TOUR_STEP("team-rider-for-sale", 72) {
    co_await tour.Tap("okButton");
    co_await tour.Frames(40);
    co_await ShowDetails(tour, 9, Content::Rider);
    co_await tour.Tap("sellButton");
    co_await tour.Frames(60);
}

TOUR_STEP("team-rider-training", 73) {
    co_await tour.Tap("buttonClose");
    co_await tour.Frames(40);
    co_await ShowDetails(tour, 1, Content::Training_General);
}

TOUR_STEP("team-rider-bike", 74) {
    co_await ShowDetails(tour, 1, Content::Bike);
}

TOUR_STEP("team-rider-bike-part", 75) {
    co_await tour.Tap("button");
    co_await tour.Frames(60);
}

TOUR_STEP("team-rider-where-parts-come-from", 76) {
    co_await tour.Tap("purchaseUpgradeButton");
    co_await tour.Frames(40);
}

TOUR_STEP("team-rider-new-bike", 77) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(40);
    co_await ShowDetails(tour, 1, Content::Rider);
    co_await tour.Tap("assignBikeButton");
    co_await tour.Frames(60);
}

TOUR_STEP("team-rider-new-parts", 78) {
    const auto* frames = ItemDatabase::Instance().GetBikePartList(BikePartType::FRAME);
    const auto popup = ScreenManager::Instance()->BikePartsReceivedInfoPopup();
    popup->Setup({{(*frames)[0], 4}, {(*frames)[4], 12}}, {"Team Lantern", "Kettle Racing"});
    co_await tour.Frames(40);
}

TOUR_STEP("team-rider-few-parts", 78) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(40);
    const auto* frames = ItemDatabase::Instance().GetBikePartList(BikePartType::FRAME);
    ShowNewParts({{(*frames)[0], 2}, {(*frames)[4], 1}});
    co_await tour.Frames(60);
}

TOUR_STEP("team-rider-at-work", 79) {
    constexpr int TRAINS_SINCE_THE_ROOM = 3;
    co_await tour.Wait(
        [] { return TrainingManager::Instance().IsCyclistInTraining(TRAINS_SINCE_THE_ROOM); });
    co_await ShowDetails(tour, TRAINS_SINCE_THE_ROOM, Content::Rider);
    co_await tour.Frames(90);
}

TOUR_STEP("team-rider-bike-at-work", 79) {
    BikeManager& bikes = BikeManager::Instance();
    const BikeDataPtr bike = bikes.GetCurrentBikeForCyclistAllowNull(1);
    ItemsCollection price =
        GetUpgradePriceItemsCollection(*bikes.GetNextUpgrade(bike, BikePartType::FRAME));
    Answer<> given;
    GiveItems(price, given);
    co_await given;
    Answer<> started;
    bikes.UpgradeBike(bike, BikePartType::FRAME, started, started);
    co_await started;
    co_await ShowDetails(tour, 1, Content::Bike);
}

TOUR_STEP("team-slots-at-work", 79) {
    *CURRENT_PAGE = TeamPage::BIKE;
    ScreenManager::Instance()->GoTo("TeamManagment");
    co_await tour.Frames(60);
}
