#include "backend/client/Registry.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/LoginData.h"
#include "engine/Input.h"
#include "online/OrbituneManager.h"
#include "player/OwedRewards.h"
#include "player/PlayerPhone.h"
#include "player/Unconfirmed.h"
#include "team/TeamFreshness.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

using namespace Kwy;
using LocalBackend::FaultKind;
using LocalBackend::TestBackend;

namespace {

struct PlayerSaves : testing::Test {
    TestBackend backend;
    LocalBackend::Player account = backend.NewPlayer();
    PlayerPhone phone{backend, account};

    Value Saved(const std::string& property) { return Saved(property, account); }
    Value Saved(const std::string& property, const LocalBackend::Player& player) {
        return backend.Ask("GET /profiles/{a}/" + player.profile, {},
                           backend.LogIn(player))[0]["properties"][property];
    }
    void GiveToRival(const std::string& teamName) {
        const LocalBackend::Player rival = backend.NewPlayer();
        backend.Ask("PUT /profiles",
                    LocalBackend::Object(
                        {{"id", rival.profile},
                         {"properties", LocalBackend::Object({{"UniqueTeamName", teamName}})}}),
                    backend.LogIn(rival));
    }
    void Break(FaultKind kind, const std::string& path = "") {
        (*backend).AddFault({kind, 1000, path});
    }
    void Mend() { (*backend).ClearFaults(); }
};

} // namespace

TEST_F(PlayerSaves, ComeBackAfterADeathWithoutNetwork) {
    phone.Start();
    {
        const auto scope = phone.Scope();
        phone.Frames(1);
        Break(FaultKind::REQUEST_LOST);
        phone.Profile().SetNationality("NORWAY");
        phone.State().GrantXP(40);
        phone.State().SetTotalTrainingsDone(3);
        phone.Frames(6); // the record is saved by itself
    }
    phone.Die();
    Mend();
    EXPECT_TRUE(Saved("Nationality").IsNone());

    phone.Start();
    const auto scope = phone.Scope();
    EXPECT_EQ(phone.Profile().GetNationality(), "NORWAY");
    EXPECT_EQ(phone.State().XP(), 40);
    EXPECT_EQ(phone.State().TotalTrainingsDone(), 3);
    phone.Frames(8);
    EXPECT_EQ(Saved("Nationality"), Value("NORWAY"));
    EXPECT_EQ(Saved("PlayerStateData")["TotalTrainingsDone"], Value(3));
}

// Even if he does nothing more today: his clan may wait for his request.
TEST_F(PlayerSaves, ArriveByThemselvesAfterALongTunnel) {
    phone.Start();
    const auto scope = phone.Scope();
    phone.Frames(1);
    Break(FaultKind::REQUEST_LOST);
    phone.Profile().SetNationality("NORWAY");
    phone.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
    phone.Frames(400);
    Mend();
    phone.Frames(120);
    EXPECT_EQ(Saved("Nationality"), Value("NORWAY"));
}

// A phone overwrites only what it may have written itself.
TEST_F(PlayerSaves, DoNotOverwriteAnotherPhone) {
    PlayerPhone other(backend, account);
    phone.Start();
    {
        const auto scope = phone.Scope();
        phone.Frames(1);
        Break(FaultKind::ANSWER_LOST);
        phone.Profile().SetNationality("NORWAY");
        phone.Profile().SetBikeLevel(5);
        phone.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
        phone.Frames(1);
    }
    phone.Die();
    Mend();
    other.Start();
    {
        const auto scope = other.Scope();
        EXPECT_EQ(other.Profile().GetNationality(), "NORWAY"); // only the answer was lost
        other.Profile().SetNationality("ITALY");
        other.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
        other.Frames(1);
    }
    phone.Start();
    const auto scope = phone.Scope();
    EXPECT_EQ(phone.Profile().GetNationality(), "ITALY");
    EXPECT_EQ(phone.Profile().GetPropertyAsInt("BikeLevel"), 5);
}

