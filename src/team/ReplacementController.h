#pragma once

#include "team/RiderSelectionFilters.h"

namespace Kwy {

class TeamController;

// All riders of the player, to choose the one who comes into the team.
class ReplacementController : public RiderSelectionFilters {
public:
    Ref<TeamController> teamController; // whose team is changed
    TeamDataPtr currentTeamData;        // the team that is changed

    void setCurrentTeam(const TeamDataPtr& team);
    void ShowCyclistsInBusy();
    void UpdateLocked(const std::vector<int>& cyclistIds); // shows these riders as not allowed

    void updateCardPage() override;
    bool buildCard(int cardID, int dataID) override;

private:
    void MarkTeam();
    void selectedCardID(int cyclistId);
};

} // namespace Kwy
