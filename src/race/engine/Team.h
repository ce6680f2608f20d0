#pragma once

#include "data/Kinds.h"
#include "race/engine/CyclistState.h"
#include "race/engine/RaceSetup.h"

#include <vector>

namespace Kwy {

class Cyclist;
class CyclistStrategyHandler;
class Race;

// A team on the road: its riders, its leader and what it is after.
class Team {
public:
    Team(Kwy::Race& race, const StartingTeam& start, int index)
        : Race(race), Start(start), Index(index) {}

    Kwy::Race& Race;
    const StartingTeam& Start;
    const int Index;        // among the teams of the competition
    int StrengthIndex = -1; // among the computer teams, the strongest first; -1 for the player's
    Cyclist* Leader = nullptr;
    std::vector<Cyclist*> Cyclists;
    std::vector<Cyclist*> InactiveCyclists; // kept off the road on weak phones

    bool IsPlayerTeam() const { return Start.IsPlayerTeam; }
    void AddCyclist(Cyclist& cyclist);

    // The rider who goes for the team's objective, and how.
    Cyclist* StrategyExecutor() const;
    void AssignStrategyExecutorHandler(CyclistStrategyHandler* handler) {
        executorStrategy = handler;
    }
    bool ShouldUseLessEnergyBecauseScenario() const;

    void Update(); // chooses the objective, once
    void RevalidateStrategy();

    // An order of the player or of his autoplay: for the whole team or for one rider.
    void ActionChosenByPlayer(CyclistActionType action, Cyclist& cyclist,
                              CyclistState::Request request);

    void CalculateValuesForInactives();
    float TotalVirtualTime();

private:
    void GiveToOneRider(CyclistActionType action, Cyclist& cyclist, CyclistState::Request request);
    void AssignStrategiesToTheTeamMembers(Cyclist* executor,
                                          const CyclistAIObjectiveStaticData* objective);

    CyclistStrategyHandler* executorStrategy = nullptr;
    bool strategyRevalidated = false;
};

} // namespace Kwy
