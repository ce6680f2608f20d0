#include "events/BikePartsEventData.h"

#include "base/Log.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "events/SpecialEvents.h"
#include "player/DailyTasks.h"
#include "runtime/Globals.h"
#include "team/BikeManager.h"

namespace Kwy {

constexpr int TIERS = 5, MOST_DIFFERENT_PARTS = 6;

const std::vector<BikePartsEventStaticData>& BikePartsEventData::Rows() const {
    return GameDataManager::Instance().BikePartsEventsStaticDataList;
}

void BikePartsEventData::Init(const BikePartsEventStaticData* row) {
    if (!row)
        Log::Error("Bike part event static data is null! This should never be the case!");
    eventId = row ? row->EventID : "";
    CurrentScore = PreviousScore = NumberOfTries = NumberOfWins = 0;
}

void BikePartsEventData::AchievedScore(int bestStageRank, int, int) {
    const BikePartsEventStaticData* event = StaticData();
    if (!event) {
        Log::Error("BikePartsEventData::AchievedScore - StaticData is null!");
        return;
    }
    const bool isWon = bestStageRank <= 1;
    PreviousScore = CurrentScore;
    CurrentScore += isWon ? event->PointsForWinning : event->PointsForLosing;
    NumberOfWins += isWon;
    MultiplayerState().SaveToProfile(false);
}

const BikePartsEventsStageConfigStaticData* BikePartsEventData::NextStage() const {
    const BikePartsEventStaticData* event = StaticData();
    return event && !event->StagesEtapeId.empty()
               ? event->StagesEtapeId[std::size_t(NumberOfWins) % event->StagesEtapeId.size()].get()
               : nullptr;
}

// --- The reward

const BikePartsRewardStaticData* BikePartsEventData::GetWonRewards() const {
    const BikePartsEventStaticData* event = StaticData();
    if (!event) {
        Log::Error("BikePartsEventData::GetWonRewards - StaticData is null!");
        return nullptr;
    }
    return event->GetPackReward(event->GetScoreTierReachedFromScore(CurrentScore) - 1);
}

bool BikePartsEventData::WonAnyReward() const {
    const BikePartsEventStaticData* event = StaticData();
    if (!event) {
        Log::Error("BikePartsEventData::WonAnyReward - StaticData is null!");
        return false;
    }
    return event->GetScoreTierReachedFromScore(CurrentScore) > 0;
}

// If the pack of a tier is missing, its coins and cash are paid all the same.
void BikePartsEventData::ClaimEventRewardsAndFinish(Callback<void(bool)> callback) {
    const BikePartsRewardStaticData* reward = GetWonRewards();
    if (!reward)
        return;
    const std::string packId = reward->RewardPack ? reward->RewardPack->PackId : "";
    if (SpecialEvents::GiveUpRecord(MultiplayerStateData::BIKE_PARTS_EVENT, *this))
        SendEventAnalytics(packId, reward->SoftReward, reward->HardReward);
    ItemsCollection items;
    if (reward->SoftReward > 0)
        items[Globals::SOFT_KEY] = std::uint32_t(reward->SoftReward);
    if (reward->HardReward > 0)
        items[Globals::HARD_KEY] = std::uint32_t(reward->HardReward);
    if (reward->RewardPack && reward->RewardPack->BikePartsAmount > 0)
        items = BikeManager::ParseBikeRewardsToItemsCollection(
            BikeManager::RandomizeBikePartRewards(
                {reward->RewardPack->BikePartsAmount, MOST_DIFFERENT_PARTS}),
            std::move(items));
    // If the reward is owed already, Owe() keeps the parts that were drawn first.
    SpecialEvents::Owe({"BPEvent_" + eventId, std::move(items), {}, REWARD_SOURCE, packId},
                       std::move(callback));
}

void BikePartsEventData::SendEventAnalytics(const std::string& wonPackId, int softReward,
                                            int hardReward) const {
    const BikePartsEventStaticData* event = StaticData();
    if (!event)
        return;
    SpecialEvents::ReportScore("BikePartsEvent", CurrentScore,
                               event->GetScoreTierReachedFromScore(CurrentScore));
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("BikePartsEvent:PacksRewards:NoPackReceived", wonPackId.empty());
    for (int tier = TIERS - 1; tier >= 0 && !wonPackId.empty(); --tier)
        if (const BikePartsPackPtr& pack = event->GetPackReward(tier)->RewardPack)
            analytics.Design("BikePartsEvent:PacksRewards:" + pack->PackId,
                             pack->PackId == wonPackId);
    const auto report = [&analytics](const char* currency, int amount) {
        if (amount > 0)
            analytics.Resource(Analytics::Flow::SOURCE, currency, amount, "Reward",
                               "BikePartsEvent");
    };
    report(Globals::SOFT_KEY, softReward);
    report(Globals::HARD_KEY, hardReward);
}

Value BikePartsEventData::Save(bool) const {
    return Value::Object(
        {{"I", eventId}, {"S", CurrentScore}, {"T", NumberOfTries}, {"V", NumberOfWins}});
}

void BikePartsEventData::Load(const Value& object) {
    if (const Value* id = object.Find("I")) {
        eventId = id->TextOr("");
        if (!StaticData())
            Log::Error("Bike parts event static data not found - id: " + eventId);
    } else {
        Log::Error("Bike parts event id not found!");
    }
    CurrentScore = object["S"].IntOr(CurrentScore);
    NumberOfTries = object["T"].IntOr(NumberOfTries);
    NumberOfWins = object["V"].IntOr(NumberOfWins);
    PreviousScore = CurrentScore;
}

// --- The mode

static std::shared_ptr<BikePartsEventData> Workshop(const MultiplayerStateData& state) {
    return state.CurrentBikePartsEventData<BikePartsEventData>();
}

MULTIPLAYER_MODE(BikePartsEventMode){
    .section = MultiplayerStateData::BIKE_PARTS_EVENT,
    .playing = &MultiplayerStateData::IsPlayingBikePartsEvent,
    .makeRecord = &MakeRecord<BikePartsEventData>,
    .recordGoesWithEvent = true,
    .minutesUntilClaim = 0,
    .isThere =
        [](const MultiplayerStateData& state) {
            const auto workshop = Workshop(state);
            return workshop && workshop->NextStage() &&
                   SpecialEvents::FindStage(workshop->NextStage()->StageId);
        },
    .launch =
        [](const MultiplayerStateData& state) {
            const auto workshop = Workshop(state);
            const BikePartsEventStaticData& event = *workshop->StaticData();
            return EventLaunch{event.StaminaCost, event.MatchmakingSystemId,
                               workshop->NumberOfTries};
        },
    .count =
        [](MultiplayerStateData& state, int races, Value&) {
            const auto workshop = Workshop(state);
            workshop->NumberOfTries += races;
            workshop->PreviousScore = workshop->CurrentScore; // he has seen the last result
        },
    .race =
        [](const MultiplayerStateData& state) {
            const auto workshop = Workshop(state);
            const BikePartsEventsStageConfigStaticData& next = *workshop->NextStage();
            return EventRace{.stage = SpecialEvents::FindStage(next.StageId),
                             .weather = next.WeatherConfigReference,
                             .title = workshop->StaticData()->EventName};
        },
    .finished =
        [](MultiplayerStateData& state, const EventOutcome& outcome) {
            Workshop(state)->AchievedScore(outcome.bestPlace, outcome.sprintPoints,
                                           outcome.mountainPoints);
        },
    .showsResult = false,
    .redirect = KWYScreenManager::ScreenToRedirectType::BIKE_PARTS_EVENT,
    .canBeRiddenAgain = [](const MultiplayerStateData&) { return true; },
    .step = "BikePartsEvent",
    .quitStep = "PartsEventQuit",
    .played = DailyTaskType::PLAY_X_MULTI_EVENTS,
    .won = DailyTaskType::WIN_X_MULTI_EVENT,
    .analytics = {.name = "BikePartsEvent", .social = "BikePartsEvent"},
};

} // namespace Kwy
