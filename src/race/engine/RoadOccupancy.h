#pragma once

#include <cstdint>
#include <vector>

namespace Kwy {

// Who is where on the road, by half tiles and lanes: all riders write themselves in after a step
// and read each other in the next one.
class RoadOccupancy {
public:
    struct Cell {
        std::int32_t Shelter = 0;  // left by the riders ahead; 100 is all that counts
        std::int32_t Blockage = 0; // riders in it
        float Velocity = 0;        // of the last one written
    };

    explicit RoadOccupancy(int halfTiles);

    int HalfTiles() const { return halfTiles; }
    const Cell& At(int halfTile, int lane) const { return cells[Index(halfTile, lane)]; }
    void Write(int halfTile, int lane, float velocity);
    void WriteShelter(int halfTile, int lane, bool inPeloton);
    void Clear(); // only what was written

    // How much of the wind a rider feels: 1 all of it, 0.2 full shelter.
    float GetAirResistanceModifier(int halfTile, int lane) const;
    // Lanes up to this distance from the rider's own are looked at; at a tie his own wins, then the
    // nearest, then the lower one.
    int WhichRoadLaneIsLessCrowded(int currentLane, int halfTile, int distance) const;
    int WhichRoadLaneHasLowestAirResistance(int currentLane, int halfTile, int distance) const;

private:
    std::size_t Index(int halfTile, int lane) const;

    int halfTiles;
    std::vector<Cell> cells;
    std::vector<std::uint32_t> written;
};

} // namespace Kwy
