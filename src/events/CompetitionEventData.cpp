#include "events/CompetitionEventData.h"

#include "base/Log.h"
#include "base/Sorting.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "events/SpecialEvents.h"
#include "multiplayer/Unsent.h"
#include "online/OrbituneLeaderboardsRequests.h"
#include "player/DailyTasks.h"
#include "player/GainReports.h"
#include "player/ItemSums.h"
#include "player/Neighbours.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "team/BikeManager.h"

#include <fmt/format.h>

namespace Kwy {

using enum JerseyType;
constexpr JerseyType JERSEYS[] = {TIME_RANKING_JERSEY, SPRINT_RANKING_JERSEY,
                                  MOUNTAIN_RANKING_JERSEY};
constexpr std::size_t SHOWN_SCORES = 6, SHOWN_TOP = 3;

const std::vector<CompetitionEventStaticData>& CompetitionEventData::Rows() const {
    const GameDataManager& data = GameDataManager::Instance();
    return IsForSecondSlot ? data.CompetitionEventStaticDataListSecondSlot
                           : data.CompetitionEventStaticDataList;
}

std::string_view CompetitionEventData::Section() const {
    return IsForSecondSlot ? MultiplayerStateData::COMPETITION_EVENT_SECOND_SLOT
                           : MultiplayerStateData::COMPETITION_EVENT;
}

// The next stage of a cup keeps the cup's rankings.
void CompetitionEventData::Init(const CompetitionEventStaticData* row) {
    if (!row)
        Log::Error("Competition event static data is null! This should never be the case!");
    eventId = row ? row->EventID : "";
    IsStarted = false;
    StageVictoriesForDailyGoal = StageVictoriesRewardsClaimed = 0;
}

// --- Where it stands

// Only the places in the cup are counted for a while after its end. A goal can be claimed at once.
std::optional<CupNow> CompetitionEventData::Now() const {
    const CompetitionEventStaticData* stage = StaticData();
    if (!stage)
        return {};
    const DateTime now = ServerTime::Now(), end = EndOfCompetition();
    const DateTime counted =
        end + TimeSpan::FromMinutes(Globals::MULTI_REWARDS_GIVING_WAIT_TIME_IN_MINUTES);
    if (now < stage->EndTime)
        return CupNow{stage, CupNow::RUNNING, stage->EndTime - now};
    if (end <= now && now < counted)
        return CupNow{stage, CupNow::COUNTING, counted - now};
    return CupNow{stage, CupNow::OVER, {}};
}

bool CompetitionEventData::ArePlacesFinal() const {
    return IsThisLastEventOfWholeCompetition() && Now()->phase == CupNow::OVER;
}

bool CompetitionEventData::IsDone() const {
    return IsOver() && !AreThereDailyGoalRewardsToClaim() && !IsThisLastEventOfWholeCompetition();
}

std::optional<CupNow> FindCup(bool secondSlot) {
    MultiplayerStateData& state = MultiplayerState();
    if (const auto* running = state.GetCurrentCompetitionEvent(secondSlot))
        return CupNow{running, CupNow::RUNNING, running->EndTime - ServerTime::Now()};
    const auto last = state.CurrentCompetitionEventData<CompetitionEventData>(secondSlot);
    return last && last->IsStarted ? last->Now() : std::nullopt;
}

// --- The rankings

EventBoard& CompetitionEventData::BoardOf(JerseyType jersey) {
    return jersey == SPRINT_RANKING_JERSEY     ? Green
           : jersey == MOUNTAIN_RANKING_JERSEY ? Polka
                                               : Yellow;
}

static const std::string& BoardName(const CompetitionEventStaticData& event, JerseyType jersey) {
    return jersey == SPRINT_RANKING_JERSEY     ? event.CompetitionLeaderboardNameGreen
           : jersey == MOUNTAIN_RANKING_JERSEY ? event.CompetitionLeaderboardNamePolka
                                               : event.CompetitionLeaderboardNameYellow;
}

Task CompetitionEventData::Fetch(bool withEntries, Callback<> callback,
                                 ErrorCallback errorCallback) {
    const auto self = shared_from_this(); // the player's state may drop this record meanwhile
    for (const JerseyType jersey : JERSEYS)
        BoardOf(jersey).wasRead &= !withEntries; // otherwise old places would mix with new ones
    for (const JerseyType jersey : JERSEYS) {
        const CompetitionEventStaticData* event = StaticData();
        if (!event)
            break;
        EventBoard& board = BoardOf(jersey);
        co_await board.FetchLeaderboard(BoardName(*event, jersey), errorCallback);
        if (withEntries)
            co_await board.FetchScore();
    }
    callback();
}

void CompetitionEventData::FetchCurrentLeaderboardsAndRanks(Callback<> callback,
                                                            ErrorCallback errorCallback) {
    App::Current().Runner().Start(Fetch(true, std::move(callback), std::move(errorCallback)));
}

void CompetitionEventData::FetchLeaderboardsFromStaticData(Callback<> callback,
                                                           ErrorCallback errorCallback) {
    App::Current().Runner().Start(Fetch(false, std::move(callback), std::move(errorCallback)));
}

bool CompetitionEventData::WereAllRead() const {
    return Yellow.wasRead && Green.wasRead && Polka.wasRead;
}

DateTime CompetitionEventData::EndOfCompetition() const {
    const CompetitionEventStaticData* event = StaticData();
    DateTime end = event->EndTime;
    for (const CompetitionEventStaticData& row : Rows())
        if (row.CompetitionLeaderboardNameYellow == event->CompetitionLeaderboardNameYellow)
            end = std::max(end, row.EndTime);
    return end;
}

// If the stage of the cup ends before the race, its points don't count. Earlier points may still
// arrive while the cup runs.
void CompetitionEventData::SubmitScores(int yellowPoints, int greenPoints, int polkaPoints) {
    const CompetitionEventStaticData* event = StaticData();
    wasLastRaceTooLate = !event || event->EndTime < ServerTime::Now();
    if (wasLastRaceTooLate)
        return;
    const int points[] = {yellowPoints, greenPoints, polkaPoints};
    for (std::size_t i = 0; i < std::size(JERSEYS); ++i)
        BoardOf(JERSEYS[i]).SubmitTo(BoardName(*event, JERSEYS[i]), points[i], EndOfCompetition());
    Unsent::Send();
}

void CompetitionEventData::SubmitZeroScores() {
    const CompetitionEventStaticData* event = StaticData();
    if (!event || event->EndTime < ServerTime::Now())
        return;
    for (const JerseyType jersey : JERSEYS)
        BoardOf(jersey).SubmitZero();
}

std::vector<EventBoard::Score> MergeScores(const std::vector<EventBoard::Score>& top,
                                           const std::vector<EventBoard::Score>& around) {
    std::vector<EventBoard::Score> merged;
    const auto add = [&merged](const std::vector<EventBoard::Score>& scores, std::size_t most) {
        for (const EventBoard::Score& score : scores) {
            const bool isThere = std::ranges::any_of(merged, [&](const EventBoard::Score& other) {
                return other.ProfileId == score.ProfileId;
            });
            if (merged.size() < most && score.ProfileId && !isThere)
                merged.push_back(score);
        }
    };
    add(top, SHOWN_TOP);
    add(around, SHOWN_SCORES);
    add(top, SHOWN_SCORES);
    SortBy(merged, [](const EventBoard::Score& score) { return score.Rank.value_or(0); });
    return merged;
}

static Task ReadScores(OrbituneLeaderboardsRequests::Leaderboard board, int rank,
                       Callback<void(std::vector<EventBoard::Score>)> callback,
                       ErrorCallback errorCallback) {
    using Scores = std::vector<EventBoard::Score>;
    Scores lists[2];
    ErrorPtr failed;
    for (const int list : {0, 1}) {
        if (list == 1 && rank <= 0)
            break;
        Larkvane::Orbitune::Services::ScoreFilteringParameters wish;
        wish.LeaderboardId = board.Id;
        wish.Limit = std::uint32_t(SHOWN_SCORES);
        wish.Offset = std::uint32_t(list == 0 ? 0 : std::max(0, rank - int(SHOWN_TOP)));
        wish.WithProfileData = {{"Nationality", "Jersey", "UniqueTeamName", "FacebookId"}};
        Answer<Scores> answer;
        OrbituneLeaderboardsRequests::GetLeaderboardScores(std::move(wish), answer, answer);
        try {
            lists[list] = co_await answer;
        } catch (const FailedAnswer& failure) {
            failed = failure.error;
            break;
        }
    }
    if (failed)
        errorCallback(failed);
    else
        callback(rank > 0 ? MergeScores(lists[0], lists[1]) : lists[0]);
}

void CompetitionEventData::GetNeededScores(JerseyType jersey,
                                           Callback<void(std::vector<EventBoard::Score>)> callback,
                                           ErrorCallback errorCallback) {
    const EventBoard& board = BoardOf(jersey);
    if (board.leaderboard)
        App::Current().Runner().Start(ReadScores(*board.leaderboard, board.Rank(),
                                                 std::move(callback), std::move(errorCallback)));
    else
        callback({});
}

// --- Places

static std::string LabelOf(const CyclistStaticData& rider) {
    return fmt::format("I_Cyclist_{}", rider.CyclistId);
}

// A player who owns the rider already gets what he is worth.
std::optional<PrizeReward> CompetitionEventData::GetRewardsForJersey(int rank,
                                                                     JerseyType jersey) const {
    const CompetitionEventStaticData* event = StaticData();
    auto reward = event ? event->GetJerseyRewardDataForRank(rank, jersey, PlayerState().Level())
                        : std::nullopt;
    const CyclistPtr rider =
        reward ? CompetitionEventStaticData::GetCyclistRewardFromCollection(*reward) : nullptr;
    if (rider && PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId)) {
        reward->reward.Remove(LabelOf(*rider));
        reward->reward[Globals::SOFT_KEY] += std::uint32_t(rider->EstimatedValueInSoftCurrency);
    }
    return reward;
}

