#include "events/SpecialEventsScreen.h"

#include "base/Texts.h"
#include "career/CareerLook.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "events/ClaimFlight.h"
#include "events/CompetitionEventData.h"
#include "events/CupLook.h"
#include "events/SpecialEventRankingRow.h"
#include "events/SpecialEvents.h"
#include "menu/HubFeatures.h"
#include "multiplayer/ParticipationBarManager.h"
#include "multiplayer/Unsent.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "ui/widgets/Animations.h"

#include <algorithm>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(SpecialEventsScreen);

using enum JerseyType;
constexpr JerseyType TABS[] = {TIME_RANKING_JERSEY, SPRINT_RANKING_JERSEY, MOUNTAIN_RANKING_JERSEY};
constexpr const char* WORDS[] = {"time", "sprint", "mountain"}; // the scene's names for the tabs
constexpr std::size_t TOP = 3;
constexpr float LATE_ABOVE = 196, LATE_BELOW = 10; // above the button, and without it

void SpecialEventsScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(eventNameLabel, timeLeftCaption, timeLeftLabel, winsLabel, progressBar, goalIcons,
         goalAmounts, goalWins, goalHighlights, claimButton, continueButton, goButton, goAsWell,
         staminaCostLabels, jerseyImages, tabsOn, tabsOff, rankingHeader, rows, spacingElement,
         emptyLabel, lateLabel, retryButton, waitingWheel, tinted, claimFlight, bigRewardsHighlight,
         dailyGoalHighlight);
    w.Action("OnLaunchStage", &SpecialEventsScreen::OnLaunchStage);
    w.Action("ClaimEventReward", &SpecialEventsScreen::ClaimEventReward);
    w.Action("ContinueButtonClicked", &SpecialEventsScreen::FinishEvent);
    w.Action("ShowRanking", &SpecialEventsScreen::ShowRanking);
    w.Action("Retry", &SpecialEventsScreen::Setup);
}

std::shared_ptr<CompetitionEventData> SpecialEventsScreen::GetCurrentEventData() const {
    return MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(isSecondSlot);
}

// Points that he has won without a network change his places when they are sent.
void SpecialEventsScreen::OnStart() {
    AbstractScreen::OnStart();
    Unsent::AllSent().Add(Bind([this] {
        if (const auto cup = GetCurrentEventData(); cup && IsActive())
            cup->FetchCurrentLeaderboardsAndRanks(Bind([this] { BoardsRead(); }));
    }));
}

void SpecialEventsScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    isSecondSlot = MultiplayerState().IsPlayingCompetitionEventSecondSlot;
    currentRankingJersey = TIME_RANKING_JERSEY;
    // Two screens lead here, and back leads to the one that the player came from.
    const Ref<AbstractScreen> before = screenManager->getPrevScreen();
    isBackFromRace = !before;
    for (const char* door : {KWYScreenManager::MainScreen, KWYScreenManager::EventsScreen})
        if (before && before == screenManager->getScreen(door))
            customPrevScreen = before;
    const auto cup = GetCurrentEventData();
    wasRaceTooLate = cup && cup->WasLastRaceTooLate();
    Setup();
    Phone::Current().analytics->Design("CompEvent:Entered");
}

// One cup may follow the other while the screen is open.
void SpecialEventsScreen::ShowRules(CompetitionType rules) {
    for (std::size_t i = 0; i < jerseyImages.size(); ++i) // each tab has two
        Helpers::SetCorrectIngameJersey(*jerseyImages[i], rules, TABS[i / 2 % std::size(TABS)]);
    for (const Ref<Image>& image : tinted)
        image->color = CareerLook::HeadColor(rules);
}

