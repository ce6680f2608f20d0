#include "StartedGame.h"

#include "app/startup/BackendPlace.h"
#include "app/startup/LoginScreen.h"
#include "app/startup/OrbituneSDK.h"
#include "backend/TestClient.h"
#include "backend/model/Profile.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "online/BundleDownloaders.h"
#include "online/MergeModal.h"
#include "online/OrbituneManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/ServerTime.h"
#include "team/BikeManager.h"
#include "team/TeamGame.h"
#include "ui/GenericPopups.h"

#include <algorithm>

namespace Kwy {

using LocalBackend::FaultKind;

// The options for a new phone.
static StartedGame::Options NewPlayer() {
    StartedGame::Options options;
    options.scene = "StartScene";
    return options;
}

TEST(Start, AsksANewPlayerOneQuestionAndEndsInTheHub) {
    StartedGame game(NewPlayer());
    game.Frame();
    EXPECT_EQ(game.Find<Text>("progressText").text, "[0/10]");
    const Ref<Object> downloads = &game.Find("downloadPanel");
    int changes = 0; // it comes and goes once; more would be a flash
    game.afterFrame = [&, wasShown = false]() mutable {
        if (downloads && std::exchange(wasShown, downloads->IsActive()) != downloads->IsActive())
            ++changes;
    };
    game.Tap("declineButton");
    game.WaitForScene("MainMenu");
    game.afterFrame = {};
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(game.Phone().preferences->Number("KWY_GDPR_MAIN_HANDLED_KEY_V9"), 2);
    EXPECT_EQ(game.Phone().preferences->Number("KWY_GDPR_V9_ENABLED_ANALYTICS", -1), 0);
    EXPECT_TRUE(ServerTime::IsUpdated());
    // He has declined, so no service hears of him.
    PlayerState().GrantXP(5000);
    game.Step(1);
    for (const std::string& call : game.PhoneCalls())
        EXPECT_FALSE(call.starts_with("SocialNetwork.Log") || call == "Ads.SetConsent yes" ||
                     call == "SocialNetwork.SetAdvertiserId on" ||
                     call == "SocialNetwork.SetAutomaticEvents on")
            << call;
}

TEST(Start, GoesOnFromWhereItWasCutOff) {
    for (const int frames : {1, 6, 14, 30, 60, 120}) {
        SCOPED_TRACE(frames);
        StartedGame game(NewPlayer());
        game.Frame();
        game.Tap("acceptButton");
        for (int i = 0; i < frames; ++i)
            game.Frame();
        const auto account = game.Phone().credentials->Read("Larkvane.Authentication.Email");
        game.KillAndStart();
        game.WaitForScene("MainMenu");
        if (account)
            EXPECT_EQ(game.Phone().credentials->Read("Larkvane.Authentication.Email"), account);
    }
}

// The start ends where he could not play, and says why.
TEST(Start, StopsAtABreakOrAnOldVersionAndAnnouncesWhatComes) {
    struct Case {
        const char *before, *after; // texts replaced in the backend's answer about maintenance
        const char* popup;
        bool goesOn;
    };
    const Case CASES[] = {
        {"\"android\":\"0.1\"", "\"android\":\"1.6.10\"", "UpdateRequiredPopupModal", false},
        {"01/01/2020 01:00:00", "06/15/2026 23:00:00", "MaintenancePopupModal", false},
        {"01/01/2020 0", "06/16/2026 2", "MaintenanceSoonPopupModal", true}, // in the evening
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.popup);
        StartedGame game(NewPlayer());
        DeviceClock::SetZoneOffset(TimeSpan::FromHours(2));
        game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
            LocalBackend::Response answer = game.Backend()->Handle(request);
            if (request.target.find("GAME_MAINTENANCE_INFO") != std::string::npos)
                answer.body = ReplaceAll(answer.body, c.before, c.after);
            return answer;
        });
        game.Frame();
        game.Tap("declineButton");
        const auto isShown = [&] {
            const auto popups = game.TheApp().FindAll<AbstractModalController>();
            return std::ranges::any_of(popups, [&](const AbstractModalController* popup) {
                return popup->object->id == c.popup;
            });
        };
        game.WaitUntil(isShown);
        if (c.goesOn) {
            const std::string& text = game.Find(c.popup).ById("bodyTextMesh")->Get<Text>()->text;
            EXPECT_NE(text.find("from 2026-06-16, 22:00"), std::string::npos) << text;
            game.WaitForScene("MainMenu");
        } else {
            game.Step(1);
            EXPECT_FALSE(game.Find("objectToEnable").IsActive());
            game.Tap("confirmButton");
            EXPECT_TRUE(game.TheApp().IsQuitting());
        }
    }
}