// The network may hold a save back until later ones have arrived.
TEST_F(PlayerSaves, AreNotReplacedByAnOlderOneThatArrivesLate) {
    phone.Start();
    const auto save = [&](int level) {
        phone.Profile().SetBikeLevel(level);
        phone.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
        phone.Frames(1);
    };
    {
        const auto scope = phone.Scope();
        phone.Frames(1);
        (*backend).AddFault({FaultKind::LATE, 1, "/profiles"});
        save(5);
    }
    phone.Die();
    phone.Start();
    const auto scope = phone.Scope();
    save(6);
    phone.Frames(30);
    EXPECT_EQ(Saved("BikeLevel"), Value(6));
}

// He changes a setting and changes it back, and the game restarts while the first change is still
// on its way.
TEST_F(PlayerSaves, AreNotReplacedByAnOlderOneOfTheLastRun) {
    phone.Start();
    const auto scope = phone.Scope();
    const auto save = [this](int level, double seconds) {
        phone.Profile().SetBikeLevel(level);
        phone.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
        phone.Frames(seconds);
    };
    save(5, 20);
    (*backend).AddFault({FaultKind::REQUEST_LOST, 1, "/profiles"});
    save(6, 1);
    save(5, 0.1);
    phone.Begin();
    phone.Frames(60);
    EXPECT_EQ(Saved("BikeLevel"), Value(5));
}

// The network has held a record back, and it arrives during the next start. The phone, which then
// can't save for a while, must not take it for another phone's.
TEST_F(PlayerSaves, AreRecognizedInTheNextRun) {
    std::optional<LocalBackend::Request> held;
    bool isInTunnel = false, hasDied = false;
    const auto wire = [&](const LocalBackend::Request& request) {
        if (hasDied && held && request.target.ends_with("/inventory"))
            (*backend).Handle(*std::exchange(held, std::nullopt));
        if (!isInTunnel || request.method != "PUT")
            return (*backend).Handle(request);
        if (!hasDied && request.body.find("TotalTrainingsDone") != std::string::npos)
            held = request;
        return LocalBackend::Response();
    };
    PlayerPhone slow(wire, account, [this] { return backend.now; });
    const auto train = [&slow](int trainings, double seconds) {
        slow.State().SetTotalTrainingsDone(trainings);
        slow.Profile().SavePlayerStateData();
        slow.Frames(seconds);
    };
    slow.Start();
    {
        const auto scope = slow.Scope();
        slow.Frames(20);
        isInTunnel = true;
        train(1, 5);
    }
    slow.Die();
    hasDied = true;
    slow.Start();
    EXPECT_EQ(Saved("PlayerStateData")["TotalTrainingsDone"], Value(1));
    const auto scope = slow.Scope();
    train(2, 100);
    isInTunnel = false;
    slow.Frames(30);
    EXPECT_EQ(slow.State().TotalTrainingsDone(), 2);
    EXPECT_EQ(Saved("PlayerStateData")["TotalTrainingsDone"], Value(2));
}

// Its session has ended, so the start runs again in the same process. Another phone has trained
// meanwhile, or this one, or both.
TEST_F(PlayerSaves, OfARestartedGameBelongToTheirOwnProfile) {
    struct Case {
        const char* name;
        int others, own; // trainings
        bool isPaid;     // an order ends while the game starts
    };
    const Case cases[] = {{"nothing new here", 77, 0, false},
                          {"a training of the last second", 77, 1, false},
                          {"an order", 77, 0, true},
                          {"no other phone", 0, 1, false}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const LocalBackend::Player player = backend.NewPlayer();
        const auto trainings = [&] {
            return backend
                .Ask(
                    "GET /profiles/{a}/" + player.profile, {},
                    backend.LogIn(player))[0]["properties"]["PlayerStateData"]["TotalTrainingsDone"]
                .ToInt();
        };
        PlayerPhone own(backend, player), other(backend, player);
        own.Start();
        own.Frames(20);
        if (c.isPaid) {
            const auto scope = own.Scope();
            (*backend).AddFault({FaultKind::DELAY, 1, "/inventory/modify", 2});
            Player::Owe({"Race", {{"C_SOFT", 26}}});
            own.Frames(1);
        }
        if (c.others > 0) {
            other.Start();
            const auto scope = other.Scope();
            other.State().SetTotalTrainingsDone(c.others);
            other.Frames(20);
            EXPECT_EQ(trainings(), c.others);
        }
        if (c.own > 0) {
            const auto scope = own.Scope();
            own.State().SetTotalTrainingsDone(c.own);
        }
        if (c.isPaid)
            (*backend).AddFault(
                {FaultKind::DELAY, 1,
                 "/profiles/" + LocalBackend::APPLICATION + "/" + player.profile + "/inventory",
                 5});
        own.Start();
        const auto scope = own.Scope();
        own.Frames(20);
        EXPECT_EQ(trainings(), std::max(c.others, c.own));
        EXPECT_EQ(own.State().TotalTrainingsDone(), std::max(c.others, c.own));
        EXPECT_TRUE(own.State().Owed.entries.empty());
    }
}

