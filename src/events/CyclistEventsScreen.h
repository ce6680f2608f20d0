#pragma once

#include "career/EtapeData.h"
#include "data/ClanTables.h"
#include "team/TeamController.h"
#include "ui/AbstractScreen.h"

#include <vector>

namespace Kwy {

class CyclistEventData;
class EventGoodsView;
class MiniMap;
class SingleObjectiveController;

// The team for a rider event: four of the player's riders and the star rider.
class CyclistEventTeamController : public TeamController {
public:
    CyclistEventTeamController() { isCyclistEventTeam = true; }
    void Build() override;
    std::vector<CyclistDataPtr> GetCurrentCyclists() const override;
    bool IsRarityFine() const; // whether the four riders are good enough for the next stage

    Callback<> changed; // called when a rider was replaced

protected:
    void TriggerFullRefresh() override;

private:
    void Pick(std::size_t slot);
};

// One stage of a rider event: its profile, its objective and its rewards.
class CyclistEventStageView : public Component {
public:
    void Setup(const CyclistEventEtapeStaticData& stage, Callback<> start);
    void RefreshState(int nextStage, const EtapeObjectivesData& record);

protected:
    void Wire(Wiring& w) override;

private:
    void StartTapped() { start(); }
    void GenerateTopologyPins(const EtapeStaticData& stage);

    std::shared_ptr<const CyclistEventEtapeStaticData> stageStaticData;
    Callback<> start;
    Ref<Text> stageLabel, kindLabel, rarityLabel, startCostLabel, lockReason;
    Ref<Image> typeIcon, weatherIcon, rarityEmblem, rarityCheck;
    Ref<Object> done, lockedOverlay, startButton, pinsContainer;
    Ref<MiniMap> topology;
    Ref<SingleObjectiveController> objective;
    Ref<EventGoodsView> goods;
    Template topologyPin;
};

// All stages of a rider event, and a second page with the team for the next one.
class CyclistEventsScreen : public AbstractScreen {
public:
    static constexpr float STAGE_VIEW_WIDTH = 970;

    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    Ref<AbstractScreen> CustomPrevScreen() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void Setup(const CyclistEventData& event);
    void ShowTeam(bool show);
    void CheckIfCyclistsRarityIsFine();
    void StageStartTapped();

    Ref<Text> eventNameLabel, timeLeftCaption, timeLeftLabel, staminaCostLabel;
    Ref<Object> stageList, scrollContent, teamScreen, playButtonLock;
    Template stageTemplate;
    Ref<SingleObjectiveController> nextObjective; // the objective of the next stage
    Ref<EventGoodsView> nextGoods;
    Ref<CyclistEventTeamController> teamController;
    std::vector<Ref<CyclistEventStageView>> stagesViews;
    float updateTimer = 0; // seconds
};

} // namespace Kwy
