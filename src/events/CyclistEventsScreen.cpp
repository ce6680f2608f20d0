#include "events/CyclistEventsScreen.h"

#include "base/Texts.h"
#include "career/CareerLook.h"
#include "career/MiniMap.h"
#include "career/SingleObjectiveController.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "events/CyclistEventData.h"
#include "events/EventGoodsView.h"
#include "events/EventStar.h"
#include "events/SpecialEvents.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "runtime/SoundManager.h"
#include "team/CyclistCardView.h"
#include "team/OverdueClaims.h"
#include "team/ReplacementController.h"
#include "team/Wording.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(CyclistEventTeamController);
REGISTER_COMPONENT(CyclistEventStageView);
REGISTER_COMPONENT(CyclistEventsScreen);

static const CyclistEventEtapeStaticData* NextStage() {
    const auto event = CyclistEventData::Current();
    return event ? event->GetNextStageToPlay() : nullptr;
}

// --- The team

void CyclistEventTeamController::Build() {
    Built ? FullRefresh() : TeamController::Build();
    ClaimWhatIsDone(Bind([this] { FullRefresh(); }));
    for (std::size_t slot = 0; slot < cardList.size(); ++slot)
        cardList[slot]->tapButton->clicked = Bind([this, slot] { Pick(slot); });
}

std::vector<CyclistDataPtr> CyclistEventTeamController::GetCurrentCyclists() const {
    std::vector<CyclistDataPtr> riders = TeamController::GetCurrentCyclists();
    const CyclistEventEtapeStaticData* next = NextStage();
    const CyclistPtr star = next ? FindCyclistStaticData(next->CyclistId) : nullptr;
    if (!star)
        return riders;
    std::erase_if(
        riders, [&](const CyclistDataPtr& rider) { return rider->CyclistId() == star->CyclistId; });
    riders.resize(std::min(riders.size(), std::size_t(TeamData::CYCLISTS - 1)));
    const auto guest = std::make_shared<CyclistData>(star);
    EventStar::TrainGuest(*guest, next->TrainingLevel);
    riders.push_back(guest);
    return riders;
}

bool CyclistEventTeamController::IsRarityFine() const {
    const std::vector<CyclistDataPtr> riders = GetCurrentCyclists();
    const CyclistEventEtapeStaticData* next = NextStage();
    return !next || riders.size() < 2 ||
           std::all_of(
               riders.begin(), riders.end() - 1,
               [next](const CyclistDataPtr& rider) {
                   return rider->StaticData->LeagueLevel >= next->RarityRequirement;
               });
}

// The star rider can't be replaced. The other riders may have other positions in the player's own
// team.
void CyclistEventTeamController::Pick(std::size_t slot) {
    const std::vector<CyclistDataPtr> shown = GetCurrentCyclists();
    const std::vector<CyclistDataPtr> own = TeamController::GetCurrentCyclists();
    if (slot + 1 >= shown.size())
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    currentSelectedID = int(std::ranges::find(own, shown[slot]) - own.begin());
    setCurrentCyclistSelected(shown[slot]);
}

void CyclistEventTeamController::TriggerFullRefresh() {
    TeamController::TriggerFullRefresh();
    changed();
}

// --- A stage

static void ShowObjective(SingleObjectiveController& objective,
                          const CyclistEventEtapeStaticData& stage,
                          const EtapeObjectivesData& record) {
    EtapeObjectivesStaticData wanted;
    wanted.Objectives = {stage.Objective};
    objective.drawStageObjective(wanted, record, CompetitionType::VELMARRE_RULES_COMPETITION, 0,
                                 false);
}

void CyclistEventStageView::Wire(Wiring& w) {
    WIRE(stageLabel, kindLabel, typeIcon, weatherIcon, done, topology, pinsContainer, topologyPin,
         objective, rarityLabel, rarityEmblem, rarityCheck, goods, startButton, startCostLabel,
         lockedOverlay, lockReason);
    w.Action("StartTapped", &CyclistEventStageView::StartTapped);
}

void CyclistEventStageView::Setup(const CyclistEventEtapeStaticData& stage, Callback<> newStart) {
    stageStaticData = std::make_shared<CyclistEventEtapeStaticData>(stage);
    start = std::move(newStart);
    stageLabel->text = Localized("ID_ETAPE_DETAILS_STAGE") + " " + std::to_string(stage.Number);
    startCostLabel->text = std::to_string(stage.StaminaCost);
    rarityEmblem->sprite = Picture::Named(RarityIcon(stage.RarityRequirement));
    goods->Show(stage);
    const EtapePtr road = SpecialEvents::FindStage(stage.CareerEtapeId);
    if (!road)
        return;
    kindLabel->text = CareerLook::KindName(road->SubType);
    typeIcon->sprite = Picture::Named(CareerLook::KindIcon(road->SubType));
    CareerLook::ShowWeather(*weatherIcon, road->WeatherConfigReference);
    topology->GenerateTopology(road->RawData);
    GenerateTopologyPins(*road);
}

void CyclistEventStageView::GenerateTopologyPins(const EtapeStaticData& stage) {
    for (const GatePtr& gate : stage.EtapeGatesStaticData) {
        if (gate->Type == EtapeGateType::NONE || gate->Type == EtapeGateType::GATE_TYPE_START_LINE)
            continue;
        Object& pin = topologyPin.Make(*pinsContainer);
        pin.Get<TopologyPinController>()->setIcon(gate->Type,
                                                  CompetitionType::VELMARRE_RULES_COMPETITION);
        topology->Place(pin, gate->TilePosition, stage);
    }
}

