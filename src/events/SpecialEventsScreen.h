#pragma once

#include "data/Kinds.h"
#include "multiplayer/EventBoard.h"
#include "ui/AbstractScreen.h"

#include <memory>
#include <vector>

namespace Kwy {

class ClaimFlight;
class CompetitionEventData;
class GenericAnimationColorChange;
class ParticipationBarManager;
class SpecialEventRankingRow;

// A stage of a cup: its goal, a number of victories, the three rankings of the cup with the reward
// of each place, and the start button.
class SpecialEventsScreen : public AbstractScreen {
public:
    void TransitionIn() override;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    std::shared_ptr<CompetitionEventData> GetCurrentEventData() const;
    void Setup();
    void ShowRules(CompetitionType rules);
    void BoardsRead();
    Task ReadAgain();
    void Refresh();
    void ShowGoal(const CompetitionEventData& cup);
    void UpdateTime();

    void ShowRanking(std::string jersey);
    void ShowWaiting(bool isWaiting);
    void LoadRanking();
    void UpdateRanking(JerseyType jersey, std::vector<EventBoard::Score> scores);
    void RankingFailed(JerseyType jersey);

    void OnLaunchStage();
    void ClaimEventReward();
    void ShowPayment(const ItemsCollection& claimed);
    void FinishEvent();
    void EventFinished();

    bool isSecondSlot = false;
    JerseyType currentRankingJersey = JerseyType::TIME_RANKING_JERSEY;
    float updateTimer = 0;                               // seconds
    bool isBackFromRace = false, wasRaceTooLate = false; // its stage had ended before
    bool wasReadAgain = false;
    bool isReadingFinalPlaces = false; // it reads them, or has read them
    TaskHandle readingAgain, showingWheel;

    Ref<Text> eventNameLabel, timeLeftCaption, timeLeftLabel, winsLabel, rankingHeader, emptyLabel,
        lateLabel;
    std::vector<Ref<Text>> staminaCostLabels; // one on each of the two start buttons
    Ref<Object> goButton, goAsWell, claimButton, continueButton, retryButton, waitingWheel,
        spacingElement;
    Ref<ParticipationBarManager> progressBar;
    Ref<ClaimFlight> claimFlight;
    Ref<GenericAnimationColorChange> bigRewardsHighlight, dailyGoalHighlight; // around rewards
    std::vector<Ref<Image>> goalIcons, jerseyImages, tinted;
    std::vector<Ref<Text>> goalAmounts, goalWins;
    std::vector<Ref<Object>> goalHighlights, tabsOn, tabsOff;
    std::vector<Ref<SpecialEventRankingRow>> rows;
};

} // namespace Kwy
