#include "GiveItems.h"
#include "base/Formats.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/ClanWidgets.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventPicture.h"
#include "clans/events/ClanEventResultsPopup.h"
#include "clans/market/MarketCollection.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/phone/PhoneSheet.h"
#include "localbackend/Backend.h"
#include "menu/ContextTutorials.h"
#include "menu/FeatureLessons.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "rewards/ReadyAds.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/SellingRules.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"
#include "ui/AbstractModalController.h"
#include "ui/Monkey.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {
namespace {

// A member of a large clan, half a day after the start of an event.
class ClanRider : public TeamGame {
public:
    ClanRider() {
        PlayerState().GrantXP(2000);
        std::optional<bool> joined;
        ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(
            Md5("clan/Col Hunters"),
            TheApp().Runner().Bind([&joined](bool success) { joined = success; }));
        WaitUntil([&joined] { return joined.has_value(); });
        KillAndStart(); // before his own record says so
        Open(ClanView::List);
        WaitUntil([] { return ClanSystem::IsInClan(); });
        Step(3);
        Wait(3 * 24 * 3600);
        KillAndStart();
        Step(6);
        Open(ClanView::Event);
        WaitUntil([] { return ClanMembership::LastSeen().info != nullptr; });
        Step(1);
    }

    void Open(ClanView view) {
        Confirm();
        ClanSystem::LoadView(view);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
        Step(2);
    }
    const Object* Result() { return TheApp().ById("ClanEventResultsPopupModal"); }
    bool HasResult() { return Result() && Result()->IsActive(); }
    // Confirms all popups but the result.
    void Confirm() {
        for (AbstractModalController* popup :
             KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
            if (popup->object->IsActive() && popup->object != Result())
                popup->onConfirm();
    }
    void Pick(std::size_t riders) {
        for (CyclistCardView* card : Find("pickView").FindAll<CyclistCardView>())
            if (card->object->IsActive() && riders > 0) {
                const auto corners = card->object->Corners();
                TapAt((corners[0] + corners[2]) / 2);
                Step(0.25);
                --riders;
            }
        Step(1);
    }
    void LendAndPick() {
        Tap("assignButton");
        Step(1);
        Tap("assignAllButton");
        Step(1);
        Tap("playButton");
        Step(1);
        Pick(5);
    }
    void Ride(double secondsOnTheWay = 0) {
        Tap("startButton");
        WaitUntil([] { return GameplayController::Instance() != nullptr; });
        WaitUntil([this] { return Find<Button>("StartButton").interactable; });
        Tap("StartButton");
        Step(1);
        Wait(secondsOnTheWay);
        SetTimeScale(60);
        WaitUntil([] { return KWYScreenManager::Instance() != nullptr; });
        SetTimeScale(1);
    }
};

} // namespace

TEST(ClanEvent, IsRiddenAndPaysOnceWhateverDies) {
    ClanRider game;
    game.LendAndPick();
    const auto points = [] {
        return ClanEventHistoryData::Current().RunningEvent()->PointsAcquiredThisEvent;
    };
    const int lent = points();
    EXPECT_GT(lent, 0);
    for (const int rider : ClanEventDataPlayer::Current().AssignedCyclistsIds)
        if (const auto bike = BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(rider)) {
            EXPECT_TRUE(IsBikeInAnyTeam(*bike)) << "his clan needs it";
        }
    const int stamina = PlayerState().TourTickets();
    game.Tap("startButton");
    game.WaitUntil([] { return GameplayController::Instance() != nullptr; });
    game.Back(); // from the race's card, to look at something else first
    game.WaitForScene("MainMenu");
    EXPECT_EQ(PlayerState().TourTickets(), stamina);
    EXPECT_EQ(ClanEventDataPlayer::Current().Attempts, 0);
    game.WaitUntil([&game] {
        game.Confirm();
        const Object* play = game.TheApp().ById("playButton");
        return play && play->IsActive();
    });
    game.Step(1);
    game.Tap("playButton"); // his five are still picked
    game.Step(1);
    game.Ride();
    EXPECT_LT(PlayerState().TourTickets(), stamina);
    EXPECT_EQ(ClanEventDataPlayer::Current().Attempts, 1);

    game.KillAndStart(); // before he has seen the result
    const auto seesResult = [&game] {
        game.Confirm();
        return game.HasResult();
    };
    game.WaitUntil(seesResult);
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    game.Step(1);
    EXPECT_EQ(game.Result()->ById("buttonLabel")->Get<Text>()->text == Localized("ID_NEXT_STAGE"),
              ClanEventDataPlayer::Current().HasTeam()); // the same five ride on
    // A video raises the reward once, and the game still knows that after a crash.
    GiveVideos(game);
    const auto reward = [&game] { return std::stoi(game.Find<Text>("coinsReward").text); };
    const int once = reward();
    game.Find<ClanEventResultsPopup>("ClanEventResultsPopupModal").Setup();
    game.Step(1);
    game.Tap("rewardedAdButton");
    game.Step(6);
    const int more = reward();
    EXPECT_GT(more, once);
    EXPECT_FALSE(game.Find("rewardedAdButton").IsActive());
    game.KillAndStart();
    game.WaitUntil(seesResult);
    game.Step(1);
    EXPECT_EQ(reward(), more);
    game.Tap("nextStageButton");
    game.WaitUntil([&game] { return !game.HasResult(); });
    game.Step(5);
    EXPECT_GT(points(), lent);
    const int paid = PlayerInventory::Instance().SoftCurrencyAmount();
    EXPECT_EQ(paid, coins + more);

    const int won = points();
    game.KillAndStart();
    game.Step(8);
    game.Confirm();
    EXPECT_FALSE(game.HasResult());
    EXPECT_EQ(points(), won);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), paid);
}

