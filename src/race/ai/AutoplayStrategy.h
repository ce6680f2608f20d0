#pragma once

#include "race/ai/LeaderStrategy.h"

#include <optional>

namespace Kwy {

struct EtapeObjectiveTierStaticData;

// Gives the player's orders while he looks on, and goes for the star that can be won next.
class CyclistAutoplayStrategyHandler : public LeaderStrategyHandler {
public:
    CyclistAutoplayStrategyHandler(Cyclist& cyclist, StrategyAims aims)
        : LeaderStrategyHandler(cyclist, aims, 0) {}
    bool ActionFinished(CyclistActionType action) override { return false; }
    void RevalidateAction(bool actionFinished) override;

protected:
    void TakeAction(bool actionFinished) override;

private:
    const EtapeObjectiveTierStaticData* WhichObjectiveToFocusOn();
    void FocusOnFinish();
    void FocusOnPoints(int targetPoints, bool mountain);
    // What he does himself and what one of his team does; none goes on as before.
    struct Orders {
        std::optional<CyclistActionType> own, teammate;
    };
    Orders AttackGate(float distance) const; // a share of the stage
    Orders RideTowardsGate(bool isEscapeRace) const;

    // This action, or the way back to the leader if he is doing it already.
    CyclistActionType InTurn(CyclistActionType action) const;
    CyclistActionType RideInEscapeRace(CyclistActionType inEscape) const;
    std::optional<CyclistActionType> CatchFirstGroup() const; // none when there is nobody to catch
    void Order(CyclistActionType action, Cyclist& rider);
    Cyclist* FindTeammateFor(CyclistActionType action) const;

    float ShareTo(float place) const; // of the stage, from him to there
    const Group& FirstGroup() const { return *cyclist.Race.GroupManager.Groups.front(); }
};

// How many gates it takes to win so many points, if one team takes all that it can at each.
int CalculateHowManyGatesNeededToGetPoints(bool mountain, int neededPoints, const RaceSetup& setup);

} // namespace Kwy