TEST(Start, GoesOnAfterAnErrorWithOneTap) {
    struct Case {
        LocalBackend::Fault fault;
        std::vector<std::string> logged;
    };
    const Case CASES[] = {
        {{FaultKind::HTML_PAGE, 1000, "/accounts/tmp"},
         {"Server responded in unexpected way", "Loading failed at: Account", "Abort loading"}},
        {{FaultKind::BUSY, 1000, "/upgrades"}, // two requests ask there
         {"Server error", "Server error", "GetTrainingBenefits", "Loading failed at: Player",
          "Abort loading"}}};
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.fault.path);
        StartedGame game(NewPlayer());
        game.Backend()->AddFault(c.fault);
        for (const std::string& line : c.logged)
            game.Expect(line);
        game.Frame();
        game.Tap("declineButton");
        game.WaitUntil([&] { return game.TheApp().Find<GenericInformationPopup>(); }, 400);
        game.Step(20); // until both have failed
        game.Backend()->ClearFaults();
        game.Tap("confirmButton");
        game.WaitForScene("MainMenu");
    }
}

// Without the start-up pack its files are looked up one by one. Nobody is logged in yet, and the
// player need not hear of it.
TEST(Start, GoesOnWithoutAWordWhereTheStartUpPackIsMissing) {
    StartedGame game(NewPlayer());
    game.Backend()->AddFault({FaultKind::HTML_PAGE, 1, "/files/pack.zip"});
    game.Frame();
    game.Tap("declineButton");
    game.PlayStartUntil([&] {
        EXPECT_EQ(game.TheApp().Find<GenericInformationPopup>(), nullptr);
        return game.TheApp().ActiveScene() == "MainMenu" || testing::Test::HasFailure();
    });
}