// A tap on a pack tells what is in it, and its bar fills while he looks on.
TEST(ClanEvent, ShowsWhatItsPacksNeedAndHold) {
    ClanRider game;
    game.Step(8); // after a start the bar fills from zero
    const auto points = [&game] { return std::stoi(game.Find<Text>("nextPoints").text); };
    const int before = points();
    const int total =
        ClanEventHistoryData::Current().RunningEvent()->CurrentPointsThisEventWholeClan;
    EXPECT_EQ(before, total);
    game.Tap("nextTile");
    game.Step(1);
    const auto popup = KWYScreenManager::Instance()->BuyShopPackModal();
    EXPECT_TRUE(popup->object->IsActive());
    popup->Close();
    game.Step(1);
    game.Tap("assignButton");
    game.Step(1);
    game.Tap("assignAllButton");
    game.Step(0.3);
    EXPECT_EQ(points(), before);
    game.Step(8);
    EXPECT_GT(points(), before);
}

// The next event may have begun before he finishes the race.
TEST(ClanEvent, CountsForTheEventInWhichItBegan) {
    ClanRider game;
    game.LendAndPick();
    const ClanEventData* event = ClanEventHistoryData::Current().RunningEvent();
    const std::string id = event->EventID;
    const int lent = event->PointsAcquiredThisEvent;
    game.Ride((event->StaticData()->EndTime - ServerTime::Now()).TotalSeconds() + 60);
    game.WaitUntil([&game] {
        game.Confirm();
        return game.HasResult();
    });
    game.Step(1);
    game.Tap("nextStageButton");
    game.Step(5);
    EXPECT_GT(ClanEventHistoryData::Current().Find(id)->PointsAcquiredThisEvent, lent);
    const ClanEventData* running = ClanEventHistoryData::Current().RunningEvent();
    EXPECT_TRUE(!running || running->EventID != id);
}

// His clan gets points for their strength.
TEST(ClanEvent, LendsRidersWithAllThatTheyHaveLearnt) {
    constexpr int RIDER = 1;
    ClanRider game;
    game.Give({{Globals::SOFT_KEY, 1000}});
    ASSERT_TRUE(game.Do([](auto done, auto failed) {
        TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(RIDER), false, done, failed);
    }));
    game.Wait(3600);
    game.Open(ClanView::Event);
    EXPECT_EQ(TrainingManager::Instance().GetCurrentBenefitsForCyclist(RIDER)->CardLevel, 2);
}