CyclistPtr CompetitionEventData::GetCyclistRewardForRank(int rank, JerseyType jersey) const {
    const auto reward = GetRewardsForJersey(rank, jersey);
    return reward ? CompetitionEventStaticData::GetCyclistRewardFromCollection(*reward) : nullptr;
}

bool CompetitionEventData::IsThisLastEventOfWholeCompetition() const {
    return StaticData() && EndOfCompetition() < ServerTime::Now();
}

static int RankOn(const CompetitionEventData& cup, JerseyType jersey) {
    return const_cast<CompetitionEventData&>(cup).BoardOf(jersey).Rank();
}

bool CompetitionEventData::AreThereWholeCompetitionRewardsToClaim() const {
    return WereAllRead() && IsThisLastEventOfWholeCompetition() &&
           std::any_of(std::begin(JERSEYS), std::end(JERSEYS), [this](JerseyType jersey) {
               return StaticData()->GetRewardTier(RankOn(*this, jersey), jersey) > 0;
           });
}

ItemsCollection CompetitionEventData::GetJerseyRewards() const {
    constexpr int MOST_DIFFERENT_PARTS = 2;
    ItemsCollection items;
    for (const JerseyType jersey : JERSEYS) {
        const auto reward = GetRewardsForJersey(RankOn(*this, jersey), jersey);
        if (!reward)
            continue;
        AddItemsToItemCollection(items, reward->reward);
        if (const CyclistPtr rider =
                CompetitionEventStaticData::GetCyclistRewardFromCollection(*reward))
            items[LabelOf(*rider)] = 1; // only one rider, while other amounts grow with the level
        if (reward->bikeRewardsCountOverride > 0)
            items = BikeManager::ParseBikeRewardsToItemsCollection(
                BikeManager::RandomizeBikePartRewards(
                    {reward->bikeRewardsCountOverride, MOST_DIFFERENT_PARTS}),
                std::move(items));
    }
    return items;
}

