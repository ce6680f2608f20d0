#include "multiplayer/HeadToHeadLeaguesScreen.h"

#include "backend/model/Boards.h"
#include "base/Numbers.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/FeatureLessons.h"
#include "multiplayer/DuelTabs.h"
#include "multiplayer/HeadToHeadScoutingModal.h"
#include "multiplayer/LeagueTabs.h"
#include "multiplayer/MultiplayerMode.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "online/OrbituneManager.h"
#include "online/SpriteLoader.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/SoundManager.h"
#include "ui/ModalManager.h"
#include "ui/widgets/SliderButton.h"

namespace Kwy {

REGISTER_COMPONENT(HeadToHeadLeaguesScreen);

void HeadToHeadLeaguesScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(tabs, panels, play, rivals, group, leagues, best, leagueNameLabel, fansCountLabel,
         leagueBadgeImage, rivalsNotification, rivalsNotificationCountLabel, loadingIndicator);
    w.Action("Focus", &HeadToHeadLeaguesScreen::FocusOnTab);
}

// --- Tabs

void HeadToHeadLeaguesScreen::FocusOnTab(std::string tab) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    FocusOnScreen(HeadToHeadScreenType(ParseInt(tab)));
}

void HeadToHeadLeaguesScreen::FocusOnScreen(HeadToHeadScreenType screen) {
    shownTab = screen;
    for (std::size_t tab = 0; tab < tabs.size(); ++tab) {
        const bool isShown = tab == std::size_t(screen);
        isShown ? tabs[tab]->Enable() : tabs[tab]->Disable();
        panels[tab]->SetActive(isShown);
    }
}

void HeadToHeadLeaguesScreen::TransitionIn() {
    Phone::Current().analytics->Design("OneOnOne:Enter");
    AbstractScreen::TransitionIn();
}

// After a duel the screen opens with the ranking of the player's group.
void HeadToHeadLeaguesScreen::OnEnable() {
    AbstractScreen::OnEnable();
    MultiplayerStateData& state = MultiplayerState();
    FocusOnScreen(state.IsPlayingHeadToHeadMode ? HeadToHeadScreenType::LEAGUE_GROUP_RANKING
                                                : HeadToHeadScreenType::PLAY);
    ShowHeader();
    toRefresh = hasOpened = true;
}

// --- Data

void HeadToHeadLeaguesScreen::OnUpdate() {
    if (std::exchange(hasOpened, false)) // if a scene begins with it, OnEnable() comes twice
        MultiplayerState().IsPlayingHeadToHeadMode = false;
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.SetupHeadToHeadResultPopupIfNeeded();
    const bool isReady =
        backend.AllLeaguesDataInitialized() && backend.AllHeadToHeadDataInitialized();
    if (isReady && std::exchange(toRefresh, false))
        RefreshInternal();
    toRefresh |= !isReady || HasSeasonChanged() || shownTeam != MultiplayerState().SelectedTeam;
    backend.CheckLeagueSeasonEnd();
    loadingIndicator->SetActive(!isReady);
    play->AllowPlay(backend.AllHeadToHeadDataInitialized());
}

bool HeadToHeadLeaguesScreen::HasSeasonChanged() const {
    const auto season = OrbituneManager::Instance().GetMainLeagueLeaderboard();
    return OrbituneManager::Instance().AllLeaguesDataInitialized() &&
           currentLeagueSeasonLeaderboard && season &&
           currentLeagueSeasonLeaderboard->Expires != season->Expires;
}

void HeadToHeadLeaguesScreen::ShowHeader() {
    OrbituneManager& backend = OrbituneManager::Instance();
    const auto league = backend.GetPlayerLeague();
    fansCountLabel->text =
        GroupedText(PlayerProfile::Instance().GetLeagueScore()) + " " + Localized("ID_DUEL_FANS");
    leagueNameLabel->text = league ? OrbituneLeaguesManager::GetLeagueLocalizedName(league->Name)
                                   : Localized("ID_NOT_QUALIFIED_YET");
    SpriteLoader::LoadSprite(leagueBadgeImage, "leagues-badges-gfx",
                             league ? league->Name.value_or(Globals::DEFAULT_LEAGUE_INTERNAL_NAME)
                                    : Globals::DEFAULT_LEAGUE_INTERNAL_NAME);
    const int waiting = backend.GetHeadToHeadMatchesAwaiting();
    rivalsNotification->SetActive(waiting > 0);
    rivalsNotificationCountLabel->text = std::to_string(waiting);
}

void HeadToHeadLeaguesScreen::RefreshInternal() {
    OrbituneManager& backend = OrbituneManager::Instance();
    currentLeagueSeasonLeaderboard = backend.GetMainLeagueLeaderboard();
    shownTeam = MultiplayerState().SelectedTeam;
    ShowHeader();
    play->RefreshPlayer();
    rivals->Refresh(Bind([this](RivalPtr rival) { StartGame(rival); }),
                    Bind([this] { FocusOnScreen(HeadToHeadScreenType::PLAY); }));
    group->Refresh();
    leagues->Refresh();
    best->Refresh();
    play->startGameCallback = Bind([this](RivalPtr rival) { StartGame(rival); });
    play->rivalsCallback = Bind([this] { FocusOnScreen(HeadToHeadScreenType::RIVALS); });
    if (play->HasRival() || isSeeking || backend.ShouldBlockNewHeadToHeadRivals())
        return;
    // If the player has turned back before the start of a duel, he gets the same rival again.
    for (const RivalPtr& rival : OrbituneHeadToHeadManager::Current().HeadToHeadRivals)
        if (rival->MatchData.GamesPlayed() == 0 && !rival->MatchData.IsExpired())
            return play->OpponentChosen(rival);
    isSeeking = true;
    const auto league = backend.GetPlayerLeague();
    // An invented team would never answer, but the lesson says that the rival has his turn, too.
    backend.SelectNewRival(Bind([this](RivalPtr rival) {
                               isSeeking = false;
                               play->OpponentChosen(rival);
                           }),
                           league ? league->Name.value_or("") : "", false,
                           FeatureLessons::IsFirstDuel());
}

// --- The race

void HeadToHeadLeaguesScreen::StartGame(RivalPtr rival) {
    if (!rival || !OrbituneManager::Instance().AllHeadToHeadDataInitialized() ||
        rival->MatchData.IsExpired()) // the race would no longer count
        return;
    OrbituneManager::Instance().SetCurrentHeadToHeadRival(rival);
    if (Ride(MultiplayerStateData::HEAD_TO_HEAD))
        Phone::Current().analytics->Design("OneOnOne:Play");
}

void HeadToHeadLeaguesScreen::Scout(const RivalPtr& rival) {
    const Ref<HeadToHeadScoutingModal> popup = ModalManager::Find<HeadToHeadScoutingModal>();
    if (popup && rival)
        popup->Setup(MultiplayerState().SelectedTeam, *rival);
}

} // namespace Kwy