// Between choosing his riders and the race come midnight and slow answers about the clan.
TEST(ClanEvent, KeepsTheTeamThatHePicked) {
    ClanRider game;
    game.LendAndPick();
    const auto team = [] {
        return ClanEventDataPlayer::Current().CurrentlySelectedTeamCyclistsIds;
    };
    const std::vector<int> picked = team();
    ASSERT_EQ(picked.size(), ClanEventDataPlayer::RIDERS_IN_A_TEAM);
    ClanMembership::LookUp();
    game.Step(5);
    EXPECT_EQ(team(), picked);
    const DateTime midnight = ServerTime::Now().Date() + TimeSpan::FromDays(1);
    const auto* event = ClanEventHistoryData::Current().RunningEvent()->StaticData();
    if (midnight < event->EndTime) { // every third day the event ends at midnight
        game.Wait((midnight - ServerTime::Now()).TotalSeconds() - 2);
        game.Step(8);
        EXPECT_EQ(team(), picked);
    }
    game.Tap("startButton");
    game.WaitUntil([] { return GameplayController::Instance() != nullptr; });
}

// Other members may have begun the event days before.
TEST(ClanEvent, CountsWhatOthersHaveWonFromTheFirstLookOn) {
    ClanRider game;
    ClanEventHistoryData& events = ClanEventHistoryData::Current();
    const std::string last = events.RunningEvent()->EventID;
    game.Wait((events.RunningEvent()->StaticData()->EndTime - ServerTime::Now()).TotalSeconds());
    game.Wait(1.5 * 24 * 3600);
    game.KillAndStart(); // the start loads the calendar of the next days
    for (ClanEventData& event : ClanEventHistoryData::Current().History)
        event.RewardClaimed = true;
    ClanEventHistoryData::Current().SaveAll(true);
    std::optional<int> points;
    ClanMembership::LookUp(game.TheApp().Runner().Bind([&](const ClanMembership::Clan&, bool) {
        const ClanEventData* event = ClanEventHistoryData::Current().RunningEvent();
        ASSERT_TRUE(event && event->EventID != last);
        points = event->CurrentPointsThisEventWholeClan;
    }));
    game.WaitUntil([&points] { return points.has_value(); });
    EXPECT_GT(*points, 0);
}

// Between two events the page shows a countdown to the next one.
TEST(ClanEvent, BeginsWhileHeWaitsForIt) {
    ClanRider game;
    const auto events = []() -> ClanEventHistoryData& { return ClanEventHistoryData::Current(); };
    const auto next =
        std::ranges::find_if(GameDataManager::Instance().ClanEventsStaticDataList,
                             [](const auto& event) { return event.StartTime > ServerTime::Now(); });
    next->EventID += "_late"; // an event that no other member has begun
    next->StartTime = next->StartTime + TimeSpan::FromDays(1);
    const auto waitUntil = [&game](DateTime time) {
        game.Wait((time - ServerTime::Now()).TotalSeconds());
    };
    waitUntil(events().RunningEvent()->EndTime() + TimeSpan::FromMinutes(1));
    for (ClanEventData& event : events().History)
        event.RewardClaimed = true;
    events().SaveAll(true);
    game.Open(ClanView::Event);
    game.WaitUntil([&game] { return game.Find("noEventView").IsActive(); });
    waitUntil(next->StartTime - TimeSpan::FromSeconds(2));
    EXPECT_FALSE(events().RunningEvent());
    game.Step(8);
    EXPECT_TRUE(events().RunningEvent());
    EXPECT_TRUE(game.Find("eventView").IsActive());
}

// The network of a hotel answers all requests with a page of its own.
TEST(ClanEvent, LoadsItsPictureAgainAfterAWrongAnswer) {
    StartedGame game;
    constexpr const char *LINK = "https://pictures/event.png", *KEPT = "KwyEventImageLink_t";
    game.Phone().cache->Write("KwyEventImageTab.png", "<html>");
    game.Phone().preferences->SetText(KEPT, LINK);
    ShowClanEventPicture(nullptr, LINK, ClanEventPictureSlot::TAB);
    game.WaitUntil([&game] { return game.Phone().preferences->Text(KEPT).empty(); });
}

// His phone is asleep when the event ends, and has not read the last points of the others.
TEST(ClanEvent, PaysWhatTheClanHasReachedAtItsEnd) {
    ClanRider game;
    ClanEventData& event = *ClanEventHistoryData::Current().RunningEvent();
    event.CurrentPointsThisEventWholeClan =
        event.StaticData()->RewardLevel1.PointsNeededToGetReward;
    ClanEventHistoryData::Current().SaveAll(true);
    game.Step(3);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "/clans", 5});
    game.Sleep((event.EndTime() - ServerTime::Now()).TotalSeconds() + 60);
    const auto canClaim = [] {
        return ClanEventHistoryData::Current().GetClanEventWhereThereIsSomethingToClaim() !=
               nullptr;
    };
    game.Step(3);
    EXPECT_FALSE(canClaim());
    game.WaitUntil(canClaim);
}

