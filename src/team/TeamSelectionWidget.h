#pragma once

#include "ui/widgets/SideDrawer.h"

namespace Kwy {

class ReplacementController;
class TeamController;

// The menu's drawer with the player's teams.
class TeamSelectionWidget : public SideDrawer {
public:
    static Ref<TeamSelectionWidget> InScene(); // none in scenes without the drawer

    bool InReplace() const;
    Ref<TeamController> Drives() const { return currentTeamController; }

    void Show(bool show) override;
    void OpenClicked();
    void HandleBackButton() override;
    void ScreenChanges(const std::string& next) override;
    void Refresh();
    void FullRefresh();
    void RefreshSelectedTeam();
    void ToTeamManagement();
    bool HaveNotCorrectTeamSelected() const;
    void UpdatedLeaderBadge();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void Make();
    void ToggleReplacement(TeamController& panel);
    void UpdateAlloweds();

    Template content;
    Ref<TeamController> teamController, currentTeamController;
    Ref<ReplacementController> replacementController;
    Ref<Text> selectedTeamNumberLabel;
    std::vector<Ref<Image>> selectedTeamCyclistsLeagueImages;
    int previouslySelectedTeamId = -1;
};

} // namespace Kwy
