#include "base/Database.h"
#include "base/Texts.h"
#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

namespace Kwy::LocalBackend {

namespace {

constexpr const char* TRAINING =
    R"({"duration_seconds": 3600, "price": {"C_SOFT": 50}, "speedup_price": {"C_HARD": 2}})";

Value StartTraining(TestBackend& backend, const Player& player) {
    return backend.Ask("POST /upgrades/start",
                       Object({{"profile_id", player.profile},
                               {"item_label", "Training"},
                               {"upgrade_price", ParseJson(TRAINING)}}),
                       player.session);
}

} // namespace

TEST(LocalEconomy, PaymentAndGoodsMoveTogether) {
    struct Case {
        const char *label, *quantity, *price;
        const char* refusal; // empty: bought
        int coins, cash, slots;
    };
    constexpr Case CASES[] = {
        {"TeamSlot_1", "1", R"({"C_SOFT": 100})", "", 400, 50, 1},
        {"TeamSlot_1", "1", R"({"C_HARD": 5})", "", 500, 45, 1}, // the other price
        {"TeamSlot_1", "3", R"({"C_SOFT": 300})", "", 200, 50, 3},
        {"TeamSlot_1", "3", R"({"C_SOFT": 100})", "/invalid-argument/invalid-price", 500, 50, 0},
        {"TeamSlot_1", "1", R"({"C_SOFT": 100, "C_HARD": 5})", "/invalid-argument/invalid-price",
         500, 50, 0},
        {"TeamSlot_1", "0", "{}", "/invalid-argument", 500, 50, 0},
        {"TeamSlot_1", "6", R"({"C_SOFT": 600})", "/invalid-operation/insufficient-funds", 500, 50,
         0},
        // 100 times this quantity would be 0 in 32 bits
        {"TeamSlot_1", "1073741824", R"({"C_SOFT": 0})", "/invalid-argument/invalid-price", 500, 50,
         0},
        {"TeamSlot_1", "-1", "{}", "/invalid-argument", 500, 50, 0},
        {"NotForSale", "1", "{}", "/undefined-object/price-not-found", 500, 50, 0},
        {"Unknown", "1", "{}", "/undefined-object", 500, 50, 0},
    };
    TestBackend backend;
    for (const Case& c : CASES) {
        SCOPED_TRACE(std::string(c.label) + " " + c.quantity + " " + c.price);
        const Player player = backend.NewPlayer();
        const Response answer = backend.Send("POST /transactions/buy",
                                             Object({{"profile_id", player.profile},
                                                     {"purchasable_label", c.label},
                                                     {"quantity", ParseJson(c.quantity)},
                                                     {"requested_price", ParseJson(c.price)}}),
                                             player.session);
        EXPECT_EQ(answer.status == 201 ? "" : TypeOf(answer), c.refusal);
        EXPECT_EQ(backend.Owns(player, "C_SOFT"), c.coins);
        EXPECT_EQ(backend.Owns(player, "C_HARD"), c.cash);
        EXPECT_EQ(backend.Owns(player, "TeamSlot_1"), c.slots);
    }
}

TEST(LocalEconomy, ARequestIdTakesEffectOnce) {
    const std::string file = testing::TempDir() + "ids.db";
    DeleteDatabase(file);
    TestBackend backend(file);
    const Player player = backend.NewPlayer(), other = backend.NewPlayer();
    const auto add = [&](const Player& to, int coins, const std::string& id) {
        return backend.Send(
            "POST /inventory/modify",
            Object({{"profile_id", to.profile}, {"to_add", Object({{"C_SOFT", coins}})}}),
            to.session, id);
    };
    const std::string first = add(player, 10, "a").body;
    backend.Restart();
    EXPECT_EQ(add(player, 10, " a ").body, first);
    EXPECT_EQ(TypeOf(add(player, 11, "a")), "/precondition-failed");
    EXPECT_EQ(add(other, 10, "a").status, 201); // ids count for each profile
    EXPECT_EQ(backend.Owns(player, "C_SOFT"), 510);
    EXPECT_EQ(backend.Owns(other, "C_SOFT"), 510);

    // A refusal leaves the id unused. After a day only the answer is forgotten.
    const Value slots =
        Object({{"profile_id", player.profile}, {"to_remove", Object({{"Gem", 1}})}});
    EXPECT_EQ(TypeOf(backend.Send("POST /inventory/modify", slots, player.session, "b")),
              "/invalid-operation/insufficient-funds");
    EXPECT_EQ(add(player, 1, "b").status, 201);
    backend.now = backend.now + TimeSpan::FromHours(23);
    EXPECT_EQ(add(player, 1, "b").status, 201);
    EXPECT_EQ(backend.Owns(player, "C_SOFT"), 511);
    backend.now = backend.now + TimeSpan::FromHours(2);
    EXPECT_EQ(TypeOf(add(player, 1, "b")), "/precondition-failed");
    EXPECT_EQ(backend.Owns(player, "C_SOFT"), 511);
}

TEST(LocalEconomy, UpgradesEndInTheirTimeOrForCash) {
    struct Case {
        double secondsPassed;
        const char* request;
        int offer;
        const char* refusal;
        int fee;
    };
    constexpr Case CASES[] = {
        {3590, "finish", 0, "/invalid-operation/not-finished", 0},
        {3597, "finish", 0, "", 0},
        {99999, "finish", 0, "", 0},
        {0, "speedup", 44, "", 44}, // 22 times the base price for an hour
        {0, "speedup", 60, "", 44}, // never more than the curve
        {0, "speedup", 30, "/invalid-argument/invalid-price", 0},
        {3600, "speedup", 0, "", 0},
        {3600, "speedup", 2, "", 0}, // trainings offer the base price when no time is left
    };
    TestBackend backend;
    const DateTime start = backend.now;
    for (const Case& c : CASES) {
        SCOPED_TRACE(std::string(c.request) + " after " + std::to_string(c.secondsPassed));
        backend.now = start;
        const Player player = backend.NewPlayer();
        const Value upgrade = StartTraining(backend, player);
        EXPECT_EQ(backend.Owns(player, "C_SOFT"), 450);
        backend.now = start + TimeSpan::FromSeconds(c.secondsPassed);
        // The session may have ended in the meantime.
        const std::string session = backend.LogIn(player);
        const Value body =
            Object({{"id", upgrade["id"]}, {"speedup_price", Object({{"C_HARD", c.offer}})}});
        const std::string request = std::string("POST /upgrades/") + c.request;
        const Response answer = backend.Send(request, body, session);
        if (*c.refusal) {
            EXPECT_EQ(TypeOf(answer), c.refusal);
            EXPECT_EQ(backend.Ask("GET /upgrades/{a}", {}, session).Size(), 1);
            continue;
        }
        EXPECT_EQ(WriteJson(ParseJson(answer.body)["properties"]["speedup_fee"]),
                  "{\"C_HARD\":" + std::to_string(c.fee) + "}");
        // If he asks again after a lost answer, nothing more is charged or given.
        EXPECT_EQ(backend.Send(request, body, session).body, answer.body);
        EXPECT_EQ(backend.Ask("GET /upgrades/{a}", {}, session).Size(), 0);
        const Value items = backend.Ask("GET /profiles/{a}/" + player.profile + "/inventory", {},
                                        session)["properties"]["items"];
        EXPECT_EQ(items["Training"], Value(1));
        EXPECT_EQ(items["C_HARD"], Value(50 - c.fee));
    }
}

TEST(LocalEconomy, ALevelOfTheCampIsPaidOnce) {
    TestBackend backend;
    const Player player = backend.NewPlayer();
    const auto start = [&] {
        return backend.Ask(
            "POST /upgrades/start",
            Object({{"profile_id", player.profile},
                    {"item_label", "camp_b_hall_2"},
                    {"upgrade_price",
                     Object({{"duration_seconds", 60}, {"price", Object({{"C_SOFT", 100}})}})}}),
            player.session);
    };
    const Value house = start();
    EXPECT_EQ(start()["id"], house["id"]); // on his other phone
    backend.now = backend.now + TimeSpan::FromSeconds(60);
    backend.Ask("POST /upgrades/finish", Object({{"id", house["id"]}}), player.session);
    EXPECT_EQ(start()["id"], house["id"]); // where it is not known yet
    EXPECT_EQ(backend.Owns(player, "C_SOFT"), 400);
    EXPECT_EQ(backend.Owns(player, "camp_b_hall_2"), 1);
    EXPECT_EQ(backend.Ask("GET /upgrades/{a}", {}, player.session).Size(), 0);

    // Two riders may train for the same level.
    EXPECT_NE(StartTraining(backend, player)["id"], StartTraining(backend, player)["id"]);
    EXPECT_EQ(backend.Owns(player, "C_SOFT"), 300);
}

TEST(LocalEconomy, ItemsRefillAndProduceWholeIntervals) {
    TestBackend backend;
    const Player player = backend.NewPlayer();
    const auto change = [&](const char* what, const char* item, int amount) {
        backend.Ask("POST /inventory/modify",
                    Object({{"profile_id", player.profile}, {what, Object({{item, amount}})}}),
                    player.session);
    };
    const auto after = [&](double seconds, const char* label, const char* shown) {
        backend.now = backend.now + TimeSpan::FromSeconds(seconds);
        return backend
            .Ask("POST /inventory/refresh",
                 Object({{"profile_id", player.profile}, {"items", Value::List({label})}}),
                 player.session)["properties"]["items"][shown]
            .LongOr(0);
    };
    change("to_add", "Energy", 5);
    EXPECT_EQ(after(600, "Energy", "Energy"), 5);
    change("to_remove", "Energy", 3); // from now on it refills, however long it was full
    EXPECT_EQ(after(59, "Energy", "Energy"), 2);
    EXPECT_EQ(after(62, "Energy", "Energy"), 4); // 121 s: two intervals, the rest goes on counting
    EXPECT_EQ(after(59, "Energy", "Energy"), 5);

    EXPECT_EQ(after(1000, "Mill_1", "C_SOFT"), 500); // nobody owns it yet
    change("to_add", "Mill_1", 1);
    EXPECT_EQ(after(250, "Mill_1", "C_SOFT"), 508);
    EXPECT_EQ(after(50, "Mill_1", "C_SOFT"), 512);
    EXPECT_EQ(after(9999, "Mill_1", "C_SOFT"), 522); // its store holds 10

    // The next level takes over what this one has made, and replaces it.
    const Value upgrade =
        backend.Ask("POST /upgrades/start",
                    Object({{"profile_id", player.profile},
                            {"item_label", "Mill_2"},
                            {"upgrade_price", Object({{"duration_seconds", 60}})}}),
                    player.session);
    backend.now = backend.now + TimeSpan::FromSeconds(150);
    backend.Ask("POST /upgrades/finish", Object({{"id", upgrade["id"]}}), player.session);
    EXPECT_EQ(after(60, "Mill_2", "C_SOFT"), 536);
    EXPECT_EQ(after(100, "Mill_1", "C_SOFT"), 536);
}

TEST(LocalEconomy, AReceiptGivesItsGoodsOnce) {
    TestBackend backend;
    const Player player = backend.NewPlayer();
    const std::string package =
        backend.Ask("GET /resources/{a}/Chest", {}, player.session)[0]["id"].Text();
    const auto start = [&] {
        return backend
            .Ask("POST /iap/google/start",
                 Object({{"profile_id", player.profile}, {"package_id", package}}),
                 player.session)["id"]
            .Text();
    };
    const auto complete = [&](const std::string& transaction, const std::string& receipt) {
        const Response answer =
            backend.Send("POST /iap/google/purchase",
                         Object({{"transaction_id", transaction},
                                 {"product_id", receipt == "to_invalidate" ? receipt : "kwy.chest"},
                                 {"receipt", receipt},
                                 {"price", "4,99 EUR"}}),
                         player.session);
        return answer.status == 201 ? ParseJson(answer.body)["status"].Text() : TypeOf(answer);
    };
    const std::string receipt = "order1." + (*backend).Sign("kwy.chest/order1");
    const std::string first = start(), second = start(), third = start();
    EXPECT_EQ(complete(first, "order1.forged"), "/invalid-argument");
    EXPECT_EQ(complete(first, receipt), "completed");
    EXPECT_EQ(complete(first, receipt), "completed");
    EXPECT_EQ(complete(second, receipt), "/invalid-operation");
    EXPECT_EQ(complete(first, "to_invalidate"), "/invalid-operation");
    EXPECT_EQ(complete(third, "to_invalidate"), "invalidated");
    EXPECT_EQ(complete(third, "order2." + (*backend).Sign("kwy.chest/order2")),
              "/invalid-operation");
    EXPECT_EQ(backend.Owns(player, "C_HARD"), 90);
    const Value open = backend.Ask("GET /transactions/{a}?filter.type=IAP&filter.status=started",
                                   {}, player.session);
    ASSERT_EQ(open.Size(), 1);
    EXPECT_EQ(open[0]["id"], Value(second));
}

// The backend dies before and after every change of a purchase. Then the next run must find it
// complete or not begun.
TEST(LocalEconomy, ADeathAtAnyStepLosesAndDoublesNothing) {
    const std::string file = testing::TempDir() + "killed.db";
    DeleteDatabase(file);
    TestBackend backend(file);
    const Player player = backend.NewPlayer();
    int coins = 500, slots = 0, deaths = 0;
    for (int step = 0;; ++step) {
        SCOPED_TRACE(step);
        const Value order = Object({{"profile_id", player.profile},
                                    {"purchasable_label", "TeamSlot_1"},
                                    {"requested_price", Object({{"C_SOFT", 100}})}});
        const std::string id = "order" + std::to_string(step);
        backend.Ask("POST /inventory/modify",
                    Object({{"profile_id", player.profile}, {"to_add", Object({{"C_SOFT", 100}})}}),
                    player.session);
        (*backend).KillAtStep(step);
        bool died = false;
        try {
            backend.Send("POST /transactions/buy", order, player.session, id);
        } catch (const Killed&) {
            died = true;
            EXPECT_THROW(backend.Send("GET /version"), Killed);
            backend.Restart();
        }
        (*backend).KillAtStep(-1);
        // Either both or neither; the same order sent again then succeeds.
        const std::int64_t paid = coins + 100 - backend.Owns(player, "C_SOFT");
        EXPECT_EQ(paid, 100 * (backend.Owns(player, "TeamSlot_1") - slots));
        EXPECT_EQ(backend.Send("POST /transactions/buy", order, player.session, id).status, 201);
        EXPECT_EQ(backend.Owns(player, "C_SOFT"), coins);
        EXPECT_EQ(backend.Owns(player, "TeamSlot_1"), ++slots);
        if (!died)
            break;
        ++deaths;
    }
    EXPECT_GT(deaths, 10);
}

} // namespace Kwy::LocalBackend