// He has ridden on the train, without a network, and then more at home on another phone.
TEST_F(PlayerSaves, OfAPhoneWithoutANetworkOverwriteNoOtherPhone) {
    PlayerPhone other(backend, account);
    bool beginsAnew = false;
    phone.Start();
    other.Start();
    {
        const auto scope = phone.Scope();
        OrbituneManager& manager = OrbituneManager::Instance();
        manager.OnSessionExpiredException = manager.Bind([&] { beginsAnew = true; });
        phone.Frames(1);
        Break(FaultKind::REQUEST_LOST);
        phone.State().GrantXP(10);
        Player::Owe({"Stage", {{"C_SOFT", 7}}});
        phone.Frames(100); // until all tries have failed
        Mend();
    }
    {
        const auto scope = other.Scope();
        other.State().GrantXP(80);
        other.Frames(1);
    }
    {
        const auto scope = phone.Scope();
        phone.State().GrantXP(1);
        phone.Frames(20);
        EXPECT_TRUE(beginsAnew);
    }
    EXPECT_EQ(Saved("PlayerStateData")["XP"].ToInt(), 80);
    const std::int64_t coins = backend.Owns(account, "C_SOFT");
    phone.Die();
    phone.Start();
    const auto scope = phone.Scope();
    phone.Frames(5);
    EXPECT_EQ(phone.State().XP(), 80);
    EXPECT_GE(backend.Owns(account, "C_SOFT"), coins);
    EXPECT_TRUE(phone.State().Owed.entries.empty());
}

// He pays for stamina, and the phone finds out that he has played on his tablet. The stamina must
// not be lost with the phone's old records.
TEST_F(PlayerSaves, OfARestartedGameKeepARunningPayment) {
    PlayerPhone tablet(backend, account);
    bool beginsAnew = false;
    int before = 0;
    phone.Start();
    {
        const auto scope = phone.Scope();
        OrbituneManager& manager = OrbituneManager::Instance();
        manager.OnSessionExpiredException = manager.Bind([&] { beginsAnew = true; });
        Player::Owe({"Cash", {{"C_HARD", PlayerPhone::REFILL_CASH}}});
        phone.Frames(20);
    }
    tablet.Start();
    {
        const auto scope = phone.Scope();
        before = phone.State().TourTickets();
        (*backend).AddFault({FaultKind::DELAY, 1, "/inventory/modify", 3});
        phone.State().RefillTourTickets();
        phone.Frames(1);
    }
    {
        const auto scope = tablet.Scope();
        tablet.State().GrantXP(80);
        tablet.Frames(1);
    }
    const auto scope = phone.Scope();
    App::Current().Runner().Start(phone.Profile().ReadAnew({PlayerProfile::PLAYER_STATE_SAVE_TAG}));
    phone.Frames(5);
    ASSERT_TRUE(beginsAnew);
    phone.Begin();
    phone.Frames(20);
    EXPECT_EQ(phone.State().XP(), 80);
    EXPECT_GT(phone.State().TourTickets(), before);
}

