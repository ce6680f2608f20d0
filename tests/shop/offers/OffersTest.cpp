#include "data/GameDataManager.h"
#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/offers/CombinedPromotionInShop.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "shop/packs/PackRules.h"
#include "shop/ui/ShopScreen.h"
#include "team/CyclistData.h"
#include "team/TeamGame.h"

#include <algorithm>

// When offers start, and what they contain for this player.
namespace Kwy {
namespace {

struct Offers : testing::Test {
    static auto& Running() { return PlayerState().CurrentPlayerPromotions; }
    // The offer that starts at this moment; 0 for none.
    int StartedBy(PromotionWhenToStart moment, const std::string& screen = "") {
        PlayerState().CheckForPromotions(screen, moment, true);
        const int started =
            Running().empty() || Running().back() == last ? 0 : Running().back()->PromotionId;
        last = Running().empty() ? nullptr : Running().back();
        return started;
    }
    int StartFirst() { // on the second day
        LeaveStages();
        game.Wait(25 * 3600);
        return LeaveStages();
    }
    int LeaveStages() { return StartedBy(PromotionWhenToStart::SCREEN_EXIT, "Stages"); }

    TeamGame game;
    PromotionPtr last;
};

// Extras have a row of their own, and the content of a pack can be read.
TEST_F(Offers, ShowAllThatTheyGive) {
    auto& offers = GameDataManager::Instance().PromotionsStaticDataList;
    const auto row = std::ranges::find(offers, 341, &PromotionStaticData::Id);
    row->PackNameToGive = "ID_SHOP_PACK_RIDERS_GOLD";
    row->AdditionalSoftCurrencyToGive = 700;
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(341);
    offer->PromotionEndTime = ServerTime::Now() + TimeSpan::FromHours(5);
    Running() = {offer};
    KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(offer, false, true);
    game.Step(1);
    const Object& popup = *game.TheApp().Find<CombinedPromotionPopup>()->object;
    EXPECT_EQ(popup.ById("softLowerContent")->ById("quantityLabel")->Get<Text>()->text, "700");
    EXPECT_FALSE(popup.ById("hardLowerContent")->IsActive());
    game.Tap("lookIntoPack");
    game.Step(1);
    EXPECT_TRUE(KWYScreenManager::Instance()->BuyShopPackModal()->IsStillOpen());
    EXPECT_FALSE(game.Find("buttonContainer").IsActive()); // the pack itself is not for sale
}

TEST_F(Offers, KeepManyThingsOnTheirCard) {
    auto& offers = GameDataManager::Instance().PromotionsStaticDataList;
    const auto row = std::ranges::find(offers, 341, &PromotionStaticData::Id);
    row->SoftCurrencyToGive = 9500;
    row->HardCurrencyToGive = 200;
    row->BikePartsToGive_Quality1 = 10;
    row->PackNameToGive = "ID_SHOP_PACK_RIDERS_GOLD";
    row->AdditionalSoftCurrencyToGive = 2500;
    row->AdditionalSpinTokensAmountToGive = 3;
    row->AdditionalStaminaToGive = 10;
    row->AdditionalBikePartsAmountToGive = 4;
    row->AdditionalBoostersAmountToGive = 6;
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(341);
    offer->PromotionEndTime = ServerTime::Now() + TimeSpan::FromHours(5);
    Running() = {offer};
    ShopScreen::Open(ShopScreen::SPECIAL_ITEMS);
    game.Step(2);
    const auto card = game.TheApp().Find<CombinedPromotionInShop>();
    const auto whole = card->object->Corners();
    for (const auto& [row, shown] :
         {std::pair("upperContentsParent", 7), {"lowerContentsParent", 5}}) {
        SCOPED_TRACE(row);
        int things = 0;
        for (const auto& thing : card->object->ById(row)->Children()) {
            if (!thing->IsActive())
                continue;
            ++things;
            EXPECT_GE(thing->Corners()[0].x, whole[0].x);
            EXPECT_LE(thing->Corners()[2].x, whole[2].x);
        }
        EXPECT_EQ(things, shown);
    }

    card->Setup(nullptr); // the card then sells tokens for the wheel
    EXPECT_TRUE(card->object->IsActive());
}

TEST_F(Offers, TakeTurnsAndLeaveTheFirstDayFree) {
    EXPECT_EQ(LeaveStages(), 0);
    game.Wait(25 * 3600);
    EXPECT_EQ(StartedBy(PromotionWhenToStart::SCREEN_EXIT, "Shop"), 0);
    EXPECT_EQ(LeaveStages(), 301); // a rider
    EXPECT_EQ(LeaveStages(), 0);   // only one offer of a type runs at a time
    int hours = 0;
    for (const int next : {311, 321, 331, 301}) { // parts, a bike, boosters, and the rider again
        int started = 0;
        for (hours = 0; started == 0 && hours < 200; ++hours) {
            game.Wait(3600);
            started = LeaveStages();
        }
        EXPECT_EQ(started, next);
        EXPECT_GE(hours, 48); // the offer runs for a day, and after that there is none for a day
    }
    EXPECT_GE(hours, 72); // longer if he does not buy
}

// The offer that thanks him for a purchase also costs something.
TEST_F(Offers, HaveOnePriceADay) {
    Player::PlayerStateData& player = PlayerState();
    EXPECT_EQ(StartFirst(), 301);
    player.totalMoneySpentOnIAPs = 3;
    EXPECT_EQ(LeaveStages(), 0);
    game.Wait(23 * 3600);
    EXPECT_EQ(LeaveStages(), 0);
    game.Wait(2 * 3600);
    EXPECT_EQ(LeaveStages(), 371);
    PromotionHistory& history = PromotionHistory::Instance(); // as after a purchase
    const int type = last->StaticData()->Type;
    history.SetAmountOfTimePromotionNotBought(type, true);
    history.SetAmountOfBoughtPromotion(type, 1);
    game.Wait(40 * 3600);
    history.SetLastPromotionDate(type, ServerTime::Now());
    Running().clear();
    last = nullptr;
    EXPECT_EQ(LeaveStages(), 0);
    game.Wait(25 * 3600);
    EXPECT_EQ(LeaveStages(), 311);
}

TEST_F(Offers, KnowWhenAPresentIsWelcome) {
    Player::PlayerStateData& player = PlayerState();
    using enum PromotionWhenToStart;
    player.GameplaysInARow = -3;
    player.DaysNotPlayed = 4;
    EXPECT_EQ(StartedBy(AFTER_GAMEPLAY), 0); // a new player gets no offers
    EXPECT_EQ(StartedBy(GAME_LAUNCH), 0);
    game.Wait(97 * 3600);
    player.GameplaysInARow = -2;
    EXPECT_EQ(StartedBy(AFTER_GAMEPLAY), 0);
    player.GameplaysInARow = -3;
    EXPECT_EQ(StartedBy(AFTER_GAMEPLAY), 351);
    player.GameplaysInARow = 10;
    EXPECT_EQ(StartedBy(AFTER_GAMEPLAY), 361);
    player.DaysNotPlayed = 3;
    EXPECT_EQ(StartedBy(GAME_LAUNCH), 0);
    player.DaysNotPlayed = 4;
    EXPECT_EQ(StartedBy(GAME_LAUNCH), 341);
}

TEST_F(Offers, AreSavedWithWhatTheyGive) {
    ASSERT_EQ(StartFirst(), 301);
    const Value saved = Running().front()->SaveToJsonObject();
    const CyclistPtr rider = FindCyclistStaticData(saved["CD"].ToInt());
    EXPECT_EQ(rider->LeagueLevel, LeagueCategory::SILVER);
    EXPECT_FALSE(PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId));
    EXPECT_EQ(saved["CTD"], Value("10"));
    game.Step(6); // until the record is saved
    game.KillAndStart();
    ASSERT_EQ(Running().size(), 1u);
    EXPECT_EQ(Running().front()->SaveToJsonObject(), saved);
}

// With a wrong clock he gets no offer that lasts for a year, and still gets new ones later.
TEST_F(Offers, KeepTheirTimeWhenTheClockWasWrong) {
    ASSERT_EQ(StartFirst(), 301);
    const DateTime nextYear = ServerTime::Now() + TimeSpan::FromDays(365);
    Running().front()->PromotionEndTime = nextYear;
    PromotionHistory::Instance().SetLastPromotionDate(2, nextYear);
    EXPECT_EQ(LeaveStages(), 0);
    EXPECT_LE((Running().front()->PromotionEndTime - ServerTime::Now()).TotalHours(), 24);
    game.Wait(80 * 3600);
    EXPECT_EQ(LeaveStages(), 311);
}

// The player may get the rider on the market while he is on offer.
TEST_F(Offers, ReplaceARiderWhoHasJoinedMeanwhile) {
    ASSERT_EQ(StartFirst(), 301);
    PromotionData& offer = *Running().front();
    const int before = offer.CyclistIdDataToGive;
    game.Give({{"I_Cyclist_" + std::to_string(before), 1}, {"C_HARD", 100}});
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    offer.PurchaseConfirmed({}, true, false, false);
    game.Step(2);
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash);
    EXPECT_NE(offer.CyclistIdDataToGive, before);
    EXPECT_EQ(FindCyclistStaticData(offer.CyclistIdDataToGive)->LeagueLevel,
              LeagueCategory::SILVER);
}