// The record begins with the running stage. Only the ranking waits for the backend; all else is
// shown at once.
void SpecialEventsScreen::Setup() {
    if (const auto last = GetCurrentEventData(); last && last->IsDone())
        return FinishEvent(); // the next stage begins without a tap
    wasReadAgain = false;
    MultiplayerState().UpdateRecord(MultiplayerStateData::Slot(isSecondSlot));
    if (const auto cup = GetCurrentEventData(); cup && !cup->IsStarted && !cup->IsOver()) {
        cup->IsStarted = true;
        MultiplayerState().SaveToProfile();
    }
    const auto cup = GetCurrentEventData();
    const std::optional<CupNow> now = cup ? cup->Now() : std::nullopt;
    isReadingFinalPlaces = now && now->phase == CupNow::OVER;
    ShowRules(cup && cup->StaticData() ? cup->StaticData()->Type
                                       : CompetitionType::VELMARRE_RULES_COMPETITION);
    Refresh();
    if (!cup)
        return;
    ShowWaiting(true);
    retryButton->SetActive(false);
    emptyLabel->object->SetActive(false);
    spacingElement->SetActive(false);
    for (const Ref<SpecialEventRankingRow>& row : rows)
        row->Setup(nullptr, {});
    // If one ranking can't be read, he is told at once instead of after the other two.
    cup->FetchCurrentLeaderboardsAndRanks(Bind([this] { BoardsRead(); }), Bind([this](ErrorPtr) {
                                              RankingFailed(currentRankingJersey);
                                          }));
}

// Chooses a ranking in which the player has points. The one by victories comes first, but before
// his first victory only the others show what a race was good for.
static JerseyType RankingToBeProudOf(CompetitionEventData& cup) {
    if (cup.Yellow.Value() > 0 || (cup.Green.Value() <= 0 && cup.Polka.Value() <= 0))
        return TIME_RANKING_JERSEY;
    return cup.Polka.Value() <= 0 || (cup.Green.Value() > 0 && cup.Green.Rank() <= cup.Polka.Rank())
               ? SPRINT_RANKING_JERSEY
               : MOUNTAIN_RANKING_JERSEY;
}

void SpecialEventsScreen::BoardsRead() {
    const auto cup = GetCurrentEventData();
    if (!cup)
        return;
    if (std::exchange(isBackFromRace, false))
        currentRankingJersey = RankingToBeProudOf(*cup);
    const bool isNew = cup->Yellow.leaderboard && cup->Yellow.Rank() < 1;
    cup->SubmitZeroScores();
    Unsent::Send();
    Refresh();
    LoadRanking();
    if (isNew && !std::exchange(wasReadAgain, true))
        readingAgain = Start(ReadAgain());
}

// A new entry has no place yet.
Task SpecialEventsScreen::ReadAgain() {
    co_await RealSeconds(2);
    if (const auto cup = GetCurrentEventData())
        cup->FetchCurrentLeaderboardsAndRanks(Bind([this] { BoardsRead(); }));
}

// --- The goal and the buttons

void SpecialEventsScreen::ShowGoal(const CompetitionEventData& cup) {
    const auto& goals = cup.StaticData()->DailyGoalRewards;
    for (std::size_t tier = 0; tier < goals.size(); ++tier) {
        const ParticipationReward& goal = goals[tier];
        const char* icon = "icons/bike";
        int amount = goal.BikePartsToGive;
        if (goal.SoftCurrencyReward() > 0)
            icon = "icons/coin", amount = goal.SoftCurrencyReward();
        else if (goal.HardCurrencyReward() > 0)
            icon = "icons/cash", amount = goal.HardCurrencyReward();
        goalIcons[tier]->sprite = Picture::Named(icon);
        goalAmounts[tier]->text = std::to_string(amount);
        goalWins[tier]->text = std::to_string(goal.participationsNeeded);
        goalHighlights[tier]->SetActive(cup.GetDailyGoalRewardsToClaimIndex() == int(tier));
    }
    progressBar->SetObjectives(goals[0].participationsNeeded, goals[1].participationsNeeded,
                               goals[2].participationsNeeded);
    progressBar->SetParticipationCount(cup.StageVictoriesForDailyGoal);
    winsLabel->text =
        Helpers::WithValue(Localized("ID_WINS"), std::to_string(cup.StageVictoriesForDailyGoal));
    for (const Ref<Text>& label : staminaCostLabels)
        label->text = std::to_string(cup.StaticData()->StaminaCost);
}

void SpecialEventsScreen::Refresh() {
    const auto cup = GetCurrentEventData();
    if (cup && cup->StaticData())
        ShowGoal(*cup);
    lateLabel->text = wasRaceTooLate        ? Localized("ID_EVENT_CUP_TOO_LATE")
                      : Unsent::IsWaiting() ? Localized("ID_EVENT_SENT_LATER")
                                            : "";
    UpdateTime();
}

