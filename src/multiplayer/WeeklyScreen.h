#pragma once

#include "data/Kinds.h"
#include "multiplayer/ContestScreen.h"

#include <memory>
#include <vector>

namespace Kwy {

class JerseyTiers;
class MiniMap;
class MultiEventData;
class SliderButton;
struct EtapeStaticData;
struct MultiEventStaticData;

// The race of the week. The first page shows the player's places in the three rankings with their
// rewards, and the start button; the second page shows the rankings.
class WeeklyScreen : public ContestScreen {
public:
    void Setup(TournamentType type);
    void TransitionIn() override;
    Ref<AbstractScreen> CustomPrevScreen() override; // first from the rankings to the race

    void OnLaunchStage();

protected:
    void Wire(Wiring& w) override;
    std::string_view Section() const override;
    void ShowContest() override;
    bool LacksPlace() const override;
    void PlacesRead() override;
    void ShowRaces() override;

private:
    static TournamentType RiddenLast();
    std::shared_ptr<MultiEventData> Record() const;
    void ShowPage(bool rankings);
    void ShowNext() { ShowPage(true); }
    void ShowPrevious() { ShowPage(false); }
    void ShowPlaces();
    void ShowStage(const MultiEventStaticData& event);
    void ShowJersey(std::string tab);
    void ShowRanking();

    Ref<Image> background; // for the event of a single day
    Ref<Object> racePage, rankingPage, nextButton, prevButton;
    // The race
    std::vector<Ref<JerseyTiers>> jerseys; // time, sprint, mountain
    Ref<Text> eventNameLabel, routeLabel, kindLabel, TotalPartsLabel, staminaCost;
    Ref<Image> head, typeIcon, weatherTypeIcon;
    Ref<MiniMap> topology;
    Ref<Object> PlayButtonLock;
    // The rankings
    std::vector<Ref<SliderButton>> tabs;
    std::vector<Ref<Image>> tabIcons; // two for each tab: chosen and not chosen
    Ref<Text> headerVictoriesOrPoints;

    TournamentType tournamentType = RiddenLast();
    JerseyType shownJersey = JerseyType::TIME_RANKING_JERSEY;
};

} // namespace Kwy
