#pragma once

#include "career/EtapeData.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;
class MiniMap;
class SingleObjectiveController;
class StarView;
class TwoSidedCard;

// The card of one stage: its profile, the goal and the reward of each star, and the button that
// opens the team for it. Its back shows the sprints and summits.
class StageContainerController : public Component {
public:
    using Tapped = Callback<void(EtapeDataPtr)>; // called before the stage starts or is won again

    void buildStage(const EtapeObjectivesPtr& record, CompetitionType type, Tapped tapped);
    void Refresh(); // after buildStage and after each run: stars, records and buttons
    void ShowTutorialGlow(bool show);

protected:
    void Wire(Wiring& w) override;

private:
    void ShowHead();
    void ShowProfile();
    void ShowRewards();
    void ShowButtons(bool isLocked);
    void GenerateDetailsList();
    void OpenDetails();
    void CloseDetails();
    void Ride();
    void AutoWin();
    bool IsLocked() const;

    EtapeObjectivesPtr record;
    EtapeDataPtr etapeModel;
    CompetitionType competitionType = CompetitionType::VELMARRE_RULES_COMPETITION;
    Tapped tapped;

    Ref<TwoSidedCard> sides;
    std::vector<Ref<Image>> heads; // on the front and on the back
    std::vector<Ref<Text>> labelStages;
    Ref<Text> routeLabel, kindLabel, rewardsHint;
    Ref<Image> typeIcon, weatherTypeIcon;
    std::vector<Ref<StarView>> starsActive;
    Ref<MiniMap> topology;
    Ref<Object> locked;
    std::vector<Ref<SingleObjectiveController>> objectivesList;
    std::vector<Ref<Text>> stageRewardSoftCurrency, stageRewardXp;
    std::vector<Ref<BikePartRewardViewWithLevel>> bikePartsRewards;
    Ref<Object> startButton, againButton, autowinButton, lockButton, tutorialGlow;
    Ref<Text> startStaminaCost, autowinStaminaCost;
    Ref<Object> detailList;
    Template detailPrefab;
};

} // namespace Kwy
