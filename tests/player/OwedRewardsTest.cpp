#include "player/OwedRewards.h"

#include "player/PlayerPhone.h"
#include "runtime/Globals.h"

#include <gtest/gtest.h>

namespace Kwy {

// A race's record says that its reward was claimed, and is long enough to need a request of its
// own. The phone dies when the backend has taken the first one, before its disk has kept anything.
TEST(OwedRewards, AreKnownBeforeAnythingSaysThatTheyWereClaimed) {
    LocalBackend::TestBackend backend;
    bool diesAfterPush = false, isDead = false;
    const auto wire = [&](const LocalBackend::Request& request) {
        if (isDead)
            return LocalBackend::Response();
        LocalBackend::Response answer = (*backend).Handle(request);
        isDead = diesAfterPush && request.method == "PUT";
        return answer;
    };
    PlayerPhone phone(wire, backend.NewPlayer(), [&] { return backend.now; });
    phone.Start();
    int coins = 0;
    {
        const auto scope = phone.Scope();
        coins = PlayerInventory::Instance().SoftCurrencyAmount();
        for (const char* race : {"Race_1", "Race_2"})
            phone.Profile().SetProperty(race, std::string(15'000, 'x'));
        phone.Profile().UpdateProfile(PlayerProfile::Push::NOW);
        Player::Owe({"Race", {{"C_SOFT", 26}}});
    }
    diesAfterPush = true;
    while (!isDead)
        phone.Client().Frame(0.01);
    phone.Die();
    diesAfterPush = isDead = false;
    phone.Start();
    phone.Frames(5);
    const auto scope = phone.Scope();
    EXPECT_FALSE(phone.Profile().GetPropertyAsString("Race_1").value_or("").empty());
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins + 26);
}

// Its disk keeps nothing, and another phone that does not know of the reward overwrites the record
// on the backend.
TEST(OwedRewards, OfAFullPhoneOutliveAnotherPhone) {
    LocalBackend::TestBackend backend;
    const LocalBackend::Player account = backend.NewPlayer();
    PlayerPhone full(backend, account), other(backend, account);
    full.Start();
    full.Frames(5);
    other.Start();
    other.Frames(5);
    int coins = 0;
    {
        const auto scope = full.Scope();
        coins = PlayerInventory::Instance().SoftCurrencyAmount();
        full.Phone().facts->diskIsFull = true;
        (*backend).AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/inventory/modify"});
        Player::Owe({"Race", {{"C_SOFT", 26}}});
        full.Frames(5);
    }
    full.Die();
    (*backend).ClearFaults();
    {
        const auto scope = other.Scope();
        other.State().SetTotalTrainingsDone(1);
        other.Profile().SavePlayerStateData();
        other.Frames(5);
    }
    full.Start();
    const auto scope = full.Scope();
    full.Frames(5);
    EXPECT_EQ(full.State().TotalTrainingsDone(), 1);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins + 26);
}

// With a full disk only the backend can keep the order, and there another phone has played on. So
// the game restarts, pays, and is killed right after that.
TEST(OwedRewards, OfAFullPhoneAreWrittenDownBeforeTheyArePaid) {
    LocalBackend::TestBackend backend;
    const LocalBackend::Player account = backend.NewPlayer();
    bool diesWithOrder = false, isDead = false;
    const auto wire = [&](const LocalBackend::Request& request) {
        if (isDead)
            return LocalBackend::Response();
        const LocalBackend::Response answer = (*backend).Handle(request);
        isDead = diesWithOrder && request.target == "/inventory/modify";
        return answer;
    };
    PlayerPhone full(wire, account, [&] { return backend.now; }), other(backend, account);
    full.Start();
    full.Frames(20);
    other.Start();
    {
        const auto scope = other.Scope();
        other.State().SetTotalTrainingsDone(1);
        other.Frames(20);
    }
    backend.now = backend.now + TimeSpan::FromMinutes(20); // he takes up the full one again
    int tickets = 0;
    {
        const auto scope = full.Scope();
        tickets = full.State().TourTickets();
        full.Phone().facts->diskIsFull = diesWithOrder = true;
        Player::Owe({"Refill", {}, {{"C_HARD", 3}}, "Stamina", 5});
        for (int seconds = 0; !isDead && seconds < 100; ++seconds)
            full.Frames(1);
        EXPECT_TRUE(isDead);
    }
    full.Die();
    full.Phone().facts->diskIsFull = diesWithOrder = isDead = false;
    full.Start();
    const auto scope = full.Scope();
    full.Frames(10);
    EXPECT_EQ(full.State().TotalTrainingsDone(), 1);
    EXPECT_EQ(full.State().TourTickets(), tickets + 5);
}

// Both phones know an order. One of them asks too early and is refused; then a prize brings the
// cash. The other phone pays, and dies before it has filled up his stamina, or dies without paying.
TEST(OwedRewards, RefusedOnOnePhoneArriveIfAnotherHasPaid) {
    for (const bool hasPaid : {true, false}) {
        SCOPED_TRACE(hasPaid);
        LocalBackend::TestBackend backend;
        const LocalBackend::Player account = backend.NewPlayer();
        bool areOrdersLost = true, diesWithOrder = true, isDead = false;
        const auto wire = [&](const LocalBackend::Request& request) {
            const bool isOrder = request.body.find("to_remove") != std::string::npos;
            if (isDead || (isOrder && areOrdersLost))
                return LocalBackend::Response();
            isDead = isOrder && diesWithOrder;
            return (*backend).Handle(request);
        };
        PlayerPhone late(wire, account, [&] { return backend.now; }), early(backend, account);
        late.Start();
        int tickets = 0, cash = 0;
        {
            const auto scope = late.Scope();
            tickets = late.State().TourTickets();
            cash = PlayerInventory::Instance().HardCurrencyAmount();
            Player::Owe({"Refill", {}, {{"C_HARD", std::uint32_t(cash) + 1}}, "Stamina", 5});
            late.Frames(5);
        }
        early.Start();
        {
            const auto scope = early.Scope();
            early.Frames(5);
            EXPECT_TRUE(early.State().Owed.WasRefused("Refill"));
            Player::Owe({"Cup", {{"C_HARD", 1}}});
            early.Frames(5);
        }
        areOrdersLost = !hasPaid;
        for (int frame = 0; hasPaid && !isDead && frame < 100'000; ++frame)
            late.Client().Frame(0.01);
        EXPECT_EQ(isDead, hasPaid);
        late.Die();
        areOrdersLost = diesWithOrder = isDead = false;
        late.Start();
        late.Frames(5);
        const auto scope = late.Scope();
        EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), hasPaid ? 0 : cash + 1);
        EXPECT_EQ(late.State().TourTickets(), tickets + (hasPaid ? 5 : 0));
    }
}

