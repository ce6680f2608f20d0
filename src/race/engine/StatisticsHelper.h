#pragma once

#include "data/Kinds.h"

#include <vector>

namespace Kwy {

class Cyclist;
class Race;

// The rankings of this stage while it is ridden, the best rider first.
class StatisticsHelper {
public:
    explicit StatisticsHelper(Race& race) : race(race) {}

    std::vector<Cyclist*> TimeRanking, SprintRanking, MountainRanking, AdditionalRanking;

    void StartRanking();
    // Estimates the times of those who still ride, from gaps and speeds.
    void UpdateVirtualTimeRanking();
    // After he has won points. On equal points the one with less time in the competition is ahead.
    void ReorderSprintRanking(Cyclist& cyclist);
    void ReorderMountainRanking(Cyclist& cyclist);
    int GetMainRankingIndex(const Cyclist& cyclist) const; // his place by time, from 0

    std::vector<Cyclist*> Order(const std::vector<Cyclist*>& cyclists, JerseyType jerseyType) const;

private:
    Race& race;
};

} // namespace Kwy
