#include "engine/Tour.h"

// Half of the gallery, page by page, with its popups open. Other files of the tour show the rest.

TOUR_STEP("gallery", 4) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
}

TOUR_STEP("gallery-popups", 4) {
    co_await tour.Tap("GalleryPopups");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-question", 4) {
    co_await tour.Tap("person");
    co_await tour.Frames(30);
}

TOUR_STEP("gallery-information", 4) {
    co_await tour.Tap("closeButtonInCorner");
    co_await tour.Frames(200);
    co_await tour.Tap("inform");
    co_await tour.Frames(30);
}

TOUR_STEP("gallery-message", 4) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(30);
}

TOUR_STEP("gallery-full-device", 4) {
    co_await tour.Frames(200);
    co_await tour.Tap("fullDevice");
    co_await tour.Frames(30);
}

TOUR_STEP("gallery-credits", 4) {
    co_await tour.Tap("buttonClose");
    co_await tour.Frames(30);
    co_await tour.Tap("credits");
    co_await tour.Frames(40);
}

TOUR_STEP("gallery-waiting", 4) {
    co_await tour.Tap("buttonClose");
    co_await tour.Frames(30);
    co_await tour.Tap("wait");
    co_await tour.Frames(30);
}

TOUR_STEP("gallery-fades", 4) {
    co_await tour.Frames(150);
    co_await tour.Tap("back");
    co_await tour.Frames(60);
    co_await tour.Tap("GalleryFades");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-sliding-popup", 4) {
    co_await tour.Tap("fromTheRight");
    co_await tour.Frames(40);
}

TOUR_STEP("gallery-motion", 4) {
    co_await tour.Tap("buttonClose");
    co_await tour.Frames(40);
    co_await tour.Tap("back");
    co_await tour.Frames(60);
    co_await tour.Tap("GalleryMotion");
    co_await tour.Frames(90);
    co_await tour.Tap("fly");
    co_await tour.Tap("fill");
    co_await tour.Frames(20);
}

TOUR_STEP("gallery-sounds", 4) {
    co_await tour.Tap("back");
    co_await tour.Frames(60);
    co_await tour.Tap("GallerySounds");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-races", 4) {
    co_await tour.Tap("back");
    co_await tour.Frames(60);
    co_await tour.Tap("GalleryRaces");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-team", 4) {
    co_await tour.Tap("back");
    co_await tour.Frames(60);
    co_await tour.Tap("GalleryTeam");
    co_await tour.Frames(120);
}

TOUR_STEP("gallery-finances", 4) {
    co_await tour.Tap("back");
    co_await tour.Frames(60);
    co_await tour.Tap("GalleryFinances");
    co_await tour.Frames(60);
    co_await tour.Tap("tell");
    co_await tour.Frames(60);
}

TOUR_STEP("gallery-clans", 4) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
    co_await tour.Tap("GalleryClans");
    co_await tour.Frames(120);
}

TOUR_STEP("gallery-clan", 4) {
    co_await tour.Tap("clansListParent"); // a row of it
    co_await tour.Frames(160);
}

TOUR_STEP("gallery-chat", 4) {
    co_await tour.Tap("JoinButton");
    co_await tour.Frames(200);
    co_await tour.Tap("purchaseButton");
    co_await tour.Frames(200);
}

TOUR_STEP("gallery-goods", 4) {
    co_await tour.Scene("Gallery");
    co_await tour.Frames(30);
    co_await tour.Tap("GalleryGoods");
    co_await tour.Frames(90);
}

TOUR_STEP("gallery-item-for-sale", 4) {
    co_await tour.Tap("back");
    co_await tour.Frames(60);
    co_await tour.Tap("GalleryPopups");
    co_await tour.Frames(60);
    co_await tour.Tap("buyItem");
    co_await tour.Frames(60);
}
