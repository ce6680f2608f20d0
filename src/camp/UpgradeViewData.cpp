#include "camp/UpgradeViewData.h"

#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/DecimalText.h"

#include <algorithm>
#include <cmath>

namespace Kwy::CampBuilder {

constexpr const char* NO_BREAK_SPACE = "\u00A0";

std::string CampText(const std::string& id) {
    return Bridge().GetLocalizedString(id);
}

InventoryItemPtr GetRequirementItem(const std::string& label) {
    const InventoryItemPtr item = Bridge().GetDatabaseItemByName(label);
    const UpgradableEntityConfigPtr config = TheCamp()->GetConfigFromLabel(label);
    if (!item || !config)
        return nullptr;
    item->NameLocalized = CampText(config->NameLocId) + " " + CampText("ID_LEVEL") +
                          NO_BREAK_SPACE + std::to_string(config->Level);
    item->IsMissing = !TheCamp()->PlayerOwnEntityAtLevelOrHigher(config->Type, config->Level);
    return item;
}

// Lower levels of the same building or technology are left out.
static std::vector<InventoryItemPtr> RequirementsOf(const UpgradableEntityConfig& level) {
    std::vector<InventoryItemPtr> rows;
    for (const auto& [label, amount] : level.Requirements) {
        const UpgradableEntityConfigPtr asked = TheCamp()->GetConfigFromLabel(label);
        if (!asked || asked->Type == level.Type)
            continue;
        rows.push_back(GetRequirementItem(label));
        rows.back()->Quantity = amount;
    }
    return rows;
}

bool AreRequirementsMet(const UpgradableEntityConfig& level) {
    const auto rows = RequirementsOf(level);
    return std::ranges::none_of(rows, [](const auto& row) { return row->IsMissing; });
}

// --- The effects of a level

static std::string Number(float value) {
    return DecimalText(NumberText(value));
}

static std::string Plus(float gain, const char* unit = "") {
    return gain > 0 ? "+" + Number(gain) + unit : "";
}

static UpgradeCustomBenefitData Row(const char* nameId, float now, float next,
                                    const char* unit = "") {
    return {CampText(nameId), Number(now) + unit, Plus(next - now, unit)};
}

static UpgradeCustomBenefitData ChanceRow(const char* nameId, float now, float next) {
    return Row(nameId, std::round(now * 100), std::round(next * 100), "%");
}

static void AddProduction(const UpgradableEntityConfig& now, const UpgradableEntityConfig* next,
                          std::vector<UpgradeCustomBenefitData>& rows) {
    const auto* made = now.item->GetProducerConfig();
    if (!made)
        return;
    const auto* better = next ? next->item->GetProducerConfig() : nullptr;
    const auto anHour = [](const auto& config) {
        return 3600.0f / float(config.IntervalSeconds) * float(config.ValueGained);
    };
    const std::string& goods = *made->ProducedItemLabel;
    const int level = next ? next->Level : now.Level,
              best = Bridge().GetMaxProductionLevelIfAny(now.Type, level, goods);
    if (best >= 0)
        rows.push_back({CampText("ID_PRODUCTION_MAX_POSSIBLE_LEVEL"), std::to_string(best), ""});
    if (const std::string chance = Bridge().GetMaxLevelChanceIfAny(now.Type, level, goods);
        !chance.empty())
        rows.push_back({CampText("ID_PRODUCTION_MAX_LEVEL_CHANCE"), chance, ""});
    rows.push_back(Row("ID_PRODUCES_PER_HOUR", anHour(*made), better ? anHour(*better) : 0));
    rows.push_back(
        Row("ID_PRODUCES_MAX_CAPACITY", float(made->Max), better ? float(better->Max) : 0));
    const auto visualOf = [](const auto& config) {
        const auto item = Bridge().GetDatabaseItemByName(*config.ProducedItemLabel);
        return item ? item->Visual() : Modules::BundledDataConfig();
    };
    UpgradeCustomBenefitData &yield = rows[rows.size() - 2], &room = rows.back();
    yield.VisualData = room.VisualData = visualOf(*made);
    if (better && better->ProducedItemLabel != made->ProducedItemLabel)
        yield.ExtraVisualData = visualOf(*better);
}

// Benefits below 1 are shown as percentages. Whole numbers may be negative if less is better.
// Things without an effect, such as coins, are paid once.
static void AddRewards(const UpgradableEntityConfig& level, bool isReached,
                       std::vector<UpgradeCustomBenefitData>& rows) {
    for (const auto& [label, amount] : level.RewardForUpgrading) {
        if (InventoryHelper::GetBenefitEffectAsString(label).empty()) {
            const InventoryItemPtr goods = Bridge().GetDatabaseItemByName(label);
            if (goods && !isReached)
                rows.push_back({CampText("ID_REWARDS_TITLE"), "", "+" + std::to_string(amount),
                                false, goods->Visual()});
            continue;
        }
        const float effect = InventoryHelper::GetBenefitEffectAsFloat_Single(label);
        const bool isShare = effect > -1 && effect < 1;
        const auto value = [&](std::uint32_t count) {
            return (isShare ? std::int64_t(CeilAmount(effect * 100, count))
                            : Up(double(effect) * count));
        };
        const std::string unit = isShare ? "%" : "";
        const int owned = Bridge().GetAmountOfPlayerItemsByLabel(label);
        const std::string gain = (effect > 0 ? "+" : "") + std::to_string(value(amount)) + unit;
        rows.push_back({CampText("ID_" + UpperCase(label)),
                        std::to_string(value(std::uint32_t(owned))) + unit, isReached ? "" : gain});
    }
}

// The building's own effect, such as a limit for trainings.
static void AddInfluence(const UpgradableEntityConfig& now, const UpgradableEntityConfig* next,
                         std::vector<UpgradeCustomBenefitData>& rows) {
    constexpr std::pair<const char*, const char*> NAMES[] = {
        {CAMP_SCOUT_TYPE, "ID_MARKET_UPGRADE_BENEFIT_SLOTS"},
        {CAMP_BIKE_MARKET_TYPE, "ID_MARKET_UPGRADE_BENEFIT_SLOTS"},
        {CAMP_MERCH_SHOP_TYPE, "ID_MERCH_SHOP_BENFIT_COIN_REWARDS_MULTIPLIED"},
        {CAMP_VELODROME_TYPE, "ID_STADIUM_BENFIT_MAX_GEARSCORE"},
        {CAMP_HANGAR_TYPE, "ID_HANGAR_BENFIT_BIKE_SLOT_LEVEL"},
        {CAMP_STRATEGY_TYPE, "ID_STRATEGY_BENFIT_MAX_ACTION_LEVEL"}};
    const bool isStrategy = now.Type == CAMP_STRATEGY_TYPE,
               isShop = now.Type == CAMP_MERCH_SHOP_TYPE;
    const auto worth = [&](const UpgradableEntityConfig* level) {
        return !level ? 0
               : isStrategy
                   ? float(Bridge().GetActionMaximumLevelForStrategyBuildingAt(level->Level))
               : isShop ? std::round(level->CustomInfluenceParam * 100)
                        : std::round(level->CustomInfluenceParam);
    };
    for (const auto& [type, nameId] : NAMES)
        if (now.Type == type && worth(&now) > 0)
            rows.push_back(Row(nameId, worth(&now), worth(next), isShop ? "%" : ""));
    if (isShop)
        rows.push_back(Row(
            "ID_BENEFIT_S_SPONSOR_SLOT",
            float(Bridge().GetSponsorsMaximumSlotsForMerchShopBuildingAt(now.Level)),
            next ? float(Bridge().GetSponsorsMaximumSlotsForMerchShopBuildingAt(next->Level)) : 0));
    const std::string tier = TheCamp()->UnlocksTechTierId(now.IdLabel);
    if (!tier.empty())
        rows.push_back(
            Row("ID_TECH_TIER_UNLOCK", float(TryParseInt(tier).value_or(0)),
                next ? float(TryParseInt(TheCamp()->UnlocksTechTierId(next->IdLabel)).value_or(0))
                     : 0));
}

// The quality of the riders or bikes that the building's market offers.
static void AddMarket(const UpgradableEntityConfig& now, const UpgradableEntityConfig* next,
                      std::vector<UpgradeCustomBenefitData>& rows) {
    using Game = IGameBridge;
    constexpr struct {
        const char* house;
        std::string (Game::*bestRarity)(int) const;
        float (Game::*bestRarityChance)(int) const;
        float (Game::*lackingSpecialityChance)(int) const;
    } MARKETS[] = {
        {CAMP_SCOUT_TYPE, &Game::GetRiderMarketBestRarity, &Game::GetRiderMarketBestRarityChance,
         &Game::GetRiderMarketLackingSpecialityChance},
        {CAMP_BIKE_MARKET_TYPE, &Game::GetBikeMarketBestRarity,
         &Game::GetBikeMarketBestRarityChance, &Game::GetBikeMarketLackingSpecialityChance}};
    const Game& game = Bridge();
    for (const auto& market : MARKETS) {
        if (now.Type != market.house)
            continue;
        const auto chance = [&](const char* nameId, float (Game::*of)(int) const) {
            rows.push_back(
                ChanceRow(nameId, (game.*of)(now.Level), next ? (game.*of)(next->Level) : 0));
        };
        const std::string best = (game.*market.bestRarity)(now.Level),
                          better = next ? (game.*market.bestRarity)(next->Level) : best;
        if (better == best)
            chance("ID_MARKET_DETAILS_RARITY_PROB", market.bestRarityChance);
        else
            rows.push_back({CampText("ID_MARKET_DETAILS_RARITY"), best, better, true});
        chance("ID_MARKET_DETAILS_SPECIALITY_PROB", market.lackingSpecialityChance);
    }
}

UpgradeViewData::UpgradeViewData(const UpgradableEntityHandler& entity) {
    const UpgradableEntityConfigPtr next = entity.GetNextConfig();
    const UpgradableEntityConfig& now = *entity.GetConfig();
    EntityName = CampText(now.NameLocId);
    Description = now.DescriptionLocId.empty() ? "" : CampText(now.DescriptionLocId);
    Visuals = now.Visual;
    Level = entity.GetLevel();
    UpgradedLevel = next ? next->Level : 0;
    AddProduction(now, next.get(), Benefits);
    AddRewards(next ? *next : now, !next, Benefits);
    AddInfluence(now, next.get(), Benefits);
    AddMarket(now, next.get(), Benefits);
    if (next)
        UpgradeRequirements = RequirementsOf(*next);
    AllRequirementsAreMet =
        std::ranges::none_of(UpgradeRequirements, [](const auto& row) { return row->IsMissing; });
}

} // namespace Kwy::CampBuilder
