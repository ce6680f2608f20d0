#include "app/startup/LocalStore.h"

#include "HeadlessGame.h"
#include "engine/phone/PhoneSheet.h"

namespace Kwy {
namespace {

constexpr const char* COINS = "kwy.coins_1";

struct LocalStoreTest : testing::Test, StoreListener {
    void OnStoreStarted() override { ++starts; }
    void OnStoreFailed(const std::string&) override { FAIL(); }
    bool OnBought(const StoreProduct& product) override {
        bought.push_back(product);
        return settles;
    }
    void OnPurchaseFailed(const std::string&, const std::string& reason) override {
        failures.push_back(reason);
    }

    // As at each start of the game. Without `vouch` nobody can pay.
    void Start(Vouch vouch = [](const std::string& identity) { return "signed:" + identity; }) {
        store = MakeLocalStore(game.Phone(), std::move(vouch), [this] { ++deaths; });
        StoreProduct coins, unknown;
        coins.id = COINS;
        unknown.id = "unknown";
        store->Start({coins, unknown}, this);
        game.Step(0.1);
    }
    void Buy(const std::string& id, std::vector<int> answers = {}) {
        PhoneSheet::AnswerNext(std::move(answers));
        store->Buy(id);
        game.Step(0.1);
    }

    HeadlessGame game;
    std::shared_ptr<Store> store;
    std::vector<StoreProduct> bought;
    std::vector<std::string> failures;
    bool settles = false;
    int starts = 0, deaths = 0;
};

TEST_F(LocalStoreTest, ReportsAPaidPurchaseUntilItIsConfirmed) {
    Start();
    ASSERT_EQ(store->Products().size(), 2u);
    EXPECT_FALSE(store->Products()[0].priceText.empty());
    for (const int answer : {1, 2, 0}) // refused, cancelled, bought
        Buy(COINS, {answer});
    EXPECT_EQ(failures.size(), 2u);
    ASSERT_EQ(bought.size(), 1u);
    Buy(COINS); // the same can't be bought again before the game has confirmed it
    EXPECT_EQ(failures.size(), 3u);
    Start();
    ASSERT_EQ(bought.size(), 2u);
    EXPECT_EQ(bought[0].transactionId, bought[1].transactionId);
    EXPECT_EQ(bought[0].receipt, bought[1].receipt);
    settles = true;
    Start();
    Start();
    EXPECT_EQ(bought.size(), 3u);
    EXPECT_EQ(starts, 4);
}

TEST_F(LocalStoreTest, KeepsWhatWasPaidWhenTheGameDiesWithIt) {
    Start();
    Buy(COINS, {3});
    EXPECT_EQ(deaths, 1);
    EXPECT_TRUE(bought.empty());
    Start();
    EXPECT_EQ(bought.size(), 1u);
}

TEST_F(LocalStoreTest, SellsNothingUnknownAndNothingWithoutAVoucher) {
    Start();
    Buy("unknown");
    EXPECT_EQ(failures.size(), 1u);
    Start([](const std::string&) { return ""; });
    Buy(COINS, {0});
    EXPECT_EQ(failures.size(), 2u);
    EXPECT_TRUE(bought.empty());
}

} // namespace
} // namespace Kwy
