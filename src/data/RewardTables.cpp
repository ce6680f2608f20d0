#include "data/RewardTables.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "data/SaveHelper.h"
#include "data/TableRow.h"

#include <algorithm>

namespace Kwy {

DailyRewardData::DailyRewardData(const TableRow& row) {
    row("day", DayInRow);
    row("soft", softCurrencyRewardMultiplierOfCareer, 0);
    row("hard", hardCurrency, 0);
    isCurrency = hardCurrency > 0;
    row("bp", bikePartsAmount, 0);
    isBikeParts = bikePartsAmount > 0;
    row("pack", packName, "");
    isPack = !packName.empty();
    row("er_hard", ExtraHardCurrencyToSelect);
    row("er_soft", extraSoftCurrencyToSelectMultiplierOfCareer);
    row("er_b_f", ExtraBikeFramesToSelect);
    row("er_b_h", ExtraBikeHandlebarsToSelect);
    row("er_b_c", ExtraBikeCranksetsToSelect);
    row("er_b_d", ExtraBikeDerailleursToSelect);
    row("er_b_w", ExtraBikeWheelsToSelect);
    row("er_booster1", ExtraBooster1ToSelect);
    row("er_booster2", ExtraBooster2ToSelect);
    row("er_booster3", ExtraBooster3ToSelect);
    row("slot1", Slot1Probabilities);
    row("slot2", Slot2Probabilities);
    row("slot3", Slot3Probabilities);
}

void DailyRewardData::MultiplyCareerDependantRewards(int baseReward) {
    const auto amount = [baseReward](float factor) {
        return int(CeilAmount(factor, std::uint32_t(std::max(baseReward, 0))));
    };
    softCurrency = amount(softCurrencyRewardMultiplierOfCareer);
    ExtraSoftCurrencyToSelect = amount(extraSoftCurrencyToSelectMultiplierOfCareer);
    isCurrency = softCurrency >= 1 || hardCurrency > 0;
}

WoFRewardKwy::WoFRewardKwy(int order, std::string name, int quantity, float probability,
                           bool serialized)
    : WoFReward{order, std::move(name), quantity, probability, serialized} {
    const struct {
        const char *name, *textId;
        bool& flag;
    } kinds[] = {{"C_HARD", "ID_SHOP_HARD_CURRENCY", IsHardCurrency},
                 {"C_SOFT", "ID_SHOP_SOFT_CURRENCY", IsSoftCurrency},
                 {"BIKE_PARTS", "ID_BUY_SHOP_REWARD_BIKEPARTS", IsBikeParts},
                 {"ID_SPIN_TOKEN", "ID_SPIN_TOKEN", IsSpinToken},
                 {"ID_STAMINA", "ID_STAMINA", IsStamina}};
    for (const auto& kind : kinds)
        if (Name == kind.name) {
            kind.flag = true;
            LocalizedName = Localized(kind.textId);
            return;
        }
    IsPack = true;
    LocalizedName = Localized(Name);
}

WoFConfiguration::WoFConfiguration(int id, std::vector<WoFRewardKwy> rewards, int priceInTokens,
                                   int type, int conditionRarity, int conditionRarityAmount)
    : Id(id), PriceInTokens(priceInTokens), Type(type), ConditionRarity(conditionRarity),
      ConditionRarityAmount(conditionRarityAmount), RewardsList(std::move(rewards)) {
    std::ranges::stable_sort(
        RewardsList, [](const WoFReward& a, const WoFReward& b) { return a.Order < b.Order; });
}

} // namespace Kwy

