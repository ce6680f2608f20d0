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

// Or somebody could buy and sell all day long.
TEST(ShopWorth, WhateverIsBoughtForCoinsSellsForFewer) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    const GameDataManager& data = GameDataManager::Instance();
    const auto sale = [&](const char* kind) {
        return data.GetSimpleDataFloat(std::string(kind) + "_selling_price_percentage", 0.5f);
    };
    EXPECT_LT(sale("cyclist"), 1);
    EXPECT_LT(sale("bike"), 1);
}

} // namespace
} // namespace Kwy
