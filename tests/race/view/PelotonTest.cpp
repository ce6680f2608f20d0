#include "HeadlessGame.h"
#include "engine/World.h"
#include "race/view/Scenery.h"

#include <algorithm>

namespace Kwy {
namespace {

TEST(Peloton, RidesOnTheRoadInEachLandAndWeather) {
    HeadlessGame game("Peloton");
    const Scenery& scenery = game.Find<Scenery>("scenery");
    game.Step(1);
    const std::vector<Rider*> riders = game.TheApp().FindAll<Rider>();
    ASSERT_EQ(riders.size(), 110u);
    const float before = riders[0]->object->Position().x;
    game.Step(5);
    EXPECT_GT(riders[0]->object->Position().x, before + 20);
    EXPECT_GT(std::count_if(riders.begin(), riders.end(),
                            [](const Rider* rider) { return rider->IsInView(); }),
              40);
    for (const Rider* rider : riders) {
        const Vector2 at = rider->object->Position();
        EXPECT_TRUE(std::any_of(
            std::begin(Scenery::LANES), std::end(Scenery::LANES),
            [&](Vector2 lane) { return std::abs(lane.y + scenery.HeightAt(at.x) - at.y) < 0.01f; }))
            << rider->object->name << " has left the road";
    }

    game.Tap("nextRegion");
    EXPECT_EQ(scenery.region, Region::OSTRANA);
    for (const WeatherType next :
         {WeatherType::FOG, WeatherType::RAIN, WeatherType::SNOW, WeatherType::SUN}) {
        game.Tap("nextWeather");
        EXPECT_EQ(scenery.weather, next);
    }

    SetTimeScale(0); // a paused race stands still
    const float paused = riders[0]->object->Position().x;
    game.Step(1);
    EXPECT_EQ(riders[0]->object->Position().x, paused);
}

} // namespace
} // namespace Kwy
