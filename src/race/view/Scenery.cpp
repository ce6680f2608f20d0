#include "race/view/Scenery.h"

#include "engine/App.h"
#include "engine/Object.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(Scenery);
REGISTER_COMPONENT(WeatherFall);

namespace {

// Layers are laid out on a picture 1536 high, measured from its top.
constexpr float PICTURE_HEIGHT = 1536;
constexpr float SKY_HEIGHT = 760;
constexpr float MOUNTAINS_TOP = 290, MOUNTAINS_FACTOR = 0.08f;
constexpr float HILLS_TOP = 500, HILLS_FACTOR = 0.25f;
constexpr float NEAR_TOP = 690, NEAR_FACTOR = 0.6f;
constexpr float NEAR_BOTTOM = 920;
constexpr float CLOUD_FACTOR = 0.03f;
constexpr float ROAD_HEIGHT = 4.2f; // units, of a road tile
constexpr int ROAD_PIECES = 4;      // tiles that the road's pattern covers

constexpr unsigned GRASS = 0x4F9F45, FAR_GRASS = 0x5DAE4D;

struct Tints {
    Color mountains, hills, near, road;
};

Tints TintsOf(Region region) {
    const auto hex = [](unsigned a, unsigned b, unsigned c, unsigned d) {
        return Tints{Color::Hex(a), Color::Hex(b), Color::Hex(c), Color::Hex(d)};
    };
    switch (region) {
    case Region::OSTRANA:
        return hex(0xFFE3C2, 0xFFD79A, 0xFFDD8A, 0xFFF0DC);
    case Region::BRENZIA:
        return hex(0xD9F2FF, 0xC2F0E6, 0xB4E3D2, 0xE6F4FF);
    default:
        return {};
    }
}

// The weather's tint on all that lies behind the riders, and its veils.
struct Veils {
    Color tint, sky, beforeHills, beforeNear, beforeRoad, overAll;
};

Veils VeilsOf(Weather weather) {
    const Color none = Color::Hex(0, 0);
    switch (weather) {
    case Weather::RAIN:
        return {Color::Hex(0xA8B6D4), Color::Hex(0x8A96AE, 0.5f), none, none, none, none};
    case Weather::FOG:
        return {Color::Hex(0xE9EDF6),       none, Color::Hex(0xE6EBF5, 0.55f),
                Color::Hex(0xE6EBF5, 0.4f), none, Color::Hex(0xE6EBF5, 0.14f)};
    case Weather::SNOW:
        return {Color::Hex(0xD5E2F7),
                Color::Hex(0xCBD5E8, 0.5f),
                none,
                none,
                Color::Hex(0xFFFFFF, 0.16f),
                none};
    default:
        return {{}, none, none, none, none, none};
    }
}

} // namespace

// What the camera shows, in world units, and how far up its picture things stand.
struct Scenery::View {
    Painter& painter;
    const Transform& toScreen;
    Rect area;
    Vector2 camera;
    float ground; // the road's height in the middle

    // From the top of the picture that a flat road fits in to the world's height.
    float Up(float fromTop) const { return ground + (PICTURE_HEIGHT - fromTop) / 100; }
    void Fill(float bottom, float top, Color color) const {
        if (color.a > 0)
            painter.DrawRectangle({area.x, bottom, area.width, top - bottom}, color, toScreen);
    }
};

void Scenery::Wire(Wiring& w) {
    WorldWidget::Wire(w);
    w.Optional("region", region);
    w.Optional("weather", weather);
    w.Optional("heights", heights);
    w.Optional("crowds", crowds);
    sky = Picture::Named("scene/sky");
    cloud = Picture::Named("scene/cloud");
    mountains = Picture::Named("scene/mountains");
    hills = Picture::Named("scene/hills");
    near = Picture::Named("scene/near");
    barrier = Picture::Named("scene/barrier");
    crowd = Picture::Named("scene/crowd");
    const PicturePtr whole = Picture::Named("scene/road");
    for (int i = 0; whole && i < ROAD_PIECES; ++i)
        road.push_back(Picture::Cut(whole, {float(i) * 128, 0, 128, whole->Size().y}));
}

