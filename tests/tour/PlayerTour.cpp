#include "data/GameDataManager.h"
#include "engine/Tour.h"
#include "online/OrbituneManager.h"
#include "player/CyclistStatisticData.h"
#include "player/PlayerInventory.h"
#include "ui/ScreenManager.h"

using namespace Kwy;

// The pages about the player himself.

// Gives some riders a race or two.
static void WinSomething() {
    const auto riders = PlayerInventory::Instance().BoughtCyclistsIds();
    const auto& races = GameDataManager::Instance().CareerStaticData.Competitions;
    for (std::size_t i = 0; i < riders.size() && i < races.size(); ++i) {
        const auto rider = OrbituneManager::Instance().GetCyclistStatisticsData(riders[i]);
        rider->CompetitionFinishedUpdate(races[i / 2]->CompetitionId, int(i * i) + 1, 14, 3, false);
        rider->StageFinishedUpdate(int(i % 2) + 1, false);
    }
}

static Task PlayersGallery(Tour& tour) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
    ScreenManager::Instance()->GoTo("GalleryPlayer");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-builder", 119) {
    co_await PlayersGallery(tour);
    co_await tour.Tap("hireBuilder");
    co_await tour.Frames(60);
}

TOUR_STEP("level-up", 119) {
    co_await PlayersGallery(tour);
    co_await tour.Tap("levelUp");
    co_await tour.Frames(150);
}

TOUR_STEP("player-details", 120) {
    co_await tour.Scene("TeamRoom");
    co_await tour.Frames(60);
    WinSomething();
    ScreenManager::Instance()->GoTo("PlayerDetailsScreen");
    co_await tour.Frames(90);
}

TOUR_STEP("player-levels", 121) {
    co_await tour.Tap("levelsTab");
    co_await tour.Frames(90);
}