// His tablet lies open on the table, where its stamina refills by itself.
TEST_F(PlayerSaves, OfAnOpenPhoneOverwriteNoOtherPhone) {
    PlayerPhone tablet(backend, account);
    phone.Start();
    {
        const auto scope = phone.Scope();
        phone.State().ConsumeTourTicket(3, true);
        phone.Frames(1);
    }
    tablet.Start();
    {
        const auto scope = tablet.Scope();
        tablet.Frames(20); // until all that a start writes has arrived
    }
    {
        const auto scope = phone.Scope();
        phone.State().GrantXP(80);
        phone.Frames(700);
    }
    const auto scope = tablet.Scope();
    const int tickets = tablet.State().TourTickets();
    tablet.State().CheckTourTicketRefill();
    EXPECT_GT(tablet.State().TourTickets(), tickets);
    tablet.Frames(20);
    EXPECT_EQ(Saved("PlayerStateData")["XP"].ToInt(), 80);

    // Then he plays on it.
    tablet.State().SetTotalTrainingsDone(1);
    tablet.Frames(20);
    EXPECT_EQ(tablet.State().XP(), 80);
    EXPECT_EQ(Saved("PlayerStateData")["XP"].ToInt(), 80);
}

// He lays the phone aside, plays on the tablet, and is back within seconds. With a single phone he
// never waits for a look at the backend.
TEST_F(PlayerSaves, OfAPhoneThatIsTakenAgainOverwriteNoOtherPhone) {
    const auto touch = [] {
        App::Current().Input().PointerPressed({});
        App::Current().Input().PointerReleased({});
    };
    const auto goBack = [] { App::Current().Input().KeyPressed(Input::BACK); };
    const auto wake = [] {
        App::Current().Pause(true);
        App::Current().Pause(false);
    };
    const struct {
        const char* name;
        std::function<void()> take;
        bool hasTablet;
        int trainings, reads;
    } cases[] = {{"a touch", touch, true, 9, 2},
                 {"a key", goBack, true, 9, 2},
                 {"a return", wake, true, 9, 2},
                 {"one phone alone", touch, false, 6, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const LocalBackend::Player player = backend.NewPlayer();
        PlayerPhone own(backend, player), tablet(backend, player);
        const auto play = [&c](PlayerPhone& one, int trainings) {
            const auto scope = one.Scope();
            *TeamFreshness::IS_BACKEND_SHARED = c.hasTablet;
            for (int i = 0; i < trainings; ++i) {
                c.take();
                one.State().SetTotalTrainingsDone(one.State().TotalTrainingsDone() + 1);
                one.Profile().SavePlayerStateData();
                one.Frames(4);
            }
        };
        const auto reads = [&own, &player] {
            return std::ranges::count_if(own.Client().Sent(), [&](const std::string& request) {
                return request.starts_with("GET") && request.ends_with(player.profile);
            });
        };
        own.Start();
        play(own, 5);
        const auto before = reads();
        if (c.hasTablet) {
            tablet.Start();
            play(tablet, 4);
        } else {
            own.Frames(16);
        }
        play(own, 1);
        const auto scope = own.Scope();
        EXPECT_EQ(own.State().TotalTrainingsDone(), c.trainings);
        EXPECT_EQ(Saved("PlayerStateData", player)["TotalTrainingsDone"], Value(c.trainings));
        EXPECT_EQ(reads() - before, c.reads);
    }
}

// If a phone restarted by itself, it would overwrite what he wins on the tablet right now. But once
// he takes it, it must not wait for a push: what he does until then is lost.
TEST_F(PlayerSaves, OfAnotherPhoneAreReadAtHisFirstTouch) {
    PlayerPhone tablet(backend, account);
    for (PlayerPhone* one : {&tablet, &phone}) {
        one->Start();
        const auto scope = one->Scope();
        *TeamFreshness::IS_BACKEND_SHARED = true;
        one->Frames(20);
    }
    const auto touch = [](PlayerPhone& one) {
        App::Current().Input().KeyPressed(Input::BACK);
        one.Frames(4);
    };
    const auto train = [&](int trainings) {
        const auto scope = tablet.Scope();
        touch(tablet);
        tablet.State().SetTotalTrainingsDone(trainings);
        tablet.Profile().SavePlayerStateData();
        tablet.Frames(20);
    };
    train(77);
    const auto scope = phone.Scope();
    backend.now = backend.now + TimeSpan::FromMinutes(20); // after which it looks by itself
    phone.Profile().SetBikeLevel(1);
    phone.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
    phone.Frames(30);
    EXPECT_EQ(phone.State().TotalTrainingsDone(), 0);
    touch(phone);
    EXPECT_EQ(phone.State().TotalTrainingsDone(), 77);
    phone.Frames(20);
    train(78);
    touch(phone);
    EXPECT_EQ(phone.State().TotalTrainingsDone(), 78);
}

// His change arrives before he has found a button on the tablet. With a single phone it can wait.
TEST_F(PlayerSaves, AreSentAtOnceWhereAnotherPhoneMayBeNext) {
    phone.Start();
    const auto scope = phone.Scope();
    const auto play = [this](int done, Player::ProfileProperties::Push push) {
        App::Current().Input().KeyPressed(Input::BACK);
        phone.Profile().SetProperty("Done", done);
        phone.Profile().UpdateProfile(push);
        phone.Frames(4);
    };
    for (const bool hasTablet : {false, true}) {
        *TeamFreshness::IS_BACKEND_SHARED = hasTablet;
        play(1, Player::ProfileProperties::Push::NOW);
        play(2, Player::ProfileProperties::Push::BATCHED);
        EXPECT_EQ(Saved("Done"), Value(hasTablet ? 2 : 1));
    }
}

// On the tablet he first changes something that the phone has not touched. Setting the clock back
// does not hide how long the tablet was idle.
TEST_F(PlayerSaves, OfAnOpenPhoneWaitForAllThatAnotherHasSaved) {
    PlayerPhone tablet(backend, account);
    int trainings = 0;
    for (const int minutes : {20, -20}) {
        for (PlayerPhone* one : {&phone, &tablet}) {
            one->Start();
            one->Frames(20);
        }
        {
            const auto scope = phone.Scope();
            phone.State().SetTotalTrainingsDone(trainings += 77);
            phone.Frames(20);
        }
        backend.now = backend.now + TimeSpan::FromMinutes(minutes);
        {
            const auto scope = tablet.Scope();
            tablet.Profile().SetNationality(minutes > 0 ? "NORWAY" : "SPAIN");
            tablet.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
            tablet.Frames(5);
            tablet.State().SetTotalTrainingsDone(tablet.State().TotalTrainingsDone() + 1);
            tablet.Frames(20);
        }
        EXPECT_EQ(Saved("PlayerStateData")["TotalTrainingsDone"], Value(++trainings));
        for (PlayerPhone* one : {&phone, &tablet})
            one->Die();
    }
}

// While its own copy is old the phone knows of them, whatever it pushes and however often it dies.
TEST_F(PlayerSaves, OfAnotherPhoneAreRememberedUntilTheyAreRead) {
    constexpr const char* STATE = PlayerProfile::PLAYER_STATE_SAVE_TAG;
    phone.Start();
    const auto scope = phone.Scope();
    const auto held = [&](int trainings) { return Value::Object({{STATE, trainings}}); };
    Player::Unconfirmed run;
    run.Load("somebody", held(0));
    run.Changed(STATE, 1);
    run.Load("somebody", held(2));
    EXPECT_TRUE(run.WasWrittenElsewhere(STATE));

    Value found = held(2);
    found.Set(run.AgeName(), run.NextAge()); // its disk is full now, or was
    for (int deaths = 0; deaths < 2; ++deaths) {
        Player::Unconfirmed next;
        next.Load("somebody", found);
        EXPECT_TRUE(next.WasWrittenElsewhere(STATE));
    }
    run.Load("somebody", found);
    run.Changed(STATE, 3);
    Player::Unconfirmed last;
    last.Load("somebody", found);
    EXPECT_FALSE(last.WasWrittenElsewhere(STATE));

    Player::Unconfirmed quiet; // nothing is left to send, and he plays on another phone
    quiet.Load("another", held(0));
    quiet.Changed(STATE, 1);
    quiet.Confirmed(STATE, 1);
    quiet.Load("another", held(2));
    EXPECT_TRUE(quiet.WasWrittenElsewhere(STATE));
}

// The backend has answered before the push arrived, but the phone reads the answer after it.
TEST_F(PlayerSaves, ASlowLoadBringsNoOldSettingBack) {
    phone.Start();
    const auto scope = phone.Scope();
    phone.Frames(1);
    (*backend).AddFault({FaultKind::DELAY, 1, "/profiles", 3});
    phone.Profile().LoadPlayerProfile({}, {});
    phone.Frames(1);
    phone.Profile().SetNationality("NORWAY");
    phone.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
    phone.Frames(1);
    EXPECT_EQ(Saved("Nationality"), Value("NORWAY"));
    phone.Frames(10);
    EXPECT_EQ(phone.Profile().GetNationality(), "NORWAY");
    EXPECT_EQ(Saved("Nationality"), Value("NORWAY"));
}

// The phone reads what another one has written, whatever happened to its own pushes before.
TEST_F(PlayerSaves, HideNothingThatAnotherPhoneWritesLater) {
    using Push = Player::ProfileProperties::Push;
    PlayerPhone other(backend, account);
    phone.Start();
    const struct {
        const char* trouble;
        FaultKind kind;
        const char* path;
    } cases[] = {{"the push arrived during a look", FaultKind::DELAY, "/profiles/"},
                 {"the one before it failed", FaultKind::REQUEST_LOST, "/profiles"}};
    int level = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.trouble);
        {
            const auto scope = phone.Scope();
            phone.Frames(1);
            const auto look = [&] {
                App::Current().Runner().Start(phone.Profile().ReadAnew({"BikeLevel"}));
            };
            (*backend).AddFault({c.kind, c.kind == FaultKind::DELAY ? 1 : 1000, c.path, 3});
            if (c.kind == FaultKind::DELAY)
                look();
            phone.Profile().SetBikeLevel(++level);
            phone.Profile().UpdateProfile(Push::NOW);
            phone.Frames(c.kind == FaultKind::DELAY ? 10 : 100);
            Mend();
            phone.Profile().SetBikeLevel(++level);
            phone.Profile().UpdateProfile(Push::NOW);
            phone.Frames(20);
            EXPECT_EQ(Saved("BikeLevel"), Value(level));
        }
        other.Start();
        {
            const auto scope = other.Scope();
            other.Frames(1);
            other.Profile().SetBikeLevel(++level);
            other.Profile().UpdateProfile(Push::NOW);
            other.Frames(1);
        }
        const auto scope = phone.Scope();
        App::Current().Runner().Start(phone.Profile().ReadAnew({"BikeLevel"}));
        phone.Frames(1);
        EXPECT_EQ(phone.Profile().GetPropertyAsInt("BikeLevel"), level);
    }
}