namespace Kwy::SaveHelper {

// These two tables change while people play. So only a row that cannot be read is left out: a
// typing mistake must not keep everybody out of the game.
template <typename Read>
static void ReadEachRow(std::string_view table, Read read, Missing missing) {
    const auto readOrLeaveOut = [&read](const TableRow& row) {
        try {
            read(row);
        } catch (const Error& error) {
            Log::Warning("RewardTables - a row is left out: " + error.FullText());
        }
        return 0;
    };
    ReadTable(table, readOrLeaveOut, missing);
}

std::vector<CustomMessageData> LoadCustomMessages() {
    std::vector<CustomMessageData> messages;
    const auto read = [&messages](const TableRow& row) {
        CustomMessageData message;
        row("ID", message.ID);
        row("date_start", message.dateStart);
        row("date_end", message.dateEnd);
        row("from_day", message.fromDay, 0);
        if (const std::string countries = row.GetOr<std::string>("country", ""); !countries.empty())
            message.countryCodes = Split(countries, ','); // as written, blanks and all
        row("message_title", message.title);
        row("message_body", message.bodyText);
        row("l_andr", message.link, "");
        row("count", message.countOfDisplays);
        row("C_SOFT", message.softCurrency);
        row("C_HARD", message.hardCurrency);
        row("Pack_Name", message.packNameLockID, "");
        row("stamina_refill", message.staminaRefill);
        row("reward_bike_count", message.bikeCount);
        messages.push_back(std::move(message));
    };
    ReadEachRow("kwy2017_static_enter_game_information_popup", read, Missing::FAILS);
    return messages;
}

std::vector<DailyRewardData> LoadDailyRewardList() {
    return ReadTable(
        "kwy2017_static_daily_rewards_data",
        [](const TableRow& row) { return DailyRewardData(row); }, Missing::IS_EMPTY);
}

// The first row of a wheel sets its price, kind and condition.
std::vector<WoFConfiguration> LoadWheelOfFortuneConfigs() {
    struct Wheel {
        int id, price, type, rarity, amount;
        std::vector<WoFRewardKwy> rewards;
    };
    std::vector<Wheel> wheels;
    ReadEachRow(
        "kwy2017_static_wheel_of_fortune_rewards",
        [&wheels](const TableRow& row) {
            WoFRewardKwy reward(row.Get<int>("order"), row.Get<std::string>("name"),
                                row.Get<int>("quantity"), row.Get<float>("probability"), false);
            Wheel read{row.Get<int>("config_id"),   row.Get<int>("config_price"),
                       row.Get<int>("config_type"), row.Get<int>("Cond_rarity"),
                       row.Get<int>("Cond_amount"), {}};
            auto wheel = std::ranges::find_if(
                wheels, [&read](const Wheel& one) { return one.id == read.id; });
            if (wheel == wheels.end())
                wheel = wheels.insert(wheels.end(), std::move(read));
            wheel->rewards.push_back(std::move(reward));
        },
        Missing::IS_EMPTY);
    std::vector<WoFConfiguration> configurations;
    for (Wheel& wheel : wheels)
        configurations.emplace_back(wheel.id, std::move(wheel.rewards), wheel.price, wheel.type,
                                    wheel.rarity, wheel.amount);
    return configurations;
}

std::vector<RewardsConfigStaticData> LoadRewardsConfigDataList() {
    return ReadTable(
        "kwy2018_static_rewards_config",
        [](const TableRow& row) {
            RewardsConfigStaticData reward;
            row("id", reward.Id, 1);
            row("soft", reward.SoftAmount, 0);
            row("hard", reward.HardAmount, 0);
            row("bike", reward.BikePartsAmount, 0);
            row("xp", reward.XPAmount, 0);
            return reward;
        },
        Missing::IS_EMPTY);
}

std::vector<DailyTasksStaticData> LoadDailyTasksDataList() {
    using Tasks = DailyTasksStaticData;
    struct Goal {
        const char* column;
        int Tasks::* amount;
        int Tasks::* rewardId;
    };
    static constexpr Goal GOALS[] = {
        {"career", &Tasks::PlayXCareer, &Tasks::PlayXCareerRewardId},
        {"daily", &Tasks::PlayXDailyChallenge, &Tasks::PlayXDailyChallengeRewardId},
        {"multi", &Tasks::PlayXMultiEvents, &Tasks::PlayXMultiEventsRewardId},
        {"soft", &Tasks::CollectXSoft, &Tasks::CollectXSoftRewardId},
        {"bike", &Tasks::CollectXBike, &Tasks::CollectXBikeRewardId},
        {"train", &Tasks::TrainXCyclists, &Tasks::TrainXCyclistsRewardId},
        {"boost", &Tasks::UseXBoosters, &Tasks::UseXBoostersRewardId},
        {"stamina", &Tasks::SpentXStamina, &Tasks::SpentXStaminaRewardId},
        {"win_c", &Tasks::WinXCareerStages, &Tasks::WinXCareerStagesRewardId},
        {"win_d", &Tasks::WinXDailyChallenge, &Tasks::WinXDailyChallengeRewardId},
        {"win_m", &Tasks::WinXMultiEvent, &Tasks::WinXMultiEventRewardId},
        {"win_o", &Tasks::WinXOneOnOneInARow, &Tasks::WinXOneOnOneInARowRewardId},
        {"spin", &Tasks::SpinWheelOfFortuneXTimes, &Tasks::SpinWheelOfFortuneXTimesRewardId}};
    return ReadTable(
        "kwy2018_static_daily_tasks",
        [](const TableRow& row) {
            Tasks tasks;
            row("id", tasks.Id, 0);
            row("lvl", tasks.ForPlayerAtXPLevel, 0);
            row("date_begin", tasks.StartTime, {});
            row("payr", tasks.ForPayer, false);
            row("all", tasks.FinishAllAbove, false);
            row("all_r", tasks.FinishAllAboveRewardId, 0);
            for (const Goal& goal : GOALS) {
                row(goal.column, tasks.*goal.amount, 0);
                row(std::string(goal.column) + "_r", tasks.*goal.rewardId, 0);
            }
            return tasks;
        },
        Missing::IS_EMPTY);
}

// One row makes five rules, one for each occasion to ask.
std::vector<RateAppConditionStaticData> LoadRateAppConditions() {
    const Value rows = TakeTable("kwy2018_static_rate_app_popup_config", Missing::IS_EMPTY);
    if (rows.Empty())
        return {};
    const TableRow row("kwy2018_static_rate_app_popup_config", 1, rows.Items().front());
    std::vector<RateAppConditionStaticData> rules;
    const char* const columns[] = {"win", "hard", "gold", "comp", "win_row"};
    for (int i = 0; i < 5; ++i)
        rules.push_back({RateAppConditionType(i + 1), row.GetOr(columns[i], 10),
                         row.GetOr("block_trigger", 10080), row.GetOr("block_all", 10080),
                         row.GetOr("start_session", 10), row.GetOr("next_session", 10)});
    return rules;
}

} // namespace Kwy::SaveHelper
