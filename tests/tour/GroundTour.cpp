#include "engine/Tour.h"

// The scenes that show what all others are made of.

TOUR_STEP("hub", 10) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(30);
}

TOUR_STEP("peloton", 30) {
    co_await tour.Scene("Peloton");
    co_await tour.Frames(60);
}

TOUR_STEP("peloton-ostrana-rain", 31) {
    co_await tour.Tap("nextRegion");
    co_await tour.Tap("nextWeather");
    co_await tour.Tap("nextWeather");
    co_await tour.Frames(60);
}

TOUR_STEP("peloton-brenzia-snow", 32) {
    co_await tour.Tap("nextRegion");
    co_await tour.Tap("nextWeather");
    co_await tour.Frames(60);
}

TOUR_STEP("peloton-velmarre-fog", 33) {
    co_await tour.Tap("nextRegion");
    co_await tour.Tap("nextWeather");
    co_await tour.Tap("nextWeather");
    co_await tour.Frames(60);
}
