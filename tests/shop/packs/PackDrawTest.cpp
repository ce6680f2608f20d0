#include "shop/packs/PackDraw.h"
#include "data/ItemDatabase.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "shop/ShopGame.h"
#include "shop/packs/Chance.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/PacksController.h"

#include <algorithm>
#include <deque>
#include <set>

namespace Kwy {

namespace {

// A pack of the catalogue with some of its properties changed.
ShopPackItem Pack(const char* name, std::initializer_list<Value::Pair> changes) {
    auto item = std::make_shared<Larkvane::Orbitune::Entities::Item>(
        *ItemDatabase::Instance().FindShopPack(name)->orbituneItem);
    for (const auto& [key, value] : changes)
        item->Properties->Set(key, value);
    return ShopPackItem(item);
}

// Sets the next draws, in percent; later ones are always in the middle.
void Script(std::deque<double> rolls) {
    Chance::Current().share = [rolls]() mutable {
        const double next = rolls.empty() ? 50 : rolls.front();
        if (!rolls.empty())
            rolls.pop_front();
        return next / 100;
    };
}

std::set<int> IdsOf(const std::vector<CyclistPtr>& riders) {
    std::set<int> ids;
    for (const CyclistPtr& rider : riders)
        ids.insert(rider->CyclistId);
    return ids;
}

} // namespace

TEST(PackDraw, GivesWhatTheRollsSay) {
    ShopGame game;
    const RunScope scope = game.Scope();
    struct Case {
        double rarityRoll, specialityRoll;
        LeagueCategory rarity;
        CyclistType speciality;
    };
    // Bronze 40, silver 30, gold 20: above 90 the lowest rarity in the pack.
    const ShopPackItem pack =
        Pack("ID_SMALL_SHOP_PACK",
             {{"fbest", 0}, {"Rarity_bronze", 40}, {"Rarity_silver", 30}, {"Rarity_gold", 20}});
    const Case cases[] = {
        {0, 0, LeagueCategory::BRONZE, CyclistType::SPRINTER},
        {39.9, 13.9, LeagueCategory::BRONZE, CyclistType::SPRINTER},
        {40, 14, LeagueCategory::SILVER, CyclistType::CLIMBER},
        {89.9, 99, LeagueCategory::GOLD, CyclistType::THE_LEAD_OUT_MAN},
        {95, 0, LeagueCategory::BRONZE, CyclistType::SPRINTER},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.rarityRoll);
        Script({c.rarityRoll, c.specialityRoll});
        const ShopPackReward reward = PacksController::GetRandomRewardForSelectedCard(pack);
        ASSERT_EQ(reward.cyclistData.size(), 1u);
        EXPECT_EQ(reward.cyclistData[0]->LeagueLevel, c.rarity);
        EXPECT_EQ(reward.cyclistData[0]->Type, c.speciality);
        EXPECT_TRUE(reward.bikeData.empty());
    }
    // The first pack of a kind brings its best rarity.
    Script({0});
    const ShopPackItem treat = Pack("ID_SMALL_SHOP_PACK", {{"fbest", 1}, {"Rarity_gold", 1}});
    EXPECT_EQ(PacksController::GetRandomRewardForSelectedCard(treat).cyclistData[0]->LeagueLevel,
              LeagueCategory::GOLD);
}

