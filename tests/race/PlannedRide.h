#pragma once

#include "race/ai/PossibleActions.h"
#include "race/engine/Race.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace Kwy {

// The plan of a player who decides before the start and never looks at the race.
struct RidePlan {
    float escapeTiles = 220; // before the finish, where his leader escapes; 0: never
    float escapeShare = 0;   // the same as a share of the road, in place of the tiles
    // Without AUTO: he drinks as soon as he may and sprints at the end. Else he taps only for the
    // escape and the gate.
    bool byHand = false;
    float sprintTiles = 80;    // before the finish
    bool sprintsAgain = false; // from there on, whenever the card is up
    bool drinks = true;
    bool takesTurns = false;     // with his team, as long as their escape lives
    bool waitsForSprint = false; // until then AUTO is on

    // A gate before which he first plays `cardForGate`; 0: he rides only for the finish.
    int gateTile = 0;
    float tilesBeforeGate = 50;
    CyclistActionType cardForGate = CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE;
};

// How players ride who have improved the cards Supplies, Escape and Sprint: they escape where the
// hints advise it, then take each sprint that is offered in the last 16 km.
constexpr RidePlan SPRINT_AGAIN{
    .escapeShare = 1.0f / 3, .byHand = true, .sprintTiles = 162, .sprintsAgain = true};

// Puts a plan into practice: `ride.Step()` in place of `race.Step()`.
class PlannedRide {
public:
    PlannedRide(Race& race, RidePlan chosen) : race(race), plan(chosen) {
        if (plan.escapeShare > 0)
            plan.escapeTiles = plan.escapeShare * float(race.Map.LengthInTiles);
        if (plan.byHand && !plan.waitsForSprint)
            race.ToggleAutoplay();
    }

    void Step() {
        if (race.StepsDone() % STEPS_A_LOOK == 0)
            Look();
        race.Step();
    }

private:
    static constexpr int STEPS_A_LOOK = 10;

    void Look() {
        using enum CyclistActionType;
        Cyclist& leader = *race.PlayerLeader;
        if (leader.Finished)
            return;
        const float tiles = float(race.Map.LengthInTiles - leader.GetCurrentTile());
        const float tilesToGate = float(plan.gateTile - leader.GetCurrentTile());
        if (!hasGoneForGate && tilesToGate > 0 && tilesToGate <= plan.tilesBeforeGate)
            hasGoneForGate = Order(plan.cardForGate, leader);
        if (plan.escapeTiles > 0 && !hasEscaped && tiles <= plan.escapeTiles)
            hasEscaped = Order(OFFENSIVE_ESCAPE_FROM_PELOTON, leader);
        if (!plan.byHand)
            return;
        if (plan.takesTurns && hasEscaped && !hasSprinted)
            Order(GROUP_MAKE_A_PACELINE, leader);
        if (plan.waitsForSprint && race.AutoplayOn()) {
            if (tiles > plan.sprintTiles)
                return;
            race.ToggleAutoplay();
        }
        for (Cyclist* rider : race.PlayerCyclists)
            if (plan.drinks && !hasSupplies && rider != &leader)
                hasSupplies = Order(RECOVER_BRING_SUPPLIES, *rider);
        if ((!hasSprinted || plan.sprintsAgain) && tiles <= plan.sprintTiles)
            hasSprinted |= Order(SPRINTING_SPRINT_BEHIND_SOMEONE, leader);
    }

    // As a tap on his card: only what the card offers right now.
    bool Order(CyclistActionType action, Cyclist& rider) {
        const auto offered = GetPossibleActions(rider);
        if (std::find(offered.begin(), offered.end(), action) == offered.end())
            return false;
        race.PlayerTeam().ActionChosenByPlayer(action, rider, {});
        return true;
    }

    Race& race;
    RidePlan plan;
    bool hasGoneForGate = false, hasEscaped = false, hasSupplies = false, hasSprinted = false;
};

} // namespace Kwy
