#pragma once

#include "data/Kinds.h"
#include "engine/World.h"
#include "race/view/MapSpritesReferences.h"

#include <string>
#include <vector>

namespace Kwy {

class Map;
class Race;

enum class Region { VELMARRE, OSTRANA, BRENZIA };
template <>
struct EnumNames<Region> {
    static constexpr std::pair<std::string_view, Region> ALL[] = {
        {"velmarre", Region::VELMARRE}, {"ostrana", Region::OSTRANA}, {"brenzia", Region::BRENZIA}};
};

template <>
struct EnumNames<WeatherType> {
    static constexpr std::pair<std::string_view, WeatherType> ALL[] = {{"sun", WeatherType::SUN},
                                                                       {"fog", WeatherType::FOG},
                                                                       {"rain", WeatherType::RAIN},
                                                                       {"snow", WeatherType::SNOW}};
};

// The land that the riders pass: sky, mountains, hills and the road, which rises and falls by the
// heights of its tiles. The far layers stay level and move less the further they are.
class Scenery : public WorldWidget {
public:
    Region region = Region::VELMARRE;
    WeatherType weather = WeatherType::SUN;
    float drift = 0; // units that the wind has carried the fog and drifting layers
    // Of the road at the start of each tile, in pixels. Then it repeats; that of a stage goes on
    // level, and before its start with the first slope.
    std::vector<float> heights;
    bool beginsAnew = true;
    std::vector<Vector2> crowds; // stretches with barriers and people, from and to, in units
    float cloudsTop = 290;       // the highest cloud, in pixels below the top of the view

    static constexpr float TILE = 1.28f; // units
    static constexpr float ROAD_TOP = 7.42f;
    // Four lanes for riders who are shown without a race, the far one first: how large they are,
    // and where they stand on a flat road. A race has nine, see CyclistAnimationHandler.cpp.
    static constexpr Vector2 LANES[] = {
        {0.74f, 6.60f}, {0.77f, 6.06f}, {0.81f, 5.48f}, {0.84f, 4.90f}};

    void ShowStage(const Race& race); // in its own land
    void LeaveStage();
    bool DescreasedCameraZoom = false; // this land is looked at from closer
    bool isOnWeakPhone = false;

    float HeightAt(float x) const; // in units
    float SlopeAt(float x) const;  // in degrees

    Rect Bounds() const override; // everywhere

protected:
    void Wire(Wiring& w) override;
    void Draw(Painter& painter, const Transform& toScreen, float opacity) override;

private:
    struct View;
    void DrawSky(const View& view, Color tint) const;
    void DrawClouds(const View& view, Color tint) const;
    void DrawRoad(const View& view, Color tint) const;
    void DrawCrowds(const View& view, Color tint) const;
    void DrawFogBank(const View& view) const;

    static float LowEdge(const View& view, const LandLayer& layer);
    void DrawLayer(const View& view, const LandLayer& layer, Color tint) const;
    void DrawDecorations(const View& view, Color tint) const;
    void Decorate(const Map& map, const MapSpritesReferences& look);
    void PutUpBarriers(const Map& map, const MapSpritesReferences& look);
    void SetRegion(); // the layers of a land that has no template

    struct Decoration {
        float x, scale;
        PicturePtr picture;
        Color tint;
        bool isMirrored = false;
    };
    Kwy::Region shownRegion = Kwy::Region::VELMARRE;
    std::vector<LandLayer> layers; // the farthest first
    std::vector<Decoration> decorations;
    std::string sprites; // the template of the land
    Color skyTint, roadTint, grassTint;
    PicturePtr sky, cloud, barrier, crowd, fog;
    std::vector<PicturePtr> road, cobbles, meadow; // one picture for each tile of their pattern
    std::vector<bool> cobbled;                     // by tile
};

// The weather in motion: what falls from the sky in front of the riders, now more, now less, in a
// wind that swells and drops; and the fog that drifts behind them.
class WeatherFall : public WorldWidget {
public:
    Ref<Scenery> scenery;
    // The weather speeds up less than the race, which a storm at twelve times the speed would hide.
    // While a lesson holds the race, the weather slows down.
    void SetWeatherParticlesSimulationSpeed(float fastForwarding);

    Rect Bounds() const override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void Draw(Painter& painter, const Transform& toScreen, float opacity) override;

private:
    PicturePtr flake;
    float speed = 1;
    float seconds = 0; // of the weather
};

} // namespace Kwy
