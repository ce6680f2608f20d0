#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Phone.h"
#include "engine/Tour.h"
#include "menu/KWYScreenManager.h"

// The main menu: the hub and what lies one tap away from it.

TOUR_STEP("hub", 10) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(240); // the riders are half-way then
}

TOUR_STEP("hub-team", 11) {
    co_await tour.Tap("teamButton");
    co_await tour.Frames(60);
}

TOUR_STEP("hub-options", 11) {
    co_await tour.Tap("burgerButton"); // closes the drawer
    co_await tour.Frames(40);
    co_await tour.Tap("burgerButton");
    co_await tour.Frames(60);
}

TOUR_STEP("hub-options-apple", 11) { // as on a phone that has it
    auto& phone = static_cast<Kwy::SilentPhone&>(Kwy::Phone::Current());
    phone.facts->appleUser = "ride.3001";
    Kwy::KWYScreenManager::Instance()->GoTo(Kwy::KWYScreenManager::MainScreen);
    co_await tour.Frames(30);
    co_await tour.Tap("burgerButton");
    co_await tour.Frames(60);
}

TOUR_STEP("hub-leave", 12) {
    co_await tour.Tap("burgerButton");
    co_await tour.Frames(60);
    Kwy::App::Current().Input().KeyPressed(Kwy::Input::BACK);
    co_await tour.Frames(40);
}

// --- What the backend has to say, whatever screen is open

TOUR_STEP("hub-server-error", 13) {
    Kwy::App::Current().Input().KeyPressed(Kwy::Input::BACK); // closes the question
    co_await tour.Frames(40);
    Kwy::KWYScreenManager::Instance()->ShowServerErrorPopup();
    co_await tour.Frames(40);
}

TOUR_STEP("hub-reload", 14) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(40);
    Kwy::KWYScreenManager::Instance()->ShowReloadGameNeededPopup(false, false, true);
    co_await tour.Frames(40);
}