TEST_F(PlayerSaves, ARefusedValueDoesNotStopTheOthers) {
    GiveToRival("The Gulls");
    phone.Start();
    const auto scope = phone.Scope();
    phone.Frames(1);
    const std::string before = phone.Profile().UniqueTeamName();
    std::vector<bool> answers;
    const auto answer = phone.Profile().Bind([&](bool isFree) { answers.push_back(isFree); });
    phone.Profile().SetUniqueTeamName(true, "The Gulls", answer);
    phone.Profile().SetUniqueTeamName(false, "The Gulls", answer); // as if it had been free before
    phone.Profile().SetBikeLevel(4);
    phone.Frames(3);
    EXPECT_THAT(answers, testing::ElementsAre(false, false));
    EXPECT_EQ(phone.Profile().UniqueTeamName(), before);
    EXPECT_FALSE(phone.Profile().WasNameChanged()); // he may still choose another
    EXPECT_EQ(Saved("BikeLevel"), Value(4));
}

// The request was lost, and when it is repeated another team has the name.
TEST_F(PlayerSaves, ARefusedNameDoesNotCountAsTheOneChange) {
    phone.Start();
    const auto scope = phone.Scope();
    phone.Frames(1);
    const std::string before = phone.Profile().UniqueTeamName();
    bool hasFailed = false;
    Break(FaultKind::REQUEST_LOST);
    phone.Profile().SetUniqueTeamName(false, "The Gulls", {},
                                      phone.Profile().Bind([&] { hasFailed = true; }));
    while (!hasFailed)
        phone.Frames(10);
    Mend();
    GiveToRival("The Gulls");
    phone.Frames(120);
    EXPECT_EQ(phone.Profile().UniqueTeamName(), before);
    EXPECT_FALSE(phone.Profile().WasNameChanged());
    EXPECT_EQ(Saved("NameChangeUsed"), Value(0));
}

