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
    SECOND_TYPE_OF_ROAD_ENDING
};
// By the code that stage files use; anything unknown is flat.
MapRoadType GetMapRoadType(std::string_view code);

// Different slopes never touch on the road that is ridden: one of them becomes flat.
std::vector<std::string> RemoveRoadPeaks(std::vector<std::string> codes);

namespace SaveHelper {

// Fills a stage's gates, messages and heights from its tile map, the one that it names or this
// text. A FormatError leaves the gates and messages as they were.
void LoadStaticEtapeGatesAndMessages(const EtapePtr& stage);
void LoadStaticEtapeGatesAndMessages(const EtapePtr& stage, std::string_view text);

} // namespace SaveHelper

} // namespace Kwy
