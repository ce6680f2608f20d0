#include "shop/offers/OfferWorth.h"

#include "base/Numbers.h"
#include "data/BikeTables.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/PromotionTables.h"
#include "engine/Bundle.h"
#include "runtime/Globals.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

namespace Kwy {
namespace {

constexpr const char* RARITIES[LEAGUE_CATEGORIES] = {"ANY",      "BRONZE",  "SILVER", "GOLD",
                                                     "PLATINUM", "DIAMOND", "MASTER"};
constexpr int PART_CASH[] = {3, 9, 27}; // spare parts of quality 1 to 3, by how rare they are

// The contents of the store's packages.
struct StorePackage {
    std::string label;
    double money = 0;
    std::uint32_t coins = 0, cash = 0, spinTokens = 0, boosters = 0;
};

std::vector<StorePackage> PackagesOf(IAPShopViewEnum view) {
    const Value prices = ParseJson(BuiltIn::Read("store.json"));
    std::vector<StorePackage> packages;
    for (const auto& package : *ItemDatabase::Instance().GetIAPShopList(view)) {
        StorePackage found{package->Label.value_or("")};
        if (!package->Content)
            continue;
        found.money =
            TryParseDouble(prices[package->Content->StoreId.value_or("")]["price"].TextOr(""))
                .value_or(0);
        if (package->Content->AddedValue)
            for (const auto& added : *package->Content->AddedValue) {
                const std::string item = added.ItemLabel.value_or("");
                const std::uint32_t quantity = added.Quantity;
                (item == Globals::SOFT_KEY   ? found.coins
                 : item == Globals::HARD_KEY ? found.cash
                 : item == "SPIN_TOKEN"      ? found.spinTokens
                                             : found.boosters) += quantity;
            }
        packages.push_back(std::move(found));
    }
    std::stable_sort(packages.begin(), packages.end(),
                     [](const auto& a, const auto& b) { return a.money < b.money; });
    return packages;
}

struct PriceList {
    std::vector<StorePackage> cash = PackagesOf(IAPShopViewEnum::HardCurrency);
    double coinsForCash = 0, cashForToken = 0, cashForStamina = 0, cashForBooster = 0;

