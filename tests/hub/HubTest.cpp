#include "StartedGame.h"
#include "TapTwice.h"
#include "base/Clock.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "career/CareerStateData.h"
#include "career/ReachedStage.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "engine/phone/PhoneSheet.h"
#include "hub/LaunchReport.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "online/OrbituneManager.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "ui/GenericPopups.h"
#include "ui/Monkey.h"
#include "ui/widgets/ProfileLine.h"

#include <algorithm>

namespace Kwy {
namespace {

constexpr std::uint64_t MONKEY_SEED = 3;

TEST(Hub, ShowsWhatThePlayerHas) {
    StartedGame game;
    game.Step(1);
    const auto text = [&](const char* id) { return game.Find<Text>(id).text; };
    EXPECT_EQ(text("playerName"), PlayerProfile::Instance().UniqueTeamName());
    EXPECT_EQ(text("softCurrencyLabel"),
              std::to_string(PlayerInventory::Instance().SoftCurrencyAmount()));
    EXPECT_EQ(game.Find("levelXpController").ById("levelLabel")->Get<Text>()->text, "1");
    EXPECT_EQ(text("stageLabel"), "STAGE 1");
    EXPECT_FALSE(game.Find<ProfileLine>("stageProfile").heights.empty());

    // The counter follows the stamina by itself, and shows the time to the next ticket.
    Player::PlayerStateData& player = PlayerState();
    EXPECT_FALSE(game.Find("timerPlate").IsActive());
    const std::string full = text("labelCounter");
    player.SetTourTickets(player.TourTickets() - 1);
    game.Step(1.1);
    EXPECT_EQ(text("labelCounter"),
              std::to_string(player.TourTickets()) + full.substr(full.find('/')));
    EXPECT_TRUE(game.Find("timerPlate").IsActive());
}

TEST(Hub, LeadsOnInTheMiddleOfACareer) {
    StartedGame game;
    const CompetitionStatePtr race = ReachStage(3, 1002, 5);
    game.TheApp().LoadScene("MainMenu");
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("stageLabel").text, "STAGE 5");
    EXPECT_EQ(game.Find<Text>("careerStepLabel").text,
              Localized(race->StaticData->NameLocalizationId) + "\nSEASON 3");

    const auto& races = Career().StaticData.Competitions; // now the end of the career
    const auto last =
        std::ranges::max_element(races, {}, [](const CompetitionPtr& each) { return each->Order; });
    ReachStage(Globals::SEASONS_COUNT, (*last)->CompetitionId,
               int((*last)->EtapeStaticDataList.size()) + 1);
    game.TheApp().LoadScene("MainMenu");
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("stageLabel").text, "");
    EXPECT_EQ(game.Find<Text>("careerStepLabel").text, "CAREER COMPLETE");
}