float Scenery::HeightAt(float x) const {
    if (heights.empty())
        return 0;
    const float tile = x / TILE;
    const auto height = [this](float at) {
        const int count = int(heights.size());
        return heights[std::size_t((int(at) % count + count) % count)] / 100;
    };
    return Mix(height(std::floor(tile)), height(std::floor(tile) + 1), tile - std::floor(tile));
}

float Scenery::SlopeAt(float x) const {
    const float rise = HeightAt(x + TILE / 2) - HeightAt(x - TILE / 2);
    return std::atan2(rise, TILE) * 57.29578f;
}

Rect Scenery::Bounds() const {
    return {-1e6f, -1e6f, 2e6f, 2e6f};
}

void Scenery::Draw(Painter& painter, const Transform& toScreen, float) {
    const Camera& camera = *Camera::Main();
    const Vector2 middle = camera.object->LocalPosition();
    const View view{painter, toScreen, camera.View(), middle, HeightAt(middle.x)};
    const Tints tints = TintsOf(region);
    const Veils veils = VeilsOf(weather);

    DrawSky(view, veils.tint);
    view.Fill(view.Up(SKY_HEIGHT), view.area.Top(), veils.sky);
    if (!mountains || !hills || !near || !cloud)
        return;
    for (int i = 0; i < 4; ++i) // clouds at uneven distances
        DrawLayer(view, *cloud, 190 + float(i * 37 % 110), CLOUD_FACTOR * float(1 + i % 2),
                  veils.tint);
    DrawLayer(view, *mountains, MOUNTAINS_TOP, MOUNTAINS_FACTOR, tints.mountains * veils.tint);
    view.Fill(view.Up(HILLS_TOP + 300), view.area.Top(), veils.beforeHills);
    DrawLayer(view, *hills, HILLS_TOP, HILLS_FACTOR, tints.hills * veils.tint);
    view.Fill(view.Up(NEAR_TOP + 200), view.area.Top(), veils.beforeNear);
    DrawLayer(view, *near, NEAR_TOP, NEAR_FACTOR, tints.near * veils.tint);
    // Where the road falls away, a meadow reaches down to it.
    view.Fill(view.area.y, view.Up(NEAR_BOTTOM), Color::Hex(FAR_GRASS) * tints.near * veils.tint);
    view.Fill(view.area.y, view.area.Top(), veils.beforeRoad);
    DrawCrowds(view, veils.tint);
    DrawRoad(view, tints.road * veils.tint);
    view.Fill(view.area.y, view.area.Top(), veils.overAll);
}

void Scenery::DrawSky(const View& view, Color tint) const {
    if (!sky)
        return;
    const float bottom = view.Up(SKY_HEIGHT);
    view.painter.DrawPicture(*sky, view.toScreen,
                             {view.area.x, bottom, view.area.width, view.area.Top() - bottom},
                             {tint});
}

void Scenery::DrawLayer(const View& view, const Picture& picture, float top, float factor,
                        Color tint) const {
    const Vector2 size = picture.Size() / 100;
    // Clouds stand alone, the other layers touch.
    const float distance = size.x < 10 ? size.x * 3.3f + top / 50 : size.x;
    const float moved = std::fmod(view.camera.x * factor + (size.x < 10 ? top / 9 : 0), distance);
    for (float x = view.area.x - moved - distance; x < view.area.Right(); x += distance)
        if (x + size.x > view.area.x)
            view.painter.DrawPicture(picture, view.toScreen,
                                     {x, view.Up(top) - size.y, size.x, size.y}, {tint});
}

// Each tile leans with its slope.
void Scenery::DrawRoad(const View& view, Color tint) const {
    if (road.empty())
        return;
    const int first = int(std::floor(view.area.x / TILE));
    const int last = int(std::floor(view.area.Right() / TILE));
    for (int tile = first; tile <= last; ++tile) {
        const float x = float(tile) * TILE;
        const float height = HeightAt(x);
        const float slope = (HeightAt(x + TILE) - height) / TILE;
        const Transform leaning = view.toScreen * Transform{1, slope, 0, 1, x, ROAD_TOP + height};
        const PicturePtr& picture =
            road[std::size_t(((tile % ROAD_PIECES) + ROAD_PIECES) % ROAD_PIECES)];
        const float below = ROAD_TOP + height - ROAD_HEIGHT - view.area.y + 2;
        if (below > 0)
            view.painter.DrawRectangle({0, -ROAD_HEIGHT - below, TILE, below + 0.02f},
                                       Color::Hex(GRASS) * tint, leaning);
        view.painter.DrawPicture(*picture, leaning, {0, -ROAD_HEIGHT, TILE, ROAD_HEIGHT}, {tint});
    }
}