// The coach explains the event, covers nothing that has to be tapped, and pays the first race.
TEST(ClanEvent, IsExplainedOnce) {
    ClanRider game;
    *Hub::IS_QUIET = false;
    const auto lesson = [] {
        return Tutorial::TutorialStateData::Instance()
            .GetTutorialOfType(TutorialType::CLAN_EVENT_WIN)
            ->currentTutorialStep;
    };
    const auto tap = [&](const char* button, int said) {
        game.Confirm();
        game.Step(1);
        EXPECT_EQ(lesson(), said) << button;
        game.Tap(button);
        game.Step(1);
    };
    tap("assignButton", 0);
    tap("assignAllButton", 2);
    tap("playButton", 4);
    EXPECT_EQ(lesson(), 5);
    game.Pick(5);
    EXPECT_EQ(lesson(), 7);
    const int stamina = PlayerState().TourTickets();
    game.Ride();
    EXPECT_GE(PlayerState().TourTickets(), stamina);
    EXPECT_FALSE(FeatureLessons::IsFirstClanRace());
}

TEST(ClanEvent, KeepsTheFirstRaceFreeUntilItBegins) {
    ClanRider game;
    *Hub::IS_QUIET = false;
    game.LendAndPick();
    ASSERT_TRUE(FeatureLessons::IsFirstClanRace());
    game.Tap("startButton");
    game.WaitUntil([] { return GameplayController::Instance() != nullptr; });
    game.KillAndStart();
    *Hub::IS_QUIET = false;
    game.Step(3);
    EXPECT_TRUE(FeatureLessons::IsFirstClanRace());
}

// After the first defeat the coach asks for another race, until that one has begun.
TEST(ClanEvent, IsRiddenAgainOnAdviceOnce) {
    StartedGame game;
    *Hub::IS_QUIET = false;
    TutorialData& lost =
        *Tutorial::TutorialStateData::Instance().GetTutorialOfType(TutorialType::CLAN_EVENT_FAIL);
    for (int race = 0; race < 3; ++race) {
        FeatureLessons::ClanRaceStarted();
        EXPECT_FALSE(lost.IsFinished()) << "he has won so far";
    }
    lost.NextStep();
    FeatureLessons::ClanRaceStarted();
    EXPECT_TRUE(lost.IsFinished());
}

// The player may be on any of the clan's views at midnight, or when a sprint or an event ends.
TEST(ClanViews, FollowTheClockWhileHeLooksOn) {
    ClanRider game;
    const auto pass = [&game](DateTime moment) {
        game.Wait((moment - ServerTime::Now()).TotalSeconds() - 2);
        game.Step(8);
    };
    const auto midnight = [] { return ServerTime::Now().Date() + TimeSpan::FromDays(1); };
    const auto endOfEvent = [] {
        for (const ClanEventStaticData& event :
             GameDataManager::Instance().ClanEventsStaticDataList)
            if (event.StartTime <= ServerTime::Now() && event.EndTime > ServerTime::Now())
                return event.EndTime;
        return DateTime(); // the calendar that he has loaded has no later event
    };
    ClanEventDataPlayer::Current().Attempts = ClanEventDataPlayer::GetMaxAttemptsCount();
    ClanEventHistoryData::Current().SaveAll(true);
    pass(midnight());
    EXPECT_EQ(ClanEventDataPlayer::Current().Attempts, 0);

    game.Tap("assignButton");
    game.Step(1);
    ASSERT_TRUE(game.Find("assignView").IsActive());
    pass(endOfEvent());
    EXPECT_FALSE(game.Find("assignView").IsActive());
    EXPECT_TRUE(game.Find("eventView").IsActive() || game.Find("claimView").IsActive());

    const auto endOfSprint = [] {
        const ClanGoalData* goal = ClanGoalHistory::Current().RunningGoal();
        return goal ? goal->CurrentSprintEndTime : ServerTime::Now() + TimeSpan::FromDays(1);
    };
    ClanSystem::LoadView(ClanView::Progress);
    game.Step(2);
    pass(endOfSprint());
    ClanGoalHistory& goals = ClanGoalHistory::Current();
    EXPECT_TRUE(goals.RunningGoal() || goals.GetClanGoalWhereThereIsSomethingToClaim());

    for (const ClanView view :
         {ClanView::Chat, ClanView::Market, ClanView::List, ClanView::AdvancedSearch}) {
        ClanSystem::LoadView(view);
        game.Step(1);
        for (const DateTime moment : {midnight(), endOfSprint(), endOfEvent()}) {
            if (moment < ServerTime::Now())
                continue;
            pass(moment);
            EXPECT_EQ(ClanSystem::CurrentView(), view);
        }
    }
}

