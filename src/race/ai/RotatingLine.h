#pragma once

#include "race/ai/ActionState.h"

#include <vector>

namespace Kwy {

// Riders who take turns in the wind. One pulls, the others follow on the outer lane and come back
// on the inner one, and at each exchange the last one goes to the front. A line has no object of
// its own: its members hold the same list, and the one who pulls keeps it in order.
class RotatingLine : public ActionState {
public:
    void OnEnterState() override;
    void UpdateState(float seconds) override;
    void OnExitState() override;

    // Whether he is the last one of the line, without counting this rider.
    bool IsLast(const Cyclist* ignoreCyclist) const;

protected:
    struct Turns {
        float pull;            // of his force
        float exchangeSeconds; // from one exchange to the next
        float secondsToShare;  // that are added, divided by the riders of the line
        Eagerness eagerness;
    };
    RotatingLine(Cyclist& cyclist, CyclistActionType action, Turns turns);

    virtual float Pull() const { return turns.pull; }
    bool IsLed() const { return leadingCyclist && leadingCyclist->Action() == action; }
    std::size_t LineLength() const { return line ? line->size() : 0; }
    const Turns turns;

private:
    void Gather(bool exchange);
    void Renumber(bool exchange = false);
    void BeginTurns(); // of the whole line
    void ResetTimers();
    float GetExchangeTime() const;
    void KeepPlaceInLine(float seconds);
    RotatingLine& Of(const Cyclist& member) const;

    int place = 0; // 0 pulls
    float exchangeTimer = 0, updateTimer = 0;
    std::shared_ptr<const std::vector<Cyclist*>> line;
    Cyclist* leadingCyclist = nullptr;
};

// How riders outside the peloton get on: everybody works a little.
class CyclistStateGroupShareEffort : public RotatingLine {
public:
    CyclistStateGroupShareEffort(Cyclist& cyclist, bool forScenario);
    bool IsPossible() override { return !IsInPeloton() && EnoughEnergy(); }
    bool IsFailed() override { return !IsPossible() || !IsLed(); }

private:
    float Pull() const override;
    bool forScenario;
};

class CyclistStateGroupMakeAPaceline : public RotatingLine {
public:
    explicit CyclistStateGroupMakeAPaceline(Cyclist& cyclist);
    bool IsPossible() override;
    bool IsFailed() override { return !EnoughEnergy() || !IsLed() || LineLength() < 2; }
};

} // namespace Kwy
