#include "team/TeamSelectionWidget.h"

#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "team/CyclistCardView.h"
#include "team/ReplacementController.h"
#include "team/TeamController.h"
#include "team/Wording.h"
#include "tutorial/TutorialController.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(TeamSelectionWidget);

constexpr float SLIDE_SECONDS = 2, SLIDE_SPEED = 5;
constexpr float HIDDEN = -4000; // units to the side

Ref<TeamSelectionWidget> TeamSelectionWidget::InScene() {
    return App::Current().Find<TeamSelectionWidget>(true);
}

void TeamSelectionWidget::Wire(Wiring& w) {
    w("content", content);
    w("drawer", drawer);
    w.Action("OpenClicked", &TeamSelectionWidget::OpenClicked);
}

void TeamSelectionWidget::Make() {
    if (teamController)
        return;
    Object& made = content.Make(*drawer);
    teamController = currentTeamController = made.Find<TeamController>();
    replacementController = made.Find<ReplacementController>();
    selectedTeamNumberLabel = made.ById("selectedTeamNumberLabel")->Get<Text>();
    for (const auto& image : made.ById("selectedTeamCyclistsLeagueImages")->Children())
        selectedTeamCyclistsLeagueImages.push_back(image->Get<Image>());
    teamController->changeEnvironmentCallback =
        Bind([this](TeamController& panel) { ToggleReplacement(panel); });
    teamController->Build();
}

void TeamSelectionWidget::ToggleReplacement(TeamController& panel) {
    currentTeamController = &panel;
    replacementController->teamController = &panel;
}

bool TeamSelectionWidget::InReplace() const {
    return currentTeamController && currentTeamController->inReplace;
}

void TeamSelectionWidget::Show(bool show) {
    if (!show && !isOpened)
        return;
    Make();
    isOpened = show;
    drawer->SetActive(true);
    if (!place)
        place = drawer->Position();
    target = *place + Vector2{show ? 0 : HIDDEN, 0};
    if (show) {
        Refresh();
        UpdatedLeaderBadge();
    }
    ToTeamManagement();
    animationTimer = SLIDE_SECONDS;
}

// During the first lessons only when they are about the team.
void TeamSelectionWidget::OpenClicked() {
    if (TutorialController::IsMandatoryTutorialInProgress() &&
        !*TutorialController::OUTGAME_TUTORIAL_I && !*TutorialController::OUTGAME_TUTORIAL_II &&
        !*TutorialController::OUTGAME_TUTORIAL_III)
        return;
    Show(!isOpened);
}

void TeamSelectionWidget::HandleBackButton() {
    const bool isInside = currentTeamController && (currentTeamController->inReplace ||
                                                    currentTeamController->FlagSelectionOpened ||
                                                    currentTeamController->JerseyShopOpened);
    if (isInside)
        currentTeamController->ToTeamManagment(true);
    else
        Show(false);
}

void TeamSelectionWidget::DisableWidget(bool disable, bool force) {
    isVisible = !disable;
    forced = force;
    if (disable)
        Show(false);
}

void TeamSelectionWidget::ToTeamManagement() {
    if (teamController)
        teamController->ToTeamManagment(true);
}

void TeamSelectionWidget::Refresh() {
    if (!teamController)
        return;
    currentTeamController = teamController;
    replacementController->teamController = teamController;
    replacementController->ShowCyclistsInBusy();
    RefreshSelectedTeam();
    UpdatedLeaderBadge();
}

void TeamSelectionWidget::FullRefresh() {
    Refresh();
    if (teamController)
        teamController->FullRefresh();
}

// "1st Team", and how rare its riders are.
void TeamSelectionWidget::RefreshSelectedTeam() {
    MultiplayerStateData& races = GameDataManager::Instance().MultiplayerStateData();
    const int number = races.SelectedTeamNumber + 1;
    selectedTeamNumberLabel->text = std::to_string(number) + Helpers::GetRankSuffix(number) + " " +
                                    Localized("ID_RANKINGS_TEAM");
    const std::vector<CyclistDataPtr> riders = teamController->GetCurrentCyclists();
    for (std::size_t i = 0; i < selectedTeamCyclistsLeagueImages.size() && i < riders.size(); ++i)
        if (riders[i]->StaticData)
            selectedTeamCyclistsLeagueImages[i]->sprite =
                Picture::Named(RarityIcon(riders[i]->StaticData->LeagueLevel));
    races.SetSelectedTeam(races.SelectedTeamNumber);
}

bool TeamSelectionWidget::HaveNotCorrectTeamSelected() const {
    GameDataManager& data = GameDataManager::Instance();
    return data.MultiplayerStateData().SelectedTeamNumber >=
           data.PlayerStateData().LastUnlockedTeamSlot();
}

void TeamSelectionWidget::UpdatedLeaderBadge() {
    for (std::size_t i = 0; i < teamController->cardList.size(); ++i)
        if (Object* badge = teamController->cardList[i]->object->Parent()->ById("leaderBadge"))
            badge->SetActive(i == 0);
}

void TeamSelectionWidget::OnUpdate() {
    if (!teamController)
        return;
    Slide();
    if (InReplace()) {
        previouslySelectedTeamId = -1;
        return;
    }
    const int selected = GameDataManager::Instance().MultiplayerStateData().SelectedTeamNumber;
    if (selected == previouslySelectedTeamId || HaveNotCorrectTeamSelected())
        return; // one that is for sale may still be bought
    previouslySelectedTeamId = selected;
    RefreshSelectedTeam();
}

// Each frame a share of the way that is left.
void TeamSelectionWidget::Slide() {
    if (animationTimer <= 0)
        return;
    animationTimer -= FrameSeconds();
    const bool isOutside = !isOpened && drawer->Position().x < place->x - drawer->Area().width;
    if (animationTimer <= 0 || isOutside) {
        animationTimer = 0;
        drawer->SetPosition(target);
        drawer->SetActive(isOpened);
        return;
    }
    drawer->SetPosition(
        Mix(drawer->Position(), target, std::min(1.0f, FrameSeconds() * SLIDE_SPEED)));
}

} // namespace Kwy