// The backend takes the order and promises to answer later, but then it has forgotten the answer.
TEST(OwedRewards, ArriveThoughTheBackendForgetsItsAnswers) {
    constexpr const char* FORGOTTEN[] = {"/undefined-object", "/operation-expired"};
    for (const std::string type : FORGOTTEN) {
        SCOPED_TRACE(type);
        LocalBackend::TestBackend backend;
        bool forgets = true;
        const auto wire = [&](const LocalBackend::Request& request) {
            if (forgets && request.target.starts_with("/operations/"))
                return LocalBackend::Response{
                    404, {}, R"({"type": ")" + type + R"(", "title": "", "status": 404})"};
            return (*backend).Handle(request);
        };
        PlayerPhone phone(wire, backend.NewPlayer(), [&] { return backend.now; });
        phone.Start();
        const auto scope = phone.Scope();
        const int tickets = phone.State().TourTickets();
        const int cash = PlayerInventory::Instance().HardCurrencyAmount();
        (*backend).AddFault({LocalBackend::FaultKind::ACCEPTED, 1000, "/inventory/modify"});
        Player::Owe({"", {}, {{"C_HARD", 3}}, "Stamina", 5});
        phone.Frames(10);
        forgets = false;
        phone.Frames(30); // it is tried again by itself
        EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash - 3);
        EXPECT_EQ(phone.State().TourTickets(), tickets + 5);
    }
}

// A rider has just come, or came before, and the inventory can't be read. If the game forgot him
// now, the next pack could bring him again.
TEST(OwedRewards, AreKnownWhereTheInventoryCannotBeRead) {
    for (const bool cameBefore : {false, true}) {
        SCOPED_TRACE(cameBefore);
        LocalBackend::TestBackend backend;
        bool isInventoryLost = false;
        const auto wire = [&](const LocalBackend::Request& request) {
            if (isInventoryLost && request.target.ends_with("/inventory"))
                return LocalBackend::Response();
            const LocalBackend::Response answer = (*backend).Handle(request);
            if (cameBefore && request.target == "/inventory/modify")
                return LocalBackend::Response{
                    412, {}, R"({"type": "/precondition-failed", "title": "", "status": 412})"};
            return answer;
        };
        PlayerPhone phone(wire, backend.NewPlayer(), [&] { return backend.now; });
        phone.Start();
        const auto scope = phone.Scope();
        const auto isHis = [] {
            const std::vector<int> riders = PlayerInventory::Instance().BoughtCyclistsIds();
            return std::find(riders.begin(), riders.end(), 13) != riders.end();
        };
        const auto& owed = phone.State().Owed.entries;
        EXPECT_FALSE(isHis());
        isInventoryLost = true;
        Player::Owe({"Pack", {{"I_Cyclist_13", 1}}});
        phone.Frames(300);
        EXPECT_EQ(isHis(), !cameBefore);
        EXPECT_EQ(owed.size(), cameBefore ? 1u : 0u);
        isInventoryLost = false;
        phone.Frames(90); // it is tried again by itself
        EXPECT_TRUE(isHis());
        EXPECT_EQ(owed.size(), 0u);
    }
}

