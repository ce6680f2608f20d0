#pragma once

#include "data/Kinds.h"
#include "ui/AbstractScreen.h"

#include <memory>
#include <vector>

namespace Kwy {

class BoardList;
class EventSteps;
class JerseyTiers;
class MiniMap;
class MultiEventData;
class RankingDetailContainer;
class SliderButton;
struct EtapeStaticData;
struct MultiEventStaticData;

// The race of the week: what the player's places in its three jerseys pay and the way to the start
// line, and on the second page the rankings.
class WeeklyScreen : public AbstractScreen {
public:
    void Setup(TournamentType type);
    void TransitionIn() override;
    Ref<AbstractScreen> CustomPrevScreen() override; // from the rankings to the race

    void OnLaunchStage();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    std::shared_ptr<MultiEventData> Record() const;
    void Read();
    void ShowPage(bool rankings);
    void ShowNext() { ShowPage(true); }
    void ShowPrevious() { ShowPage(false); }
    void ShowPlaces();
    void ShowStage(const MultiEventStaticData& event);
    void ShowProfile(const EtapeStaticData& stage, CompetitionType rules);
    void ShowLaunch();
    void ShowJersey(std::string tab);
    void ShowRanking();
    void OnRewardClaim();

    Ref<Object> racePage, rankingPage, nextButton, prevButton, loadingIndicator;
    // The race
    std::vector<Ref<JerseyTiers>> jerseys; // time, sprint, mountain
    Ref<Text> eventNameLabel, routeLabel, kindLabel, TotalPartsLabel, staminaCost;
    Ref<Image> head, typeIcon, weatherTypeIcon;
    Ref<MiniMap> topology;
    Ref<Object> pinsContainer, finishPin, PlayButtonLock;
    Template topologyPin;
    Ref<EventSteps> steps;
    // The rankings
    std::vector<Ref<SliderButton>> tabs;
    std::vector<Ref<Image>> tabIcons; // two for each tab
    Ref<BoardList> ranking;
    Ref<RankingDetailContainer> PlayerRank;
    Ref<Text> headerVictoriesOrPoints;

    TournamentType tournamentType = TournamentType::STANDARD;
    JerseyType shownJersey = JerseyType::TIME_RANKING_JERSEY;
    bool isReading = false;
    float readAgainIn = 0; // seconds, while a place is missing
};

} // namespace Kwy