// The game's own backend can't open its file on a full disk.
TEST(Start, TellsOfAFullPhoneAndGoesOnWhenThereIsRoom) {
    StartedGame game(NewPlayer());
    game.Phone().facts->freeBytes = 1000;
    *OrbituneSDK::FindBackend = [&game, find = *OrbituneSDK::FindBackend] {
        if (*game.Phone().facts->freeBytes < 10'000)
            throw Error("The backend cannot open its file");
        return find();
    };
    game.Expect("The backend cannot open its file");
    game.Frame();
    game.Tap("declineButton");
    const auto popup = [&] { return game.TheApp().Find<NoSpaceAvailableModalController>(); };
    game.PlayStartUntil([&] { return popup() && popup()->WasShown(); });
    game.Phone().facts->freeBytes = 1'000'000'000;
    game.Step(1);
    game.TapAt(popup()->buttonClose->object->ScreenPosition());
    game.WaitForScene("MainMenu");
}

// Also after a loss so short that only a download has noticed it.
TEST(Start, GoesOnByItselfWhenALostConnectionIsBack) {
    StartedGame game(NewPlayer());
    auto& http = dynamic_cast<DirectHttp&>(*game.Phone().http);
    for (const char* line : {"DownloadContentFail", "Can't connect to server!",
                             "Loading failed at: Files", "Abort loading"})
        game.Expect(line);
    game.Frame();
    game.Tap("declineButton");
    game.WaitUntil(
        [&] { return !http.sent.empty() && http.sent.back().starts_with("GET /files/today/"); });
    http.isOut = true;
    game.Frame();
    http.isOut = false;
    EXPECT_TRUE(game.Find("NoInternetModal").IsActive());
    game.WaitForScene("MainMenu");
}

// Without his bikes his riders would be weaker.
TEST(Start, BringsTheBikesAfterABadMinute) {
    StartedGame game(NewPlayer());
    const Log::Place log = Log::SetPlace([](LogLevel, const std::string&) {});
    game.Frame();
    game.Tap("declineButton");
    game.PlayStartUntil([] { return GameDataManager::Instance().isDynamicDataLoaded; });
    dynamic_cast<DirectHttp&>(*game.Phone().http).isOut = true;
    game.Step(30);
    dynamic_cast<DirectHttp&>(*game.Phone().http).isOut = false;
    game.WaitForScene("MainMenu");
    const auto areThere = [] { return !BikeManager::Instance().BikesDataList().empty(); };
    game.WaitUntil(areThere);

    // Now only the request for the bikes is refused.
    game.Backend()->AddFault(
        {FaultKind::HTML_PAGE, 12,
         "/relations/" + PlayerProfile::Instance().GetRelationId("Bikes").value_or("")});
    game.KillAndStart();
    game.WaitForScene("MainMenu");
    game.WaitUntil(areThere, 200);
    Log::SetPlace(log);
}

// As in a tunnel: requests are neither refused nor answered.
TEST(Start, WaitsForANetworkThatHasFallenSilent) {
    for (const char* last : {"POST /accounts", "GET /profiles"}) {
        SCOPED_TRACE(last);
        StartedGame game(NewPlayer());
        std::string errors;
        const Log::Place log =
            Log::SetPlace([&](LogLevel, const std::string& text) { errors += text; });
        bool isSilent = false, isOver = false;
        game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
            isSilent |= (request.method + " " + request.target).starts_with(last);
            return isSilent && !isOver ? LocalBackend::Response{} : game.Backend()->Handle(request);
        });
        game.Frame();
        game.Tap("declineButton");
        const auto isTold = [&] {
            const Object* const panel = game.TheApp().ById("NoInternetModal");
            return panel && panel->IsActive();
        };
        game.PlayStartUntil([&] { return isSilent; });
        game.WaitUntil(isTold, 35);
        game.Step(100);
        EXPECT_TRUE(isTold());
        isOver = true;
        game.WaitUntil([&] { return game.TheApp().ActiveScene() == "MainMenu"; }, 200);
        EXPECT_EQ(errors.find("Restarting"), std::string::npos);
        Log::SetPlace(log);
    }
}

// Only the login is not answered.
TEST(Start, GetsOverALoginThatIsSilentForLong) {
    StartedGame game(NewPlayer());
    const Log::Place log = Log::SetPlace([](LogLevel, const std::string&) {});
    double silentUntil = 0;
    game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
        const double now = game.TheApp().RealTime();
        const bool isLogin = request.method == "POST" && request.target.starts_with("/sessions");
        if (isLogin && silentUntil == 0)
            silentUntil = now + 42; // the start has begun again by then
        return isLogin && now < silentUntil ? LocalBackend::Response{}
                                            : game.Backend()->Handle(request);
    });
    game.Frame();
    game.Tap("declineButton");
    const auto isThere = [&] { return game.TheApp().ActiveScene() == "MainMenu"; };
    for (int seconds = 0; !isThere() && seconds < 400; ++seconds) {
        game.Step(1);
        const auto popup = game.TheApp().Find<GenericInformationPopup>();
        if (popup && popup->WasShown())
            game.Tap("confirmButton");
    }
    EXPECT_TRUE(isThere());
    Log::SetPlace(log);
}

// During a start the game may find in the profile that his tablet has played on.
TEST(Start, GoesOnWithWhatAnotherPhoneHasWon) {
    TeamGame tablet;
    StartedGame::Options options = NewPlayer();
    options.backend = tablet.Backend();
    StartedGame game(options);
    game.TakeAccountOf(tablet);
    const RunScope here(game.TheApp().OwnRun());
    const auto state = []() -> Player::PlayerStateData& { return PlayerState(); };
    game.Backend()->AddFault({FaultKind::DELAY, 2, "/upgrades", 2}); // the start waits for it
    game.PlayStartUntil([] { return GameDataManager::Instance().isDynamicDataLoaded; });
    {
        const RunScope there = tablet.Scope();
        state().GrantXP(1234);
        PlayerProfile::Instance().SavePlayerStateData();
        tablet.Step(5);
    }
    game.TheApp().Runner().Start([]() -> Task {
        try {
            co_await PlayerProfile::Instance().ReadAnew({PlayerProfile::PLAYER_STATE_SAVE_TAG});
        } catch (const FailedAnswer&) {
        }
    }());
    game.PlayStartUntil([&] {
        const Object* const popup = game.TheApp().ById("ServerErrorPopupModal");
        EXPECT_FALSE(popup && popup->IsActive());
        return game.TheApp().ActiveScene() == "MainMenu";
    });
    EXPECT_EQ(state().XP(), 1234);
}