WHEN_PAID("Parcel") {
    co_await Until([] { return false; }); // he has not opened it yet
}

// However many tunnels there were before, and though something else is still owed.
TEST(OwedRewards, ArriveSoonAfterEachTunnel) {
    LocalBackend::TestBackend backend;
    PlayerPhone phone(backend, backend.NewPlayer());
    phone.Start();
    const auto scope = phone.Scope();
    const auto coins = [] { return PlayerInventory::Instance().SoftCurrencyAmount(); };
    Player::Owe({"Parcel", {{"C_SOFT", 1}}, {}, "Parcel"});
    phone.Frames(5);
    for (const char* race : {"Race_1", "Race_2", "Race_3"}) {
        SCOPED_TRACE(race);
        const int before = coins();
        (*backend).AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, ""});
        Player::Owe({race, {{"C_SOFT", 26}}});
        phone.Frames(200);
        (*backend).ClearFaults();
        phone.Frames(60);
        EXPECT_EQ(coins(), before + 26);
    }
}

// As after a lost duel: he has won nothing, so he need not wait for an answer.
TEST(OwedRewards, OfNothingNeedNoNetwork) {
    LocalBackend::TestBackend backend;
    PlayerPhone phone(backend, backend.NewPlayer());
    phone.Start();
    const auto scope = phone.Scope();
    (*backend).AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, ""});
    std::vector<Player::Payment> answers;
    Player::Owe({"Duel"},
                phone.Profile().Bind([&](Player::Payment end) { answers.push_back(end); }));
    phone.Frames(1);
    EXPECT_EQ(answers, std::vector{Player::Payment::ARRIVED});
}

// A race can't show them. The menu asks for them when it opens.
TEST(OwedRewards, DoNotArriveInTheMiddleOfARace) {
    LocalBackend::TestBackend backend;
    PlayerPhone phone(backend, backend.NewPlayer());
    phone.Start();
    const auto scope = phone.Scope();
    const auto coins = [] { return PlayerInventory::Instance().SoftCurrencyAmount(); };
    const int before = coins();
    (*backend).AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, ""});
    Player::Owe({"Cup", {{"C_SOFT", 26}}});
    phone.Frames(200);
    SetRaceIsRunning(true);
    (*backend).ClearFaults();
    phone.Frames(300);
    EXPECT_EQ(coins(), before);
    SetRaceIsRunning(false);
    Player::PayOwed();
    phone.Frames(5);
    EXPECT_EQ(coins(), before + 26);
}

// What comes only once has a name, so no tap is lost and none is paid twice.
TEST(OwedRewards, ArePaidOnceForEachThing) {
    LocalBackend::TestBackend backend;
    bool isInTunnel = false;
    const auto wire = [&](const LocalBackend::Request& request) {
        return isInTunnel ? LocalBackend::Response() : (*backend).Handle(request);
    };
    PlayerPhone phone(wire, backend.NewPlayer(), [&] { return backend.now; });
    phone.Start();
    const auto scope = phone.Scope();
    const auto owed = [&] { return phone.State().Owed.entries.size(); };
    const auto cash = [] { return PlayerInventory::Instance().HardCurrencyAmount(); };
    const int first = cash();

    // What can be bought again has no name: a tap repeats the last order while that has no answer;
    // later taps buy again.
    const auto buyBottles = [](std::uint32_t price = 3) {
        Player::Owe({"", {{"Booster_1", price}}, {{"C_HARD", price}}, "Bottles"});
    };
    isInTunnel = true;
    buyBottles();
    phone.Frames(100);
    buyBottles();
    EXPECT_EQ(owed(), 1u);
    buyBottles(4); // something else
    EXPECT_EQ(owed(), 2u);
    isInTunnel = false;
    phone.Frames(100);
    Player::PayOwed();
    phone.Frames(5);
    EXPECT_EQ(cash(), first - 3 - 4);
    buyBottles();
    phone.Frames(5);
    EXPECT_EQ(cash(), first - 3 - 4 - 3);

    // A refused order pays nothing.
    std::vector<Player::Payment> answers;
    const auto openHouse = [&] {
        Player::Owe({"House", {}, {{"C_HARD", std::uint32_t(first)}}},
                    phone.Profile().Bind([&](Player::Payment end) { answers.push_back(end); }));
        phone.Frames(5);
    };
    openHouse();
    Player::Owe({"Cup", {{"C_HARD", 50}, {"C_SOFT", 0}}}); // an amount of 0 does not block the rest
    phone.Frames(5);
    EXPECT_EQ(cash(), first - 10 + 50);
    openHouse();
    EXPECT_EQ(cash(), 40);
    openHouse();
    EXPECT_EQ(cash(), 40);
    EXPECT_EQ(answers, (std::vector{Player::Payment::REFUSED, Player::Payment::ARRIVED,
                                    Player::Payment::ARRIVED}));
    EXPECT_EQ(owed(), 0u);
}

} // namespace Kwy
