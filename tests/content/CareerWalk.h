#pragma once

#include <string>
#include <vector>

namespace Kwy {

// A stage of the career as a steady player comes to it. Coins are counted from the first day on.
struct CareerStep {
    int season = 0, competition = 0, stage = 0; // competition and stage by their order
    double earned = 0, needed = 0;              // for a team of the value that the stage recommends
    double dailies = 0; // coins from presents, free spins and tasks, beside the earned ones
    double neededWithEvents = 0;    // if he also wins a hunt's third pack and 100 parts a season
    int stars = 0, starsNeeded = 0; // to enter the competition
    double trainingDays = 0;        // since the first day, with a single slot
    double campShare = 0;           // cost of the necessary houses, of the coins left for the camp
    double buildingDays = 0;        // since the first day
    double speedRatio = 0;          // a computer rider's speed over that of such a team

    double Share() const { return needed / earned; }
    double ShareWithDailies() const { return needed / (earned + dailies); }
    double ShareWithEvents() const { return neededWithEvents / earned; }
};

// Walks through five seasons by the tables that the game has loaded. The player wins two stars at
// the first try and rides every second stage once more, three races a day. Four fifths of the coins
// go into riders and bikes, the rest into the camp and the actions of the race.
std::vector<CareerStep> WalkCareer();

std::string CareerTable(const std::vector<CareerStep>& steps); // a line a stage

} // namespace Kwy