TEST_F(PlayerSaves, LongChangesAreSentInSeveralRequests) {
    phone.Start();
    const auto scope = phone.Scope();
    phone.Frames(1);
    for (int i = 0; i < 5; ++i)
        phone.Profile().SetProperty("Long" + std::to_string(i), std::string(9000, char('a' + i)));
    phone.Profile().SetProperty("TooLong", std::string(30000, 'x'));
    bool isDone = false;
    phone.Profile().UpdateProfile(phone.Profile().Bind([&] { isDone = true; }));
    phone.Frames(3);
    EXPECT_TRUE(isDone);
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(Saved("Long" + std::to_string(i)), Value(std::string(9000, char('a' + i))));
}

// He claims two levels in a tunnel, and the battery dies: after the next start each is paid, once.
TEST_F(PlayerSaves, ALevelPaysOnceHoweverOftenItIsClaimed) {
    int shown = 0;
    const auto listen = [&] {
        phone.Profile().LevelUpCallback =
            phone.Profile().Bind([&](int level, const ItemsCollection&, Callback<>, int) {
                EXPECT_EQ(level, 3);
                ++shown;
            });
    };
    phone.Start();
    {
        const auto scope = phone.Scope();
        phone.Frames(1);
        listen();
        phone.State().GrantXP(250);
        EXPECT_EQ(shown, 1);
        phone.Frames(1);
    }
    phone.Die();
    phone.Start();
    {
        const auto scope = phone.Scope();
        listen();
        phone.Frames(1);
        EXPECT_EQ(shown, 2); // it was never claimed
        Break(FaultKind::ANSWER_LOST, "/inventory");
        const std::vector<std::string> names = phone.State().ClaimLevelRewards();
        EXPECT_EQ(names.size(), 2u);
        for (int tap = 0; tap < 5; ++tap) {
            for (const std::string& name : names)
                Player::Owe({name});
            phone.Frames(0.5);
        }
    }
    phone.Die();
    Mend();
    phone.Start();
    const auto scope = phone.Scope();
    listen();
    phone.Frames(5);
    EXPECT_EQ(shown, 2);
    EXPECT_EQ(backend.Owns(account, "Level_1"), 1);
    EXPECT_EQ(backend.Owns(account, "Level_2"), 1);
    EXPECT_EQ(backend.Owns(account, "C_SOFT"), 500 + 1 + 2);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), 503);
}