void CyclistEventStageView::RefreshState(int nextStage, const EtapeObjectivesData& record) {
    const CyclistEventEtapeStaticData& stage = *stageStaticData;
    const int owned = PlayerInventory::Instance().HowManyCyclistsOfThisRarityPlayerHas(
        stage.RarityRequirement, true);
    const bool isPassed = stage.Number < nextStage;
    const bool isRarityMissing = !isPassed && owned < CyclistEventData::REQUIRED_CYCLISTS_TO_PLAY;
    const bool isAhead = nextStage < stage.Number;

    ShowObjective(*objective, stage, record);
    rarityLabel->text = Localized("ID_EVENT_RARITY_WANTED",
                                  {std::to_string(CyclistEventData::REQUIRED_CYCLISTS_TO_PLAY)});
    rarityCheck->sprite = Picture::Named(isRarityMissing ? "icons/close" : "icons/check");
    rarityCheck->object->Parent()->Get<Image>()->color =
        Theme::ColorNamed(isRarityMissing ? "berry" : "deep-leaf");
    const bool isLocked = isAhead || isRarityMissing;
    lockedOverlay->SetActive(isLocked);
    lockReason->text =
        Localized(isRarityMissing ? "ID_EVENT_LOCKED_BY_RARITY" : "ID_EVENT_LOCKED_BY_STAGE");
    done->SetActive(isPassed);
    startButton->SetActive(!isLocked && stage.Number == nextStage);
}

// --- The screen

void CyclistEventsScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(eventNameLabel, timeLeftCaption, timeLeftLabel, stageList, scrollContent, stageTemplate,
         teamScreen, teamController, playButtonLock, nextObjective, nextGoods, staminaCostLabel);
    w.Action("StageStartTapped", &CyclistEventsScreen::StageStartTapped);
}

void CyclistEventsScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    const auto event = CyclistEventData::Current();
    if (!event || !event->StaticData())
        return;
    teamController->changed = Bind([this] { CheckIfCyclistsRarityIsFine(); });
    Setup(*event);
    ShowTeam(false);
}

void CyclistEventsScreen::Setup(const CyclistEventData& event) {
    const CyclistEventStages& stages = *event.StaticData()->EtapesList;
    const int next = event.GetNextStageToPlay()->Number;
    while (!scrollContent->Children().empty())
        scrollContent->Children().back()->DestroyNow();
    stagesViews.clear();
    for (std::size_t i = 0; i < stages.size(); ++i) {
        CyclistEventStageView* view =
            stageTemplate.Make(*scrollContent).Get<CyclistEventStageView>();
        view->Setup(*stages[i], Bind([this] {
            SoundManager::Instance().PlaySound("MENU_SELECT");
            ShowTeam(true);
        }));
        view->RefreshState(event.AreAllStagesPassed() ? int(stages.size()) + 1 : next,
                           *event.GetStageObjective(int(i)));
        stagesViews.push_back(view);
    }
    const float count = float(stages.size());
    scrollContent->SetPosition(
        {STAGE_VIEW_WIDTH * ((count - 1) / 2 - float(next - 1)), scrollContent->Position().y});
}

void CyclistEventsScreen::ShowTeam(bool show) {
    stageList->SetActive(!show);
    teamScreen->SetActive(show);
    const CyclistEventEtapeStaticData* next = NextStage();
    if (!show || !next)
        return;
    teamController->Build();
    teamController->replacmentController->ShowRaritiesFrom(next->RarityRequirement);
    ShowObjective(*nextObjective, *next,
                  *CyclistEventData::Current()->GetStageObjective(next->Number - 1));
    nextGoods->Show(*next);
    staminaCostLabel->text = std::to_string(next->StaminaCost);
    CheckIfCyclistsRarityIsFine();
}

void CyclistEventsScreen::CheckIfCyclistsRarityIsFine() {
    playButtonLock->SetActive(!teamController->IsRarityFine());
}

// Once the event is over, its window shows the player what he has won.
void CyclistEventsScreen::StageStartTapped() {
    if (MultiplayerState().CyclistEventTimeLeft().TotalSeconds() <= 0)
        screenManager->GoTo(KWYScreenManager::EventsScreen);
    else if (!playButtonLock->IsActive())
        SpecialEvents::Ride(MultiplayerStateData::CYCLIST_EVENT);
}

void CyclistEventsScreen::OnUpdate() {
    AbstractScreen::OnUpdate();
    if (!TimeIsUp(updateTimer, 1))
        return;
    const auto event = CyclistEventData::Current();
    if (!event || !event->StaticData())
        return;
    eventNameLabel->text = EventNameLocalized(event->StaticData()->NameLocId);
    timeLeftCaption->text = UpperCase(Localized("ID_TIME_LEFT"));
    const TimeSpan left = MultiplayerState().CyclistEventTimeLeft();
    timeLeftLabel->text = Helpers::GetTimeLeftString(std::max(left, TimeSpan()));
}

Ref<AbstractScreen> CyclistEventsScreen::CustomPrevScreen() {
    if (!teamScreen->IsSwitchedOn())
        return AbstractScreen::CustomPrevScreen();
    if (teamController->inReplace)
        teamController->ToTeamManagment(false);
    else
        ShowTeam(false);
    return this;
}

void CyclistEventsScreen::TransitionOut(UIManager::IInteractiveElement* next,
                                        const Callbacks& callbacks) {
    if (teamController->Built)
        teamController->ToTeamManagment(true);
    AbstractScreen::TransitionOut(next, callbacks);
}

} // namespace Kwy