// He has not claimed yesterday's pack, or has not been on the hub since the last sprint ended.
TEST(ClanGoal, CountsEachFanHoweverLateHeLooks) {
    ClanRider game;
    constexpr int FANS = 50;
    const auto lookUp = [&game] {
        bool isAnswered = false;
        ClanMembership::LookUp(game.TheApp().Runner().Bind(
            [&isAnswered](const ClanMembership::Clan&, bool) { isAnswered = true; }));
        game.WaitUntil([&isAnswered] { return isAnswered; });
    };
    const auto goals = []() -> ClanGoalHistory& { return ClanGoalHistory::Current(); };
    for (const bool looksFirst : {true, false, false}) {
        SCOPED_TRACE(looksFirst);
        if (ClanGoalData* reached = goals().RunningGoal()) {
            reached->GoalFansToReachPersonal = reached->GoalFansToReachWholeClan = 1;
            reached->AddFans(1);
            goals().Store(true);
            ASSERT_TRUE(goals().GetClanGoalWhereThereIsSomethingToClaim());
        }
        const DateTime last = goals().History.back().CurrentSprintEndTime;
        game.Wait((last - ServerTime::Now()).TotalSeconds() + 60);
        if (looksFirst)
            lookUp();
        PlayerProfile::Instance().AddLeagueScore(FANS, true);
        game.Step(3);
        const ClanGoalData* next = goals().RunningGoal();
        ASSERT_TRUE(next);
        EXPECT_EQ(next->CurrentFansThisSprintPersonal, FANS);
    }
}

// Yesterday's unclaimed pack is shown beside it.
TEST(ClanGoal, IsShownWhileItRuns) {
    ClanRider game;
    const auto goals = []() -> ClanGoalHistory& { return ClanGoalHistory::Current(); };
    ClanGoalData& last = *goals().RunningGoal();
    last.GoalFansToReachPersonal = last.GoalFansToReachWholeClan = 1;
    last.AddFans(1);
    const DateTime end = last.CurrentSprintEndTime;
    goals().Store(true);
    game.Open(ClanView::Progress);
    EXPECT_EQ(game.Find<Text>("PersonalGoalBarText").text, "1 / 1");
    game.Wait((end - ServerTime::Now()).TotalSeconds());
    game.Step(4);
    ASSERT_TRUE(goals().RunningGoal());
    EXPECT_TRUE(game.Find("claimRoom").IsActive());
    EXPECT_EQ(game.Find<Text>("PersonalGoalBarText").text,
              fmt::format("0 / {}", goals().RunningGoal()->GoalFansToReachPersonal));
    EXPECT_NE(game.Find<Text>("NextChestEndsCounter").text, Helpers::GetTimeLeftString(TimeSpan()));
}

// The list includes the fans that he has won since he joined.
TEST(ClanViews, ListHimWithTheFansOfToday) {
    ClanRider game;
    PlayerProfile& player = PlayerProfile::Instance();
    player.AddLeagueScore(50, true);
    game.Step(2);
    game.Open(ClanView::Progress);
    ClanMembership::LookUp();
    game.Step(3);
    int shown = 0;
    for (const ClanMemberInfo& member : *ClanMembership::LastSeen().info->Members)
        if (member.MemberID == *ClanSystem::myID)
            shown = member.TrophyCount;
    EXPECT_EQ(shown, player.GetLeagueScore());
}

// His clan was looked up just before the event's end, and says nothing about the next event.
TEST(ClanViews, ShowTheNextEventAtOnce) {
    ClanRider game;
    const DateTime end = ClanEventHistoryData::Current().RunningEvent()->EndTime();
    game.Open(ClanView::Chat);
    game.Wait((end - ServerTime::Now()).TotalSeconds() - 5);
    ClanMembership::LookUp();
    game.Step(6);
    game.Open(ClanView::Event);
    game.Step(1);
    EXPECT_TRUE(game.Find("eventView").IsActive() || game.Find("claimView").IsActive());
}

