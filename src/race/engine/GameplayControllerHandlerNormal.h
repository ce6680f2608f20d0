#pragma once

#include "race/engine/GameplayControllerHandlerGeneric.h"

namespace Kwy {

// A stage of the career: its teams, its grid, and rankings that live through the race.
class GameplayControllerHandlerNormal : public GameplayControllerHandlerGeneric {
public:
    using GameplayControllerHandlerGeneric::GameplayControllerHandlerGeneric;

    void Start() override;

protected:
    void InstantiateCyclistsAndTeams() override;
    void SetStartPositionOfCyclists() override;
    void UpdateVirtualTimeRanking(float seconds) override;
    virtual bool KeepsAllRiders(const Team& team) const; // on weak phones

private:
    float virtualTimeRankingUpdateTimes; // seconds until the next look at the times
};

} // namespace Kwy