void SpecialEventsScreen::OnUpdate() {
    AbstractScreen::OnUpdate();
    if (!TimeIsUp(updateTimer, 1))
        return;
    // Right after a pause he may have opened a stage that has not begun: see UpdateRecord().
    if (GetCurrentEventData() &&
        MultiplayerState().UpdateRecord(MultiplayerStateData::Slot(isSecondSlot)))
        return Setup();
    UpdateTime();
}

void SpecialEventsScreen::UpdateTime() {
    const auto cup = GetCurrentEventData();
    const std::optional<CupNow> now = cup ? cup->Now() : std::nullopt;
    if (!now) {
        for (const Ref<Object>& button : {goButton, goAsWell, claimButton, continueButton})
            button->SetActive(false);
        return;
    }
    const bool isRunning = now->phase == CupNow::RUNNING, isFinal = now->phase == CupNow::OVER;
    // The places that were read before are not final. Until the backend has told the time, the
    // phone's clock may be wrong, and must not end a stage that still runs.
    if (isFinal && !isReadingFinalPlaces && ServerTime::IsUpdated())
        return Setup();
    isReadingFinalPlaces &= isFinal;
    const bool hasWon = cup->AreThereDailyGoalRewardsToClaim() ||
                        (isFinal && cup->AreThereWholeCompetitionRewardsToClaim());
    eventNameLabel->text = EventNameLocalized(now->stage->EventName);
    timeLeftCaption->text =
        isRunning || isFinal ? UpperCase(Localized("ID_TIME_LEFT")) : CupLook::RewardsTitle();
    timeLeftLabel->text = Helpers::GetTimeLeftString(now->left);
    goButton->SetActive(isRunning && !hasWon);
    goAsWell->SetActive(isRunning && hasWon);
    claimButton->SetActive(hasWon);
    continueButton->SetActive(!hasWon && isFinal);
    // The label takes the place of a missing button.
    lateLabel->object->SetActive(!isRunning || !hasWon);
    lateLabel->object->SetPosition({0, isRunning ? LATE_ABOVE : LATE_BELOW});
}

void SpecialEventsScreen::OnLaunchStage() {
    if (const auto cup = GetCurrentEventData())
        SpecialEvents::Ride(cup->Section());
}

// --- Rankings

void SpecialEventsScreen::ShowRanking(std::string jersey) {
    const auto word = std::find(std::begin(WORDS), std::end(WORDS), jersey);
    if (word == std::end(WORDS))
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    currentRankingJersey = TABS[word - std::begin(WORDS)];
    LoadRanking();
}

// Most answers come quickly, so the waiting wheel appears only after a moment.
void SpecialEventsScreen::ShowWaiting(bool isWaiting) {
    constexpr float SECONDS_OF_PATIENCE = 0.3f;
    showingWheel.Stop();
    if (isWaiting)
        showingWheel =
            AfterReal(SECONDS_OF_PATIENCE, Bind([this] { waitingWheel->SetActive(true); }));
    else
        waitingWheel->SetActive(false);
}

// Only the list waits. An answer for a tab that is no longer chosen is ignored.
void SpecialEventsScreen::LoadRanking() {
    const auto cup = GetCurrentEventData();
    if (!cup)
        return;
    for (std::size_t tab = 0; tab < std::size(TABS); ++tab) {
        tabsOn[tab]->SetActive(TABS[tab] == currentRankingJersey);
        tabsOff[tab]->SetActive(TABS[tab] != currentRankingJersey);
    }
    rankingHeader->text = Localized(
        currentRankingJersey == TIME_RANKING_JERSEY ? "ID_RANK_VICTORIES" : "ID_RANKINGS_POINTS");
    ShowWaiting(true);
    retryButton->SetActive(false);
    emptyLabel->object->SetActive(false);
    const JerseyType jersey = currentRankingJersey;
    if (!cup->BoardOf(jersey).leaderboard)
        return RankingFailed(jersey);
    cup->GetNeededScores(jersey, Bind([this, jersey](std::vector<EventBoard::Score> scores) {
                             UpdateRanking(jersey, std::move(scores));
                         }),
                         Bind([this, jersey](const ErrorPtr&) { RankingFailed(jersey); }));
}

