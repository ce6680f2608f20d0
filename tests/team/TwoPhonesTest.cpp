#include "data/GameDataManager.h"
#include "modules/sponsors/SponsorsHandler.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "shop/offers/PromotionData.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/TeamGame.h"
#include "team/UpgradeSlots.h"

#include <gtest/gtest.h>

// What comes once for ever is paid once, on however many phones the player buys it before they have
// heard of each other.
namespace Kwy {
namespace {

struct Purchase {
    const char* name;
    void (*buy)();
};

void PrintTo(const Purchase& purchase, std::ostream* out) {
    *out << purchase.name;
}

const Purchase PURCHASES[] = {
    {"TrainingSlot",
     [] {
         UpgradeSlotsService::UnlockWithHardCurrency(
             *UpgradeSlotsService::GetUpgradeSlot(UpgradeSlotType::TRAINING, 2), {}, {});
     }},
    {"PlaceForATeam", [] { PlayerInventory::Instance().BuyNextTeamSlot({}, {}); }},
    {"OfferOfABike",
     [] {
         const auto offer = std::make_shared<PromotionData>();
         offer->LoadFromJsonObject(
             Value::Object({{"Id", "321"},
                            {"EndDate", DateText(ServerTime::Now().Date() + TimeSpan::FromDays(2))},
                            {"BD", "104"}}));
         GameDataManager::Instance().PlayerStateData().CurrentPlayerPromotions = {offer};
         offer->PurchaseConfirmed({}, true, false, false);
     }},
    {"Pedals",
     [] {
         BikeManager& bikes = BikeManager::Instance();
         bikes.UpgradeBike(bikes.GetBikeData(1), BikePartType::PEDAL, {}, {});
     }},
    {"LevelOfAnAction",
     [] {
         ActionsLevelingManager::Instance().UpgradeAction(CyclistActionType::GROUP_SLIPSTREAM, {},
                                                          {});
     }},
    {"SponsorsFirstMoney",
     [] { Sponsors::TheSponsors()->Sign(*Sponsors::TheSponsors()->GetSponsorsConfigs().front()); }},
};

class TwoPhones : public testing::TestWithParam<Purchase> {};

std::pair<ItemsCollection, std::size_t> BuyOn(TeamGame& phone, const Purchase& purchase) {
    const RunScope scope = phone.Scope();
    const auto wait = [&phone] {
        for (int frame = 0; frame < 40; ++frame)
            phone.Frame(0.25);
    };
    wait(); // until the menu has all its services
    purchase.buy();
    wait();
    phone.Do([](auto done, auto failed) {
        PlayerInventory::Instance().LoadPlayerInventory(done, failed);
    });
    phone.Do([](auto done, auto failed) { BikeManager::Instance().LoadData(done, failed); });
    return {*PlayerInventory::Instance().GetInventory(),
            BikeManager::Instance().BikesDataList().size()};
}

TEST_P(TwoPhones, PayOnceForWhatComesOnce) {
    TeamGame phone;
    ItemsCollection purse = GetUpgradePriceItemsCollection(*BikeManager::Instance().GetNextUpgrade(
        BikeManager::Instance().GetBikeData(1), BikePartType::PEDAL));
    for (auto& [label, amount] : purse)
        amount *= 2; // he could pay twice
    purse["C_HARD"] += 500;
    purse["C_SOFT"] += 5000;
    phone.Give(purse);
    const ItemsCollection before = *PlayerInventory::Instance().GetInventory();
    TeamGame tablet(phone);
    const auto bought = BuyOn(phone, GetParam());
    EXPECT_NE(bought.first, before);
    EXPECT_EQ(BuyOn(tablet, GetParam()), bought);
}

INSTANTIATE_TEST_SUITE_P(Of, TwoPhones, testing::ValuesIn(PURCHASES),
                         [](const auto& purchase) { return std::string(purchase.param.name); });

} // namespace
} // namespace Kwy