TEST(Hub, CountsCoinsUpUntilTheNextRefresh) {
    StartedGame game;
    game.Step(1);
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const Text& label = game.Find<Text>("softCurrencyLabel");
    MainHUD& bar = *KWYScreenManager::Instance()->topUI;
    bar.AnimateSoftCurrencyBy(100'000, 1, 0.5f);
    game.Step(0.4);
    EXPECT_EQ(label.text, std::to_string(coins));
    game.Step(0.6);
    EXPECT_NEAR(ParseInt(ReplaceAll(label.text, "\u2009", "")), coins + 50'000, 4000);
    game.Step(1);
    EXPECT_EQ(label.text, GroupedText(coins + 100'000)) << "while they count, all digits show";
    bar.refresh();
    game.Step(0.1);
    EXPECT_EQ(label.text, std::to_string(coins));
}

// RACE unfolds and does not fold again. BACK leads to the hub, and not into the options, which the
// same button then opens.
TEST(Hub, TakesTwoTapsForOne) {
    StartedGame game;
    game.Step(1);
    TapTwice(game, game.MiddleOf("raceButton"));
    game.Step(1);
    EXPECT_TRUE(game.Find("bgBig").IsActive());
    KWYScreenManager::Instance()->ToTeam(0);
    game.Step(1);
    TapTwice(game, game.MiddleOf("burgerButton"));
    game.Step(1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen));
}

// The network is slow, and the sum that he sees stays.
TEST(Hub, KeepsTheSumOfCoinsThatAreOnTheirWay) {
    StartedGame game;
    game.Step(1);
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const Text& label = game.Find<Text>("softCurrencyLabel");
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "", 5});
    Player::Owe({"won", {{"C_SOFT", 336}}});
    KWYScreenManager::Instance()->topUI->AnimateSoftCurrencyBy(336, 1, 0);
    game.Step(3);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
    EXPECT_EQ(label.text, std::to_string(coins + 336));
    KWYScreenManager::Instance()->refreshUI();
    EXPECT_EQ(label.text, std::to_string(coins + 336));
    game.Backend()->ClearFaults();
    game.WaitUntil([&] { return PlayerInventory::Instance().SoftCurrencyAmount() != coins; });
    game.Step(1.1);
    EXPECT_EQ(label.text, std::to_string(coins + 336));
}

// After a night in a race the game restarts before the menu could tell him.
TEST(Hub, TellsAlsoTheNextStartOfARaceThatCameTooLate) {
    StartedGame game({.hasLessons = true}); // so that popups open by themselves
    PlayerProfile::Instance().SetTutorialStep(int(GlobalTutorialStep::END), true);
    game.Step(1);
    game.Phone().preferences->SetNumber("LastEventRace", 2);
    game.KillAndStart();
    game.Step(1);
    const auto message = KWYScreenManager::Instance()->DisappearingMessageModal();
    ASSERT_TRUE(message && message->object->IsActive());
    EXPECT_EQ(message->object->ById("Message")->Get<Text>()->text, Localized("ID_EVENT_TOO_LATE"));
}

// The button of a feature that does not exist yet is hidden, and appears by itself once the feature
// is there.
TEST(Hub, UnfoldsTheRacesThatTheGameHas) {
    StartedGame game;
    game.Step(1);
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    EXPECT_FALSE(game.Find("eventsButton").IsActive());

    Object& events = menu->screensContainer->AddChild(KWYScreenManager::EventsScreen);
    menu->screenList.push_back(&events.Add<AbstractScreen>());
    events.SetActive(false);
    game.Tap("raceButton");
    game.Step(0.2);
    EXPECT_TRUE(game.Find("eventsButton").IsActive());
    // The button tells a new player which level he has to reach. Until then a tap does nothing.
    EXPECT_NE(
        game.Find<Text>("lockLabel")
            .text.find(std::to_string(PlayerInventory::Instance().RequiredXPLevelForEvents())),
        std::string::npos);
    game.Tap("eventsButton");
    game.Step(0.5);
    EXPECT_TRUE(menu->IsCurrent(KWYScreenManager::MainScreen));
    game.Tap("raceButton");
    EXPECT_FALSE(game.Find("eventsButton").IsActive());
}

TEST(Hub, OffersNoWayInItsSmallMenuBeforeItsLevel) {
    StartedGame game;
    const auto look = [&](bool isOpen) {
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::CareerScreen);
        game.Step(1);
        game.Tap("sideMenuButton");
        game.Step(0.2);
        for (const char* way : {"menuEvents", "menuLeagues"})
            EXPECT_EQ(game.Find(way).IsActive(), isOpen) << way;
        KWYScreenManager::Instance()->ToMainHub();
        game.Step(1);
    };
    look(false);
    Player::PlayerStateData& player = PlayerState();
    while (!PlayerInventory::Instance().IsOneOneOneAvailable())
        player.SetXP(player.XPNeededForNextLevel());
    look(true);
}

// A new team has a flag without the player's choice.
TEST(Hub, ShowsANewTeamUnderTheFlagOfItsLanguage) {
    StartedGame game;
    game.Step(1);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::PlayerDetailsScreen);
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("nationalityLabel").text, Localized("USA"));
}

// A new player was never asked for a name, and taps the one that he sees.
TEST(Hub, LeadsFromTheTeamsNameToWhereItIsChanged) {
    StartedGame game;
    game.Step(1);
    game.Tap("playerName");
    game.Step(1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::PlayerDetailsScreen));
}

TEST(Hub, KeepsTheSwitchOfTheReminders) {
    StartedGame game;
    game.Step(1);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SettingsScreen);
    game.Step(1);
    game.Tap("ButtonNotifications");
    game.Step(1);
    game.KillAndStart();
    game.Step(1);
    EXPECT_FALSE(PlayerState().PushNotificationsOn());
}

TEST(Hub, NamesTheTeamInServerErrors) {
    StartedGame game;
    game.Step(1);
    KWYScreenManager::Instance()->ShowServerErrorPopup();
    game.Step(0.5);
    const Text& text = *game.Find("ServerErrorModal").ById("Description")->Get<Text>();
    EXPECT_NE(text.text.find(PlayerProfile::Instance().UniqueTeamName()), std::string::npos);
    EXPECT_TRUE(text.style.markup) << "its colour would be read as text";
}

