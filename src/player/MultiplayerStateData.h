#pragma once

#include "player/StateRecord.h"

#include <memory>

namespace Kwy {

class TeamData;

// What the player has chosen for races against others, and what he rides right now. The records of
// events in it are kept as they are.
class MultiplayerStateData : public Player::StateRecord {
public:
    int SelectedTeamNumber = 0; // of the player's teams
    std::shared_ptr<TeamData> SelectedTeam;
    bool MultiplayerGameStarted = false;

    // Builds the team that races from that team's riders; a locked one gives way to the first.
    void SetSelectedTeam(int selectedTeamId, bool forClanEvent = false);

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    Value events; // the sections of features that are not there
};

} // namespace Kwy
