#include "events/CyclistEventData.h"

#include "base/Log.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "events/EventStar.h"
#include "events/SpecialEvents.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeNumber.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

const std::vector<CyclistEventStaticData>& CyclistEventData::Rows() const {
    return GameDataManager::Instance().CyclistEventsStaticDataList;
}

std::shared_ptr<CyclistEventData> CyclistEventData::Current() {
    return MultiplayerState().CurrentCyclistEventData<CyclistEventData>();
}

void CyclistEventData::Init(const CyclistEventStaticData* row) {
    if (!row)
        Log::Error("Cyclist event static data is null! This should never be the case!");
    eventId = row ? std::to_string(row->Id) : "";
    paidStages.clear();
    Reset();
}

void CyclistEventData::Reset() {
    StagesObjectiveData.clear();
    if (const CyclistEventStaticData* event = StaticData())
        for (const auto& stage : *event->EtapesList)
            StagesObjectiveData.push_back(std::make_shared<EtapeObjectivesData>(
                std::make_shared<EtapeData>(SpecialEvents::FindStage(stage->CareerEtapeId))));
}

EtapeObjectivesPtr CyclistEventData::GetStageObjective(int index) const {
    return index >= 0 && index < int(StagesObjectiveData.size())
               ? StagesObjectiveData[std::size_t(index)]
               : nullptr;
}

// --- Stages

std::size_t CyclistEventData::CountStages() const {
    const CyclistEventStaticData* event = StaticData();
    return event ? std::min(event->EtapesList->size(), StagesObjectiveData.size()) : 0;
}

bool CyclistEventData::IsPassed(std::size_t index) const {
    return index < CountStages() &&
           StagesObjectiveData[index]->IsMet((*StaticData()->EtapesList)[index]->Objective, false);
}

const CyclistEventData::Stage* CyclistEventData::GetNextStageToPlay() const {
    const CyclistEventStaticData* event = StaticData();
    if (!event || event->EtapesList->empty())
        return nullptr;
    for (std::size_t i = 0; i < CountStages(); ++i)
        if (!IsPassed(i))
            return (*event->EtapesList)[i].get();
    return event->EtapesList->front().get();
}

const CyclistEventData::Stage* CyclistEventData::GetLastPassedStage() const {
    for (std::size_t i = CountStages(); i > 0; --i)
        if (IsPassed(i - 1))
            return (*StaticData()->EtapesList)[i - 1].get();
    return nullptr;
}

bool CyclistEventData::AreAllStagesPassed() const {
    for (std::size_t i = 0; i < CountStages(); ++i)
        if (!IsPassed(i))
            return false;
    return CountStages() > 0;
}

// The event has its own objective. The stars of the career's stage don't matter.
void CyclistEventData::AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints) {
    const Stage* next = GetNextStageToPlay();
    if (!next) {
        Log::Error("CyclistEventData::AchievedScore - StaticData is null!");
        return;
    }
    if (const EtapeObjectivesPtr record = GetStageObjective(next->Number - 1)) {
        record->UpdateObjectives(bestStageRank, sprintPoints, mountainPoints);
        record->StarsReceived_Masked = 0;
    }
    MultiplayerState().SaveToProfile(false);
}

// --- Rewards

bool CyclistEventData::DidPlayerClaimAlready(const Stage* stage) const {
    if (!stage)
        return true;
    if (!PlayerInventory::Instance().GetOwnedCyclist(stage->RewardCyclistId))
        return false;
    const auto benefits =
        TrainingManager::Instance().GetCurrentBenefitsForCyclist(stage->RewardCyclistId);
    return benefits && benefits->CardLevel >= stage->RewardTrainingLevel;
}

bool CyclistEventData::IsUnpaid(const Stage& stage) const {
    return IsPassed(std::size_t(stage.Number - 1)) && !paidStages.contains(stage.Number);
}

const CyclistEventData::Stage* CyclistEventData::FirstUnpaid() const {
    for (std::size_t i = 0; i < CountStages(); ++i)
        if (const Stage& stage = *(*StaticData()->EtapesList)[i]; IsUnpaid(stage))
            return &stage;
    return nullptr;
}

