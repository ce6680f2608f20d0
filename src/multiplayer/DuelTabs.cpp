#include "multiplayer/DuelTabs.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/RiderPicture.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/TeamView.h"
#include "online/OrbituneManager.h"
#include "player/MultiplayerStateData.h"
#include "runtime/ServerTime.h"
#include "team/RiderLook.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(HeadToHeadLeaguesScreenPlay);
REGISTER_COMPONENT(HeadToHeadLeaguesRivalRow);
REGISTER_COMPONENT(HeadToHeadLeaguesScreenRivals);

constexpr int DUELS_A_FRAME = 5;

// --- The next duel

void HeadToHeadLeaguesScreenPlay::Wire(Wiring& w) {
    WIRE(mainContainer, tooManyRivalsInfo, loaderIcon, playerTeam, rivalTeam, playerArrow,
         playerRider, rivalRider, softReward, xpReward, fansReward, staminaCostLabel, scoutButton,
         playButton);
    WIRE_OPTIONAL(opponentLoadingMinTime);
    w.Action("Scout", &HeadToHeadLeaguesScreenPlay::ScoutTapped);
    w.Action("Play", &HeadToHeadLeaguesScreenPlay::PlayTapped);
    w.Action("ToRivals", &HeadToHeadLeaguesScreenPlay::RivalsTapped);
}

static CyclistDataPtr ChosenLeader(const TeamDataPtr& team) {
    for (const CyclistDataPtr& rider : team ? team->Cyclists : std::vector<CyclistDataPtr>())
        if (rider->IsPlayerSelectedLeader && rider->StaticData)
            return rider;
    return nullptr;
}

static void Dress(RiderPicture& picture, const CyclistDataPtr& leader, const JerseyPtr& jersey) {
    if (!leader || !jersey)
        return;
    picture.pose.clip = "fastest_biker";
    picture.pose.colors = DressedIn(jersey);
    picture.pose.colors.skin = leader->StaticData->Skin;
}

void HeadToHeadLeaguesScreenPlay::OnEnable() {
    RefreshPlayer();
}

void HeadToHeadLeaguesScreenPlay::RefreshPlayer() {
    const TeamDataPtr& team = MultiplayerState().SelectedTeam;
    playerTeam->ShowPlayer();
    if (team)
        Dress(*playerRider, ChosenLeader(team), team->Jersey());
    staminaCostLabel->text = std::to_string(OrbituneHeadToHeadManager::StaminaCost());
    ShowRewards();
    CompareStrengths();
}

void HeadToHeadLeaguesScreenPlay::ShowRewards() {
    const OrbituneLeaguesManager& manager = OrbituneLeaguesManager::Current();
    if (manager.LeagueInfoList.empty())
        return;
    const OrbituneLeagueStaticData* league = manager.GetPlayerLeagueStaticData();
    if (!league)
        return;
    const auto amount = [](int number, const char* unit) {
        return "+" + GroupedText(number) + " " + Localized(unit);
    };
    softReward->text = amount(league->HeadToHeadMatchSoftReward, "ID_DUEL_COINS");
    xpReward->text = amount(league->HeadToHeadMatchXpReward, "ID_DUEL_EXPERIENCE");
    fansReward->text = amount(
        OrbituneLeaguesManager::GetFansAtStakeInHeadToHeadMatchInLeague(league->LeagueInternalName),
        "ID_DUEL_FANS");
}

bool HeadToHeadLeaguesScreenPlay::HasRival() const {
    return selectedRival && !selectedRival->MatchData.IsExpired();
}

void HeadToHeadLeaguesScreenPlay::OpponentChosen(RivalPtr rival) {
    selectedRival = std::move(rival);
    isShown = false;
}

void HeadToHeadLeaguesScreenPlay::AllowPlay(bool allowed) {
    playButton->interactable = allowed && isShown;
    scoutButton->interactable = isShown;
}

void HeadToHeadLeaguesScreenPlay::OnUpdate() {
    const bool isFull = OrbituneManager::Instance().ShouldBlockNewHeadToHeadRivals();
    tooManyRivalsInfo->SetActive(isFull);
    mainContainer->SetActive(!isFull);
    if (isShown)
        return;
    searchedFor += RealFrameSeconds();
    if (selectedRival && searchedFor >= opponentLoadingMinTime)
        SetOpponent();
    else
        ShowSearch();
}

// Names change quickly until a rival is found.
void HeadToHeadLeaguesScreenPlay::ShowSearch() {
    loaderIcon->SetActive(true);
    const auto& names = GameDataManager::Instance().TournamentsFakePlayerList;
    if (names.empty() || !TimeIsUp(nameTimer, 0.1f))
        return;
    Random random;
    rivalTeam->Show({random.Choice(names).Name, random.Between(10, 98), "", 0, nullptr});
}

void HeadToHeadLeaguesScreenPlay::SetOpponent() {
    isShown = true;
    loaderIcon->SetActive(false);
    rivalTeam->ShowRival(*selectedRival);
    Dress(*rivalRider, ChosenLeader(selectedRival->Team), selectedRival->Team->Jersey());
    CompareStrengths();
}

void HeadToHeadLeaguesScreenPlay::CompareStrengths() {
    const TeamDataPtr& own = MultiplayerState().SelectedTeam;
    const int difference =
        isShown && own ? own->GetValueAsInteger() - selectedRival->Team->GetValueAsInteger() : 0;
    const Color color = Theme::ColorNamed(difference > 0   ? "deep-leaf"
                                          : difference < 0 ? "deep-berry"
                                                           : "ink");
    playerTeam->paramsLabel->color = playerArrow->color = color;
    playerArrow->object->SetActive(difference != 0);
    playerArrow->object->SetAngle(difference < 0 ? 180 : 0);
}