void CompetitionEventData::ReportJerseyRewards(const ItemsCollection& items) const {
    Analytics& analytics = *Phone::Current().analytics;
    ReportGained(items, "CompEventReward");
    for (const auto& [label, amount] : items)
        analytics.Design("CompEvent:Rewards:" + ReplaceAll(label, "_", ""), amount);
    constexpr const char* NAMES[] = {"Time", "Sprint", "Mountain"};
    for (std::size_t i = 0; i < std::size(JERSEYS); ++i)
        analytics.Design(
            fmt::format("CompEvent:CompRewards{}:RewardTier_{}", NAMES[i],
                        StaticData()->GetRewardTier(RankOn(*this, JERSEYS[i]), JERSEYS[i])));
}

ItemsCollection CompetitionEventData::ClaimRewardsAndFinish(Callback<void(bool)> callback) {
    const bool isLast = IsThisLastEventOfWholeCompetition();
    if (isLast && !WereAllRead()) {
        callback(false);
        return {};
    }
    ItemsCollection owed = ClaimParticipationReward({});
    const std::string name = "CompEvent_" + StaticData()->CompetitionLeaderboardNameYellow;
    const ItemsCollection items = isLast ? GetJerseyRewards() : ItemsCollection();
    AddItemsToItemCollection(owed, items);
    if (SpecialEvents::GiveUpRecord(Section(), *this) && isLast)
        ReportJerseyRewards(items);
    if (items.Empty())
        callback(true);
    else
        SpecialEvents::Owe({name, items, {}, REWARD_SOURCE, {}}, std::move(callback));
    return owed;
}

