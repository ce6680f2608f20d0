#include "data/InventoryItem.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/TableRow.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy::ResourcesManagement {

std::string InventoryItem::Label() const {
    return orbituneItem ? orbituneItem->Label.value_or("") : "NULL";
}

std::string InventoryItem::Description() const {
    return orbituneItem ? orbituneItem->Description.value_or("") : "";
}

const std::vector<Price>* InventoryItem::Prices() const {
    return orbituneItem && orbituneItem->Content && orbituneItem->Content->Price
               ? &*orbituneItem->Content->Price
               : nullptr;
}

int InventoryItem::LastPriceIn(std::string_view currency) const {
    int last = 0;
    if (const std::vector<Price>* prices = Prices())
        for (const Price& price : *prices)
            if (const auto* amount = price.Find(currency))
                last = ShownAmount(*amount);
    return last;
}

int InventoryItem::GetItemLevel() const {
    const Value* level = Find("Level");
    return level ? level->ToInt() : -1;
}

std::string InventoryItem::GetItemType() const {
    const Value* type = Find("Type");
    return type ? type->TextOr("undefined") : "undefined";
}

bool InventoryItem::IsBikePart() const {
    constexpr std::string_view TYPES[] = {"PEDAL", "WHEEL", "HANDLEBAR", "FRAME", "SHIFTER"};
    return Contains(TYPES, GetItemType());
}

const Value* InventoryItem::Find(std::string_view key) const {
    return orbituneItem && orbituneItem->Properties ? orbituneItem->Properties->Find(key) : nullptr;
}

const Value& InventoryItem::Required(std::string_view key) const {
    const Value* value = Find(key);
    if (!value)
        throw MissingKeyError("it has no property " + std::string(key));
    return *value;
}

std::string InventoryItem::TextOf(std::string_view key) const {
    const Value* value = Find(key);
    return value ? value->TextOr("") : "";
}

std::uint32_t InventoryItem::NumberOf(std::string_view key, std::uint32_t absent) const {
    const Value* value = Find(key);
    return value ? value->ToUnsigned() : absent;
}

// --- Bike parts

BikePartItem::BikePartItem(OrbituneItemPtr item)
    : InventoryItem(std::move(item)), Type(BikePartType(Required("t").ToInt())),
      Rarity(LeagueCategory(Required("r").ToInt())), Quality(Required("q").ToInt()),
      ImageName(TextOf("img")), ImageBundle(TextOf("img_b")), IconName(TextOf("ico")),
      IconBundle(TextOf("ico_b")) {}

// --- Riders

CyclistItem::CyclistItem(OrbituneItemPtr item)
    : InventoryItem(std::move(item)), CyclistId(int(NumberOf("cyclist_id"))) {}

// --- Boosters

BoosterItem::BoosterItem(OrbituneItemPtr item)
    : InventoryItem(std::move(item)), BoosterType(GetBoosterTypeFromItemName(Label())) {}

BoosterType BoosterItem::GetBoosterTypeFromItemName(std::string_view label) {
    const auto number =
        TryParseInt(ReplaceAll(std::string(label), Globals::BOOSTER_STATIC_DATA_PREFIX, ""));
    return number && *number > 0 && *number < int(BoosterType::COUNT) ? Kwy::BoosterType(*number)
                                                                      : BoosterType::NONE;
}

// --- Packs

ShopPackItem::ShopPackItem(OrbituneItemPtr item)
    : InventoryItem(std::move(item)), IsBikePack(EqualsIgnoringCase(TextOf("IsBike"), "True")),
      NameLocId(orbituneItem->Content ? orbituneItem->Content->Name.value_or("") : ""),
      PackImageName(Required("Image").Text()), BlockageTimer(NumberOf("BlockTimer")),
      RarityId(Required("Pack_Type").ToUnsigned()), OrderOnScreen(Required("Order").ToUnsigned()),
      Buy10Available(IsOne("Buy10")), MaxNumberOfBikeParts(Required("Bike_Parts").ToUnsigned()),
      BronzeCardProbability(NumberOf("Rarity_bronze")),
      SilverCardProbability(NumberOf("Rarity_silver")),
      GoldCardProbability(NumberOf("Rarity_gold")),
      PlatinumCardProbability(NumberOf("Rarity_platinum")),
      DiamondCardProbability(NumberOf("Rarity_diamond")),
      MasterCardProbability(NumberOf("Rarity_master")),
      SprinterCardProbability(Required("Specialty_sprinter").ToUnsigned()),
      ClimberCardProbability(Required("Specialty_climber").ToUnsigned()),
      RoulerCardProbability(Required("Specialty_rouler").ToUnsigned()),
      BarouderCardProbability(Required("Specialty_barouder").ToUnsigned()),
      PuncherCardProbability(Required("Specialty_puncher").ToUnsigned()),
      DomestiqueCardProbability(Required("Specialty_domestique").ToUnsigned()),
      TimeTrialistCardProbability(Required("Specialty_trialist").ToUnsigned()),
      LeadOutManCardProbability(Required("Specialty_leadout").ToUnsigned()),
      RequiredLeagueOfOwnedCyclistsToSeePack(int(NumberOf("Cond_rarity", 1))),
      RequiredAmountOfOwnedCyclistsToSeePack(NumberOf("Cond_amount")),
      VisibleInShop(IsOne("VisibleShop2021")), GiveBestOnFirstTry(Required("fbest").ToInt() == 1),
      IAPLabel(Find("IAPLabel") ? std::optional(TextOf("IAPLabel")) : std::nullopt),
      SoftCurrencyRewards(CurrencyTable("SoftCurrencyReward")),
      HardCurrencyRewards(CurrencyTable("HardCurrencyReward")) {}

// A row is a property like "SoftCurrencyReward_1": "100,30".
std::vector<ShopPackItem::CurrencyChance>
ShopPackItem::CurrencyTable(std::string_view marker) const {
    std::vector<CurrencyChance> table;
    for (const auto& [key, value] : orbituneItem->Properties->Pairs()) {
        if (key.find(marker) == std::string::npos)
            continue;
        std::vector<std::string> pieces = Split(value.TextOr(""), ',');
        std::erase(pieces, "");
        if (pieces.size() == 2)
            table.push_back({ParseFloat(pieces[0]), ParseFloat(pieces[1])});
    }
    std::ranges::stable_sort(table,
                             [](const auto& a, const auto& b) { return a.amount < b.amount; });
    return table;
}

} // namespace Kwy::ResourcesManagement
