#pragma once

#include "career/CompetitionStateData.h"
#include "engine/Task.h"

#include <vector>

namespace Kwy {

class Cyclist;
class Race;
struct RaceOrder;

// What a finished race leaves behind. Everything is written in one go, without a wait, so that a
// phone call cannot interrupt it.
class StageEnd {
public:
    explicit StageEnd(Race& race) : race(race) {}
    virtual ~StageEnd() = default;
    float playingTimeCounter = 0; // seconds of game time, without pauses

    virtual void Began() {}
    virtual void Record() {}
    virtual Task Advise(std::vector<RaceOrder> orders); // those that were given
    virtual void Left() {}                              // by the player, before its end
    virtual void SetSceneToLoadAfterStageFinished() {}

protected:
    Race& race;
};

// A race against others: it counts for the player's streak of victories.
class EventStageEnd : public StageEnd {
public:
    using StageEnd::StageEnd;
    void Record() override;
};

// A stage of the career: objectives, statistics, and, once the stage has earned a star, the results
// of all riders, their jerseys and their energy. Until then an older result stays; only the last
// stage always records its own, since that ends the tour.
class CareerStageEnd : public StageEnd {
public:
    CareerStageEnd(Race& race, EtapeObjectivesPtr objectives);

    void Began() override;
    void Record() override;
    Task Advise(std::vector<RaceOrder> orders) override; // if he missed a star and did not win
    void SetSceneToLoadAfterStageFinished() override;

private:
    void HandlingObjectives();
    void RecordStatistics(int& bestPlace);
    void SettleTour(bool hasStar);
    void RecordNeighbours();
    void RecordCyclists(bool hasStar); // without one they stay as rested as they were
    void HandlingEnergyAtStageEnd();

    EtapeObjectivesPtr objectives;
    EtapeDataPtr stage;
    CompetitionStatePtr competition;
};

} // namespace Kwy