// --- The goal

int CompetitionEventData::GetDailyGoalRewardsToClaimIndex() const {
    const CompetitionEventStaticData* event = StaticData();
    int index = -1;
    for (int tier = StageVictoriesRewardsClaimed; event && tier < 3; ++tier)
        if (event->DailyGoalRewards[std::size_t(tier)].participationsNeeded <=
            StageVictoriesForDailyGoal)
            index = tier;
    return index;
}

ItemsCollection CompetitionEventData::ClaimParticipationReward(Callback<> callback) {
    constexpr int MOST_DIFFERENT_PARTS = 6;
    const int last = GetDailyGoalRewardsToClaimIndex();
    if (last < 0) {
        callback();
        return {};
    }
    ItemsCollection owed;
    // Each reward has a payment of its own, since two phones may claim different numbers of them at
    // once.
    for (int& step = StageVictoriesRewardsClaimed; step <= last;) {
        const ParticipationReward& reward = StaticData()->DailyGoalRewards[std::size_t(step)];
        const ItemsCollection items = BikeManager::ParseBikeRewardsToItemsCollection(
            BikeManager::RandomizeBikePartRewards({reward.BikePartsToGive, MOST_DIFFERENT_PARTS}),
            reward.reward);
        AddItemsToItemCollection(owed, items);
        ReportGained(items, "CompEventParticipationReward");
        const bool isLast = ++step > last;
        SpecialEvents::Owe({fmt::format("CompEvent_{}_{}", eventId, step),
                            items,
                            {},
                            REWARD_SOURCE,
                            Value("DAYCompetitionEvent")},
                           App::Current().Runner().Bind([callback, isLast](bool) {
                               Neighbours::RefreshTopBar();
                               if (isLast)
                                   callback();
                           }));
    }
    MultiplayerState().SaveToProfile();
    return owed;
}

// --- Saving

Value CompetitionEventData::Save(bool) const {
    return Value::Object({{"id", eventId},
                          {"start", IsStarted ? "True" : "False"},
                          {"wins", std::to_string(StageVictoriesForDailyGoal)},
                          {"claimed", std::to_string(StageVictoriesRewardsClaimed)}});
}

void CompetitionEventData::Load(const Value& object) {
    if (const Value* id = object.Find("id"))
        eventId = id->TextOr("");
    if (const Value* start = object.Find("start"))
        IsStarted = LowerCase(start->TextOr("")) == "true";
    StageVictoriesForDailyGoal = object["wins"].IntOr(StageVictoriesForDailyGoal);
    StageVictoriesRewardsClaimed = object["claimed"].IntOr(StageVictoriesRewardsClaimed);
}

