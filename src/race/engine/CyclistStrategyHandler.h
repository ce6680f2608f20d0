#pragma once

#include "data/EventTables.h"

#include <memory>

namespace Kwy {

class Cyclist;
class Race;
class Team;
struct CyclistAIObjectiveStaticData;
struct Gate;

// What a team is after, as its riders are told.
struct StrategyAims {
    const CyclistAIObjectiveStaticData* Objective = nullptr;
    Gate* Poi = nullptr;      // the gate that matters now
    Cyclist* Rival = nullptr; // of another team
};

// Decides what a rider does next. This one leaves him alone.
class CyclistStrategyHandler {
public:
    CyclistStrategyHandler(Cyclist& cyclist, StrategyAims aims);
    virtual ~CyclistStrategyHandler() = default;

    virtual void Setup() {}
    virtual void Reset() {}
    virtual void Reset(Gate* poi, Cyclist* rival);
    virtual void Update(float seconds) {}
    // True: the next action has been chosen already.
    virtual bool ActionFinished(CyclistActionType action) { return false; }
    virtual void RevalidateAction(bool actionFinished) {}
    virtual bool IsEscapeScenario() const { return false; }
    virtual bool ShouldBeInterestedByMountainGates() const;

    Cyclist& GetCyclist() const { return cyclist; }
    StrategyAims Aims;
    bool IsStrategyExecutor = false; // he leads his team

protected:
    Cyclist& cyclist;
};

// The kinds of strategies, by who needs them.
enum class StrategyType {
    NONE, // does nothing
    TEAMMATE,
    TEAMMATE_WIN_BY_FINAL_SPRINT,
    TEAMMATE_WIN_BY_ESCAPE,
    TEAMMATE_FOCUS_ON_POINTS,
    EXECUTOR,
    AUTOPLAY,
    SCENARIO_ESCAPE,
    SCENARIO_BIG_ESCAPE,
    SCENARIO_PELOTON_SPEED_UP
};
std::unique_ptr<CyclistStrategyHandler> MakeStrategyHandler(StrategyType type, Cyclist& cyclist,
                                                            StrategyAims aims);

// What a team goes for, and who and what matters to it on the way.
namespace AIManager {
const CyclistAIObjectiveStaticData* SelectObjectiveForTeam(const Race& race, const Team& team);
CyclistAIObjectiveType TypeOf(const CyclistAIObjectiveStaticData& objective);
Gate* GetPointOfInterest(const CyclistAIObjectiveStaticData* objective, Cyclist& cyclist);
Cyclist* GetRival(const CyclistAIObjectiveStaticData* objective, const Cyclist& cyclist);
} // namespace AIManager

} // namespace Kwy
