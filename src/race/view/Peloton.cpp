#include "race/view/Peloton.h"

#include "base/Random.h"
#include "engine/Object.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/Globals.h"

#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(Peloton);

namespace {

struct Colours {
    unsigned jersey, second, bike;
    JerseyPattern pattern;
};
constexpr Colours TEAMS[] = {
    {0x3F63E0, 0xF2C23E, 0xF8F9FD, JerseyPattern::BAND},
    {0xD42A55, 0xF8F9FD, 0xD42A55, JerseyPattern::SLASH},
    {0x2FBF71, 0xF8F9FD, 0x192038, JerseyPattern::SLASH},
    {0x7C52E8, 0xF2C23E, 0xF8F9FD, JerseyPattern::BAND},
    {0x1B2140, 0x12B5A6, 0xF2C23E, JerseyPattern::SLASH},
    {0x4DA6F0, 0xF8F9FD, 0x192038, JerseyPattern::SLASH},
    {0xF0C738, 0x192038, 0xF2C23E, JerseyPattern::BAND},
    {0xFF6A2B, 0xF8F9FD, 0xF8F9FD, JerseyPattern::BAND},
    {0x7A4A2B, 0xF6C6A0, 0xF2C23E, JerseyPattern::SLASH},
    {0xF8F9FD, 0xD42A55, 0xD42A55, JerseyPattern::BAND},
    {0xE87BA4, 0xF8F9FD, 0xF8F9FD, JerseyPattern::SLASH},
    {0x12B5A6, 0xF8F9FD, 0xF8F9FD, JerseyPattern::RIDGE},
};
constexpr const char* SKINS[] = {"skin-1", "skin-2", "skin-3", "skin-4", "skin-5"};
constexpr float FIELD_LENGTH = 30;

} // namespace

void Peloton::Wire(Wiring& w) {
    WIRE(scenery, camera, field);
    WIRE_OPTIONAL(riderCount, speed, weatherSign, weatherSigns);
    w.Action("NextRegion", &Peloton::NextRegion);
    w.Action("NextWeather", &Peloton::NextWeather);
}

void Peloton::OnStart() {
    Random random(11);
    for (int i = 0; i < riderCount; ++i) {
        Object& object = field->AddChild("Rider " + std::to_string(i + 1));
        Rider& rider = object.Add<Rider>();
        const int number = i / Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM;
        const Colours& team = TEAMS[std::size_t(number) % std::size(TEAMS)];
        rider.colors = {Color::Hex(team.jersey),
                        Color::Hex(team.second),
                        Color::Hex(team.jersey),
                        Color::Hex(team.bike),
                        Theme::ColorNamed(SKINS[random.Index(std::size(SKINS))]),
                        team.pattern};
        rider.marked = number == 0;
        rider.layer = WorldLayer::RIDERS;
        rider.SetFrame(random.Between(0.0f, 12.0f));
        rider.SetFrameRate(random.Between(18.0f, 22.0f));
        const int lane = i % int(std::size(Scenery::LANES));
        object.SetScale(Scenery::LANES[lane].x);
        // Denser in the middle, with a few who have got away.
        const float spread = random.Between(-1.0f, 1.0f);
        places.push_back({&rider, spread * std::abs(spread) * FIELD_LENGTH / 2 + spread * 6, lane,
                          random.Between(0.0f, 6.28f)});
    }
}

void Peloton::OnUpdate() {
    if (!scenery || !camera)
        return;
    ridden += speed * FrameSeconds();
    for (const Place& place : places) {
        if (!place.rider)
            continue;
        const float x = ridden + place.ahead + 0.4f * std::sin(ridden / 14 + place.drift);
        Object& object = *place.rider->object;
        const float ground = Scenery::LANES[place.lane].y + scenery->HeightAt(x);
        object.SetPosition({x, ground});
        object.SetAngle(scenery->SlopeAt(x));
        place.rider->order = place.lane;
        place.rider->wheelTurn = x;
    }
    camera->object->SetPosition({ridden, 7.68f + scenery->HeightAt(ridden)});
}

void Peloton::NextRegion() {
    SetLand(Region((int(scenery->region) + 1) % 3), scenery->weather);
}

void Peloton::NextWeather() {
    SetLand(scenery->region, WeatherType((int(scenery->weather) + 1) % 4));
}

void Peloton::SetLand(Region region, WeatherType weather) {
    scenery->region = region;
    scenery->weather = weather;
    if (weatherSign && std::size_t(weather) < weatherSigns.size())
        weatherSign->sprite = weatherSigns[std::size_t(weather)];
}

} // namespace Kwy