// For players who would rather wait once than often.
TEST(Start, CanBeFollowedByADownloadOfAllTheRest) {
    StartedGame game;
    auto& all = game.TheApp().Runner().object->Add<OrbituneAllBundleDownloader>();
    bool isDone = false;
    all.RunDownloadingProcess(game.TheApp().Runner().Bind([&] { isDone = true; }), {}, {});
    game.WaitUntil([&] { return isDone; });
}

TEST(Login, LetsThePlayerConfirmAgainAfterAnError) {
    StartedGame game;
    game.TheApp().LoadScene("Login");
    game.Step(1);
    game.Backend()->AddFault({FaultKind::HTML_PAGE, 60, "/profiles"}); // more than one request
    game.Expect("Server error");
    game.Expect("OnUpdateProfileFail");
    game.Tap("ConfirmButton");
    game.WaitUntil([&] { return game.TheApp().Find<GenericInformationPopup>(); }, 400);
    game.Step(1);
    EXPECT_FALSE(game.Find("Loading").IsActive());
    game.Backend()->ClearFaults();
    game.Tap("confirmButton");
    game.Step(1);
    game.Tap("ConfirmButton");
    game.WaitForScene("MainMenu");
}

TEST(Login, AsksAboutANameUntilItIsAnsweredAndTakesNoBlanks) {
    StartedGame game;
    game.TheApp().LoadScene("Login");
    game.Step(1);
    const auto type = [&](const char* name) {
        game.Find<InputField>("InputField").text = name;
        game.TheApp().Find<LoginScreen>()->ValidateTeamName();
        game.Step(1);
    };
    const auto canConfirm = [&] { return game.Find<Button>("ConfirmButton").interactable; };
    game.Backend()->AddFault({FaultKind::HTML_PAGE, 1000, "/profiles/"});
    game.Expect("Server error");
    game.Expect("Can't validate username");
    type("ANNA");
    game.WaitUntil([&] { return game.TheApp().Find<GenericInformationPopup>(); }, 400);
    game.Step(1);
    EXPECT_FALSE(canConfirm());
    game.Backend()->ClearFaults();
    game.Tap("confirmButton");
    game.WaitUntil(canConfirm);
    type("   ");
    EXPECT_FALSE(canConfirm());
}

// He has typed another name, and then his old one again.
TEST(Login, LeavesHimHisOwnName) {
    StartedGame game;
    PlayerProfile::Instance().SetTeamName("ANNA", {}, {});
    game.Step(2);
    game.TheApp().LoadScene("Login");
    game.Step(1);
    for (const char* name : {"ANNABEL", "ANNA"}) {
        game.Find<InputField>("InputField").text = name;
        game.TheApp().Find<LoginScreen>()->ValidateTeamName();
        game.Step(1);
        EXPECT_TRUE(game.Find<Button>("ConfirmButton").interactable) << name;
    }
    game.Tap("ConfirmButton");
    game.WaitForScene("MainMenu");
    EXPECT_FALSE(PlayerProfile::Instance().WasNameChanged()) << "he may still choose another";
}

// A player would need a dozen taps to delete "TEAM-D972D8", which he has not chosen.
TEST(Login, ClearsTheNameThatTheGameHasMadeUp) {
    StartedGame game;
    game.TheApp().LoadScene("Login");
    game.Step(1);
    game.Tap("InputField");
    game.Frame();
    game.Type("Anna");
    game.Frame();
    EXPECT_EQ(game.Find<InputField>("InputField").text, "ANNA");
}

