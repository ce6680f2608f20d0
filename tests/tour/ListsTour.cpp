#include "engine/Tour.h"
#include "ui/ScreenManager.h"

// The gallery's pages of cards and lists, each in use.

namespace {

Kwy::Task OpenPage(Kwy::Tour& tour, std::string page) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
    Kwy::ScreenManager::Instance()->GoTo(page);
    co_await tour.Frames(60);
}

} // namespace

TOUR_STEP("gallery-stages", 110) {
    co_await OpenPage(tour, "GalleryPages");
    co_await tour.Tap("secondStage");
    co_await tour.Frames(40);
    co_await tour.Drag("placesOnTheWay", 0, 300);
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-wide-stage", 111) {
    co_await tour.Drag("pages", -600, 0);
    co_await tour.Frames(45);
    co_await tour.Drag("pages", -600, 0);
    co_await tour.Frames(45);
    co_await tour.Drag("pages", -600, 0);
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-riders", 112) {
    co_await OpenPage(tour, "GalleryRiders");
    co_await tour.Tap("nextButton");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-offers", 113) {
    co_await OpenPage(tour, "GalleryOffers");
    co_await tour.Drag("offers", -400, 0);
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-wheel", 113) {
    co_await OpenPage(tour, "GalleryWheel");
    co_await tour.Tap("spinButton");
    co_await tour.Frames(300);
}

TOUR_STEP("gallery-choices", 114) {
    co_await OpenPage(tour, "GalleryChoices");
    co_await tour.Tap("openClan");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-flags", 115) {
    co_await tour.Tap("wideFlagsTab");
    co_await tour.Frames(70);
}

TOUR_STEP("gallery-ranking", 116) {
    co_await OpenPage(tour, "GalleryRanking");
    co_await tour.Drag("list", 0, 700);
    co_await tour.Frames(90);
}

TOUR_STEP("gallery-ranking-failed", 117) {
    co_await tour.Tap("failing");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-rows", 118) {
    co_await OpenPage(tour, "GalleryRows");
    co_await tour.Drag("rows", 0, 500);
    co_await tour.Drag("stagesList", -600, 0);
    co_await tour.Frames(90);
}
