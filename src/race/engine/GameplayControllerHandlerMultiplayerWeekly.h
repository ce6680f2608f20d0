#pragma once

#include "race/engine/GameplayControllerHandlerNormal.h"

namespace Kwy {

// Every race against the teams of other players. It is ridden like a stage of the career; on weak
// phones the rival of a duel keeps all his riders, as the player does.
class GameplayControllerHandlerMultiplayerWeekly : public GameplayControllerHandlerNormal {
public:
    using GameplayControllerHandlerNormal::GameplayControllerHandlerNormal;

protected:
    void InstantiateCyclistsAndTeams() override;
    bool KeepsAllRiders(const Team& team) const override;
};

} // namespace Kwy