void HeadToHeadLeaguesScreenPlay::ScoutTapped() {
    if (isShown)
        HeadToHeadLeaguesScreen::Scout(selectedRival);
}

void HeadToHeadLeaguesScreenPlay::PlayTapped() {
    if (isShown)
        startGameCallback(selectedRival);
}

// --- Running duels

void HeadToHeadLeaguesRivalRow::Wire(Wiring& w) {
    WIRE(playerTeam, rivalTeam, playButton, playLaterButton, matchesCountLabel, winsCountLabel,
         lastTurnLabel, expirationLabel, fansEarnedOrLostLabel);
    w.Action("Play", &HeadToHeadLeaguesRivalRow::PlayTapped);
}

void HeadToHeadLeaguesRivalRow::Build(const RivalPtr& rival, bool isFirst,
                                      Callback<void(RivalPtr)> startGameCallback) {
    rivalReference = rival;
    startGame = std::move(startGameCallback);
    const HeadToHeadMatchData& match = rival->MatchData;
    playerTeam->ShowPlayer();
    rivalTeam->ShowRival(*rival);
    matchesCountLabel->text =
        fmt::format("{} {}/{}", Localized("ID_MATCHES"), match.GamesPlayed(),
                    GameDataManager::Instance().HeadToHeadStaticData.RemachesCount);
    winsCountLabel->text =
        fmt::format("{} {} {}", match.WonBy(false), Localized("ID_WINS"), match.WonBy(true));
    playButton->object->SetActive(match.IsPlayerTurn() && isFirst);
    playLaterButton->object->SetActive(match.IsPlayerTurn() && !isFirst);
    lastTurnLabel->text = Helpers::GetTimeAgoString(ServerTime::Now() - match.LastTurnDate);
    const int fans = match.FansOf(true);
    fansEarnedOrLostLabel->text =
        fans == 0
            ? "0"
            : fmt::format("{} {}", Localized(fans > 0 ? "ID_EARNED" : "ID_LOST"), std::abs(fans));
    fansEarnedOrLostLabel->color = Theme::ColorNamed(fans > 0   ? "deep-leaf"
                                                     : fans < 0 ? "deep-berry"
                                                                : "asphalt-6");
    ShowTimeLeft();
}

void HeadToHeadLeaguesRivalRow::ShowTimeLeft() {
    const TimeSpan left = rivalReference->MatchData.ExpirationDate - ServerTime::Now();
    expirationLabel->text =
        left > TimeSpan() ? Helpers::GetTimeLeftString(left) : Localized("ID_EXPIRED");
}

void HeadToHeadLeaguesRivalRow::OnUpdate() {
    if (rivalReference && TimeIsUp(expirationLabelUpdateTimer, 1))
        ShowTimeLeft();
}

void HeadToHeadLeaguesScreenRivals::Wire(Wiring& w) {
    WIRE(content, noRivalInfo, yourTurnHeader, rivalsTurnHeader, rowTemplate);
    w.Action("ToDuel", &HeadToHeadLeaguesScreenRivals::ToDuel);
}

void HeadToHeadLeaguesScreenRivals::Refresh(Callback<void(RivalPtr)> startGame, Callback<> toDuel) {
    startGameCallback = std::move(startGame);
    duelCallback = std::move(toDuel);
    std::vector<RivalPtr> shown = OrbituneManager::Instance().GetCurrentRivalsData();
    std::ranges::stable_sort(shown, [](const RivalPtr& a, const RivalPtr& b) {
        const bool mine = a->MatchData.IsPlayerTurn(), others = b->MatchData.IsPlayerTurn();
        return mine != others ? mine : a->MatchData.ExpirationDate < b->MatchData.ExpirationDate;
    });
    noRivalInfo->SetActive(shown.empty());
    filling.Stop();
    waiting = std::move(shown);
    if (IsActive())
        OnEnable();
}

// The rows are created when the page is first visible.
void HeadToHeadLeaguesScreenRivals::OnEnable() {
    if (waiting)
        Start(filling, Fill(*std::exchange(waiting, {})));
}

Task HeadToHeadLeaguesScreenRivals::Fill(std::vector<RivalPtr> shown) {
    const std::size_t mine = std::size_t(std::ranges::count_if(
        shown, [](const RivalPtr& rival) { return rival->MatchData.IsPlayerTurn(); }));
    yourTurnHeader->SetActive(mine > 0);
    rivalsTurnHeader->SetActive(mine < shown.size());
    for (std::size_t i = shown.size(); i < rows.size(); ++i)
        rows[i]->object->SetActive(false);
    for (std::size_t i = 0; i < shown.size(); ++i) {
        if (i > 0 && i % DUELS_A_FRAME == 0) {
            Arrange(mine);
            co_await NextFrame();
        }
        if (i == rows.size())
            rows.push_back(rowTemplate.Make(*content).Get<HeadToHeadLeaguesRivalRow>());
        rows[i]->object->SetActive(true);
        rows[i]->Build(shown[i], i == 0, startGameCallback);
    }
    Arrange(mine);
}

// Puts each group of rows below its heading.
void HeadToHeadLeaguesScreenRivals::Arrange(std::size_t mine) {
    yourTurnHeader->MoveToFront();
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (i == mine)
            rivalsTurnHeader->MoveToFront();
        rows[i]->object->MoveToFront();
    }
}

} // namespace Kwy
