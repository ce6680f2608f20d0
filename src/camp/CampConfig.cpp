#include "camp/CampConfig.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "camp/CampServices.h"

#include <algorithm>

namespace Kwy::CampBuilder {

static float Decimal(const Modules::InventoryItem& item, std::string_view key) {
    const std::string text = item.Property(key);
    return text.empty() ? 0 : ParseFloat(text);
}

// If an entry is wrong, the ones before it are kept.
static ItemsCollection Amounts(const Modules::InventoryItem& item, const char* key) {
    ItemsCollection amounts;
    const Value& object = item.item->GetValueFromProperties(key);
    if (!object.IsObject())
        return amounts;
    try {
        for (const auto& [label, amount] : object.Pairs())
            amounts[label] = std::uint32_t(ParseLong(amount.ToText()));
    } catch (const Error& error) {
        Log::Warning("Error reading '" + std::string(key) + "': " + error.FullText());
    }
    return amounts;
}

UpgradableEntityConfig::UpgradableEntityConfig(InventoryItemPtr from) : item(std::move(from)) {
    const auto text = [this](std::string_view key) { return item->Property(key); };
    IdLabel = item->GetIdLabel();
    Category = text("category");
    Type = text("parentType");
    TierId = text("tier").empty() ? "0" : text("tier");
    Level = item->Number("level", -1);
    Pos = {Decimal(*item, "posX"), Decimal(*item, "posY")};
    for (const char* key : {"branch_type1", "branch_type2", "branch_type3", "branch_type4"})
        if (const std::string parent = text(key); !parent.empty())
            BranchUnder.push_back(parent);
    RequiredXPLevel = item->Number("xpLvl");
    NameLocId = text("locId");
    DescriptionLocId = text("descLocId");
    UnlockFeature = text("unlock_feature");
    Visual = {text("visual"), text("visualBundle")};
    CustomInfluenceParam = Decimal(*item, "influence");
    HasPassiveEffects = LowerCase(text("isPassive")) != "false";
    if (const int due = item->Number("unlock_q"); due > 0 && !text("unlock_t").empty())
        UnlockPrice = {{text("unlock_t"), std::uint32_t(due)}};
    Requirements = Amounts(*item, "requirements");
    RewardForUpgrading = Amounts(*item, "reward");
    RewardForUpgrading_Invisible = Amounts(*item, "i_reward");
}

ItemsCollection UpgradableEntityConfig::AllRewards() const {
    ItemsCollection all = RewardForUpgrading;
    for (const auto& [item, amount] : RewardForUpgrading_Invisible)
        all[item] += amount;
    return all;
}

std::uint32_t UpgradableEntityConfig::GetUpgradeTime() const {
    const auto* upgrade = item->GetUpgradePrice();
    return upgrade ? upgrade->DurationSeconds : 0;
}

Price UpgradableEntityConfig::GetUpgradeCost() const {
    const auto* upgrade = item->GetUpgradePrice();
    return upgrade ? upgrade->Price.value_or(Price()) : Price();
}

Price UpgradableEntityConfig::GetUpgradeFullSpeedupCost() const {
    const auto* upgrade = item->GetUpgradePrice();
    return upgrade ? UpgradeHelper::GetUpgradeSpeedupCost(*upgrade, GetUpgradeTime()) : Price();
}

ItemsCollection UpgradableEntityConfig::GetRatesOfProduction() const {
    const auto* made = item->GetProducerConfig();
    return made ? ItemsCollection{{*made->ProducedItemLabel, std::uint32_t(made->ValueGained)}}
                : ItemsCollection();
}

std::string UpgradableEntityConfig::GetUpgradedBy() const {
    const auto* upgrade = item->GetUpgradePrice();
    return upgrade ? upgrade->UpgradedBy.value_or("") : "";
}

std::string InventoryHelper::GetBenefitEffectAsString(const std::string& itemName,
                                                      InventoryItemPtr item) {
    if (!item)
        item = Bridge().GetDatabaseItemByName(itemName);
    return item && !itemName.empty() ? item->Property("benefitValue") : "";
}
float InventoryHelper::GetBenefitEffectAsFloat_Single(const std::string& itemName) {
    const std::string text = GetBenefitEffectAsString(itemName);
    return text.empty() ? 0 : ParseFloat(text);
}
int InventoryHelper::GetBenefitEffectAsInt_Single(const std::string& itemName) {
    return int(Up(GetBenefitEffectAsFloat_Single(itemName)));
}
float InventoryHelper::GetBenefitEffectAsFloat(const std::string& itemName) {
    return GetBenefitEffectAsFloat_Single(itemName) *
           float(Bridge().GetAmountOfPlayerItemsByLabel(itemName));
}
int InventoryHelper::GetBenefitEffectAsInt(const std::string& itemName) {
    return GetBenefitEffectAsInt_Single(itemName) *
           Bridge().GetAmountOfPlayerItemsByLabel(itemName);
}

std::vector<UpgradableEntityConfigPtr> ReadConfigs(const std::vector<InventoryItemPtr>& items) {
    std::vector<UpgradableEntityConfigPtr> configs;
    for (const InventoryItemPtr& item : items)
        try {
            configs.push_back(std::make_shared<UpgradableEntityConfig>(item));
        } catch (const Error& error) {
            Log::Error("CampConfig - " + item->GetIdLabel() + " is left out: " + error.FullText());
        }
    std::ranges::stable_sort(configs,
                             [](const auto& a, const auto& b) { return a->Level < b->Level; });
    return configs;
}

} // namespace Kwy::CampBuilder
