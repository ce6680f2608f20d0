#include "race/view/Scenery.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "engine/Bundle.h"
#include "engine/Object.h"
#include "engine/SceneFile.h"
#include "engine/Template.h"
#include "online/ObjectTemplateDatabase.h"
#include "race/engine/Race.h"
#include "race/view/Environments.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace Kwy {

REGISTER_COMPONENT(Scenery);
REGISTER_COMPONENT(WeatherFall);

namespace {

// Layers are laid out on a picture of 2048 x 1536, measured from its upper left.
constexpr Vector2 PICTURE{2048, 1536};
constexpr float SKY_HEIGHT = 760;
constexpr float NEAR_BOTTOM = 920;

// Clouds of several sizes at uneven distances, which come again after some way.
struct Cloud {
    float x, below, scale; // below the highest one
};
constexpr Cloud CLOUDS[] = {{-267, 53, 0.83f}, {434, 0, 1}, {973, 51, 0.76f}, {1733, 0, 0.98f}};
constexpr float CLOUDS_LENGTH = 2640, CLOUDS_FACTOR = 0.03f;

constexpr float ROAD_HEIGHT = 4.2f;    // units, of a road tile
constexpr int ROAD_PIECES = 4;         // tiles that the road's pattern covers
constexpr float MEADOW_HEIGHT = 0.85f; // of the grass at the lower end of a road tile

constexpr unsigned FAR_GRASS = 0x5DAE4D;

constexpr int FREE_BEFORE_ARCH = 6, FREE_BEHIND_ARCH = 1; // tiles without trees

// The pictures are painted for Velmarre. The theme has the tints of the other lands.
Color TintOf(Region region, const std::string& part) {
    return region == Region::OSTRANA   ? Theme::ColorNamed("ostrana-" + part)
           : region == Region::BRENZIA ? Theme::ColorNamed("brenzia-" + part)
                                       : Color();
}

std::vector<LandLayer> LayersOf(Region region) {
    return {{Picture::Named("scene/mountains"), 290, 0.08f, 0.42f, TintOf(region, "mountains")},
            {Picture::Named("scene/hills"), 500, 0.25f, 0.5f, TintOf(region, "hills"), Veil::FAR},
            {Picture::Named("scene/near"), 690, 0.6f, 0.52f, TintOf(region, "near"), Veil::NEAR}};
}

bool IsWithoutGaps(const LandLayer& layer) {
    return layer.picture && layer.length == 0;
}

// The weather's tint on all that lies behind the riders, and its veils.
struct Veils {
    Color tint, sky, beforeHills, beforeNear, beforeRoad, overAll;
};

Veils VeilsOf(WeatherType weather) {
    const Color none = Color::Hex(0, 0);
    switch (weather) {
    case WeatherType::RAIN:
        return {Color::Hex(0xA8B6D4), Color::Hex(0x8A96AE, 0.5f), none, none, none, none};
    case WeatherType::FOG:
        return {Color::Hex(0xE9EDF6),       none, Color::Hex(0xE6EBF5, 0.55f),
                Color::Hex(0xE6EBF5, 0.4f), none, Color::Hex(0xE6EBF5, 0.14f)};
    case WeatherType::SNOW:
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

    // Turns pixels below the top of the layers' picture into a height in the world. What is far
    // away follows a camera that stands higher.
    float Up(float fromTop, float height = 1) const {
        const float raised = camera.y - ground - PICTURE.y / 200;
        return ground + (PICTURE.y - fromTop) / 100 + raised * (1 - height);
    }
    // The left end of the first copy of something that comes again after a length, as seen in the
    // middle of the road and moving with a part of the camera's way.
    float First(float x, float length, float along) const {
        const float begin = camera.x * (1 - along) + (x - PICTURE.x / 2) / 100;
        return begin - std::ceil((begin - area.x) / length) * length;
    }
    void Fill(float bottom, float top, Color color) const {
        if (color.a > 0)
            painter.DrawRectangle({area.x, bottom, area.width, top - bottom}, color, toScreen);
    }
};

void Scenery::Wire(Wiring& w) {
    WorldWidget::Wire(w);
    WIRE_OPTIONAL(region, weather, heights, crowds, cloudsTop);
    sky = Picture::Named("scene/sky");
    cloud = Picture::Named("scene/cloud");
    barrier = Picture::Named("scene/barrier");
    crowd = Picture::Named("scene/crowd");
    fog = Picture::Named("scene/fog");
    const PicturePtr asphalt = Picture::Named("scene/road"),
                     stones = Picture::Named("scene/cobbles");
    for (int i = 0; asphalt && stones && i < ROAD_PIECES; ++i) {
        const Rect piece{float(i) * 128, 0, 128, ROAD_HEIGHT * 100};
        road.push_back(Picture::Cut(asphalt, piece));
        cobbles.push_back(Picture::Cut(stones, piece));
        meadow.push_back(Picture::Cut(asphalt, {piece.x, 0, 128, MEADOW_HEIGHT * 100}));
    }
    SetRegion();
}

void Scenery::SetRegion() {
    shownRegion = region;
    layers = LayersOf(region);
    grassTint = layers.back().tint;
    roadTint = TintOf(region, "road");
    skyTint = {};
}

void Scenery::ShowStage(const Race& race) {
    weather = race.Setup.Weather ? race.Setup.Weather->WeatherType : WeatherType::SUN;
    heights = race.Map.RoadHeights;
    beginsAnew = false;
    crowds.clear();
    decorations.clear();
    cobbled.clear();
    bool isCobbled = false;
    for (const MapRoadType type : race.Map.RoadTileTypes) {
        isCobbled |= type == MapRoadType::SECOND_TYPE_OF_ROAD_BEGINING;
        cobbled.push_back(isCobbled);
        isCobbled &= type != MapRoadType::SECOND_TYPE_OF_ROAD_ENDING;
    }

    const std::string name = race.Map.StaticData->EnvironmentTypeName();
    sprites = "MapSpritesReferences_" + name;
    Bundle::Find(Environments::GetEnvironmentBundleName(name));
    if (!Template::Exists(sprites))
        throw FormatError("there is no land " + name);
    ObjectTemplateDatabase& templates = ObjectTemplateDatabase::Instance();
    templates.AddTemplate(sprites, Template::Named(sprites), 0);
    const Ref<MapSpritesReferences> look = templates.Spawn<MapSpritesReferences>(sprites);
    layers = look->Layers();
    skyTint = look->sky;
    roadTint = look->road;
    grassTint = look->grass;
    DescreasedCameraZoom = look->DescreasedCameraZoom;
    isOnWeakPhone = race.Setup.FewerRiders;
    if (isOnWeakPhone) { // it draws the riders, and no trees
        std::erase_if(layers,
                      [](const LandLayer& layer) { return layer.LayersToDropForOptimization; });
    } else {
        Decorate(race.Map, *look);
        PutUpBarriers(race.Map, *look);
    }
    templates.Despawn(look->object);
}

void Scenery::LeaveStage() {
    ObjectTemplateDatabase::Instance().RemoveTemplate(sprites);
}

// The same road always has the same trees, however the race goes.
void Scenery::Decorate(const Map& map, const MapSpritesReferences& look) {
    const auto isNearArch = [&map](int tile) {
        return std::ranges::any_of(map.Gates, [tile](const Gate& gate) {
            const int arch = gate.Data->StaticData->TilePosition;
            return tile >= arch - FREE_BEFORE_ARCH && tile <= arch + FREE_BEHIND_ARCH;
        });
    };
    Random random(std::uint64_t(map.LengthInTiles));
    for (int tile = 0; tile < map.LengthInTiles; ++tile) {
        float left = random.Between(0.0f, 1.0f);
        if (map.GetRoadType(tile) != MapRoadType::FLAT || isNearArch(tile))
            continue;
        for (const LandDecoration* kind : look.Decorations())
            if ((left -= kind->probability) <= 0) {
                decorations.push_back({float(tile) * TILE, kind->scale, kind->picture, kind->tint});
                break;
            }
    }
}

// Rows on every second tile of a flat road. The gates have people and barriers of their own.
void Scenery::PutUpBarriers(const Map& map, const MapSpritesReferences& look) {
    constexpr int FREE_AROUND_GATE = 9, FLAT_TO_BEGIN = 5, FLAT_TO_GO_ON = 3; // tiles
    if (!look.Barriers)
        return;
    const auto isFree = [&map](int tile, int ahead) {
        for (int next = 0; next <= ahead; ++next)
            if (map.GetRoadType(tile + next) != MapRoadType::FLAT)
                return false;
        return std::ranges::none_of(map.Gates, [tile](const Gate& gate) {
            return std::abs(gate.Data->StaticData->TilePosition - tile) <= FREE_AROUND_GATE;
        });
    };
    const PicturePtr& end = look.BarriersBegining ? look.BarriersBegining : look.Barriers;
    bool isInRow = false;
    for (int tile = FREE_AROUND_GATE + 1; tile < map.LengthInTiles; tile += 2) {
        const bool goesOn = isFree(tile, isInRow ? FLAT_TO_GO_ON : FLAT_TO_BEGIN);
        if (goesOn || isInRow)
            decorations.push_back({float(tile) * TILE,
                                   1,
                                   goesOn && isInRow ? look.Barriers : end,
                                   {},
                                   isInRow && !goesOn});
        isInRow = goesOn;
    }
}

float Scenery::HeightAt(float x) const {
    if (heights.empty())
        return 0;
    const float tile = x / TILE;
    if (!beginsAnew) {
        const std::size_t last = heights.size() - 1;
        const std::size_t at = std::size_t(std::clamp(tile, 0.0f, float(last)));
        return Mix(heights[at], heights[std::min(at + 1, last)], tile - float(at)) / 100;
    }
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
    const Veils veils = VeilsOf(weather);
    if (region != shownRegion)
        SetRegion();

    DrawSky(view, veils.tint * skyTint);
    view.Fill(view.Up(SKY_HEIGHT), view.area.Top(), veils.sky);
    DrawClouds(view, veils.tint);
    for (const LandLayer& layer : layers) {
        if (layer.veil == Veil::FAR)
            view.Fill(view.Up(layer.top + 300), view.area.Top(), veils.beforeHills);
        if (layer.veil == Veil::NEAR)
            view.Fill(view.Up(layer.top + 200), view.area.Top(), veils.beforeNear);
        DrawLayer(view, layer, veils.tint);
    }
    // Where the road falls away, or the camera stands high, a meadow reaches down to it.
    float meadowTop = view.Up(NEAR_BOTTOM);
    if (const auto* nearest = FindWhere(std::views::reverse(layers), IsWithoutGaps))
        meadowTop = std::max(meadowTop, LowEdge(view, *nearest) + 0.02f);
    view.Fill(view.area.y, meadowTop, Color::Hex(FAR_GRASS) * grassTint * veils.tint);
    view.Fill(view.area.y, view.area.Top(), veils.beforeRoad);
    DrawDecorations(view, veils.tint);
    DrawCrowds(view, veils.tint);
    DrawRoad(view, roadTint * veils.tint);
    view.Fill(view.area.y, view.area.Top(), veils.overAll);
    if (weather == WeatherType::FOG)
        DrawFogBank(view);
}

// One soft bank that comes round again once it has left the view.
void Scenery::DrawFogBank(const View& view) const {
    constexpr Vector2 SIZE{30, 8};
    const float way = view.area.width + SIZE.x;
    const float x = view.area.x - SIZE.x + std::fmod(drift + way / 2, way);
    const float y = view.ground + ROAD_TOP - SIZE.y / 2 + 0.6f * std::sin(drift / 12);
    if (fog)
        view.painter.DrawPicture(*fog, view.toScreen, {x, y, SIZE.x, SIZE.y},
                                 {Color::Hex(0xEEF2F9, 0.7f)});
}

float Scenery::LowEdge(const View& view, const LandLayer& layer) {
    return view.Up(layer.top, layer.height) - layer.picture->Size().y * layer.scale / 100;
}

void Scenery::DrawLayer(const View& view, const LandLayer& layer, Color tint) const {
    if (!layer.picture)
        return;
    const Vector2 size = layer.picture->Size() * layer.scale / 100;
    const float length = layer.length > 0 ? layer.length / 100 : size.x;
    const float low = LowEdge(view, layer);
    const float first = layer.IsBackgroundSeparatedFromCamera
                            ? view.First(layer.x - drift * layer.along * 100, length, 0)
                            : view.First(layer.x, length, layer.along);
    for (float x = first; x < view.area.Right(); x += length)
        view.painter.DrawPicture(*layer.picture, view.toScreen, {x, low, size.x, size.y},
                                 {layer.tint * tint});
}

void Scenery::DrawDecorations(const View& view, Color tint) const {
    for (const Decoration& one : decorations) {
        const Vector2 size = one.picture->Size() * one.scale / 100;
        const float foot = ROAD_TOP - 0.1f + HeightAt(one.x + size.x / 2);
        const Transform place = one.isMirrored ? Transform{-1, 0, 0, 1, one.x + size.x, foot}
                                               : Transform{1, 0, 0, 1, one.x, foot};
        if (one.x + size.x > view.area.x && one.x < view.area.Right())
            view.painter.DrawPicture(*one.picture, view.toScreen * place, {0, 0, size.x, size.y},
                                     {one.tint * tint});
    }
}

void Scenery::DrawSky(const View& view, Color tint) const {
    if (!sky)
        return;
    const float bottom = view.Up(SKY_HEIGHT);
    view.painter.DrawPicture(*sky, view.toScreen,
                             {view.area.x, bottom, view.area.width, view.area.Top() - bottom},
                             {tint});
}

void Scenery::DrawClouds(const View& view, Color tint) const {
    constexpr float LENGTH = CLOUDS_LENGTH / 100;
    for (const Cloud& one : CLOUDS) {
        const Vector2 size = cloud->Size() * one.scale / 100;
        const float top = view.area.Top() - (cloudsTop + one.below) / 100;
        for (float x = view.First(one.x, LENGTH, CLOUDS_FACTOR); x < view.area.Right(); x += LENGTH)
            view.painter.DrawPicture(*cloud, view.toScreen, {x, top - size.y, size.x, size.y},
                                     {tint});
    }
}

// Each tile leans with its slope.
void Scenery::DrawRoad(const View& view, Color tint) const {
    if (road.empty())
        return;
    const auto pieceOf = [](const std::vector<PicturePtr>& pieces, int number) -> const Picture& {
        return *pieces[std::size_t((number % ROAD_PIECES + ROAD_PIECES) % ROAD_PIECES)];
    };
    // The next tile covers the rest, so that no rounding opens a gap between them.
    constexpr float WIDTH = TILE + 0.002f;
    const int first = int(std::floor(view.area.x / TILE));
    const int last = int(std::floor(view.area.Right() / TILE));
    for (int tile = first; tile <= last; ++tile) {
        const float x = float(tile) * TILE;
        const float height = HeightAt(x);
        const float slope = (HeightAt(x + TILE) - height) / TILE;
        const Transform leaning = view.toScreen * Transform{1, slope, 0, 1, x, ROAD_TOP + height};
        const bool isCobbled =
            tile >= 0 && tile < int(cobbled.size()) && cobbled[std::size_t(tile)];
        view.painter.DrawPicture(pieceOf(isCobbled ? cobbles : road, tile), leaning,
                                 {0, -ROAD_HEIGHT, WIDTH, ROAD_HEIGHT}, {tint});
        // Below the road its grass goes on, row after row, down to the lower end of the view.
        const float end = view.area.y - ROAD_TOP - std::max(height, height + slope * TILE);
        int row = 1;
        for (float y = -ROAD_HEIGHT; y > end; y -= MEADOW_HEIGHT)
            view.painter.DrawPicture(pieceOf(meadow, tile + 3 * row++), leaning,
                                     {0, y - MEADOW_HEIGHT, WIDTH, MEADOW_HEIGHT}, {tint});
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
    constexpr float CROWD = 5.12f, BARRIER = CROWD / 2;
    for (const Vector2 stretch : crowds) {
        const float pieces = std::ceil((stretch.y - stretch.x) / CROWD);
        const Vector2 whole{stretch.x, stretch.x + (pieces - 0.1f) * CROWD};
        stand(*crowd, CROWD, whole, 0.3f);
        stand(*barrier, BARRIER, whole, 0); // in front of the crowd, which has no legs
    }
}

void WeatherFall::Wire(Wiring& w) {
    layer = WorldLayer::FOREGROUND;
    WorldWidget::Wire(w);
    WIRE(scenery);
    flake = Picture::Named("disc");
}

Rect WeatherFall::Bounds() const {
    return {-1e6f, -1e6f, 2e6f, 2e6f};
}

void WeatherFall::SetWeatherParticlesSimulationSpeed(float fastForwarding) {
    constexpr float WHILE_HELD = 0.2f;
    speed =
        fastForwarding < 0.1f ? WHILE_HELD : std::clamp(fastForwarding, 1.0f, 4.0f) * 0.5f + 0.5f;
}

void WeatherFall::OnUpdate() {
    const float passed = FrameSeconds() * speed;
    if (scenery)
        scenery->drift += passed * (1 + 0.5f * std::sin(0.1f * seconds));
    seconds += passed;
}

// Every drop has a place and a speed that follow from its number alone, and falls for ever.
void WeatherFall::Draw(Painter& painter, const Transform& toScreen, float) {
    const WeatherType weather = scenery ? scenery->weather : WeatherType::SUN;
    if (weather != WeatherType::RAIN && weather != WeatherType::SNOW)
        return;
    const bool rain = weather == WeatherType::RAIN;
    const Rect view = Camera::Main()->View();
    const float density =
        (3 + 7 * std::abs(std::sin(0.05f * seconds))) * (scenery->isOnWeakPhone ? 40.0f / 130 : 1);
    const float count = view.width * density * (rain ? 2.2f : 1.6f);
    const float lean = (15 + 30 * std::abs(std::sin(0.1f * seconds))) / (rain ? 1 : 3); // degrees
    const float speedDown = rain ? 18 : 2.6f;
    const float across = std::tan(lean / 57.29578f);
    for (int i = 0; float(i) < count; ++i) {
        const auto share = [i](int use) { // from 0 to 1, without a pattern that the eye could find
            const float scattered = std::sin(float(i) * 12.9898f + float(use) * 78.233f) * 43758.5f;
            return scattered - std::floor(scattered);
        };
        const float opacity = std::min(count - float(i), 1.0f);
        const float way =
            share(1) * (view.height + 1) + seconds * speedDown * (0.85f + 0.3f * share(2));
        const float down = std::fmod(way, view.height + 1);
        const float sway = rain ? 0 : std::sin(seconds * 1.5f + float(i)) * 0.25f;
        const float x = share(3) * view.width - down * across - sway;
        const Vector2 at{view.x + x - std::floor(x / view.width) * view.width,
                         view.Top() + 0.5f - down};
        if (rain) {
            painter.DrawRectangle({-0.015f, 0, 0.03f, 0.46f}, Color::Hex(0xE3F0FF, 0.5f * opacity),
                                  toScreen * Transform::Of(at, -lean, {1, 1}));
        } else if (flake) {
            const float radius = 0.03f + 0.05f * share(4);
            // Turned, it glides on between whole pixels.
            painter.DrawPicture(*flake, toScreen * Transform::Of(at, 45, {1, 1}),
                                {-radius, -radius, 2 * radius, 2 * radius},
                                {{1, 1, 1, 0.9f * opacity}});
        }
    }
}

} // namespace Kwy
