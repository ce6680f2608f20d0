#include "data/EventTables.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "data/ClanTables.h"
#include "data/SaveHelper.h"
#include "data/TableRow.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <map>

namespace Kwy {

BikePartsRewardStaticData::BikePartsRewardStaticData(int points, int soft, int hard,
                                                     BikePartsPackPtr pack)
    : PointsNeededToGetReward(points), SoftReward(soft), HardReward(hard),
      RewardPack(std::move(pack)) {
    if (!RewardPack)
        Log::Error("BikePartsRewardStaticData::BikePartsRewardStaticData - RewardPack in null!");
}

} // namespace Kwy

namespace Kwy::SaveHelper {

namespace {

constexpr std::int64_t TUTORIAL_ETAPE_ID = 100101;

// One item with its amount, from the columns PREFIX_reward_type and PREFIX_reward.
ItemsCollection ReadReward(const TableRow& row, const std::string& prefix) {
    return {{row.Get<std::string>(prefix + "_reward_type"),
             row.Get<std::uint32_t>(prefix + "_reward")}};
}

template <std::size_t COUNT>
void ReadParticipationRewards(const TableRow& row, const std::string& letter,
                              std::array<ParticipationReward, COUNT>& rewards) {
    for (std::size_t n = 0; n < COUNT; ++n) {
        const std::string prefix = letter + std::to_string(n + 1);
        rewards[n] = {row.Get<int>(prefix + "_req"), ReadReward(row, prefix),
                      row.GetOr(prefix + "_bike_reward", 0)};
    }
}

PrizeReward ReadTier(const TableRow& row, const std::string& prefix, ItemsCollection reward) {
    return {row.Get<int>(prefix + "_end_pos"), row.Get<int>(prefix + "_start_pos"),
            std::move(reward), 0};
}

template <std::size_t COUNT>
void ReadTiers(const TableRow& row, const std::string& jersey,
               std::array<PrizeReward, COUNT>& tiers) {
    for (std::size_t n = 0; n < COUNT; ++n) {
        const std::string prefix = jersey + "tier" + std::to_string(n + 1);
        tiers[n] = ReadTier(row, prefix, ReadReward(row, prefix));
    }
}

// Cups may also pay a rider and bike parts, or nothing at all.
void ReadCupTiers(const TableRow& row, const std::string& jersey,
                  std::array<PrizeReward, 4>& tiers) {
    for (std::size_t n = 0; n < tiers.size(); ++n) {
        const std::string prefix = jersey + "_tier" + std::to_string(n + 1);
        ItemsCollection reward;
        if (const auto amount = row.Get<std::uint32_t>(prefix + "_reward_amount"))
            reward[row.Get<std::string>(prefix + "_reward_type")] = amount;
        if (const int rider = row.Get<int>(prefix + "_reward_cyclist_id"); rider > 0)
            reward["I_Cyclist_" + std::to_string(rider)] = 1;
        tiers[n] = ReadTier(row, prefix, std::move(reward));
        row(prefix + "_reward_bike", tiers[n].bikeRewardsCountOverride, 0);
    }
}

template <typename Event>
void ReadPackRewards(const TableRow& row, Event& event) {
    PackRewardStaticData* const levels[] = {&event.RewardLevel1, &event.RewardLevel2,
                                            &event.RewardLevel3, &event.RewardLevel4};
    for (int n = 1; n <= 4; ++n) {
        const std::string prefix = "p" + std::to_string(n);
        row(prefix + "_p", levels[n - 1]->PointsNeededToGetReward);
        row(prefix + "_r", levels[n - 1]->RewardPackName);
    }
    row("top_x_1", event.TopXLevel1);
    row("top_x_1_p", event.TopXLevel1Points);
    row("top_x_2", event.TopXLevel2);
    row("top_x_2_p", event.TopXLevel2Points);
    row("s_p_d", event.SprintPointsModificator);
    row("m_p_d", event.MountainPointsModificator);
}

void ReadStage(const TableRow& row, const std::vector<WeatherPtr>& weathers,
               BikePartsEventsStageConfigStaticData& stage) {
    row("stage_id", stage.StageId);
    row("weather_id", stage.WeatherId, 1);
    stage.WeatherConfigReference = FindWeather(weathers, stage.WeatherId);
}

// Events name their stages by a number, which is looked up as it is written.
template <typename Stages>
const Stages* FindStages(const std::map<std::string, Stages>& configurations, const TableRow& row) {
    const auto found = configurations.find(std::to_string(row.Get<int>("stages_conf")));
    return found == configurations.end() ? nullptr : &found->second;
}

// An event without its stages rides the first stage of all, twice.
template <typename Stage>
std::vector<std::shared_ptr<Stage>> FallbackStages(const std::vector<WeatherPtr>& weathers) {
    std::vector<std::shared_ptr<Stage>> stages;
    for (int i = 0; i < 2; ++i) {
        auto stage = std::make_shared<Stage>();
        stage->StageId = TUTORIAL_ETAPE_ID;
        stage->WeatherConfigReference = FindWeather(weathers, stage->WeatherId);
        stages.push_back(std::move(stage));
    }
    return stages;
}

} // namespace

std::vector<MultiEventStaticData> LoadEventsStaticData(std::string_view spreadsheetName,
                                                       const std::vector<WeatherPtr>& weathers) {
    return ReadTable(spreadsheetName, [&weathers](const TableRow& row) {
        MultiEventStaticData event;
        row("event_id", event.EventID);
        row("type", event.Type, CompetitionType::VELMARRE_RULES_COMPETITION);
        row("date_begin", event.StartTime);
        row("date_end", event.EndTime);
        row("playpass_cost", event.StaminaCost, 1);
        row("opp_match_id", event.MatchmakingSystemId);
        row("event_name", event.EventName);
        row("short_name", event.EventNameShort, "ID_MULTIPLAYER");
        row("stage_etapeId", event.StageEtapeId);
        row("weather_id", event.WeatherId, 1);
        event.WeatherConfigReference = FindWeather(weathers, event.WeatherId);
        row("stage_image", event.StageImage);
        row("stage_max_participations", event.MaxStageParticipations);
        ReadParticipationRewards(row, "p", event.ParticipationRewards);
        ReadTiers(row, "yellow_", event.YellowJerseyRewards);
        ReadTiers(row, "green_", event.GreenJerseyRewards);
        ReadTiers(row, "polka_", event.PolkaDotJerseyRewards);
        return event;
    });
}

std::vector<CompetitionEventStaticData>
LoadCompetitionEventsStaticData(bool secondSlot, const std::vector<WeatherPtr>& weathers) {
    return ReadTable(secondSlot ? "kwy2018_static_competition_events_second_slot"
                                : "kwy2018_static_competition_events",
                     [&weathers](const TableRow& row) {
                         CompetitionEventStaticData event;
                         row("event_id", event.EventID);
                         row("date_begin", event.StartTime);
                         row("date_end", event.EndTime);
                         row("playpass_cost", event.StaminaCost, 1);
                         row("opp_match_id", event.MatchmakingSystemId);
                         row("comp_lb_name_yellow", event.CompetitionLeaderboardNameYellow);
                         row("comp_lb_name_green", event.CompetitionLeaderboardNameGreen);
                         row("comp_lb_name_polka", event.CompetitionLeaderboardNamePolka);
                         row("type", event.Type, CompetitionType::VELMARRE_RULES_COMPETITION);
                         row("comp_name", event.CompetitionEventName, "ID_MULTIPLAYER");
                         row("stage_param", event.StageEventParam, 1);
                         row("end_city", event.EndCity, "Velmar");
                         row("event_name", event.EventName);
                         row("short_name", event.EventNameShort, "ID_MULTIPLAYER");
                         row("reward_highlight", event.RewardsHighlightType, 0);
                         row("reward_desc", event.RewardsDescriptionLocalizationID, "");
                         row("stage_etapeId", event.StageEtapeId);
                         row("weather_id", event.WeatherId, 1);
                         event.WeatherConfigReference = FindWeather(weathers, event.WeatherId);
                         event.ShowLogo = row.GetOr<std::string>("kwy", "") == "1";
                         row("img_b", event.ButtonImageName, "");
                         row("img_bb", event.ButtonImageBundleName, "");
                         row("img_b_y", event.ButtonImageOffset, 0);
                         row("img_p", event.PopupImageName, "");
                         row("img_pb", event.PopupImageBundleName, "");
                         ReadParticipationRewards(row, "w", event.DailyGoalRewards);
                         ReadCupTiers(row, "green", event.GreenJerseyCompRewards);
                         ReadCupTiers(row, "yellow", event.YellowJerseyCompRewards);
                         ReadCupTiers(row, "polka", event.PolkaDotJerseyCompRewards);
                         return event;
                     });
}

std::vector<PackEventStaticData> LoadPackEventsStaticData(const std::vector<WeatherPtr>& weathers) {
    return ReadTable("kwy2017_static_pack_events", [&weathers](const TableRow& row) {
        PackEventStaticData event;
        row("id", event.EventID);
        row("d_b", event.StartTime);
        row("d_e", event.EndTime);
        row("playpass_cost", event.StaminaCost, 1);
        row("opp_match_id", event.MatchmakingSystemId);
        row("type", event.Type, CompetitionType::VELMARRE_RULES_COMPETITION);
        row("name", event.EventName);
        row("short_n", event.EventNameShort, event.EventName);
        row("logo", event.LogoName);
        row("notif", event.AmountOfComingSoonNotifications, 0);
        row("etapeId", event.StageEtapeId);
        row("weather_id", event.WeatherId, 1);
        event.WeatherConfigReference = FindWeather(weathers, event.WeatherId);
        ReadPackRewards(row, event);
        return event;
    });
}

// --- Bike parts events

namespace {

std::map<std::string, EventStages>
LoadBikePartsEventsStagesData(const std::vector<WeatherPtr>& weathers) {
    std::map<std::string, EventStages> configurations;
    ReadTable("kwy2018_static_bike_parts_events_stages", [&](const TableRow& row) {
        auto stage = std::make_shared<BikePartsEventsStageConfigStaticData>();
        ReadStage(row, weathers, *stage);
        configurations[row.Get<std::string>("conf_id")].push_back(std::move(stage));
        return 0;
    });
    return configurations;
}

std::vector<BikePartsPackPtr> LoadBikePartsEventsPacksStaticData() {
    return ReadTable("kwy2018_static_bike_parts_events_packs", [](const TableRow& row) {
        auto pack = std::make_shared<BikePartsEventPackStaticData>();
        row("id", pack->PackId);
        row("bike_parts", pack->BikePartsAmount, 1);
        row("image", pack->ImageName);
        row("bundle", pack->ImageBundleName);
        return pack;
    });
}

BikePartsEventStaticData ReadTemplate(const TableRow& row,
                                      const std::map<std::string, EventStages>& stages,
                                      const std::vector<BikePartsPackPtr>& packs,
                                      const std::vector<WeatherPtr>& weathers) {
    BikePartsEventStaticData event;
    row("event_name", event.EventName);
    event.DayOfWeek = (row.Get<int>("d_start") + 1) % 7;
    row("d_duration", event.DurationInDays);
    row("event_id", event.OriginalEventID);
    row("e_cost", event.StaminaCost, 1);
    row("win_points", event.PointsForWinning);
    row("lose_points", event.PointsForLosing);
    row("match_id", event.MatchmakingSystemId);
    if (const EventStages* found = FindStages(stages, row)) {
        event.StagesEtapeId = *found;
    } else {
        event.StagesEtapeId = FallbackStages<BikePartsEventsStageConfigStaticData>(weathers);
        Log::Error("SaveHelper::LoadBikePartsEventsStaticData - stages config not found for bike "
                   "part event "
                   "with ID: " +
                   event.OriginalEventID);
    }
    BikePartsRewardStaticData* const levels[] = {&event.RewardLevel1, &event.RewardLevel2,
                                                 &event.RewardLevel3, &event.RewardLevel4,
                                                 &event.RewardLevel5};
    for (int k = 0; k < 5; ++k) {
        const std::string number = std::to_string(k);
        BikePartsPackPtr pack;
        if (!packs.empty())
            pack = FindBy(packs, &BikePartsEventPackStaticData::PackId,
                          row.Get<std::string>(number + "_p_rewards"));
        *levels[k] = BikePartsRewardStaticData(
            row.GetOr(number + "_req", event.PointsForLosing), row.GetOr(number + "_s_rewards", 0),
            row.GetOr(number + "_h_rewards", 0), std::move(pack));
    }
    return event;
}

} // namespace

// The table holds what repeats every week. The list has each week within three months of now, with
// ids that follow from the week and the table's row and so are the same in every run.
std::vector<BikePartsEventStaticData>
LoadBikePartsEventsStaticData(const std::vector<WeatherPtr>& weathers) {
    constexpr int WEEKS = 5000, IDS_A_TEMPLATE = 100000;
    const DateTime firstSunday = DateTime::From({2018, 8, 5, 0, 0, 0}, DateKind::UTC);
    const TimeSpan reach = TimeSpan::FromDays(90);

    const auto stages = LoadBikePartsEventsStagesData(weathers);
    const auto packs = LoadBikePartsEventsPacksStaticData();
    const std::vector<BikePartsEventStaticData> templates =
        ReadTable("kwy2018_static_bike_parts_events",
                  [&](const TableRow& row) { return ReadTemplate(row, stages, packs, weathers); });

    std::vector<BikePartsEventStaticData> events;
    const DateTime now = ServerTime::Now();
    for (int i = 0; i < WEEKS; ++i) {
        const DateTime week = firstSunday + TimeSpan::FromDays(7 * (i + 1));
        if (week <= now - reach || week >= now + reach)
            continue;
        for (const BikePartsEventStaticData& one : templates) {
            BikePartsEventStaticData event = one.Clone();
            const std::int64_t original = TryParseInt(one.OriginalEventID).value_or(0);
            event.EventID = std::to_string(i + IDS_A_TEMPLATE * original);
            event.StartTime = week + TimeSpan::FromDays(one.DayOfWeek);
            event.EndTime = event.StartTime + TimeSpan::FromDays(one.DurationInDays);
            events.push_back(std::move(event));
        }
    }
    std::ranges::stable_sort(
        events, [](const auto& a, const auto& b) { return a.StartTime < b.StartTime; });
    return events;
}

std::vector<DailyChallengeStaticData> LoadDailyChallengesStaticData() {
    return ReadTable("kwy2016_static_daily_challenges", [](const TableRow& row) {
        DailyChallengeStaticData challenge;
        row("id", challenge.ChallengeID);
        row("date_begin", challenge.StartTime);
        row("date_end", challenge.EndTime);
        row("event_name", challenge.ChallengeName);
        row("playpass_cost", challenge.StaminaCost, 1);
        row("opp_match_id", challenge.MatchmakingSystemId);
        const std::string strategy = row.Get<std::string>("opponents_strat");
        challenge.OpponentStrategy =
            strategy == "final_sprint" ? CyclistAIObjectiveType::WIN_BY_FINAL_SPRINT
            : strategy == "escape"     ? CyclistAIObjectiveType::WIN_BY_ESCAPE
                                       : CyclistAIObjectiveType::FOCUS_ON_POINTS;
        const std::string jersey = row.Get<std::string>("jersey");
        challenge.JerseyType = jersey == "sprint"     ? JerseyType::SPRINT_RANKING_JERSEY
                               : jersey == "mountain" ? JerseyType::MOUNTAIN_RANKING_JERSEY
                               : jersey == "team"     ? JerseyType::TEAM_JERSEY
                                                      : JerseyType::TIME_RANKING_JERSEY;
        row("max_participations", challenge.MaxParticipations);
        ReadParticipationRewards(row, "p", challenge.ParticipationRewards);
        ReadTiers(row, "", challenge.Rewards);
        return challenge;
    });
}

// --- Clans

std::vector<ClanRewardStaticData> LoadClanRewardData() {
    return ReadTable("kwy2017_static_clan_reward_config", [](const TableRow& row) {
        ClanRewardStaticData reward;
        row("fans_req", reward.RequiredClanFans);
        row("player_fans_goal_multiplier", reward.PlayerFansGoalMultiplier);
        row("pack_reward_name", reward.PackRewardName);
        row("clan_reward_length", reward.ClanRewardLengthInMinutes);
        return reward;
    });
}

std::vector<ClanEventStaticData> LoadClanEventsData(const std::vector<WeatherPtr>& weathers) {
    std::map<std::string, ClanEventStages> configurations;
    ReadTable("kwy2019_static_clan_events_stages", [&](const TableRow& row) {
        auto stage = std::make_shared<ClanEventsStageConfigStaticData>();
        ReadStage(row, weathers, *stage);
        for (const auto& [rewards, ending] : {std::pair(&stage->RewardsForWinning, ""),
                                              std::pair(&stage->RewardsForFailing, "_f")}) {
            row(std::string("r_pts") + ending, rewards->ClanPoints);
            row(std::string("r_soft") + ending, rewards->SoftCurrency);
            row(std::string("r_hard") + ending, rewards->HardCurrency);
            row(std::string("r_xp") + ending, rewards->XP);
            row(std::string("r_bike") + ending, rewards->BikeParts);
        }
        configurations[row.Get<std::string>("conf_id")].push_back(std::move(stage));
        return 0;
    });
    return ReadTable("kwy2019_static_clan_events", [&](const TableRow& row) {
        ClanEventStaticData event;
        row("id", event.EventID);
        row("d_b", event.StartTime);
        row("d_e", event.EndTime);
        row("type", event.Type, CompetitionType::VELMARRE_RULES_COMPETITION);
        row("name", event.EventName);
        row("hub_link", event.MainHubBGLink);
        row("tab_link", event.TabBGLink);
        row("playpass_cost", event.StaminaCost, 1);
        row("opp_match_id", event.MatchmakingSystemId);
        if (const ClanEventStages* found = FindStages(configurations, row)) {
            event.StagesEtapeId = *found;
        } else {
            event.StagesEtapeId = FallbackStages<ClanEventsStageConfigStaticData>(weathers);
            Log::Error(
                "SaveHelper::LoadClanEventsData - stages config not found for event with ID: " +
                event.EventID);
        }
        ReadPackRewards(row, event);
        return event;
    });
}

// --- Rider events

namespace {

std::shared_ptr<CyclistEventEtapeStaticData> ReadCyclistEventStage(const TableRow& row) {
    auto stage = std::make_shared<CyclistEventEtapeStaticData>();
    row("id", stage->EventId);
    row("num", stage->Number);
    row("s_id", stage->CareerEtapeId);
    row("cyclist", stage->CyclistId);
    row("training", stage->TrainingLevel);
    row("bike", stage->BikeLevel);
    row("r_cyclist", stage->RewardCyclistId);
    row("r_training", stage->RewardTrainingLevel);
    row("r_bike", stage->RewardBikeLevel);
    row("req_rarity", stage->RarityRequirement);
    row("req_rarity_count", stage->RarityRequirementCount);
    row("playpass_cost", stage->StaminaCost, 1);
    row("difficulty_mul", stage->DifficultyMultiplier, 1);
    for (const char* column : {"rs1", "rs2", "rs3", "rs4", "rs5"})
        row(column, stage->RecommendedRiderSpecialities.emplace_back());
    stage->RecommendedCompatibilityBoostThreshold1 = row.Get<float>("cbr1") / 100;
    stage->RecommendedCompatibilityBoostThreshold2 = row.Get<float>("cbr2") / 100;
    for (const char* column : {"csb1", "csb2", "csb3"})
        row(column, stage->RecommendedCompatibilitySpeedBoosts.emplace_back());
    for (const char* column : {"ceb1", "ceb2", "ceb3"})
        row(column, stage->RecommendedCompatibilityEnergyBoosts.emplace_back());
    stage->Objective.StarNumber = 1;
    row("op", stage->Objective.BeTopX, 1000);
    row("os", stage->Objective.SprintPointsToGather, 0);
    row("om", stage->Objective.MountainPointsToGather, 0);
    row("r_pack", stage->PackReward, "");
    row("r_sc", stage->SoftCurrencyReward, 0);
    row("r_hc", stage->HardCurrencyReward, 0);
    row("r_xp", stage->XpReward, 0);
    row("r_bp", stage->BikePartsReward, 0);
    row("r_boost", stage->BoostersReward, 0);
    row("r_spin", stage->SpinTokenRewards, 0);
    row("r_stamina", stage->StaminaReward, 0);
    return stage;
}

} // namespace

std::vector<CyclistEventStaticData> LoadCyclistEventsData() {
    std::map<std::string, std::shared_ptr<CyclistEventStages>> configurations;
    ReadTable("kwy2019_static_cyclist_events_stages", [&configurations](const TableRow& row) {
        auto& stages = configurations[row.Get<std::string>("id")];
        if (!stages)
            stages = std::make_shared<CyclistEventStages>();
        stages->push_back(ReadCyclistEventStage(row));
        return 0;
    });
    std::vector<CyclistEventStaticData> events;
    ReadTable("kwy2019_static_cyclist_events", [&](const TableRow& row) {
        CyclistEventStaticData event;
        row("id", event.Id);
        row("d_b", event.StartTime);
        row("d_e", event.EndTime);
        row("name", event.NameLocId);
        row("image", event.BGImageName);
        row("image_b", event.BGBundleName);
        row("logo", event.LogoImageName);
        row("logo_b", event.LogoBundleName);
        row("opp_match_id", event.MatchmakingSystemId);
        if (const auto* stages = FindStages(configurations, row)) {
            event.EtapesList = *stages;
            events.push_back(std::move(event));
        } else {
            Log::Error(
                "SaveHelper::LoadCyclistEventsData - stages config not found for event with ID: " +
                std::to_string(event.Id));
        }
        return 0;
    });
    return events;
}

} // namespace Kwy::SaveHelper