CyclistEventData::Stage CyclistEventData::UnpaidGoods() const {
    constexpr int Stage::* AMOUNTS[] = {&Stage::SoftCurrencyReward, &Stage::HardCurrencyReward,
                                        &Stage::XpReward,           &Stage::BikePartsReward,
                                        &Stage::BoostersReward,     &Stage::SpinTokenRewards,
                                        &Stage::StaminaReward};
    Stage sum;
    for (std::size_t i = 0; i < CountStages(); ++i) {
        const Stage& stage = *(*StaticData()->EtapesList)[i];
        if (!IsUnpaid(stage))
            continue;
        for (const auto amount : AMOUNTS)
            sum.*amount += stage.*amount;
        if (!stage.PackReward.empty())
            sum.PackReward = stage.PackReward;
    }
    return sum;
}

std::vector<const CyclistEventData::Stage*> CyclistEventData::StagesWithRiderDue() const {
    std::vector<const Stage*> due;
    const Stage* last = GetLastPassedStage();
    for (std::size_t i = CountStages(); i > 0; --i) {
        const Stage* stage = (*StaticData()->EtapesList)[i - 1].get();
        const bool isKnown = std::ranges::any_of(due, [stage](const Stage* later) {
            return later->RewardCyclistId == stage->RewardCyclistId;
        });
        if ((stage == last || IsUnpaid(*stage)) && !isKnown && !DidPlayerClaimAlready(stage))
            due.push_back(stage);
    }
    return due;
}

bool CyclistEventData::IsThereAnythingToClaim() const {
    return HasUnpaidGoods() || !DidPlayerClaimAlready(GetLastPassedStage());
}

bool CyclistEventData::AllDoneAndClaimed() const {
    return CountStages() > 0 && DidPlayerClaimAlready(StaticData()->EtapesList->back().get());
}

static MixedReward GoodsOf(const CyclistEventEtapeStaticData& stage) {
    MixedReward goods;
    goods.softCurrency = stage.SoftCurrencyReward;
    goods.hardCurrency = stage.HardCurrencyReward;
    goods.premiumSpinTokens = stage.SpinTokenRewards;
    goods.packName = stage.PackReward;
    goods.stamina = stage.StaminaReward;
    goods.analyticEventType = "CyclistEvent";
    return goods;
}

constexpr const char* STAR = "EventStar";

static void OweRider(const std::string& event, const CyclistEventEtapeStaticData& stage,
                     Callback<void(bool)> callback) {
    // If several stages bring the same rider, he has the same bike each time, so he gets only one.
    const int bike = BikeNumberOf(fmt::format("{}Star{}", event, stage.RewardCyclistId));
    SpecialEvents::Owe({fmt::format("{}Star{}", event, stage.Number),
                        {},
                        {},
                        STAR,
                        Value::Object({{"cyclist", stage.RewardCyclistId},
                                       {"level", stage.RewardTrainingLevel},
                                       {"bike", stage.RewardBikeLevel},
                                       {"number", bike}})},
                       std::move(callback));
}

// Each stage has a payment of its own, since two phones may claim different ones at once. If
// earlier stages bring the same rider as the last passed one, only the last one pays him.
void CyclistEventData::Claim(Callback<void(bool)> callback) {
    const Stage* last = GetLastPassedStage();
    if (!last) {
        callback(false);
        return;
    }
    const std::string event = "CyclistEvent_" + eventId + "_";
    const Callback<> refresh = App::Current().Runner().Bind([] {
        if (const auto menu = KWYScreenManager::Instance())
            menu->refreshUI();
    });
    for (const Stage* stage = FirstUnpaid(); stage; stage = FirstUnpaid()) {
        paidStages.insert(stage->Number);
        ServiceLocator::Instance().Rewards->GrantRewards(GoodsOf(*stage), stage->BikePartsReward,
                                                         stage->BoostersReward, refresh, {},
                                                         event + std::to_string(stage->Number));
        if (stage->XpReward > 0)
            PlayerState().GrantXP(stage->XpReward);
        if (stage->RewardCyclistId != last->RewardCyclistId)
            OweRider(event, *stage, {});
    }
    MultiplayerState().SaveToProfile();
    OweRider(event, *last, std::move(callback));
}

WHEN_PAID(STAR) {
    co_await EventStar::Give(reward.note["cyclist"].IntOr(0), reward.note["level"].IntOr(1),
                             reward.note["bike"].IntOr(1), reward.note["number"].IntOr(0));
}

void CyclistEventData::Finish() {
    if (IsThereAnythingToClaim())
        Claim({});
    SpecialEvents::GiveUpRecord(MultiplayerStateData::CYCLIST_EVENT, *this);
}

// --- Saving: the best results, by the number of the stage from 01 on

static Value& SetNumber(Value& object, const std::string& key, int number) {
    if (number > 0)
        object.Set(key, number);
    return object;
}