// The last rider of his rarity has come another way: the offer ends, and costs nothing however
// often he taps.
TEST_F(Offers, EndIfNoRiderIsLeft) {
    ASSERT_EQ(StartFirst(), 301);
    const PromotionPtr offer = Running().front();
    ItemsCollection cards{{"C_HARD", 100}};
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (rider->LeagueLevel == LeagueCategory::SILVER)
            cards["I_Cyclist_" + std::to_string(rider->CyclistId)] = 1;
    game.Give(cards);
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    for (int tap = 0; tap < 2; ++tap) {
        KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(offer, true, false);
        offer->PurchaseConfirmed({}, true, false, false);
        game.Step(2);
    }
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash);
    EXPECT_TRUE(Running().empty());
}

// Packs bring neither the rider on offer nor one whom the player is already owed.
TEST_F(Offers, KeepTheirRiderOutOfPacks) {
    ASSERT_EQ(StartFirst(), 301);
    MixedReward present;
    present.cyclistId = RidersToWin().front()->CyclistId;
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(present);
    for (const CyclistPtr& rider : RidersToWin()) {
        EXPECT_NE(rider->CyclistId, Running().front()->CyclistIdDataToGive);
        EXPECT_NE(rider->CyclistId, present.cyclistId);
    }
}

} // namespace
} // namespace Kwy
