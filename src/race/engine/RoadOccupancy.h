#pragma once

#include "runtime/Globals.h"

#include <array>
#include <vector>

namespace Kwy {

// Who is where on the road, by half tiles and lanes: riders write themselves in after a step and
// read each other in the next one.
class RoadOccupancy {
public:
    explicit RoadOccupancy(int halfTiles) : rows(std::size_t(halfTiles)) {}

    int HalfTiles() const { return int(rows.size()); }
    int Riders(int halfTile, int lane) const { return At(halfTile).riders[std::size_t(lane)]; }
    bool IsFree(int halfTile, int lane) const { return Riders(halfTile, lane) == 0; }
    float Velocity(int halfTile, int lane) const {
        return At(halfTile).velocities[std::size_t(lane)];
    }

    void Write(int halfTile, int lane, float velocity);
    // The shelter behind a rider, on his lane and on those beside it. A peloton shelters better.
    void WriteShelter(int halfTile, int lane, bool inPeloton);
    void Clear();

    // How much of the wind a rider feels: 1 all of it, 0.2 in full shelter.
    float GetAirResistanceModifier(int halfTile, int lane) const;
    // Lanes up to this distance from the rider's own are looked at; at a tie his own wins, then the
    // nearest, then the lower one.
    int WhichRoadLaneIsLessCrowded(int currentLane, int halfTile, int distance) const;
    int WhichRoadLaneHasLowestAirResistance(int currentLane, int halfTile, int distance) const;

private:
    static constexpr int SIDEWAYS = 3; // lanes on either side that a rider shelters
    struct Row {
        std::array<int, Globals::ROAD_LANES_NUMBER + 2 * SIDEWAYS>
            shelter{}; // some beside the road
        std::array<int, Globals::ROAD_LANES_NUMBER> riders{};
        std::array<float, Globals::ROAD_LANES_NUMBER> velocities{}; // of the last one written
        bool isWritten = false;
    };
    const Row& At(int halfTile) const { return rows[std::size_t(halfTile)]; }
    Row& ToWrite(int halfTile);

    std::vector<Row> rows;
    std::vector<int> written; // so that clearing costs no more than writing
};

} // namespace Kwy
