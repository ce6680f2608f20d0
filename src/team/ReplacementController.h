#pragma once

#include "team/RiderSelectionFilters.h"

namespace Kwy {

class TeamController;

// All riders of the player, to pick the one who comes into the team.
class ReplacementController : public RiderSelectionFilters {
public:
    Ref<TeamController> teamController; // that it serves
    TeamDataPtr currentTeamData;        // that is being changed

    void setCurrentTeam(const TeamDataPtr& team);
    void ShowCyclistsInBusy();
    void UpdateLocked(const std::vector<int>& cyclistIds); // who may not come in

    void updateCardPage() override;
    bool buildCard(int cardID, int dataID) override;

private:
    void MarkTeam();
    void selectedCardID(int cyclistId);
};

} // namespace Kwy