// The later save of a record wins, whatever the clock says.
TEST_F(PlayerSaves, AClockThatIsSetBackLosesNothing) {
    phone.Start();
    {
        const auto scope = phone.Scope();
        phone.State().SetTotalTrainingsDone(1);
        phone.Profile().SavePlayerStateData();
        phone.Frames(2);
        Break(FaultKind::REQUEST_LOST);
        backend.now = backend.now - TimeSpan::FromDays(300);
        phone.State().SetTotalTrainingsDone(2);
        phone.Profile().SavePlayerStateData();
        phone.Frames(1);
    }
    phone.Die();
    Mend();
    phone.Start();
    const auto scope = phone.Scope();
    EXPECT_EQ(phone.State().TotalTrainingsDone(), 2);
}

// The full disk can't delete an outdated setting, and must not bring it back after a restart.
TEST_F(PlayerSaves, AFullDiskBringsNoOldSettingBack) {
    const auto choose = [this](int level) {
        phone.Profile().SetBikeLevel(level);
        phone.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
        phone.Frames(1);
    };
    phone.Start();
    {
        const auto scope = phone.Scope();
        phone.Frames(1);
        choose(1);
        Break(FaultKind::REQUEST_LOST);
        choose(2); // kept on the disk, over the 1 of the backend
        Mend();
        phone.Phone().facts->diskIsFull = true;
        phone.Frames(100);
        EXPECT_EQ(Saved("BikeLevel"), Value(2));
        choose(1);
    }
    phone.Die();
    phone.Phone().facts->diskIsFull = false;
    phone.Start();
    {
        const auto scope = phone.Scope();
        EXPECT_EQ(phone.Profile().GetPropertyAsInt("BikeLevel"), 1);
        Break(FaultKind::REQUEST_LOST);
        choose(3);
    }
    phone.Die();
    Mend();
    phone.Start();
    const auto scope = phone.Scope();
    EXPECT_EQ(phone.Profile().GetPropertyAsInt("BikeLevel"), 3);
}

