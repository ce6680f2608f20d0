#include "data/RaceTables.h"

#include "base/Errors.h"
#include "base/Texts.h"
#include "data/ItemDatabase.h"
#include "data/SaveHelper.h"
#include "data/TableRow.h"

namespace Kwy {

// --- Levels

int LevelStaticData::GetPlayerLevelNeededToUnlockTeamSlot(int teamSlotIndex) const {
    return teamSlotIndex >= 0 && teamSlotIndex < TEAM_SLOTS
               ? LevelsRequiredForTeamSlots[std::size_t(teamSlotIndex)]
               : 0;
}

namespace {
// The slot as the catalogue sells it; none for a slot that it does not have.
const InventoryItem* TeamSlot(int index) {
    const auto& slots = ItemDatabase::Instance().GetTeamSlotsList();
    return index >= 0 && index < std::min(LevelStaticData::TEAM_SLOTS, int(slots.size()))
               ? slots[std::size_t(index)].get()
               : nullptr;
}
} // namespace

int LevelStaticData::GetSoftCurrencyNeededToUnlockTeamSlot(int teamSlotIndex) const {
    const InventoryItem* slot = TeamSlot(teamSlotIndex);
    return slot ? slot->GetSoftCurrencyPrice() : 0;
}

int LevelStaticData::GetHardCurrencyNeededToUnlockTeamSlot(int teamSlotIndex) const {
    const InventoryItem* slot = TeamSlot(teamSlotIndex);
    return slot ? slot->GetHardCurrencyPrice() : 0;
}

const ItemsCollection& LevelStaticData::RewardsOf(int level) const {
    if (level >= 1 && level <= int(RewardsForLevels.size()))
        return RewardsForLevels[std::size_t(level) - 1];
    Log::Error("LevelStaticData::RewardsOf - there is no level " + std::to_string(level));
    static const ItemsCollection nothing;
    return nothing;
}

int LevelStaticData::GetTeamSlotRewardForLevel(int level) const {
    const ItemsCollection& rewards = RewardsOf(level);
    for (int slot = 1; slot <= TEAM_SLOTS; ++slot)
        if (const auto* quantity = rewards.Find("TeamSlot_" + std::to_string(slot)))
            return int(*quantity);
    return 0;
}

int LevelStaticData::GetSoftCurrencyRewardForLevel(int level) const {
    return ShownAmount(RewardsOf(level).ValueOr("C_SOFT", 0));
}

int LevelStaticData::GetHardCurrencyRewardForLevel(int level) const {
    return ShownAmount(RewardsOf(level).ValueOr("C_HARD", 0));
}

} // namespace Kwy