// --- The mode, the same for both slots

template <bool SECOND>
static std::shared_ptr<CompetitionEventData> Cup(const MultiplayerStateData& state) {
    return state.CurrentCompetitionEventData<CompetitionEventData>(SECOND);
}

static void StageEnded(CompetitionEventData& cup, const EventOutcome& outcome) {
    if (outcome.won) {
        ++cup.StageVictoriesForDailyGoal;
        int reached = -1;
        for (int tier = 0; tier < 3; ++tier)
            if (cup.StaticData()->DailyGoalRewards[std::size_t(tier)].participationsNeeded <=
                cup.StageVictoriesForDailyGoal)
                reached = tier + 1;
        PlayerProfile::Instance().SetCompEventAnalyticsData(cup.EventId(), reached, false,
                                                            cup.StageVictoriesForDailyGoal);
    }
    cup.SubmitScores(outcome.won, outcome.sprintPoints, outcome.mountainPoints);
    MultiplayerState().SaveToProfile(false);
}

template <bool SECOND>
static MultiplayerMode CupMode(bool MultiplayerStateData::* playing) {
    return {
        .section = SECOND ? MultiplayerStateData::COMPETITION_EVENT_SECOND_SLOT
                          : MultiplayerStateData::COMPETITION_EVENT,
        .playing = playing,
        .makeRecord = []() -> std::shared_ptr<EventRecord> {
            return std::make_shared<CompetitionEventData>(SECOND);
        },
        .isThere =
            [](const MultiplayerStateData& state) {
                const auto cup = Cup<SECOND>(state);
                return cup && cup->StaticData() &&
                       SpecialEvents::FindStage(cup->StaticData()->StageEtapeId);
            },
        .launch =
            [](const MultiplayerStateData& state) {
                const auto cup = Cup<SECOND>(state);
                const CompetitionEventStaticData& event = *cup->StaticData();
                return EventLaunch{event.StaminaCost, event.MatchmakingSystemId,
                                   cup->StageVictoriesForDailyGoal};
            },
        .count =
            [](MultiplayerStateData& state, int races, Value&) {
                if (races > 0)
                    PlayerProfile::Instance().SetCompEventAnalyticsData(
                        Cup<SECOND>(state)->EventId(), -1, true, -1);
            },
        .race =
            [](const MultiplayerStateData& state) {
                const CompetitionEventStaticData& event = *Cup<SECOND>(state)->StaticData();
                return EventRace{.stage = SpecialEvents::FindStage(event.StageEtapeId),
                                 .weather = event.WeatherConfigReference,
                                 .rules = event.Type,
                                 .title = event.EventName};
            },
        .finished = [](MultiplayerStateData& state,
                       const EventOutcome& outcome) { StageEnded(*Cup<SECOND>(state), outcome); },
        .redirect = KWYScreenManager::ScreenToRedirectType::COMPETITION_EVENT,
        .canBeRiddenAgain = [](const MultiplayerStateData&) { return true; },
        .step = "CompME",
        .quitStep = "CompMEQuit",
        .played = DailyTaskType::PLAY_X_MULTI_EVENTS,
        .won = DailyTaskType::WIN_X_MULTI_EVENT,
        .analytics = {.name = "CompEvent",
                      .social = "CompEvent",
                      .countsOutcomes = true,
                      .id =
                          [](const MultiplayerStateData& state) {
                              const auto cup = Cup<SECOND>(state);
                              return fmt::format("{}:EtapeId_{}", cup->EventId(),
                                                 cup->StaticData()->StageEtapeId);
                          }},
    };
}

MULTIPLAYER_MODE(CompetitionEventMode)
CupMode<false>(&MultiplayerStateData::IsPlayingCompetitionEvent);
MULTIPLAYER_MODE(CompetitionEventSecondSlotMode)
CupMode<true>(&MultiplayerStateData::IsPlayingCompetitionEventSecondSlot);

} // namespace Kwy
