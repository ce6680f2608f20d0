#pragma once

#include "data/CareerTables.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// What a tile of the road is like.
enum class MapRoadType {
    FLAT,
    LIGHT_ASC,
    LIGHT_DESC,
    HARD_ASC,
    HARD_DESC,
    SECOND_TYPE_OF_ROAD_BEGINING, // cobbles
    SECOND_TYPE_OF_ROAD_ENDING,

    // How a road is laid where a slope begins and ends; no stage file names them.
    LIGHT_ASC_BEGIN,
    LIGHT_ASC_END,
    LIGHT_DESC_BEGIN,
    LIGHT_DESC_END,
    HARD_ASC_BEGIN,
    HARD_ASC_END,
    HARD_DESC_BEGIN,
    HARD_DESC_END
};
constexpr int MAP_ROAD_TYPES = 15;
// By the code that stage files use; anything unknown is flat.
MapRoadType GetMapRoadType(std::string_view code);

// Different slopes never touch on the road that is ridden: one of them becomes flat.
std::vector<std::string> RemoveRoadPeaks(std::vector<std::string> codes);

// The road of a stage file.
struct StageRoad {
    int Width = 0; // tiles
    std::vector<std::string> Codes;
    float RealKilometersLength = 0; // 0: the file does not say
};
StageRoad ReadStageRoad(std::string_view text); // an Error for wrong XML or numbers

namespace SaveHelper {

// Fills a stage's gates, messages and heights from its tile map, the one that it names or this
// text. An error leaves the gates and messages as they were.
void LoadStaticEtapeGatesAndMessages(const EtapePtr& stage);
void LoadStaticEtapeGatesAndMessages(const EtapePtr& stage, std::string_view text);

} // namespace SaveHelper

} // namespace Kwy
