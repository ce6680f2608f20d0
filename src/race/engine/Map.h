#pragma once

#include "data/RankingRules.h"
#include "data/StageMaps.h"
#include "engine/Geometry.h"
#include "race/engine/RaceSetup.h"
#include "runtime/Globals.h"

#include <deque>
#include <vector>

namespace Kwy {

// Between pixels of the drawn stage and units of the world: 100 pixels to the unit.
namespace MapHelpers {
constexpr float PixelValueToSceneValue(float pixels) {
    return pixels / Globals::VIRTUAL_HEIGHT * Globals::SCREEN_HEIGHT;
}
constexpr float SceneValueToPixelValue(float sceneValue) {
    return sceneValue * Globals::VIRTUAL_HEIGHT / Globals::SCREEN_HEIGHT;
}
} // namespace MapHelpers

// A line across the road at which something is won: an arch stands there.
struct Gate {
    EtapeGateData* Data = nullptr;
    Vector2 Position;

    bool IsFinishingLine() const { return Data->StaticData->IsFinishLine; }
};

// The road of a race, tile by tile. Once it is built, only its gates change: they note who passes.
class Map {
public:
    // A FormatError for a stage without map, road, gates or finish.
    explicit Map(const RaceSetup& setup);
    Map(const Map&) = delete; // others hold its gates' addresses
    Map& operator=(const Map&) = delete;

    EtapePtr StaticData;
    int LengthInTiles = 0;
    float LengthInSceneValue = 0;
    float RoadElementWidthInSceneValues = 1;
    float SceneValuePerKM = 1;

    std::vector<EtapeGateData> EtapeGatesData; // one for each gate of the stage, in order
    EtapeGateData& LastGateData() { return EtapeGatesData.back(); }
    std::deque<Gate> Gates; // those with an arch
    Gate* FinishingLine = nullptr;
    std::vector<Gate*> MountainGates, SprintGates; // the finish is a sprint gate too

    // In pixels, at the start of each tile; the road goes on level behind the last one.
    std::vector<float> RoadHeights;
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
    void LayRoad(const std::vector<std::string>& codes, const RoadShape& shape);
    void PlaceGates();

    std::vector<EtapeGateData*> gatesCache; // by tile
    std::vector<float> roadTiltCache;       // by the height between the ends of one tile
};

// The piece of road that a tile is laid with: slopes begin and end gently.
MapRoadType CheckHillsBeginingsAndEndings(MapRoadType type, MapRoadType next);
float GetRoadJumpValue(MapRoadType laidType, const RoadShape& shape); // its rise in pixels

} // namespace Kwy
