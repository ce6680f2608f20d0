#include "engine/Tour.h"
#include "ui/ScreenManager.h"

// What shows the player himself.

TOUR_STEP("level-up", 119) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
    Kwy::ScreenManager::Instance()->GoTo("GalleryPlayer");
    co_await tour.Frames(60);
    co_await tour.Tap("levelUp");
    co_await tour.Frames(150);
}

TOUR_STEP("player-details", 120) {
    co_await tour.Scene("TeamRoom");
    co_await tour.Frames(60);
    Kwy::ScreenManager::Instance()->GoTo("PlayerDetailsScreen");
    co_await tour.Frames(90);
}

TOUR_STEP("player-levels", 121) {
    co_await tour.Tap("levelsTab");
    co_await tour.Frames(90);
}