    PriceList() {
        const GameDataManager& data = GameDataManager::Instance();
        const StorePackage coins = PackagesOf(IAPShopViewEnum::SoftCurrency).front();
        coinsForCash = coins.coins / CashFor(coins.money);
        for (const StorePackage& package : PackagesOf(IAPShopViewEnum::Feature))
            if (package.label == "IAP_Spin_Token-1")
                cashForToken = CashFor(package.money);
        const auto& stamina = data.TourTicketStaticData;
        cashForStamina = double(stamina.RefillPriceForB) / stamina.RefillAmountForB;
        cashForBooster = data.BoostersDataList.front().Pack1Price;
    }
    // The cash for this money, at the rate of the nearest cheaper package.
    double CashFor(double money) const {
        const StorePackage* nearest = &cash.front();
        for (const StorePackage& package : cash)
            if (package.money <= money)
                nearest = &package;
        return nearest->cash * money / nearest->money;
    }
};

int TrainingCoins(LeagueCategory league, int level) {
    const auto& levels =
        TrainingManager::Instance().TrainingStaticDataList[std::size_t(int(league) - 1)];
    int coins = 0;
    for (int i = 0; i < level && i < int(levels.size()); ++i)
        coins += int(levels[std::size_t(i)].SoftCurrencyPrice());
    return coins;
}

// The lowest price of a rider of this rarity elsewhere, with training to that level.
double RiderWorth(LeagueCategory league, int level, bool inCoins, const PriceList& list) {
    double least = std::numeric_limits<double>::max();
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (rider->LeagueLevel == league && rider->AvailableInShop)
            least = std::min(least, double(inCoins ? rider->EstimatedValueInSoftCurrency
                                                   : rider->EstimatedValueInHardCurrency));
    const double training = TrainingCoins(league, level);
    return least + (inCoins ? training : training / list.coinsForCash);
}

double BikeWorth(LeagueCategory rarity, bool inCoins) {
    double least = std::numeric_limits<double>::max();
    for (const BikePtr& bike : GameDataManager::Instance().BikesStaticDataList)
        if (bike->Rarity == rarity)
            least = std::min(least,
                             double(inCoins ? bike->Cost_SoftCurrency : bike->Cost_HardCurrency));
    return least;
}

OfferWorth Weigh(const PromotionStaticData& offer, const PriceList& list) {
    const bool inCoins = offer.PriceItemType == Globals::SOFT_KEY;
    const double rate = inCoins ? list.coinsForCash : 1;
    OfferWorth found{std::to_string(offer.Id)};
    const auto add = [&](int amount, const char* name, double cash) {
        if (amount < 1)
            return;
        found.gives += fmt::format("{}{} {}", found.gives.empty() ? "" : ", ", amount, name);
        found.worth += amount * cash * rate;
    };
    if (offer.ShouldGiveCyclist()) {
        const LeagueCategory league = LeagueCategory(offer.CyclistToGive_ForcedRarity);
        const int level =
            std::max(offer.CyclistToGive_TrainingLevelMin, offer.CyclistToGive_TrainingMinimum);
        found.gives = fmt::format("a {} rider at level {}", RARITIES[int(league)], level);
        found.worth += RiderWorth(league, level, inCoins, list);
    }
    if (offer.BikeToGive_ForcedRarity > 0) {
        found.gives = fmt::format("a {} bike", RARITIES[offer.BikeToGive_ForcedRarity]);
        found.worth += BikeWorth(LeagueCategory(offer.BikeToGive_ForcedRarity), inCoins);
    }
    add(offer.HardCurrencyToGive, "cash", 1);
    add(offer.SoftCurrencyToGive, "coins", 1 / list.coinsForCash);
    add(offer.StaminaToGive, "stamina", list.cashForStamina);
    add(offer.BoostersAmountToGive, "boosters", list.cashForBooster);
    add(offer.SpinTokensAmountToGive, "spins", list.cashForToken);
    add(offer.BikePartsToGive_Quality1, "parts", PART_CASH[0]);
    add(offer.BikePartsToGive_Quality2, "better parts", PART_CASH[1]);
    add(offer.BikePartsToGive_Quality3, "best parts", PART_CASH[2]);
    found.says = offer.PromoValue;
    found.cost = offer.PriceQuantity;
    found.price = fmt::format("{} {}", offer.PriceQuantity, inCoins ? "coins" : "cash");
    return found;
}

} // namespace

std::vector<OfferWorth> WeighOffers() {
    const PriceList list;
    const std::vector<StorePackage> packages = PackagesOf(IAPShopViewEnum::Feature);
    std::vector<OfferWorth> all;
    for (const PromotionStaticData& offer : GameDataManager::Instance().PromotionsStaticDataList) {
        OfferWorth found = Weigh(offer, list);
        for (const StorePackage& package : packages)
            if (!offer.PriceIAPDefault.empty() && package.label == offer.PriceIAPDefault) {
                found.cost = list.CashFor(package.money);
                found.price = fmt::format("{:.2f} EUR", package.money);
            }
        if (found.cost > 0)
            all.push_back(std::move(found));
    }
    std::sort(all.begin(), all.end(), [](const auto& a, const auto& b) { return a.id < b.id; });
    for (const StorePackage& package : packages)
        if (package.cash + package.boosters > 0) // the other packages sell spins or offers
            all.push_back({package.label,
                           fmt::format("{} cash, {} boosters, {} spins", package.cash,
                                       package.boosters, package.spinTokens),
                           fmt::format("{:.2f} EUR", package.money), list.CashFor(package.money),
                           package.cash + package.boosters * list.cashForBooster +
                               package.spinTokens * list.cashForToken +
                               package.coins / list.coinsForCash,
                           package.cash > 0 && package.coins > 0 ? 1.0 : 0.0});
    return all;
}

} // namespace Kwy