// If the phone's disk is full, changes are still saved on the backend.
TEST(Hub, TellsOfAFullPhoneAndSavesElsewhere) {
    StartedGame game;
    const std::shared_ptr<SilentPhone::Facts> facts = game.Phone().facts;
    facts->diskIsFull = true;
    facts->freeBytes = 1000;
    ReachStage(1, 1002, 4)->SaveDynamicData();
    const int stars = Career().GetStarsAmount();
    game.Step(2);
    EXPECT_TRUE(game.TheApp().Find<NoSpaceAvailableModalController>());
    facts->diskIsFull = false;
    game.KillAndStart();
    EXPECT_EQ(Career().GetStarsAmount(), stars);
}

// The remaining time of a maintenance is rounded up.
TEST(Hub, TellsHowLongABreakLasts) {
    StartedGame game;
    game.Step(1);
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    const auto says = [&](const std::string& amount) {
        const auto texts = game.TheApp().FindAll<Text>();
        return std::any_of(texts.begin(), texts.end(), [&](const Text* text) {
            return text->text == Format(Localized("ID_MAINTENANCE_BREAK_BODY"), {amount}) ||
                   text->text == Format(Localized("ID_SHORT_MAINTENANCE_BODY"), {amount});
        });
    };
    const DateTime now = DeviceClock::UtcNow();
    game.Backend()->SetMaintenance(now - TimeSpan::FromHours(1), now + TimeSpan::FromMinutes(14.5));
    menu->CheckOrbituneMaintenance();
    game.Step(1);
    EXPECT_TRUE(says("15"));
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.GameMaintenanceStartDate = ServerTime::Now();
    backend.GameMaintenanceEndDate = ServerTime::Now() + TimeSpan::FromHours(26.5);
    menu->ShowReloadGameNeededPopup(true, false, true);
    game.Step(0.5);
    EXPECT_TRUE(says("27")) << "a day is lost";
}

// A day's purchases are reported once, with how much the player has ever spent and how long he has
// been playing.
TEST(Hub, ReportsADayOfPurchasesOnce) {
    StartedGame game;
    game.Step(1);
    Player::PlayerStateData& player = PlayerState();
    player.IAPAnalyticsSumOfPurchases = 2;
    player.totalMoneySpentOnIAPs = 20;
    player.SumOfPurchasesLast14Days = {5, 3};
    game.Phone().analytics->Start();
    game.Phone().analytics->SetSubmission(true); // as if the player had agreed to it
    LaunchReport::Send();
    LaunchReport::Send();
    const auto& calls = game.PhoneCalls();
    EXPECT_EQ(std::count(calls.begin(), calls.end(),
                         "Analytics.Design IAP_SumSpentPerDay:PayerType_Heavy:Days_0 2"),
              1);
    EXPECT_EQ(player.SumOfPurchasesLast14Days[0], 2);
    EXPECT_EQ(player.SumOfPurchasesLast14Days[1], 5);
    EXPECT_EQ(player.SumOfPurchasesLast14Days[2], 3);
    EXPECT_EQ(player.IAPAnalyticsSumOfPurchases, 0);
}

// Once a day.
TEST(Hub, ReportsTheStageThatStopsThePlayer) {
    StartedGame game;
    game.Step(1);
    for (int tries = 0; tries < 3; ++tries)
        PlayerProfile::Instance().SetCareerStageTriesCount(false);
    game.Phone().analytics->Start();
    game.Phone().analytics->SetSubmission(true);
    game.SetDate("2026-06-16 12:00:00Z");
    LaunchReport::Send();
    const auto& calls = game.PhoneCalls();
    EXPECT_TRUE(std::any_of(calls.begin(), calls.end(), [](const std::string& call) {
        return call.starts_with("Analytics.Design CareerWinRatio:") && call.ends_with("100101 1");
    }));
}

TEST(Hub, MonkeyFindsNothingWrong) {
    StartedGame game;
    game.Step(1);
    PhoneSheet::AnswerNext(std::vector<int>(100)); // or the game would be killed in a purchase
    try {
        Monkey monkey(game, MONKEY_SEED);
        for (int visit = 0; visit < 4; ++visit) {
            monkey.Play(100);
            game.TheApp().LoadScene("MainMenu"); // from any screen
            game.Step(1);
        }
    } catch (const Error& error) {
        ADD_FAILURE() << "seed " << MONKEY_SEED << ", " << error.Message();
    }
}

} // namespace
} // namespace Kwy