// After a start they appear once the backend answers.
TEST(ClanViews, AppearWithTheTimeThatIsLeft) {
    ClanRider game;
    for (const auto& [view, room, time] :
         {std::tuple(ClanView::Progress, "contributionContainer", "NextChestEndsCounter"),
          {ClanView::Event, "eventView", "timeLabels"}}) {
        SCOPED_TRACE(room);
        game.afterFrame = {};
        game.KillAndStart();
        int pictures = 0, empty = 0;
        game.afterFrame = [&, room = room, time = time] {
            if (const Object* shown = game.TheApp().ById(room); shown && shown->IsActive()) {
                ++pictures;
                empty += shown->ById(time)->Get<Text>()->text.empty();
            }
        };
        game.Open(view);
        EXPECT_GT(pictures, 0);
        EXPECT_EQ(empty, 0);
    }
}

// On the hub a tap opens the event in which he rides, and "back" leads to the hub again.
TEST(ClanViews, OpenWhereSomethingWaits) {
    ClanRider game;
    const auto goToClans = [&game] {
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
        game.Step(2);
        return ClanSystem::CurrentView();
    };
    EXPECT_EQ(WaitingBehind(ClanView::Event), 1);
    ClanSystem::LoadView(ClanView::List);
    EXPECT_EQ(goToClans(), ClanView::List); // the list is open already
    game.Tap("SearchBox");
    game.Type("polka");
    game.Key(Input::ENTER);
    game.Step(2);
    EXPECT_EQ(game.Find<Text>("ClanNameView").text, "Polka Dots");

    KWYScreenManager::Instance()->ToMainHub();
    game.Step(2);
    EXPECT_EQ(goToClans(), ClanView::Event);
    game.Confirm();
    game.Step(1);
    game.Key(Input::BACK);
    game.Step(2);
    EXPECT_EQ(ClanSystem::CurrentView(), ClanView::None);
}

TEST(ClanViews, FindWhatAMemberTypesTheFirstTime) {
    ClanRider game;
    game.Open(ClanView::AdvancedSearch);
    game.Tap("nameExtractInput");
    game.Type("poets");
    game.Tap("searchButton");
    game.Step(2);
    EXPECT_EQ(game.Find<Text>("ClanNameView").text, "Pedal Poets");
}

// He stays on the hub over midnight, and opens nothing there.
TEST(ClanViews, ShowTheNextEventIfHeStaysOnTheHub) {
    ClanRider game;
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(2);
    const auto name = [&game] { return game.Find("bubble").ById("nameLabel")->Get<Text>()->text; };
    const std::string last = name();
    ClanEventData& event = *ClanEventHistoryData::Current().RunningEvent();
    event.RewardClaimed = true; // otherwise its pack would be shown first
    ClanEventHistoryData::Current().SaveAll(true);
    game.Wait((event.EndTime() - ServerTime::Now()).TotalSeconds());
    game.Step(5);
    EXPECT_TRUE(game.Find("bubble").IsActive());
    EXPECT_NE(name(), last);
}

// Random taps: he may leave the clan, found one, lend his riders and spend all he has.
TEST(ClanViews, MonkeyFindsNothingWrong) {
    ClanRider game;
    game.Give({{Globals::SOFT_KEY, 50000}});
    for (const ClanView view :
         {ClanView::Chat, ClanView::Event, ClanView::Market, ClanView::List}) {
        SCOPED_TRACE(int(view));
        game.Open(view);
        PhoneSheet::AnswerNext(std::vector<int>(100)); // or the game would be killed in a purchase
        Monkey(game, std::uint64_t(view)).Play(100);
        game.KillAndStart(); // from wherever he is
        game.Step(3);
    }
}

// His clan was looked up before the phone slept, and says nothing about the last parts.
TEST(ClanMarket, BringsWhatWasGivenWhileTheGameSlept) {
    ClanRider game;
    const std::string part =
        GameDataManager::Instance().BikePartsMarketDataList[0].bikePart_orbituneLabel;
    const int before = PlayerInventory::Instance().GetAmountOfItems(part);
    SaveOwnRequests({{{ServerTime::Now(), *ClanSystem::myID, "", part, 6, 90}}});
    game.Step(5);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "/clans", 3});
    game.Sleep(49 * 3600);
    game.Open(ClanView::Market);
    game.Step(20);
    EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(part), before + 6);
}

