#pragma once

#include "data/StageMaps.h"
#include "engine/Geometry.h"
#include "race/engine/RaceSetup.h"

#include <deque>
#include <string_view>
#include <vector>

namespace Kwy {

struct EtapeGateData;

// Between pixels of the drawn stage and units of the world: 100 pixels to the unit.
namespace MapHelpers {
constexpr float PixelValueToSceneValue(float pixels) {
    return pixels / 1536 * 15.36f;
}
constexpr float SceneValueToPixelValue(float sceneValue) {
    return sceneValue * 1536 / 15.36f;
}
} // namespace MapHelpers

// A line across the road at which something is won: an arch stands there.
struct Gate {
    EtapeGateData* Data = nullptr;
    Vector2 Position;

    bool IsFinishingLine() const;
    bool IsMountainGate() const;
    bool IsSprintGate() const; // the finish too
};

// The road of a race, tile by tile. Built once, then only asked.
class Map {
public:
    // From a stage file. An Error if it has no width, no road or no gates.
    Map(const RaceSetup& setup);
    Map(const Map&) = delete; // gates know each other by place
    Map& operator=(const Map&) = delete;

    std::shared_ptr<EtapeStaticData> StaticData;
    int LengthInTiles = 0;
    float LengthInSceneValue = 0;
    float RoadElementWidthInSceneValues = 1;
    float SceneValuePerKM = 1;

    std::vector<EtapeGateData> EtapeGatesData; // one for each gate of the stage, in order
    EtapeGateData& LastGateData();
    std::deque<Gate> Gates; // those with an arch
    Gate* FinishingLine = nullptr;
    std::vector<Gate*> MountainGates, SprintGates; // the finish is a sprint gate too

    std::vector<float> RoadHeights; // pixels, at the start of each tile
    std::vector<MapRoadType> RoadTileTypes, AverageRoadTileTypes;

    // Riders know their place by half tiles.
    int GetRoadTileForGameplay(float distance) const;
    int GetRoadTile(float distance) const { return GetRoadTileForGameplay(distance) / 2; }
    float GetTileDistance(int tiles) const { return tiles * RoadElementWidthInSceneValues; }
    MapRoadType GetRoadType(int tile) const;
    MapRoadType GetAverageRoadType(int tile) const;
    float GetRoadHeight(float distance) const;
    float GetRoadTileHeight(int tile) const;
    float GetRoadTilt(float distance) const; // degrees
    EtapeGateData* GetGate(int tile);        // none where no line is
    float SceneDistanceInKm(float distance) const;

private:
    std::vector<EtapeGateData*> gatesCache; // by tile
};

} // namespace Kwy
