#include "engine/Tour.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"

// What a new player sees of special events.

using namespace Kwy;

TOUR_STEP("events-locked", 259) {
    co_await tour.Scene("MainMenu");
    *EventsScreens::ScrollToPackEventWindow = true;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(120);
}