// Without an answer a gift waits. The inventory still counts its part, but he can't give that
// again.
TEST(ClanMarket, TakesEachPartOnce) {
    ClanRider game;
    ItemsCollection parts;
    for (const BikePartMarketData& row : GameDataManager::Instance().BikePartsMarketDataList)
        parts[row.bikePart_orbituneLabel] = 1;
    game.Give(parts);
    game.Open(ClanView::Market);
    game.Step(3);
    const auto offers = [&game] {
        return std::ranges::count_if(game.TheApp().FindAll<Button>(), [](const Button* button) {
            return button->object->name == "donateButton" && button->object->IsActive();
        });
    };
    const auto before = offers();
    game.BreakNetwork(0, LocalBackend::FaultKind::REQUEST_LOST);
    game.Tap("donateButton");
    game.Step(1);
    const auto left = offers();
    EXPECT_LT(left, before);
    game.Step(100);
    EXPECT_EQ(offers(), left);
}

// He may earn the missing coins there by giving parts.
TEST(ClanMarket, IsNoLongerTooDearOnceHeHasTheCoins) {
    ClanRider game;
    const ItemsCollection purse{
        {"C_SOFT", std::uint32_t(PlayerInventory::Instance().SoftCurrencyAmount())}};
    game.Do([&](const Callback<>& done, const ErrorCallback&) { GiveItems({}, done, purse); });
    game.Open(ClanView::Market);
    game.Give({{"C_SOFT", 10000}});
    game.Step(1);
    game.Tap("part");
    EXPECT_TRUE(game.Find("requestConfirmationPopup").IsActive());
}

// Both phones write the whole list.
TEST(ClanMarket, KnowsWhatHeDidOnHisOtherPhone) {
    ClanRider phone;
    const std::string part =
        GameDataManager::Instance().BikePartsMarketDataList[0].bikePart_orbituneLabel;
    TeamGame tablet(phone);
    const auto lookUp = [](TeamGame& game) {
        bool isAnswered = false;
        ClanMembership::LookUp(game.TheApp().Runner().Bind(
            [&isAnswered](const ClanMembership::Clan&, bool) { isAnswered = true; }));
        game.WaitUntil([&isAnswered] { return isAnswered; });
    };
    const auto give = [&part](const char* mate) {
        ClanMembersBikePartDonations own = OwnDonations();
        own.donations.push_back({ServerTime::Now(), mate, part});
        SaveOwnDonations(std::move(own));
    };
    {
        const RunScope scope = tablet.Scope();
        SaveOwnRequests({{{ServerTime::Now(), *ClanSystem::myID, "", part, 6, 90}}});
        give("Anna");
        tablet.Step(5);
    }
    {
        const RunScope scope = phone.Scope();
        lookUp(phone);
        EXPECT_EQ(OwnRequests().requests.size(), 1u);
        give("Ben");
        phone.Step(5);
    }
    const RunScope scope = tablet.Scope();
    lookUp(tablet);
    EXPECT_EQ(OwnDonations().donations.size(), 2u);
    EXPECT_EQ(OwnRequests().requests.size(), 1u);
}

// The parts that were given to him wait, and so do the coins for those that he did not get.
TEST(ClanMarket, PaysHoweverLongHeWasAway) {
    ClanRider game;
    const std::string part =
        GameDataManager::Instance().BikePartsMarketDataList[0].bikePart_orbituneLabel;
    SaveOwnRequests({{{ServerTime::Now(), *ClanSystem::myID, "", part, 6, 90}}});
    game.Step(5);
    game.Wait(20 * 24 * 3600);
    game.KillAndStart();
    game.Step(6);
    EXPECT_EQ(WaitingBehind(ClanView::Market), 1);
    const PlayerInventory& inventory = PlayerInventory::Instance();
    const int parts = inventory.GetAmountOfItems(part), coins = inventory.SoftCurrencyAmount();
    game.Open(ClanView::Market);
    game.Step(5);
    const int given = inventory.GetAmountOfItems(part) - parts;
    EXPECT_EQ(15 * given + inventory.SoftCurrencyAmount() - coins, 90);
    EXPECT_EQ(WaitingBehind(ClanView::Market), 0);
}

} // namespace Kwy
