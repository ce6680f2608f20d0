#include "race/engine/RoadOccupancy.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

TEST(RoadOccupancy, ShelterFadesBehindAndBeside) {
    RoadOccupancy road(100);
    road.WriteShelter(50, 4, false);
    struct Case {
        int halfTile, lane, shelter;
    };
    const Case cases[] = {{49, 4, 50}, {49, 3, 50}, {49, 2, 25}, {49, 1, 16},
                          {49, 0, 0},  {48, 5, 25}, {47, 4, 16}, {44, 4, 8},
                          {44, 7, 2},  {43, 4, 0},  {50, 4, 0}};
    for (const Case& c : cases)
        EXPECT_FLOAT_EQ(road.GetAirResistanceModifier(c.halfTile, c.lane),
                        1 - 0.008f * float(c.shelter))
            << c.halfTile << " " << c.lane;
    road.WriteShelter(50, 4, true); // 75 more
    EXPECT_FLOAT_EQ(road.GetAirResistanceModifier(49, 4), 0.2f) << "full shelter is the most";
    EXPECT_FLOAT_EQ(road.GetAirResistanceModifier(0, 4), 1);
    road.Clear();
    EXPECT_FLOAT_EQ(road.GetAirResistanceModifier(49, 4), 1);
}

TEST(RoadOccupancy, FindsFreeLanesAndSlipstreams) {
    RoadOccupancy road(100);
    for (const int lane : {4, 4, 3, 5})
        road.Write(20, lane, 60);
    road.Write(21, 3, 55);
    // Lanes 3 and 5 have one rider, like lane 4 without himself. Only lane 3 has another one ahead.
    EXPECT_EQ(road.WhichRoadLaneIsLessCrowded(4, 20, 1), 4);
    road.Write(20, 4, 60);
    EXPECT_EQ(road.WhichRoadLaneIsLessCrowded(4, 20, 1), 5);
    EXPECT_EQ(road.WhichRoadLaneIsLessCrowded(4, 20, 2), 2);
    EXPECT_FLOAT_EQ(road.Velocity(21, 3), 55);

    road.WriteShelter(30, 7, false);
    EXPECT_EQ(road.WhichRoadLaneHasLowestAirResistance(2, 29, 6), 6);
    EXPECT_EQ(road.WhichRoadLaneHasLowestAirResistance(7, 29, 6), 7);
    EXPECT_EQ(road.WhichRoadLaneHasLowestAirResistance(2, 40, 6), 2);
}

} // namespace
} // namespace Kwy