Value CyclistEventData::Save(bool) const {
    Value object = Value::Object({{"I", StaticData() ? StaticData()->Id : 0}});
    for (std::size_t i = 0; i < StagesObjectiveData.size(); ++i) {
        const EtapeObjectivesData& record = *StagesObjectiveData[i];
        const std::string place = fmt::format("{:02}", i + 1);
        SetNumber(object, "P" + place, record.BeTopXRank);
        SetNumber(object, "S" + place, record.SprintPointsGathered);
        SetNumber(object, "M" + place, record.MountainPointsGathered);
    }
    if (!paidStages.empty()) {
        Value paid = Value::List();
        for (const int number : paidStages)
            paid.Add(number);
        object.Set("Paid", std::move(paid));
    }
    return object;
}

void CyclistEventData::Load(const Value& object) {
    if (!object.Find("I")) {
        Log::Error("Cyclist event id not found!");
        return;
    }
    eventId = std::to_string(object["I"].IntOr(0));
    paidStages.clear();
    Reset();
    if (!StaticData()) {
        Log::Error("Cyclist event static data not found - id: " + eventId);
        return;
    }
    for (std::size_t i = 0; i < StagesObjectiveData.size(); ++i) {
        EtapeObjectivesData& record = *StagesObjectiveData[i];
        const std::string place = fmt::format("{:02}", i + 1);
        record.BeTopXRank = object["P" + place].IntOr(0);
        record.SprintPointsGathered = object["S" + place].IntOr(0);
        record.MountainPointsGathered = object["M" + place].IntOr(0);
    }
    if (object["Paid"].IsList())
        for (const Value& number : object["Paid"].Items())
            paidStages.insert(number.IntOr(0));
}

// --- The mode

static std::shared_ptr<CyclistEventData> CurrentEvent(const MultiplayerStateData& state) {
    return state.CurrentCyclistEventData<CyclistEventData>();
}

static TeamDataPtr TeamWithStar(const MultiplayerStateData& state,
                                const CyclistEventEtapeStaticData& stage) {
    const std::vector<int> own =
        state.SelectedTeam ? state.SelectedTeam->GetCyclistIdsArray() : std::vector<int>();
    const TeamDataPtr team =
        TeamData::OfPlayerAgainstOthers(EventStar::TeamWith(own, stage.CyclistId));
    EventStar::TrainGuest(*team->Cyclists.back(), stage.TrainingLevel);
    return team;
}

MULTIPLAYER_MODE(CyclistEventMode){
    .section = MultiplayerStateData::CYCLIST_EVENT,
    .playing = &MultiplayerStateData::IsPlayingCyclistEvent,
    .makeRecord = &MakeRecord<CyclistEventData>,
    .minutesUntilClaim = 0,
    .isThere = [](const MultiplayerStateData& state) { return CurrentEvent(state) != nullptr; },
    .launch =
        [](const MultiplayerStateData& state) {
            const auto event = CurrentEvent(state);
            const CyclistEventEtapeStaticData* next = event->GetNextStageToPlay();
            return EventLaunch{next ? next->StaminaCost : 1,
                               event->StaticData()->MatchmakingSystemId, next ? next->Number : 0};
        },
    .race =
        [](const MultiplayerStateData& state) {
            const auto event = CurrentEvent(state);
            const CyclistEventEtapeStaticData& next = *event->GetNextStageToPlay();
            const EtapePtr stage = SpecialEvents::FindStage(next.CareerEtapeId);
            return EventRace{.stage = stage,
                             .weather = stage->WeatherConfigReference,
                             .title = event->StaticData()->NameLocId,
                             .playerTeam = TeamWithStar(state, next)};
        },
    .finished =
        [](MultiplayerStateData& state, const EventOutcome& outcome) {
            CurrentEvent(state)->AchievedScore(outcome.bestPlace, outcome.sprintPoints,
                                               outcome.mountainPoints);
        },
    .redirect = KWYScreenManager::ScreenToRedirectType::CYCLIST_EVENT,
    .canBeRiddenAgain = [](const MultiplayerStateData&) { return true; },
    .step = "CyclistEvent",
    .quitStep = "CyclistMEQuit",
    .analytics = {.name = "CyclistEvent",
                  .social = "CyclistEvent",
                  .countsOutcomes = true,
                  .id =
                      [](const MultiplayerStateData& state) {
                          const auto event = CurrentEvent(state);
                          return fmt::format("{}:EtapeId_{}", event->EventId(),
                                             event->GetNextStageToPlay()->Number);
                      }},
};

} // namespace Kwy
