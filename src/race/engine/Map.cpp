#include "race/engine/Map.h"

#include "base/Errors.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Kwy {

namespace {

// Slopes are looked up by the height between the two ends of a tile, in fiftieths of a unit.
constexpr float STEEPEST = 60;
constexpr int TILTS_PER_UNIT = 50;
constexpr int TILTS = int(2 * STEEPEST) * TILTS_PER_UNIT + 1;

constexpr int AVERAGED_TILES = 5;
constexpr float SHORT_RACE_KILOMETRES = 3.2f;

// What the road is mostly like over the last few tiles. Only flat roads and slopes are counted.
std::vector<MapRoadType> AverageTypes(const std::vector<MapRoadType>& types) {
    using enum MapRoadType;
    std::vector<MapRoadType> averages;
    std::array<int, MAP_ROAD_TYPES> counts{};
    for (std::size_t i = 0; i < types.size(); ++i) {
        ++counts[std::size_t(types[i])];
        if (i >= AVERAGED_TILES)
            --counts[std::size_t(types[i - AVERAGED_TILES])];
        const int flat = counts[int(FLAT)], lightUp = counts[int(LIGHT_ASC)],
                  hardUp = counts[int(HARD_ASC)], lightDown = counts[int(LIGHT_DESC)],
                  hardDown = counts[int(HARD_DESC)];
        if (flat >= std::max({lightUp, hardUp, lightDown, hardDown}) ||
            flat >= std::abs(lightUp + hardUp - lightDown - hardDown))
            averages.push_back(FLAT);
        else if (lightUp >= std::max({hardDown, hardUp, lightDown}))
            averages.push_back(LIGHT_ASC);
        else if (hardUp >= std::max(lightDown, hardDown))
            averages.push_back(HARD_ASC);
        else
            averages.push_back(hardDown >= lightDown ? HARD_DESC : LIGHT_DESC);
    }
    return averages;
}

} // namespace

MapRoadType CheckHillsBeginingsAndEndings(MapRoadType type, MapRoadType next) {
    using enum MapRoadType;
    struct Slope {
        MapRoadType type, begin, end;
    };
    constexpr Slope SLOPES[] = {{LIGHT_ASC, LIGHT_ASC_BEGIN, LIGHT_ASC_END},
                                {LIGHT_DESC, LIGHT_DESC_BEGIN, LIGHT_DESC_END},
                                {HARD_ASC, HARD_ASC_BEGIN, HARD_ASC_END},
                                {HARD_DESC, HARD_DESC_BEGIN, HARD_DESC_END}};
    for (const Slope& slope : SLOPES) {
        if (type == FLAT && next == slope.type)
            return slope.begin;
        if (type == slope.type && next == FLAT)
            return slope.end;
    }
    return type;
}

float GetRoadJumpValue(MapRoadType laidType, const RoadShape& shape) {
    switch (laidType) {
    case MapRoadType::LIGHT_ASC:
        return shape.LightAscendOrDescendingHeight;
    case MapRoadType::LIGHT_DESC:
        return -shape.LightAscendOrDescendingHeight;
    case MapRoadType::HARD_ASC:
        return shape.HardAscendOrDescendingHeight;
    case MapRoadType::HARD_DESC:
        return -shape.HardAscendOrDescendingHeight;
    case MapRoadType::LIGHT_ASC_BEGIN:
        return shape.LightAscendBeginOrDescendingEndHeight;
    case MapRoadType::LIGHT_DESC_END:
        return -shape.LightAscendBeginOrDescendingEndHeight;
    case MapRoadType::LIGHT_ASC_END:
        return shape.LightDescendingBeginOrAscendingEndHeight;
    case MapRoadType::LIGHT_DESC_BEGIN:
        return -shape.LightDescendingBeginOrAscendingEndHeight;
    case MapRoadType::HARD_ASC_BEGIN:
        return shape.HardAscendBeginOrDescendingEndHeight;
    case MapRoadType::HARD_DESC_END:
        return -shape.HardAscendBeginOrDescendingEndHeight;
    case MapRoadType::HARD_ASC_END:
        return shape.HardDescendBeginOrAscendingEndHeight;
    case MapRoadType::HARD_DESC_BEGIN:
        return -shape.HardDescendBeginOrAscendingEndHeight;
    default:
        return 0;
    }
}

