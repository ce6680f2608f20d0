#include "race/engine/RoadOccupancy.h"

#include <algorithm>

namespace Kwy {

namespace {

constexpr int LANES = Globals::ROAD_LANES_NUMBER;
constexpr int BEHIND = 6; // half tiles that a rider shelters
constexpr int ACROSS = 7; // lanes
constexpr float IN_PELOTON = 1.5f;

// By whether it is the peloton, half tiles behind the rider and lanes beside him.
using Shelter = std::array<std::array<std::array<int, ACROSS>, BEHIND>, 2>;

constexpr Shelter SHELTER = [] {
    Shelter shelter{};
    for (int peloton = 0; peloton < 2; ++peloton)
        for (int behind = 0; behind < BEHIND; ++behind)
            for (int lane = 0; lane < ACROSS; ++lane) {
                const int beside = lane < ACROSS / 2 ? ACROSS / 2 - lane : lane - ACROSS / 2;
                shelter[peloton][behind][lane] =
                    int(Globals::AIR_RESISTANCE_BUBBLE / float(behind + 1) /
                        float(std::max(beside, 1)) * (peloton ? IN_PELOTON : 1));
            }
    return shelter;
}();

} // namespace

RoadOccupancy::Row& RoadOccupancy::ToWrite(int halfTile) {
    Row& row = rows[std::size_t(halfTile)];
    if (!row.isWritten) {
        row.isWritten = true;
        written.push_back(halfTile);
    }
    return row;
}

void RoadOccupancy::Write(int halfTile, int lane, float velocity) {
    if (halfTile < 1 || halfTile >= HalfTiles())
        return;
    Row& row = ToWrite(halfTile);
    ++row.riders[std::size_t(lane)];
    row.velocities[std::size_t(lane)] = velocity;
}

void RoadOccupancy::WriteShelter(int halfTile, int lane, bool inPeloton) {
    for (int behind = 0; behind < BEHIND; ++behind) {
        const int at = halfTile - behind - 1;
        if (at < 0 || at >= HalfTiles())
            continue;
        int* shelter = ToWrite(at).shelter.data() + lane;
        const auto& left = SHELTER[inPeloton][std::size_t(behind)];
        for (int i = 0; i < ACROSS; ++i)
            shelter[i] += left[std::size_t(i)];
    }
}

void RoadOccupancy::Clear() {
    for (int halfTile : written)
        rows[std::size_t(halfTile)] = {};
    written.clear();
}

float RoadOccupancy::GetAirResistanceModifier(int halfTile, int lane) const {
    if (halfTile <= 0 || halfTile >= HalfTiles() - 1)
        return 1;
    const int shelter = At(halfTile).shelter[std::size_t(lane + SIDEWAYS)];
    return float(shelter) >= Globals::AIR_RESISTANCE_BUBBLE_MAX ? 0.2f
                                                                : 1 - 0.008f * float(shelter);
}

int RoadOccupancy::WhichRoadLaneIsLessCrowded(int currentLane, int halfTile, int distance) const {
    const auto& here = At(halfTile).riders;
    const auto& ahead = At(halfTile + 1).riders;
    int best = currentLane;
    int count = here[std::size_t(best)] - 1; // without the rider himself
    for (int away = 1; away <= distance; ++away)
        for (const int lane : {currentLane - away, currentLane + away}) {
            if (lane < 0 || lane >= LANES)
                continue;
            const int riders = here[std::size_t(lane)];
            if (riders < count ||
                (riders == count && ahead[std::size_t(lane)] < ahead[std::size_t(best)])) {
                best = lane;
                count = riders;
            }
        }
    return best;
}

int RoadOccupancy::WhichRoadLaneHasLowestAirResistance(int currentLane, int halfTile,
                                                       int distance) const {
    const int* shelter = At(halfTile).shelter.data() + SIDEWAYS;
    int best = currentLane;
    for (int away = 1; away <= distance; ++away) {
        if (const int lane = currentLane - away; lane >= 0 && shelter[lane] > shelter[best])
            best = lane;
        if (const int lane = currentLane + away; lane < LANES && shelter[lane] > shelter[best])
            best = lane;
    }
    return best;
}

} // namespace Kwy