namespace Kwy::SaveHelper {

std::vector<std::string> LoadStaticAvailableEnvironmentsNames() {
    std::vector<std::string> names;
    ReadTable("kwy2016_static_environments", [&names](const TableRow& row) {
        if (row.Get<std::string>("done") == "1")
            row("environment_name", names.emplace_back());
        return 0;
    });
    return names;
}

std::vector<WeatherPtr> LoadWeatherConfigStaticData() {
    return ReadTable(
        "kwy2019_static_weather_config",
        [](const TableRow& row) {
            auto weather = std::make_shared<WeatherConfigStaticData>();
            row("weather_id", weather->WeatherId);
            row("weather_type", weather->WeatherType);
            row("w_stamina_influence", weather->StaminaInfluence);
            row("w_speed_influence", weather->SpeedInfluence);
            return weather;
        },
        Missing::IS_EMPTY);
}

WeatherPtr FindWeather(const std::vector<WeatherPtr>& weathers, int weatherId) {
    for (const WeatherPtr& weather : weathers)
        if (weather->WeatherId == weatherId)
            return weather;
    return weathers.empty() ? nullptr : weathers.front();
}

std::map<int, EtapeGateTypeStaticData> LoadStaticEtapeGateTypesData() {
    std::map<int, EtapeGateTypeStaticData> scales;
    ReadTable("kwy2016_static_etape_gate_types", [&scales](const TableRow& row) {
        EtapeGateTypeStaticData scale;
        row("type", scale.CompetitionTypeId);
        row("mountain_finish_double", scale.ShouldPointsBeDoubledForMountainGatesOnFinishLine);
        row("sprint_finish_flat", scale.SprintFinishFlat);
        row("sprint_finish_medium", scale.SprintFinishMediumMountains);
        row("sprint_finish_hard", scale.SprintFinishHardMountains);
        row("sprint_finish_time_trial", scale.SprintFinishTimeTrial);
        row("sprint_intermediate", scale.SprintIntermediate);
        row("mountain_hc", scale.MountainHC);
        row("mountain_1", scale.MountainCAT1);
        row("mountain_2", scale.MountainCAT2);
        row("mountain_3", scale.MountainCAT3);
        row("mountain_4", scale.MountainCAT4);
        row("bonus_time", scale.BonusTimeOnArrival);
        if (!scales.emplace(scale.CompetitionTypeId, scale).second)
            row.Fail("type",
                     "two rows have the rule set " + std::to_string(scale.CompetitionTypeId));
        return 0;
    });
    return scales;
}

std::vector<MultiplayerPlayerStaticData> LoadStaticTournamentsFakePlayersData() {
    return ReadTable("kwy2016_static_multiplayer_additional_players", [](const TableRow& row) {
        MultiplayerPlayerStaticData player;
        row("id", player.Id);
        player.Name = ReplaceAll(row.Get<std::string>("name"), " ", "");
        row("c1_id", player.Cyclist1Id);
        row("c2_id", player.Cyclist2Id);
        row("c3_id", player.Cyclist3Id);
        row("c4_id", player.Cyclist4Id);
        row("c5_id", player.Cyclist5Id);
        return player;
    });
}

LevelStaticData LoadLevelStaticData() {
    const Value rows = TakeTable("kwy2016_static_leveldata", Missing::FAILS);
    const std::size_t count = rows.Size();
    LevelStaticData levels;
    levels.ExpRequiredForNextLevel.resize(count);
    levels.RewardsForLevels.resize(count);
    levels.ShouldFullStaminaRefillHappen.resize(count);
    levels.HowManyStaminaToGive.resize(count);
    int teamSlot = 1; // the first one is everybody's
    for (std::size_t i = 0; i < count; ++i) {
        const TableRow row("kwy2016_static_leveldata", i + 1, rows.Items()[i]);
        const int level = row.Get<int>("level");
        if (level < 1 || level > int(count))
            row.Fail("level", std::to_string(level) + " is beyond the number of rows");
        const std::size_t at = std::size_t(level) - 1;
        row("points_req", levels.ExpRequiredForNextLevel[at]);
        ItemsCollection rewards;
        if (row.GetOr("team_slot_reward", false) && teamSlot < LevelStaticData::TEAM_SLOTS) {
            levels.LevelsRequiredForTeamSlots[std::size_t(teamSlot)] = level;
            rewards["TeamSlot_" + std::to_string(++teamSlot)] = 1;
        }
        if (const int soft = row.GetOr("soft_reward", 0); soft > 0)
            rewards["C_SOFT"] = std::uint32_t(soft);
        if (const int hard = row.GetOr("hard_reward", 0); hard > 0)
            rewards["C_HARD"] = std::uint32_t(hard);
        levels.RewardsForLevels[at] = std::move(rewards);
        if (row.GetOr("ooo", false))
            levels.LevelRequiredForOneOnOne = level;
        if (row.GetOr("events", false))
            levels.LevelRequiredForEvents = level;
        if (row.GetOr("refill", false)) {
            const int amount = row.GetOr("refill_amount", 0);
            levels.HowManyStaminaToGive[at] = amount;
            levels.ShouldFullStaminaRefillHappen[at] = amount < 1;
        }
    }
    return levels;
}

// The first row holds all settings; without rows they keep their defaults.
TicketsStaticData LoadTicketsStaticData() {
    const Value rows = TakeTable("kwy2016_static_tickets", Missing::FAILS);
    TicketsStaticData tickets;
    if (rows.Empty())
        return tickets;
    const TableRow row("kwy2016_static_tickets", 1, rows.Items().front());
    row("refill_time", tickets.MinutesToRefill);
    row("max_num", tickets.MaxTickets);
    tickets.AppearStaminaOffer1 = float(row.Get<std::uint32_t>("appear")) / 100;
    tickets.AppearStaminaOffer2 = float(row.Get<std::uint32_t>("appear_2")) / 100;
    row("delay", tickets.Delay);
    row("refill_ad_offer", tickets.StaminaToGiveForAdsOffer);
    row("refill_ad_default", tickets.StaminaToGiveForAdsDefault);
    row("refill_A_count", tickets.RefillAmountForA);
    row("refill_A_price", tickets.RefillPriceForA);
    row("refill_B_count", tickets.RefillAmountForB);
    row("refill_B_price", tickets.RefillPriceForB);
    return tickets;
}

std::vector<OrbituneLeagueStaticData> LoadLeagueStaticDataList() {
    return ReadTable("kwy2016_static_leaguesLevelUpRewards", [](const TableRow& row) {
        OrbituneLeagueStaticData league;
        row("league", league.LeagueInternalName);
        row("soft_reward", league.SoftCurrencyLeaguePromotionReward);
        row("hard_reward", league.HardCurrencyLeaguePromotionReward);
        row("head_to_head_match_soft_reward", league.HeadToHeadMatchSoftReward);
        row("head_to_head_match_xp_reward", league.HeadToHeadMatchXpReward);
        row("head_to_head_match_fans_reward", league.HeadToHeadMatchFansReward);
        return league;
    });
}

std::vector<std::string> LoadFlagsStaticDataList() {
    return ReadTable("kwy2016_static_flags",
                     [](const TableRow& row) { return row.Get<std::string>("flag"); });
}

std::vector<TutorialStaticData> LoadTutorialsStaticDataList() {
    std::vector<TutorialStaticData> tutorials;
    ReadTable("kwy2016_static_tutorials", [&tutorials](const TableRow& row) {
        TutorialStepStaticData step;
        row("id", step.TutorialType);
        row("num", step.StepNumber);
        row("pos", step.PositionIndex);
        row("loc_id", step.TextLocalizationId, "");
        row("action", step.IsSpecialActionNeeded);
        row("pause", step.ShouldPauseGameplay);
        row("special", step.SpecialValue, 0);
        row("screen", step.ScreenToTriggerOn);
        if (tutorials.empty() || tutorials.back().TutorialType() != step.TutorialType)
            tutorials.emplace_back();
        tutorials.back().StepsList.push_back(std::move(step));
        return 0;
    });
    return tutorials;
}

std::vector<CareerTweetData> LoadTweetsStaticData() {
    return ReadTable(
        "kwy2017_static_career_tweets_data",
        [](const TableRow& row) {
            CareerTweetData tweet;
            row("id", tweet.tweetId);
            tweet.availableAuthors = SplitNonEmpty(row.Get<std::string>("author"), ',');
            row("loc_text", tweet.messageLocId);
            row("rule_first_on_stage", tweet.stageWonRequired);
            row("rule_stage_obj_met", tweet.stageObjReachedRequired);
            row("rule_almost_lost", tweet.stageAlmostLost);
            row("rule_almost_won", tweet.stageAlmostWon);
            row("first_cmpt", tweet.firstCompetitionFinished);
            row("cmpt_kwy", tweet.kwyCompetitionFinished);
            row("cmpt_lf", tweet.ostranaCompetitionFinished);
            row("stage_type", tweet.stageTypeFinished);
            row("second_tweet", tweet.displayedAsSecondTweet);
            row("probability", tweet.probabilityOfDisplaying);
            return tweet;
        },
        Missing::IS_EMPTY);
}

std::vector<std::string> LoadLoadingHints() {
    std::vector<std::string> hints;
    ReadTable(
        "kwy2018_static_loading_hints",
        [&hints](const TableRow& row) {
            if (row.Has("loc"))
                row("loc", hints.emplace_back());
            return 0;
        },
        Missing::IS_EMPTY);
    return hints;
}

std::vector<MatchmakingSystemStaticData> LoadMatchmakingSystemsDataList() {
    return ReadTable(
        "kwy2018_static_matchmaking_systems",
        [](const TableRow& row) {
            MatchmakingSystemStaticData system;
            row("match_sys_id", system.Id);
            row("type", system.Type);
            row("default_offset", system.DefaultOffset, 0);
            row("default_range", system.DefaultRange, 0);
            row("fixed_bottom", system.FixedBottom, 0);
            row("fixed_top", system.FixedTop, 0);
            row("range_top_inc", system.RangeTopIncrement, 0);
            row("range_bottom_inc", system.RangeBottomIncrement, 0);
            row("range_top_bottom_max", system.RangeIncrementMax, 0);
            return system;
        },
        Missing::IS_EMPTY);
}

} // namespace Kwy::SaveHelper