Map::Map(const RaceSetup& setup) : StaticData(setup.Etape) {
    if (!StaticData)
        throw FormatError("Map::Map - no stage");
    if (setup.MapText.empty())
        throw FormatError("Map::Map - the stage \"" + StaticData->Name + "\" has no map");
    const StageRoad road = ReadStageRoad(setup.MapText);
    if (road.Width < 2 || int(road.Codes.size()) < road.Width)
        throw FormatError("Map::Map - the stage \"" + StaticData->Name + "\" has no road");
    if (StaticData->EtapeGatesStaticData.empty())
        throw FormatError("Map::Map - the stage \"" + StaticData->Name + "\" has no gates");

    RoadElementWidthInSceneValues =
        MapHelpers::PixelValueToSceneValue(float(setup.Road.ElementWidth));
    LengthInTiles = road.Width;
    LengthInSceneValue = RoadElementWidthInSceneValues * float(LengthInTiles);
    const float kilometres = setup.IsPlayingShortGameplayMode() ? SHORT_RACE_KILOMETRES
                             : road.RealKilometersLength > 0    ? road.RealKilometersLength
                                                                : StaticData->DistanceKM;
    SceneValuePerKM = LengthInSceneValue / kilometres;

    roadTiltCache.reserve(TILTS);
    for (int i = 0; i < TILTS; ++i)
        roadTiltCache.push_back(
            std::atan2(float(i) / TILTS_PER_UNIT - STEEPEST, RoadElementWidthInSceneValues) *
            57.295776f);
    LayRoad(RemoveRoadPeaks({road.Codes.begin(), road.Codes.begin() + road.Width}), setup.Road);
    PlaceGates();
}

void Map::LayRoad(const std::vector<std::string>& codes, const RoadShape& shape) {
    float height = 0;
    for (std::size_t tile = 0; tile < codes.size(); ++tile) {
        const MapRoadType type = GetMapRoadType(codes[tile]);
        const MapRoadType next =
            tile + 1 < codes.size() ? GetMapRoadType(codes[tile + 1]) : MapRoadType::FLAT;
        RoadHeights.push_back(height);
        height += GetRoadJumpValue(CheckHillsBeginingsAndEndings(type, next), shape);
        if (tile + 1 < codes.size())
            RoadTileTypes.push_back(type);
    }
    AverageRoadTileTypes = AverageTypes(RoadTileTypes);
}

// The start and the places where food is handed out have a line, but no arch.
void Map::PlaceGates() {
    EtapeGatesData.reserve(StaticData->EtapeGatesStaticData.size());
    gatesCache.resize(std::size_t(LengthInTiles));
    for (const GatePtr& gate : StaticData->EtapeGatesStaticData) {
        EtapeGateData& data = EtapeGatesData.emplace_back(gate);
        const int tile = gate->TilePosition;
        if (tile >= 0 && tile < LengthInTiles)
            gatesCache[std::size_t(tile)] = &data;
        if (gate->Type == EtapeGateType::NONE || gate->Type == EtapeGateType::GATE_TYPE_RESTOCK ||
            gate->Type == EtapeGateType::GATE_TYPE_START_LINE)
            continue;
        const float x = (float(tile) + 2 - 1 / 1.5f) * RoadElementWidthInSceneValues;
        Gate& arch = Gates.emplace_back(Gate{&data, {x, GetRoadTileHeight(tile)}});
        if (gate->IsFinishLine)
            FinishingLine = &arch;
        if (gate->IsFinishLine || gate->IsSprintGate())
            SprintGates.push_back(&arch);
        if (gate->IsMountainGate())
            MountainGates.push_back(&arch);
    }
    if (!FinishingLine)
        throw FormatError("Map::PlaceGates - the stage \"" + StaticData->Name + "\" has no finish");
}

int Map::GetRoadTileForGameplay(float distance) const {
    return int(2 * distance / RoadElementWidthInSceneValues);
}

MapRoadType Map::GetRoadType(int tile) const {
    return RoadTileTypes[std::size_t(std::clamp(tile, 0, LengthInTiles - 2))];
}

MapRoadType Map::GetAverageRoadType(int tile) const {
    return AverageRoadTileTypes[std::size_t(std::clamp(tile, 0, LengthInTiles - 2))];
}

// Before the first tile its slope goes on.
float Map::GetRoadHeight(float distance) const {
    const float tiles = distance / RoadElementWidthInSceneValues;
    const int last = LengthInTiles - 1;
    const int tile = std::clamp(int(tiles), 0, last);
    const float height = RoadHeights[std::size_t(tile)];
    const float next = RoadHeights[std::size_t(std::min(tile + 1, last))];
    return MapHelpers::PixelValueToSceneValue(height + (tiles - float(tile)) * (next - height));
}

float Map::GetRoadTileHeight(int tile) const {
    return MapHelpers::PixelValueToSceneValue(
        RoadHeights[std::size_t(std::clamp(tile, 0, LengthInTiles - 1))]);
}

float Map::GetRoadTilt(float distance) const {
    const float half = RoadElementWidthInSceneValues / 2;
    const float rise = GetRoadHeight(distance + half) - GetRoadHeight(distance - half);
    const int index = int((rise + STEEPEST) * TILTS_PER_UNIT);
    return roadTiltCache[std::size_t(std::clamp(index, 0, TILTS - 1))];
}

EtapeGateData* Map::GetGate(int tile) {
    return tile >= 0 && tile < LengthInTiles ? gatesCache[std::size_t(tile)] : nullptr;
}

float Map::SceneDistanceInKm(float distance) const {
    return StaticData->DistanceKM / LengthInSceneValue * distance;
}

} // namespace Kwy