// The phone's notifications remind him while he is away, and only of what is still to come.
TEST(Start, RemindsOfBikesThatGetReadyWhileThePlayerIsAway) {
    StartedGame game;
    game.WaitUntil([] { return !BikeManager::Instance().BikesDataList().empty(); });
    const auto goAway = [&] { // returns the reminders that the phone gets
        game.PhoneCalls().clear();
        game.TheApp().Pause(true);
        std::vector<std::string> calls = game.PhoneCalls();
        game.TheApp().Pause(false);
        std::erase_if(calls, [](const std::string& call) { return !call.starts_with("Remind"); });
        return Join(calls, "\n");
    };
    const std::string nothing =
        "Reminders.Cancel 0\nReminders.Cancel 1\nReminders.Cancel 2\nReminders.Cancel 3\n"
        "Reminders.ClearShown";
    EXPECT_EQ(goAway(), nothing);
    BikeUpgradeData& upgrade = BikeManager::Instance().BikesDataList().front()->UpgradeData;
    upgrade.IsCurrentlyBeingUpgraded = true;
    upgrade.DateOfGrantingUpgrade = ServerTime::Now() + TimeSpan::FromSeconds(600.5);
    EXPECT_EQ(goAway(), nothing + "\nReminders.Send 0 in 600 Velmarre - team manager");
    upgrade.DateOfGrantingUpgrade = ServerTime::Now() + TimeSpan::FromSeconds(4);
    EXPECT_EQ(goAway(), nothing);
}

struct AccountsPhone : StartedGame {
    static StartedGame::Options Options(const std::shared_ptr<LocalBackend::Backend>& backend) {
        StartedGame::Options options;
        options.scene = "Accounts";
        options.backend = backend;
        return options;
    }
    explicit AccountsPhone(const std::shared_ptr<LocalBackend::Backend>& backend)
        : StartedGame(Options(backend)) {}

    std::string Account() {
        Frame();
        return Split(Find<Text>("accountLabel").text, '\n').front();
    }
    void IntroduceAs(const std::string& user) {
        Phone().facts->networkUser = user;
        Phone().facts->networkToken = Backend()->Sign("facebook/" + user);
    }
    void Connect() {
        IntroduceAs("7");
        Tap("connectButton");
    }
    bool IsConnected() { return Phone().preferences->Number("USER_LOGIN_METHOD_KEY") == 2; }
    // For a phone that has a team of its own, too.
    void ConnectAndKeep(bool own) {
        Connect();
        WaitUntil([this] { return TheApp().Find<MergeModal>() != nullptr; });
        Step(0.5);
        Tap(own ? "localButton" : "remoteButton");
        WaitUntil([this] { return IsConnected(); });
    }
    bool HasGuest() {
        return Phone().credentials->Read("Larkvane.Authentication.Email").has_value();
    }
    long LoginsAsked() {
        return std::ranges::count(PhoneCalls(), std::string("SocialNetwork.LogIn"));
    }
};

static std::shared_ptr<LocalBackend::Backend> NewBackend() {
    return std::make_shared<LocalBackend::Backend>(
        LocalBackend::TestOptions(HomeBackend::ShippedContent()));
}

// One player with a team on each of two phones connects both. The team that he chooses is kept, on
// this phone and after a restart.
TEST(Accounts, OneOfTwoTeamsGoesOnUnderThePlayersIdentity) {
    for (const bool keepsOwn : {true, false}) {
        SCOPED_TRACE(keepsOwn ? "this phone's" : "the other phone's");
        const auto backend = NewBackend();
        AccountsPhone other(backend);
        const std::string first = other.Account();
        other.Connect();
        other.WaitUntil([&] { return other.IsConnected(); });
        std::string chosen = first;
        {
            AccountsPhone game(backend);
            const std::string own = game.Account();
            EXPECT_NE(own, first);
            game.ConnectAndKeep(keepsOwn);
            chosen = keepsOwn ? own : first;
            EXPECT_EQ(game.Account(), chosen);
            game.KillAndStart();
            EXPECT_EQ(game.Account(), chosen);
            EXPECT_EQ(game.HasGuest(), keepsOwn) << "a guest finds the team that he has left";
        }
        // The other phone changes to the chosen team, too, and stays with it without the social
        // network.
        other.KillAndStart();
        EXPECT_EQ(other.Account(), chosen);
        EXPECT_EQ(other.HasGuest(), !keepsOwn);
    }
}

