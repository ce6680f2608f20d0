#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Tour.h"

// The scenes that show what others are made of: widgets, and riders on the road.

TOUR_STEP("showcase", 1) {
    co_await tour.Scene("Showcase");
    co_await tour.Tap("typing");
    Kwy::App::Current().Input().KeyPressed(Kwy::Input::END);
    co_await tour.Frames(20);
}

TOUR_STEP("showcase-cards", 2) {
    co_await tour.Drag("showcase", 0, 610);
    co_await tour.Frames(120);
}

TOUR_STEP("showcase-motion", 3) {
    co_await tour.Drag("showcase", 0, 700);
    co_await tour.Drag("showcase", 0, 700);
    co_await tour.Drag("showcase", 0, 700);
    co_await tour.Frames(120);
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