void Scenery::DrawCrowds(const View& view, Color tint) const {
    if (!barrier || !crowd)
        return;
    const auto stand = [&](const Picture& picture, float step, Vector2 stretch, float raise) {
        const Vector2 size = picture.Size() / 100;
        for (float x = stretch.x; x < stretch.y; x += step)
            if (x + step > view.area.x && x < view.area.Right()) {
                const float slope = (HeightAt(x + step) - HeightAt(x)) / step;
                const float foot = ROAD_TOP - 0.06f + raise + HeightAt(x);
                view.painter.DrawPicture(picture,
                                         view.toScreen * Transform{1, slope, 0, 1, x, foot},
                                         {0, 0, size.x, size.y}, {tint});
            }
    };
    for (const Vector2 stretch : crowds) {
        stand(*crowd, 5.12f, stretch, 0.3f);
        stand(*barrier, 2.56f, stretch, 0);
    }
}

// WeatherFall

void WeatherFall::Wire(Wiring& w) {
    layer = WorldLayer::FOREGROUND;
    WorldWidget::Wire(w);
    w("scenery", scenery);
}

Rect WeatherFall::Bounds() const {
    return {-1e6f, -1e6f, 2e6f, 2e6f};
}

void WeatherFall::OnUpdate() {
    fallen += FrameSeconds();
}

// Every drop has a place and a speed that follow from its number alone, and falls for ever.
void WeatherFall::Draw(Painter& painter, const Transform& toScreen, float) {
    const Weather weather = scenery ? scenery->weather : Weather::SUN;
    if (weather != Weather::RAIN && weather != Weather::SNOW)
        return;
    const bool rain = weather == Weather::RAIN;
    const Rect view = Camera::Main()->View();
    const int count = int(view.width * (rain ? 9 : 7));
    const float speed = rain ? 18 : 2.6f;
    const float lean = rain ? 0.176f : 0; // ten degrees
    for (int i = 0; i < count; ++i) {
        const auto share = [i](float factor) {
            const float product = float(i + 1) * factor;
            return product - std::floor(product);
        };
        const float way =
            share(0.754877f) * (view.height + 1) + fallen * speed * (0.85f + 0.3f * share(0.569f));
        const float down = std::fmod(way, view.height + 1);
        const float sway = rain ? down * lean : std::sin(fallen * 1.5f + float(i)) * 0.25f;
        const float across = share(0.618034f) * view.width - sway;
        const Vector2 at{view.x + std::fmod(across + view.width, view.width),
                         view.Top() + 0.5f - down};
        if (rain)
            painter.DrawRectangle({-0.015f, 0, 0.03f, 0.46f}, Color::Hex(0xE3F0FF, 0.5f),
                                  toScreen * Transform::Of(at, -10, {1, 1}));
        else
            DrawFlake(painter, toScreen, at, 0.03f + 0.05f * share(0.381966f));
    }
}

void WeatherFall::DrawFlake(Painter& painter, const Transform& toScreen, Vector2 at,
                            float radius) const {
    constexpr int CORNERS = 6;
    Vertex corners[CORNERS * 3];
    const Color white{1, 1, 1, 0.9f};
    for (int i = 0; i < CORNERS; ++i)
        for (int k = 0; k < 3; ++k) {
            const float angle = float(i + k) * 1.0471976f;
            const Vector2 reach =
                k == 0 ? Vector2{} : Vector2{std::cos(angle), std::sin(angle)} * radius;
            corners[i * 3 + k] = {at + reach, white, {}};
        }
    painter.DrawTriangles(corners, nullptr, toScreen);
}

} // namespace Kwy