TEST(Accounts, LeadAGuestToHisTeamWhereTheNetworkDoesNot) {
    AccountsPhone game(NewBackend());
    const std::string own = game.Account();
    game.Connect();
    game.WaitUntil([&] { return game.IsConnected(); });
    // The social network takes him for somebody else, who has no team. He can connect his own
    // again.
    game.IntroduceAs("8");
    game.KillAndStart();
    EXPECT_EQ(game.Account(), own);
    EXPECT_FALSE(game.Phone().facts->isInNetwork);
    game.Connect();
    game.WaitUntil([&] { return game.IsConnected(); });
    // It no longer knows him, and he closes its dialog. He is asked only once.
    game.Phone().facts->networkUser.clear();
    game.Phone().facts->isInNetwork = false;
    const long before = game.LoginsAsked();
    for (int start = 0; start < 2; ++start) {
        game.KillAndStart();
        EXPECT_EQ(game.Account(), own);
        EXPECT_EQ(game.LoginsAsked(), before + 1);
    }
}

// His first phone took over the second one's team. Then he disconnected the second.
TEST(Accounts, ConnectAnIdentityWithoutATeam) {
    const auto backend = NewBackend();
    AccountsPhone other(backend), game(backend);
    other.Connect();
    other.WaitUntil([&] { return other.IsConnected(); });
    game.ConnectAndKeep(false);
    EXPECT_FALSE(game.HasGuest());
    other.Step(0.5);
    other.Tap("disconnectButton");
    other.WaitUntil([&] { return !other.IsConnected(); });
    const std::string left = game.Account();
    game.KillAndStart();
    EXPECT_NE(game.Account(), left);
    // Now he can connect either phone's team.
    game.Connect();
    game.WaitUntil([&] { return game.IsConnected(); });
}

// The team is from another phone, and this phone's guest account would begin a new one.
TEST(Accounts, StayConnectedWhereNothingElseLeadsToTheTeam) {
    const auto backend = NewBackend();
    AccountsPhone other(backend), game(backend);
    other.Connect();
    other.WaitUntil([&] { return other.IsConnected(); });
    game.ConnectAndKeep(false);
    game.Step(0.5);
    game.Expect("no other way to the account");
    game.Tap("disconnectButton");
    game.Step(2);
    EXPECT_TRUE(game.IsConnected());
    game.KillAndStart();
    EXPECT_EQ(game.Account(), other.Account());
}

TEST(Accounts, CanBeDisconnectedAgain) {
    AccountsPhone game(NewBackend());
    const std::string own = game.Account();
    const auto login = [&] { return game.Phone().preferences->Number("USER_LOGIN_METHOD_KEY"); };
    game.Connect();
    game.WaitUntil([&] { return game.IsConnected(); });
    game.Step(0.5);
    game.Tap("disconnectButton");
    game.WaitUntil([&] { return login() == 1; }); // by his guest account
    EXPECT_EQ(game.Account(), own);
    game.Connect();
    game.WaitUntil([&] { return game.IsConnected(); });
    game.Step(0.5);
    game.Tap("logOutButton");
    game.WaitUntil([&] { return login() == 0; });
}

// As after a night: what is asked while the next login is under way is asked for the same player.
TEST(Accounts, StayKnownFromOneLoginToTheNext) {
    StartedGame game;
    game.Step(1);
    game.Backend()->AddFault({FaultKind::SESSIONS_ENDED, 1, "/profiles"});
    game.Backend()->AddFault({FaultKind::DELAY, 40, "/sessions", 1});
    constexpr int QUESTIONS = 20;
    int answered = 0, found = 0;
    for (int i = 0; i < QUESTIONS; ++i) {
        OrbituneManager::Instance().GetProfile(
            game.TheApp().Runner().Bind([&](std::shared_ptr<Entities::Profile> profile) {
                ++answered;
                found += profile != nullptr;
            }),
            {});
        game.Step(0.25);
    }
    game.WaitUntil([&] { return answered == QUESTIONS; });
    EXPECT_EQ(found, QUESTIONS);
}

} // namespace Kwy
