#include "events/PackEventData.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "events/SpecialEvents.h"
#include "player/DailyTasks.h"
#include "shop/packs/PacksController.h"

#include <cmath>

namespace Kwy {

constexpr const char* SOURCE = "PackEvent";

const std::vector<PackEventStaticData>& PackEventData::Rows() const {
    return GameDataManager::Instance().PackEventsStaticDataList;
}

void PackEventData::Init(const PackEventStaticData* row) {
    if (!row)
        Log::Error("Pack event static data is null! This should never be the case!");
    eventId = row ? row->EventID : "";
    CurrentScore = NumberOfTries = 0;
}

// A divisor below 1 means that there are no such points.
static int ShareOf(int points, int divisor) {
    return divisor < 1 ? 0 : int(std::ceil(float(points) / float(divisor)));
}

void PackEventData::AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints) {
    const PackEventStaticData* event = StaticData();
    if (!event) {
        Log::Error("PackEventData::AchievedScore - StaticData is null!");
        return;
    }
    LastRacePoints = event->GetPointsForRank(bestStageRank) +
                     ShareOf(sprintPoints, event->SprintPointsModificator) +
                     ShareOf(mountainPoints, event->MountainPointsModificator);
    CurrentScore += LastRacePoints;
    MultiplayerState().SaveToProfile(false);
}

std::shared_ptr<const ShopPackItem> PackEventData::GetWonPack() const {
    const PackEventStaticData* event = StaticData();
    if (!event) {
        Log::Error("PackEventData::GetWonPack - StaticData is null!");
        return nullptr;
    }
    const int tier = event->GetScoreTierReachedFromScore(CurrentScore);
    const PackRewardStaticData* reward = event->GetPackReward(tier - 1);
    return reward && !reward->RewardPackName.empty()
               ? ItemDatabase::Instance().FindShopPack(reward->RewardPackName)
               : nullptr;
}

void PackEventData::ClaimPackEventsRewardsAndFinish(Callback<void(bool)> callback) {
    const auto pack = GetWonPack();
    if (!pack) {
        Log::Error("PackEventData::ClaimPackEventsRewardsAndFinish - won pack is null!");
        callback(false);
        return;
    }
    if (SpecialEvents::GiveUpRecord(MultiplayerStateData::PACK_EVENT, *this))
        SendEventAnalytics(pack.get());
    SpecialEvents::Owe({"PackEvent_" + eventId, {{pack->Label(), 1}}, {}, SOURCE, {}},
                       std::move(callback));
}

// The pack is in the inventory now and is opened from there.
WHEN_PAID(SOURCE) {
    PacksController::OpenWaitingPacks(SOURCE);
    co_return;
}

void PackEventData::SendEventAnalytics(const ShopPackItem* wonPack) const {
    const PackEventStaticData* event = StaticData();
    if (!event)
        return;
    SpecialEvents::ReportScore("PackEvent", CurrentScore,
                               event->GetScoreTierReachedFromScore(CurrentScore));
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("PackEvent:PacksRewards:NoPackReceived", wonPack ? 0 : 1);
    if (wonPack)
        for (int tier = 3; tier >= 0; --tier) {
            const std::string& name = event->GetPackReward(tier)->RewardPackName;
            analytics.Design("PackEvent:PacksRewards:" + name, name == wonPack->NameLocId);
        }
}

// Without the catalogue it is not known which packs there are, so a won pack might be missed.
bool PackEventData::MayHaveWon() const {
    return ItemDatabase::Instance().GetShopPacksList().empty() || GetWonPack();
}

Value PackEventData::Save(bool) const {
    return Value::Object({{"id", eventId},
                          {"score", std::to_string(CurrentScore)},
                          {"tries", std::to_string(NumberOfTries)}});
}

void PackEventData::Load(const Value& object) {
    if (const Value* id = object.Find("id")) {
        eventId = id->TextOr("");
        if (!StaticData())
            Log::Error("Pack event static data not found - id: " + eventId);
    } else {
        Log::Error("Pack event id not found!");
    }
    CurrentScore = object["score"].IntOr(CurrentScore);
    NumberOfTries = object["tries"].IntOr(NumberOfTries);
}

// --- The mode

static std::shared_ptr<PackEventData> Hunt(const MultiplayerStateData& state) {
    return state.CurrentPackEventData<PackEventData>();
}

MULTIPLAYER_MODE(PackEventMode){
    .section = MultiplayerStateData::PACK_EVENT,
    .playing = &MultiplayerStateData::IsPlayingPackEvent,
    .makeRecord = &MakeRecord<PackEventData>,
    .recordGoesWithEvent = true,
    .minutesUntilClaim = 0,
    .isThere =
        [](const MultiplayerStateData& state) {
            const auto hunt = Hunt(state);
            return hunt && hunt->StaticData() &&
                   SpecialEvents::FindStage(hunt->StaticData()->StageEtapeId);
        },
    .launch =
        [](const MultiplayerStateData& state) {
            const auto hunt = Hunt(state);
            const PackEventStaticData& event = *hunt->StaticData();
            return EventLaunch{event.StaminaCost, event.MatchmakingSystemId, hunt->NumberOfTries};
        },
    .count = [](MultiplayerStateData& state, int races,
                Value&) { Hunt(state)->NumberOfTries += races; },
    .race =
        [](const MultiplayerStateData& state) {
            const PackEventStaticData& event = *Hunt(state)->StaticData();
            return EventRace{.stage = SpecialEvents::FindStage(event.StageEtapeId),
                             .weather = event.WeatherConfigReference,
                             .rules = event.Type,
                             .title = event.EventName};
        },
    .finished =
        [](MultiplayerStateData& state, const EventOutcome& outcome) {
            const auto hunt = Hunt(state);
            hunt->LastRaceTeams = outcome.teams;
            hunt->AchievedScore(outcome.bestPlace, outcome.sprintPoints, outcome.mountainPoints);
        },
    .showsResult = false,
    .redirect = KWYScreenManager::ScreenToRedirectType::PACK_EVENT,
    .canBeRiddenAgain = [](const MultiplayerStateData&) { return true; },
    .step = "NewME",
    .quitStep = "NewMEQuit",
    .played = DailyTaskType::PLAY_X_MULTI_EVENTS,
    .won = DailyTaskType::WIN_X_MULTI_EVENT,
    .analytics = {.name = "PackEvent", .social = "PackEvent"},
};

} // namespace Kwy
