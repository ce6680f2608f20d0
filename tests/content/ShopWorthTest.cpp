#include "content/ShopWorth.h"

#include "content/ShippedGame.h"
#include "data/GameDataManager.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

TEST(ShopWorth, NobodyPaysForNothing) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    const std::vector<PackageWorth> packages = WorthOfCoinPackages();
    ASSERT_EQ(packages.size(), 6u);
    for (std::size_t i = 0; i < 5; ++i) // each is made for one season
        EXPECT_GE(packages[i].stages[i], 5) << ShopTable();
    EXPECT_GE(packages.back().coins, CoinsOfSeason(5)) << ShopTable();
    for (const PackWorth& pack : WorthOfPacks()) {
        SCOPED_TRACE(pack.name + "\n" + ShopTable());
        EXPECT_GE(pack.Share(), pack.currency == "money" ? 1 : 0.65);
        if (!pack.isOnceADay && pack.currency != "money")
            EXPECT_LE(pack.Share(), 1.1);
    }
}

// Else a player could earn by buying and selling.
TEST(ShopWorth, WhateverIsBoughtForCoinsSellsForFewer) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    const GameDataManager& data = GameDataManager::Instance();
    for (const auto& sales : {data.SellingCyclistsRewards, data.SellingBikesRewards}) {
        EXPECT_EQ(sales.size(), 6u);
        for (const SellingRewardStaticData& sale : sales)
            EXPECT_LT(sale.RewardAsCostPercentage, 1);
    }
    for (const PackWorth& pack : WorthOfPacks())
        if (pack.currency == "coins")
            EXPECT_LT(pack.resale, pack.price) << pack.name;
}

} // namespace
} // namespace Kwy