// A phone with a full disk also tells the backend that its older leftovers are void. If that
// arrives after the next start, it must not void what the phone has kept since.
TEST_F(PlayerSaves, OutliveALatePushFromAFullPhone) {
    std::optional<LocalBackend::Request> late;
    bool isLate = false;
    const auto wire = [&](const LocalBackend::Request& request) {
        if (!isLate || request.method != "PUT")
            return (*backend).Handle(request);
        late = request;
        return LocalBackend::Response();
    };
    PlayerPhone full(wire, account, [this] { return backend.now; });
    const auto push = [&full] {
        full.Profile().UpdateProfile(Player::ProfileProperties::Push::NOW);
        full.Frames(1);
    };
    full.Start();
    {
        const auto scope = full.Scope();
        full.Frames(1);
        full.Phone().facts->diskIsFull = isLate = true;
        full.Frames(1);
        full.Profile().SetBikeLevel(1);
        push();
    }
    full.Die();
    full.Phone().facts->diskIsFull = isLate = false;
    full.Start();
    {
        const auto scope = full.Scope();
        (*backend).Handle(late.value());
        EXPECT_EQ(Saved("BikeLevel"), Value(1));
        Break(FaultKind::REQUEST_LOST);
        full.Profile().SetNationality("NORWAY");
        push();
    }
    full.Die();
    Mend();
    full.Start();
    const auto scope = full.Scope();
    EXPECT_EQ(full.Profile().GetNationality(), "NORWAY");
}

TEST_F(PlayerSaves, NothingOfAnotherPlayerStays) {
    const LocalBackend::Player rich = backend.NewPlayer();
    phone.Start();
    const auto scope = phone.Scope();
    phone.Frames(1);
    EXPECT_GT(PlayerInventory::Instance().SoftCurrencyAmount(), 0);
    phone.State().SetTotalTrainingsDone(3);
    phone.Profile().SetBikeLevel(7);
    Larkvane::Orbitune::Services::Registry::SessionProvider().SetLoginData(
        std::make_shared<Larkvane::Orbitune::EmailPasswordLoginData>(rich.email, rich.password,
                                                                     LocalBackend::APPLICATION));
    phone.Client().Run(Larkvane::Orbitune::Services::Registry::SessionProvider().CreateSession());
    bool isLoaded = false;
    phone.Profile().LoadPlayerProfile(phone.Profile().Bind([&] {
        isLoaded = true;
        EXPECT_FALSE(PlayerInventory::Instance().IsLoaded());
    }),
                                      {});
    phone.Frames(3);
    ASSERT_TRUE(isLoaded);
    EXPECT_EQ(phone.Profile().GetProfile()->Id, rich.profile);
    EXPECT_EQ(phone.State().TotalTrainingsDone(), 0);
    EXPECT_EQ(phone.Profile().GetPropertyAsInt("BikeLevel"), 0);
}
