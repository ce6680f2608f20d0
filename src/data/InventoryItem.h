#pragma once

#include "backend/model/Item.h"
#include "data/Kinds.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// The items of the backend's catalogue, as the game reads them.
namespace Kwy::ResourcesManagement {

using OrbituneItemPtr = std::shared_ptr<const Larkvane::Orbitune::Entities::Item>;

class InventoryItem {
public:
    explicit InventoryItem(OrbituneItemPtr item) : orbituneItem(std::move(item)) {}
    virtual ~InventoryItem() = default;

    const OrbituneItemPtr orbituneItem;
    std::string Label() const;
    std::string Description() const;

    const std::vector<Price>* Prices() const; // alternatives; none for what is not for sale
    int GetSoftCurrencyPrice() const { return LastPriceIn("C_SOFT"); }
    int GetHardCurrencyPrice() const { return LastPriceIn("C_HARD"); }
    int GetItemLevel() const;        // -1 without
    std::string GetItemType() const; // "undefined" without
    bool IsBikePart() const;

protected:
    // Properties by key. A required one that is missing, or one that does not convert, keeps the
    // item out of the catalogue.
    const Value* Find(std::string_view key) const;
    const Value& Required(std::string_view key) const;
    std::string TextOf(std::string_view key) const; // empty when absent
    std::uint32_t NumberOf(std::string_view key, std::uint32_t absent = 0) const;

private:
    int LastPriceIn(std::string_view currency) const;
};

class BikePartItem : public InventoryItem {
public:
    explicit BikePartItem(OrbituneItemPtr item);
    BikePartType Type;
    LeagueCategory Rarity;
    int Quality;
    std::string ImageName, ImageBundle, IconName, IconBundle;
};

// The card of a rider.
class CyclistItem : public InventoryItem {
public:
    explicit CyclistItem(OrbituneItemPtr item);
    int CyclistId;
};

class BoosterItem : public InventoryItem {
public:
    explicit BoosterItem(OrbituneItemPtr item);
    Kwy::BoosterType BoosterType;
    static Kwy::BoosterType GetBoosterTypeFromItemName(std::string_view label);
};

// A pack of riders or bikes, with the chances of what is in it, in percent.
class ShopPackItem : public InventoryItem {
public:
    explicit ShopPackItem(OrbituneItemPtr item);
    static constexpr const char* PACK_BUNDLE_NAME = "iap-packs-gfx";

    bool IsBikePack;
    std::string NameLocId, PackImageName;
    std::uint32_t BlockageTimer; // minutes until it can be bought again
    std::uint32_t RarityId, OrderOnScreen;
    bool Buy10Available;
    std::uint32_t MaxNumberOfBikeParts;
    std::uint32_t BronzeCardProbability, SilverCardProbability, GoldCardProbability,
        PlatinumCardProbability, DiamondCardProbability, MasterCardProbability;
    std::uint32_t SprinterCardProbability, ClimberCardProbability, RoulerCardProbability,
        BarouderCardProbability, PuncherCardProbability, DomestiqueCardProbability,
        TimeTrialistCardProbability, LeadOutManCardProbability;
    // Shown to players with that many riders or bikes of that rarity or a higher one.
    int RequiredLeagueOfOwnedCyclistsToSeePack;
    std::uint32_t RequiredAmountOfOwnedCyclistsToSeePack;
    bool VisibleInShop, GiveBestOnFirstTry;
    std::optional<std::string> IAPLabel; // the store package that sells it; "-" or none: currency

    struct CurrencyChance {
        double amount, percent;
    };
    std::vector<CurrencyChance> SoftCurrencyRewards, HardCurrencyRewards; // by amount

private:
    std::vector<CurrencyChance> CurrencyTable(std::string_view marker) const;
    bool IsOne(std::string_view key) const { return NumberOf(key) == 1; }
};

} // namespace Kwy::ResourcesManagement

namespace Kwy {
using ResourcesManagement::BikePartItem;
using ResourcesManagement::BoosterItem;
using ResourcesManagement::CyclistItem;
using ResourcesManagement::InventoryItem;
using ResourcesManagement::ShopPackItem;
} // namespace Kwy
