#pragma once

#include "data/EventTables.h"
#include "race/ai/NeuralNetwork.h"

#include <string>

namespace Kwy {

// What a team can be after, with the network by which its leader goes for it. Shared by all teams
// and races of a run.
struct CyclistAIObjectiveStaticData {
    CyclistAIObjectiveType Type;
    NetworkPtr NeuralNetwork; // none: the leader has no plan

    // Half of the teams of a competition go for the win, the others for points.
    bool IsPossible(const EtapeStaticData& stage, int teamIndex) const;
};

// The name under which its network is downloaded.
std::string GetCyclistAIObjectiveFileName(CyclistAIObjectiveType type);

} // namespace Kwy
