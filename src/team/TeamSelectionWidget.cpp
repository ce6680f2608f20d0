#include "team/TeamSelectionWidget.h"

#include "base/Find.h"
#include "base/PerRun.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"
#include "team/CyclistCardView.h"
#include "team/ReplacementController.h"
#include "team/TeamController.h"
#include "team/Wording.h"

namespace Kwy {

REGISTER_COMPONENT(TeamSelectionWidget);

// Kept, since it is asked for in each frame and searching a scene takes long.
static const PerRun<Ref<TeamSelectionWidget>> ofScene;

Ref<TeamSelectionWidget> TeamSelectionWidget::InScene() {
    if (!*ofScene)
        *ofScene = App::Current().Find<TeamSelectionWidget>(true);
    return *ofScene;
}

void TeamSelectionWidget::Wire(Wiring& w) {
    SideDrawer::Wire(w);
    WIRE(content);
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
    teamController->changeTeamSetCallback = Bind([this] { UpdateAlloweds(); });
    teamController->Build();
}

void TeamSelectionWidget::ToggleReplacement(TeamController& panel) {
    currentTeamController = &panel;
    replacementController->teamController = &panel;
    UpdateAlloweds();
}

// Shows the present state of the team's cards, none of them locked.
void TeamSelectionWidget::UpdateAlloweds() {
    for (const Ref<CyclistCardView>& card : currentTeamController->cardList) {
        card->updateState();
        card->removeNotAllowedState();
    }
}

bool TeamSelectionWidget::InReplace() const {
    return currentTeamController && currentTeamController->inReplace;
}

void TeamSelectionWidget::Show(bool show) {
    if (!show && !IsOpened())
        return;
    Make();
    Slide(show);
    if (show) {
        FullRefresh();
        UpdatedLeaderBadge();
    }
    ToTeamManagement();
}

// During the first lessons the drawer opens only in those that are about the team.
void TeamSelectionWidget::OpenClicked() {
    if (RunningLesson::IsMandatoryTutorialInProgress() && !*RunningLesson::OUTGAME_TUTORIAL_I &&
        !*RunningLesson::OUTGAME_TUTORIAL_II && !*RunningLesson::OUTGAME_TUTORIAL_III)
        return;
    Show(!IsOpened());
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

void TeamSelectionWidget::ScreenChanges(const std::string& next) {
    using Menu = KWYScreenManager;
    constexpr const char* WITHOUT_TEAM[] = {Menu::StageScreen,          Menu::ShopScreen,
                                            Menu::WheelOfFortuneScreen, Menu::ClanScreen,
                                            Menu::DailyTasksScreen,     Menu::SponsorsScreen,
                                            Menu::RiderMarket,          Menu::BikeMarket,
                                            Menu::PlayerDetailsScreen,  Menu::SettingsScreen};
    DisableWidget(Contains(WITHOUT_TEAM, next), true);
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

// "Team 1", and the rarity of its riders.
void TeamSelectionWidget::RefreshSelectedTeam() {
    MultiplayerStateData& races = MultiplayerState();
    const int number = races.SelectedTeamNumber + 1;
    selectedTeamNumberLabel->text = Localized("ID_RANKINGS_TEAM") + " " + std::to_string(number);
    const std::vector<CyclistDataPtr> riders = teamController->GetCurrentCyclists();
    for (std::size_t i = 0; i < selectedTeamCyclistsLeagueImages.size() && i < riders.size(); ++i)
        if (riders[i]->StaticData)
            selectedTeamCyclistsLeagueImages[i]->sprite =
                Picture::Named(RarityIcon(riders[i]->StaticData->LeagueLevel));
    races.SetSelectedTeam(races.SelectedTeamNumber);
}

bool TeamSelectionWidget::HaveNotCorrectTeamSelected() const {
    return MultiplayerState().SelectedTeamNumber >= PlayerState().LastUnlockedTeamSlot();
}

void TeamSelectionWidget::UpdatedLeaderBadge() {
    for (std::size_t i = 0; i < teamController->cardList.size(); ++i)
        if (Object* badge = teamController->cardList[i]->object->Parent()->ById("leaderBadge"))
            badge->SetActive(i == 0);
}

void TeamSelectionWidget::OnUpdate() {
    SideDrawer::OnUpdate();
    if (!teamController)
        return;
    if (InReplace()) {
        previouslySelectedTeamId = -1;
        return;
    }
    const int selected = MultiplayerState().SelectedTeamNumber;
    if (selected == previouslySelectedTeamId || HaveNotCorrectTeamSelected())
        return; // the player may still buy the shown team
    previouslySelectedTeamId = selected;
    RefreshSelectedTeam();
}

} // namespace Kwy
