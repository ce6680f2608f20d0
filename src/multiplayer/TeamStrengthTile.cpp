#include "multiplayer/TeamStrengthTile.h"

#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/MultiplayerStateData.h"
#include "team/OverdueClaims.h"
#include "team/TeamData.h"
#include "team/TeamSelectionWidget.h"

namespace Kwy {

REGISTER_COMPONENT(TeamStrengthTile);

void TeamStrengthTile::Wire(Wiring& w) {
    WIRE(numberLabel, strengthLabel);
    w.Action("OpenDrawer", &TeamStrengthTile::OpenDrawer);
}

void TeamStrengthTile::ChooseTeamAgain() {
    MultiplayerStateData& state = MultiplayerState();
    state.SetSelectedTeam(state.SelectedTeamNumber);
}

void TeamStrengthTile::OnEnable() {
    Refresh();
    ClaimWhatIsDone(Bind([this] { Refresh(); }));
}

void TeamStrengthTile::Refresh() {
    if (!GameDataManager::Instance().isDynamicDataLoaded)
        return;
    ChooseTeamAgain();
    const MultiplayerStateData& state = MultiplayerState();
    numberLabel->text = std::to_string(state.SelectedTeamNumber + 1);
    strengthLabel->text =
        state.SelectedTeam ? std::to_string(state.SelectedTeam->GetValueAsInteger()) : "";
}

void TeamStrengthTile::OnUpdate() {
    const Ref<TeamSelectionWidget> drawer = TeamSelectionWidget::InScene();
    const bool isOpen = drawer && drawer->IsOpened();
    if (wasDrawerOpen && !isOpen)
        Refresh();
    wasDrawerOpen = isOpen;
}

void TeamStrengthTile::OpenDrawer() {
    if (const Ref<TeamSelectionWidget> drawer = TeamSelectionWidget::InScene())
        drawer->OpenClicked();
}

} // namespace Kwy