void SpecialEventsScreen::UpdateRanking(JerseyType jersey, std::vector<EventBoard::Score> scores) {
    const auto cup = GetCurrentEventData();
    if (jersey != currentRankingJersey || !cup)
        return;
    ShowWaiting(false);
    emptyLabel->text = Localized("ID_EVENT_EMPTY_RANKING");
    emptyLabel->object->SetActive(scores.empty());
    spacingElement->SetActive(scores.size() > TOP);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const EventBoard::Score* score = i < scores.size() ? &scores[i] : nullptr;
        const int rank = score ? score->Rank.value_or(-1) : -1;
        rows[i]->Setup(score, {cup->GetRewardsForJersey(rank, jersey),
                               cup->GetCyclistRewardForRank(rank, jersey)});
    }
}

void SpecialEventsScreen::RankingFailed(JerseyType jersey) {
    if (jersey != currentRankingJersey)
        return;
    ShowWaiting(false);
    spacingElement->SetActive(false);
    for (const Ref<SpecialEventRankingRow>& row : rows)
        row->Setup(nullptr, {});
    emptyLabel->text = Localized("ID_EVENT_RANKING_FAILED");
    emptyLabel->object->SetActive(true);
    retryButton->SetActive(true);
}

// --- Rewards

void SpecialEventsScreen::ClaimEventReward() {
    const auto cup = GetCurrentEventData();
    claimButton->SetActive(false);
    if (!cup)
        return;
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    if (isReadingFinalPlaces && cup->AreThereWholeCompetitionRewardsToClaim()) {
        bigRewardsHighlight->Restart();
        return FinishEvent();
    }
    dailyGoalHighlight->Restart();
    ShowPayment(cup->ClaimParticipationReward(Bind([this] {
        if (const auto stage = GetCurrentEventData(); stage && stage->IsDone())
            FinishEvent();
        else
            Refresh();
    })));
}

// Flies coins and cash to their counters. Riders and parts have popups of their own.
void SpecialEventsScreen::ShowPayment(const ItemsCollection& claimed) {
    claimFlight->Fly(int(claimed.ValueOr(Globals::SOFT_KEY, 0)),
                     int(claimed.ValueOr(Globals::HARD_KEY, 0)));
}

// Removes the record of this stage, and begins with the next one.
void SpecialEventsScreen::FinishEvent() {
    const auto cup = GetCurrentEventData();
    if (!cup)
        return;
    if (cup->IsThisLastEventOfWholeCompetition() && !cup->WereAllRead())
        return Setup(); // reads the places again
    Helpers::ShowWaitingPopup(true);
    ShowPayment(cup->ClaimRewardsAndFinish(Bind([this](bool) { EventFinished(); })));
}

void SpecialEventsScreen::EventFinished() {
    Helpers::ShowWaitingPopup(false);
    const auto menu = KWYScreenManager::Instance();
    if (!menu)
        return;
    menu->refreshUI();
    if (MultiplayerState().CompetitionEventIsOngoing(isSecondSlot))
        return Setup();
    constexpr float SECONDS_TO_SEE_IT_FLY = 1.5f;
    Refresh();
    AfterReal(SECONDS_TO_SEE_IT_FLY, Bind([] {
                  if (const auto screens = KWYScreenManager::Instance();
                      screens && screens->IsCurrent(KWYScreenManager::SpecialEventsScreen))
                      screens->ToMainHub();
              }));
}

// After a race the menu opens the cup that was ridden, if it is still there.
FIRST_SCREEN(COMPETITION_EVENT) {
    MultiplayerStateData& state = MultiplayerState();
    const auto hasEvent = [&state](bool second) {
        return state.CurrentCompetitionEventData<CompetitionEventData>(second) ||
               state.CompetitionEventIsOngoing(second);
    };
    const bool first = hasEvent(false), second = hasEvent(true);
    if (!first)
        state.IsPlayingCompetitionEvent = false;
    if (!second)
        state.IsPlayingCompetitionEventSecondSlot = false;
    else if (!first)
        state.IsPlayingCompetitionEventSecondSlot = true;
    if (first && !second)
        state.IsPlayingCompetitionEvent = true;
    return first || second ? menu.getScreen(KWYScreenManager::SpecialEventsScreen) : nullptr;
}

} // namespace Kwy