// If no rider of the drawn kind is left, only a search finds another one.
TEST(PackDraw, StaysWithinItsKindWithoutASearch) {
    ShopGame game;
    const RunScope scope = game.Scope();
    const ShopPackItem pack =
        Pack("ID_SMALL_SHOP_PACK", {{"fbest", 0}, {"Rarity_bronze", 40}, {"Rarity_silver", 30}});
    const struct {
        double rarityRoll;
        bool searches;
        std::size_t riders;
    } cases[] = {{0, false, 1}, {0, true, 1}, {95, false, 0}, {95, true, 1}};
    for (const auto& c : cases) {
        Script({c.rarityRoll, 0});
        EXPECT_EQ(GenerateCyclistRewardedSlow(pack, c.searches, false).size(), c.riders)
            << c.rarityRoll << c.searches;
    }
    Script({100});
    const CyclistPtr bronze = ForceBronzeSprinter(), silver = ForceSilverSprinter();
    ASSERT_TRUE(bronze && silver);
    EXPECT_EQ(bronze->Type, CyclistType::SPRINTER);
    EXPECT_EQ(bronze->LeagueLevel, LeagueCategory::BRONZE);
    EXPECT_EQ(silver->LeagueLevel, LeagueCategory::SILVER);
}

TEST(PackDraw, GivesNoRiderTwiceAndMoneyIfNoneIsLeft) {
    ShopGame game;
    const RunScope scope = game.Scope();
    const ShopPackItem pack = Pack("ID_SMALL_SHOP_PACK", {{"Rarity_silver", 0}});

    // Ten at once are ten, none of them in the team.
    const ShopPackReward ten = PacksController::GetRandomRewardForSelectedCard(pack, true);
    EXPECT_EQ(IdsOf(ten.cyclistData).size(), 10u);
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        EXPECT_FALSE(IdsOf(ten.cyclistData).contains(id));

    // A rider who is already on his way to the player is not drawn again, nor promised on the
    // pack's card.
    Player::PlayerStateData& state = PlayerState();
    Player::OwedReward all{"all"};
    for (const CyclistPtr& rider : RidersToWin(pack))
        all.items[ItemDatabase::Instance().GetCyclistItemByID(rider->CyclistId)->Label()] = 1;
    state.Owed.entries.push_back(all);
    EXPECT_TRUE(RidersToWin(pack).empty());
    const ShopPackReward none = PacksController::GetRandomRewardForSelectedCard(pack);
    EXPECT_TRUE(none.cyclistData.empty());
    EXPECT_GT(none.additionalSoftCurrencyInsteadOfCyclist, 0u);
    EXPECT_EQ(none.GenerateItemCollection()["C_SOFT"],
              none.softCurrency + none.additionalSoftCurrencyInsteadOfCyclist);
    state.Owed.entries.clear();
}

// Ten riders are never all of the lowest rarity while a better one is available.
TEST(PackDraw, TenHoldOneOfABetterKind) {
    ShopGame game;
    const RunScope scope = game.Scope();
    const ShopPackItem pack = Pack("ID_SMALL_SHOP_PACK", {});
    Chance::Current().share = [] { return 0.1; };
    const ShopPackReward reward = PacksController::GetRandomRewardForSelectedCard(pack, true);
    ASSERT_EQ(reward.cyclistData.size(), 10u);
    EXPECT_EQ(reward.cyclistData.back()->LeagueLevel, LeagueCategory::SILVER);
    EXPECT_EQ(std::count_if(
                  reward.cyclistData.begin(), reward.cyclistData.end(),
                  [](const auto& rider) { return rider->LeagueLevel == LeagueCategory::BRONZE; }),
              9);
}

TEST(PackRules, KnowTheRaritiesOfAPack) {
    ShopGame game;
    const RunScope scope = game.Scope();
    const ShopPackItem pack = Pack(
        "ID_SMALL_SHOP_PACK", {{"Rarity_silver", 0}, {"Rarity_gold", 5}, {"Rarity_platinum", 5}});
    EXPECT_EQ(GetPossibleRarity(pack, false, false), LeagueCategory::BRONZE);
    EXPECT_EQ(GetPossibleRarity(pack, false, true), LeagueCategory::PLATINUM);
    EXPECT_EQ(GetPossibleRarity(pack, true, false), LeagueCategory::PLATINUM);
    EXPECT_EQ(GetPossibleRarity(pack, true, true), LeagueCategory::GOLD);
}

} // namespace Kwy
