#include "race/engine/Map.h"

#include "base/Errors.h"
#include "base/Texts.h"

#include <gtest/gtest.h>

#include <fmt/format.h>

#include <string>
#include <vector>

namespace Kwy {
namespace {

RaceSetup StageWith(std::vector<std::string> road, std::vector<std::string> gates) {
    RaceSetup setup;
    setup.Etape = std::make_shared<EtapeStaticData>();
    setup.Etape->DistanceKM = 20;
    setup.MapText = fmt::format("<map><layer width=\"{}\"><data>\n{},\n{},\n</data></layer></map>",
                                road.size(), Join(road, ","), Join(gates, ","));
    SaveHelper::LoadStaticEtapeGatesAndMessages(setup.Etape, setup.MapText);
    return setup;
}

std::vector<std::string> Row(std::size_t count, const std::string& value) {
    return std::vector<std::string>(count, value);
}

TEST(Map, RisesGentlyIntoASlopeAndOutOfIt) {
    // Flat, three tiles up, flat: the flat tile before the climb already rises.
    std::vector<std::string> road = Row(12, "2");
    road[4] = road[5] = road[6] = "4";
    const Map map(StageWith(road, Row(12, "0")));
    const std::vector<float> heights = {0, 0, 0, 0, 9, 27, 45, 54, 54, 54, 54, 54};
    EXPECT_EQ(map.RoadHeights, heights);
    const float tile = map.RoadElementWidthInSceneValues;
    EXPECT_NEAR(map.GetRoadHeight(5.5f * tile), 0.36f, 1e-5);
    EXPECT_NEAR(map.GetRoadHeight(100 * tile), 0.54f, 1e-5) << "the road goes on level";
    EXPECT_GT(map.GetRoadTilt(5.5f * tile), 5);
    EXPECT_NEAR(map.GetRoadTilt(9 * tile), 0, 0.9f);
}

TEST(Map, CountsInHalfTiles) {
    const Map map(StageWith(Row(12, "2"), Row(12, "0")));
    const float tile = map.RoadElementWidthInSceneValues;
    EXPECT_EQ(map.GetRoadTileForGameplay(1.5f * tile + 0.01f), 3);
    EXPECT_EQ(map.GetRoadTile(1.5f * tile + 0.01f), 1);
    EXPECT_NEAR(map.SceneDistanceInKm(6 * tile), 10, 1e-4);
}

TEST(Map, TellsSlopesByTheLastTilesToo) {
    std::vector<std::string> road = Row(14, "2");
    for (std::size_t i = 5; i < 12; ++i)
        road[i] = "6";
    road[8] = "2"; // one flat tile in a climb
    const Map map(StageWith(road, Row(14, "0")));
    EXPECT_EQ(map.GetRoadType(8), MapRoadType::FLAT);
    EXPECT_EQ(map.GetAverageRoadType(8), MapRoadType::HARD_ASC);
    EXPECT_EQ(map.GetRoadType(-3), map.GetRoadType(0));
    EXPECT_EQ(map.GetRoadType(500), map.GetRoadType(12));
}

TEST(Map, PutsArchesWherePointsAreWon) {
    std::vector<std::string> gates = Row(40, "0");
    gates[10] = "20"; // a sprint
    gates[20] = "21"; // food
    gates[30] = "34"; // a summit
    Map map(StageWith(Row(40, "2"), gates));
    EXPECT_EQ(map.EtapeGatesData.size(), 5u); // with start and finish
    EXPECT_EQ(map.Gates.size(), 3u);
    EXPECT_EQ(map.MountainGates.size(), 1u);
    EXPECT_EQ(map.SprintGates.size(), 2u); // the finish is one
    EXPECT_EQ(map.FinishingLine->Data, &map.LastGateData());
    EXPECT_EQ(map.GetGate(20)->StaticData->Type, EtapeGateType::GATE_TYPE_RESTOCK);
    EXPECT_EQ(map.GetGate(21), nullptr);
    EXPECT_EQ(map.GetGate(-1), nullptr);
}

TEST(Map, RefusesWhatCannotBeRaced) {
    const RaceSetup good = StageWith(Row(12, "2"), Row(12, "0"));
    RaceSetup none = good, noRoad = good, noGates = good;
    none.Etape = nullptr;
    noRoad.MapText = "<map><layer width=\"12\"/></map>";
    noGates.Etape = std::make_shared<EtapeStaticData>();
    for (const RaceSetup* setup : {&none, &noRoad, &noGates})
        EXPECT_THROW(Map{*setup}, FormatError);
}

} // namespace
} // namespace Kwy
