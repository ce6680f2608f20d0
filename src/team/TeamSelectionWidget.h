#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <optional>

namespace Kwy {

class ReplacementController;
class TeamController;

// The hub's drawer with the player's teams. It slides in over the menu; what is in it is made when
// it opens for the first time.
class TeamSelectionWidget : public Component {
public:
    static Ref<TeamSelectionWidget> InScene(); // none where there is no drawer

    bool IsVisible() const { return isVisible; }
    bool IsOpened() const { return isOpened; }
    bool InReplace() const;
    Ref<TeamController> Drives() const { return currentTeamController; }

    void Show(bool show);
    void OpenClicked();
    void CloseClicked() { Show(false); }
    void HandleBackButton();
    void DisableWidget(bool disable, bool force);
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
    void Slide();

    Template content;
    Ref<Object> drawer;
    Ref<TeamController> teamController, currentTeamController;
    Ref<ReplacementController> replacementController;
    Ref<Text> selectedTeamNumberLabel;
    std::vector<Ref<Image>> selectedTeamCyclistsLeagueImages;
    bool isVisible = true, forced = false, isOpened = false;
    int previouslySelectedTeamId = -1;
    std::optional<Vector2> place; // of the open drawer
    Vector2 target;
    float animationTimer = 0;
};

} // namespace Kwy
