#include "content/ShopWorth.h"

#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/ShopPackCardView.h"
#include "shop/purchases/IAPManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

namespace Kwy {

namespace {

constexpr int SEASONS = EtapeStaticData::SEASONS;

template <typename Use>
void ForEachStage(Use use) {
    for (const CompetitionPtr& race : GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : race->EtapeStaticDataList)
            use(*stage);
}

// The sum for all stars.
double CoinsOf(const std::vector<RewardTierPtr>& tiers, int season) {
    double coins = 0;
    for (std::size_t stars = 1; stars < tiers.size(); ++stars) {
        const auto& tier = *tiers[stars];
        const double factors[] = {
            1, tier.RewardSoftCurrencySeasonMulSeason2, tier.RewardSoftCurrencySeasonMulSeason3,
            tier.RewardSoftCurrencySeasonMulSeason4, tier.RewardSoftCurrencySeasonMulSeason5};
        coins += tier.RewardSoftCurrencyDefault * factors[season - 1];
    }
    return coins;
}

double MoneyOf(const Shop::IAPPackagePtr& package) {
    return TryParseDouble(Shop::PropertyOf(package, "Proposed_Prize")).value_or(0);
}

// What this money buys at the rate of the best package that costs no more.
double CoinsFor(double money) {
    const std::vector<PackageWorth> packages = WorthOfCoinPackages();
    double rate = packages.front().coins / packages.front().price;
    for (const PackageWorth& package : packages)
        if (package.price <= money)
            rate = package.coins / package.price;
    return money * rate;
}

double MeanPrice(const ShopPackItem& pack, LeagueCategory rarity, bool isInCash) {
    double sum = 0, count = 0;
    if (pack.IsBikePack) {
        for (const BikePtr& bike : GameDataManager::Instance().BikesStaticDataList)
            if (bike->AvailableInShop && bike->Rarity == rarity) {
                sum += isInCash ? bike->Cost_HardCurrency : bike->Cost_SoftCurrency;
                ++count;
            }
    } else {
        for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
            if (rider->LeagueLevel == rarity) {
                sum += isInCash ? rider->EstimatedValueInHardCurrency
                                : rider->EstimatedValueInSoftCurrency;
                ++count;
            }
    }
    return count > 0 ? sum / count : 0;
}

double ContentOf(const ShopPackItem& pack, bool isInCash) {
    double content = 0;
    for (int rarity = 1; rarity < LEAGUE_CATEGORIES; ++rarity)
        if (const int chance = ChanceOf(pack, LeagueCategory(rarity)))
            content += chance / 100.0 * MeanPrice(pack, LeagueCategory(rarity), isInCash);
    for (const auto& money : isInCash ? pack.HardCurrencyRewards : pack.SoftCurrencyRewards)
        content += money.amount * money.percent / 100;
    return content;
}

// What clan mates pay for an average part in the season in which they pay most.
double CoinsForPart() {
    const GameDataManager& data = GameDataManager::Instance();
    std::map<LeagueCategory, double> coins;
    for (const BikePartMarketData& wanted : data.BikePartsMarketDataList) {
        const auto part =
            ItemDatabase::Instance().FindBikePartItemFromLabel(wanted.bikePart_orbituneLabel);
        const float chance = data.GetSimpleDataFloat(
            fmt::format("bike_parts_distribution_max3_{}", part->Quality), 0);
        coins[part->Rarity] +=
            double(chance) / BIKE_PARTS * wanted.costOfRequest / wanted.ammountOfElementsInRequest;
    }
    double most = 0;
    for (const auto& [rarity, mean] : coins)
        most = std::max(most, mean);
    return most;
}

double ResaleOf(const ShopPackItem& pack) {
    const GameDataManager& data = GameDataManager::Instance();
    double coins = pack.MaxNumberOfBikeParts * CoinsForPart();
    for (const SellingRewardStaticData& sale :
         pack.IsBikePack ? data.SellingBikesRewards : data.SellingCyclistsRewards)
        coins += ChanceOf(pack, sale.Rarity) / 100.0 * sale.RewardAsCostPercentage *
                 MeanPrice(pack, sale.Rarity, false);
    for (const auto& money : pack.SoftCurrencyRewards)
        coins += money.amount * money.percent / 100;
    return coins;
}

} // namespace

double CoinsOfSeason(int season) {
    double coins = 0;
    ForEachStage([&](const EtapeStaticData& stage) {
        coins += CoinsOf(stage.ObjectivesStaticData.FirstTryRewardsTiers, season);
    });
    return coins;
}

double CoinsForStamina(int tickets, int season) {
    double coins = 0, cost = 0;
    ForEachStage([&](const EtapeStaticData& stage) {
        coins += CoinsOf(stage.ObjectivesStaticData.RepeatTryRewardsTiers, season);
        cost += stage.StaminaCost;
    });
    return tickets * coins / cost;
}

double CoinsOfStage(int season) {
    double stages = 0;
    ForEachStage([&](const EtapeStaticData&) { ++stages; });
    return CoinsOfSeason(season) / stages;
}

std::vector<PackageWorth> WorthOfCoinPackages() {
    std::vector<PackageWorth> packages;
    for (const Shop::IAPPackagePtr& package :
         *ItemDatabase::Instance().GetIAPShopList(IAPShopViewEnum::SoftCurrency)) {
        PackageWorth& worth = packages.emplace_back();
        worth.label = package->Label.value_or("");
        worth.price = MoneyOf(package);
        worth.coins = int(package->Content->AddedValue->front().Quantity);
        for (int season = 1; season <= SEASONS; ++season)
            worth.stages[std::size_t(season) - 1] = worth.coins / CoinsOfStage(season);
    }
    std::sort(packages.begin(), packages.end(),
              [](const auto& a, const auto& b) { return a.price < b.price; });
    return packages;
}

std::vector<PackWorth> WorthOfPacks() {
    std::vector<PackWorth> packs;
    for (const auto& pack : ItemDatabase::Instance().GetShopPacksList()) {
        if (!pack->VisibleInShop)
            continue;
        PackWorth& worth = packs.emplace_back();
        worth.name = pack->Label();
        worth.isOnceADay = pack->BlockageTimer > 0;
        const int soft = pack->GetSoftCurrencyPrice(), hard = pack->GetHardCurrencyPrice();
        worth.price = std::max(soft, hard);
        worth.currency = hard > soft ? "cash" : "coins";
        if (PackHasIAPLabel(*pack)) {
            worth.price = CoinsFor(MoneyOf(GetIAPPackage(*pack)));
            worth.currency = "money";
        }
        worth.content = ContentOf(*pack, hard > soft);
        worth.resale = ResaleOf(*pack);
    }
    return packs;
}

std::string ShopTable() {
    std::string table =
        "purse          money    coins  stages of season 1       2       3       4       5\n";
    for (const PackageWorth& package : WorthOfCoinPackages()) {
        table +=
            fmt::format("{:12} {:7.2f} {:8}         ", package.label, package.price, package.coins);
        for (const double stages : package.stages)
            table += fmt::format(" {:7.1f}", stages);
        table += "\n";
    }
    table += "\npack                              price  paid in   holds   share\n";
    for (const PackWorth& pack : WorthOfPacks())
        table += fmt::format("{:30} {:8.0f} {:>8} {:7.0f} {:6.0f}%{}\n", pack.name, pack.price,
                             pack.currency, pack.content, pack.Share() * 100,
                             pack.isOnceADay ? "  once a day" : "");
    const TicketsStaticData& stamina = GameDataManager::Instance().TourTicketStaticData;
    table += fmt::format("\n{} stamina for {} cash bring", stamina.RefillAmountForB,
                         stamina.RefillPriceForB);
    for (int season = 1; season <= SEASONS; ++season)
        table += fmt::format("{} {:.0f}", season > 1 ? "," : "",
                             CoinsForStamina(stamina.RefillAmountForB, season));
    return table + " coins in the five seasons, on stages that are won already\n";
}

} // namespace Kwy
