#include "GiveItems.h"
#include "StartedGame.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CupLook.h"
#include "events/CyclistEventData.h"
#include "events/CyclistEventsScreen.h"
#include "events/EventsScreen.h"
#include "events/FinishedEventRace.h"
#include "events/MainHubSpecialEventsInfo.h"
#include "events/PackEventController.h"
#include "events/PackEventData.h"
#include "events/PointsEventWindow.h"
#include "localbackend/Backend.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/Unsent.h"
#include "player/ItemSums.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "team/CyclistCardView.h"
#include "team/ReplacementController.h"
#include "team/TeamData.h"
#include "team/TeamGame.h"
#include "ui/widgets/DraggedPanel.h"

#include <algorithm>
#include <utility>

namespace Kwy {
namespace {

using State = MultiplayerStateData;

constexpr EventOutcome WON{.won = true, .bestPlace = 1, .sprintPoints = 20, .mountainPoints = 20};

struct Wealth {
    int coins = PlayerInventory::Instance().SoftCurrencyAmount(), parts = 0;
    int riders = int(PlayerInventory::Instance().GetOwnedCyclists().size()); // or packs with one

    explicit Wealth(const std::string& pack = "") {
        for (const BikePartItemReward& part :
             GetBikePartsFromItemCollection(*PlayerInventory::Instance().GetInventory()))
            parts += part.Quantity;
        if (!pack.empty())
            riders += PlayerInventory::Instance().GetAmountOfItems(pack);
    }
};

// A player who has reached the level for events.
class EventGame : public StartedGame {
public:
    EventGame() {
        PlayerState().SetXP(400);
        Step(1); // until the menu has begun
    }

    void Show(const char* screen) {
        Step(4);
        KWYScreenManager::Instance()->GoTo(screen);
        Step(3);
    }
    void ShowWindow(const PerRun<bool>& window) {
        *window = true;
        Show(KWYScreenManager::EventsScreen);
    }
    int Page() {
        return TheApp().Find<EventsScreen>()->object->Find<DraggedPanel>()->GetCurrentID();
    }
    void ShowTeamOfStar() {
        MultiplayerState().UpdateCyclistEventData();
        Show(KWYScreenManager::CyclistEventScreen);
        Tap("startButton");
        Step(1);
    }
    void PassEndOf(std::string_view section) {
        SetDate(MultiplayerState().EndDate(section) + TimeSpan::FromMinutes(20));
        Step(3);
    }
};

// Before the backend has told its time, the game only knows the phone's own clock.
TEST(EventEnd, ComesByTheBackendsClock) {
    TeamGame game;
    MultiplayerState().Refresh(State::PACK_EVENT);
    const auto points = [] {
        return MultiplayerState().CurrentPackEventData<PackEventData>()->CurrentScore;
    };
    MultiplayerState().CurrentPackEventData<PackEventData>()->CurrentScore = 1; // no pack yet
    MultiplayerState().SaveToProfile();
    game.Step(3);
    const Log::Place strict = Log::SetPlace([](LogLevel, const std::string&) {});
    const TimeSpan left = MultiplayerState().EndDate(State::PACK_EVENT) - DeviceClock::UtcNow();
    game.SetPhoneAhead(left.TotalSeconds() + 3600);
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/utils/time"});
    game.KillAndStart();
    game.Step(3);
    game.Backend()->ClearFaults();
    game.WaitUntil([] { return ServerTime::IsUpdated(); });
    EXPECT_EQ(points(), 1);
    Log::SetPlace(strict);
}

// Until the backend has answered after a pause, the phone's own clock counts, and that may have
// been set ahead. Then the game takes a coming challenge for that of today, and begins a record of
// it.
TEST(Events, RunByTheBackendsClock) {
    TeamGame game;
    const auto running = [] { return MultiplayerState().GetCurrentDailyChallenge()->ChallengeID; };
    const auto recorded = [] {
        MultiplayerState().UpdateRecord(State::DAILY_CHALLENGE);
        return MultiplayerState().FindRecord(State::DAILY_CHALLENGE)->EventId();
    };
    const std::string today = running();
    MultiplayerState().DropRecord(State::DAILY_CHALLENGE); // as after a claim
    bool wasWrong = false;
    game.afterFrame = [&] { wasWrong |= !ServerTime::IsUpdated() && recorded() != today; };
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 2, "/utils/time", 4});
    game.SetPhoneAhead(9 * DAY);
    EXPECT_TRUE(wasWrong);
    EXPECT_EQ(running(), today);
    EXPECT_EQ(recorded(), today);
}

// For some seconds after a pause the game does not know which events run. An error closes the
// waiting popup, and he leaves.
TEST(Events, AppearThoughHeHasLeftBeforeTheirTimeWasKnown) {
    TeamGame game;
    PlayerState().SetXP(400);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/utils/time", 4});
    game.Sleep(10);
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    menu->GoTo(KWYScreenManager::EventsScreen);
    game.Step(1);
    EXPECT_TRUE(Helpers::IsShowingWaitingPopup());
    Helpers::ShowWaitingPopup(false);
    game.Step(0.8);
    game.Back();
    game.Step(2);
    EXPECT_TRUE(menu->IsCurrent(KWYScreenManager::MainScreen));
    EXPECT_FALSE(Helpers::IsShowingWaitingPopup());
    game.WaitUntil([] { return ServerTime::IsUpdated(); });
    menu->GoTo(KWYScreenManager::EventsScreen);
    game.Step(1);
    EXPECT_FALSE(game.TheApp().FindAll<PointsEventWindow>(true).empty());
}

// An open window itself shows that its event is over and that the next one has begun.
TEST(EventEnd, ComesWhileAHuntIsOpen) {
    EventGame game;
    game.afterFrame = [&game] {
        for (const Text* name : game.TheApp().FindAll<Text>())
            if (name->object->id == "eventNameLabel" && name->text.empty()) {
                float opacity = 1;
                for (const Object* at = name->object; at; at = at->Parent())
                    opacity *= at->opacity;
                EXPECT_EQ(opacity, 0) << "an empty window flashes";
            }
    };
    game.ShowWindow(EventsScreens::ScrollToPackEventWindow);
    for (int race = 0; race < 3; ++race)
        FinishEventRace(State::PACK_EVENT, WON);
    const auto hunt = MultiplayerState().CurrentPackEventData<PackEventData>();
    game.PassEndOf(State::PACK_EVENT);
    const std::string pack = hunt->GetWonPack()->Label();
    const int riders = Wealth(pack).riders;
    game.afterFrame = [&game, ended = Localized("ID_CLAN_MARKET_REQUEST_ENDED")] {
        const Object& window = *game.TheApp().Find<PackEventController>()->object;
        if (window.ById("startScreen")->IsActive())
            EXPECT_NE(window.ById("timeLeftLabel")->Get<Text>()->text, ended);
    };
    game.Tap("claimButton");
    game.Step(10);
    EXPECT_EQ(Wealth(pack).riders, riders + 1);
    const auto nextHunt = MultiplayerState().FindRecord(State::PACK_EVENT);
    ASSERT_TRUE(nextHunt);
    EXPECT_NE(nextHunt->EventId(), hunt->EventId());
}

TEST(EventEnd, ComesWhileAWorkshopIsOpen) {
    EventGame game;
    game.ShowWindow(EventsScreens::ScrollToBikePartsEventWindow);
    const std::string unridden = MultiplayerState().FindRecord(State::BIKE_PARTS_EVENT)->EventId();
    game.PassEndOf(State::BIKE_PARTS_EVENT);
    const auto workshop = MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>();
    ASSERT_TRUE(workshop);
    EXPECT_NE(workshop->EventId(), unridden) << "it has won nothing and gives way";
    for (int race = 0; race < 3; ++race)
        FinishEventRace(State::BIKE_PARTS_EVENT, WON);
    game.PassEndOf(State::BIKE_PARTS_EVENT);
    const int parts = Wealth().parts, won = workshop->GetWonRewards()->RewardPack->BikePartsAmount;
    game.Tap("claimButton");
    game.Step(10);
    EXPECT_EQ(Wealth().parts, parts + won);
    const auto next = MultiplayerState().FindRecord(State::BIKE_PARTS_EVENT);
    ASSERT_TRUE(next);
    EXPECT_NE(next->EventId(), workshop->EventId());
}

// Once he has claimed the riders that he has won, the next star comes.
TEST(EventEnd, ComesWhileAStarIsShown) {
    for (const bool hasRidden : {false, true}) {
        SCOPED_TRACE(hasRidden);
        EventGame game;
        game.ShowWindow(EventsScreens::ScrollToCyclistEventWindow);
        const std::string last = game.Find<Text>("eventNameLabel").text;
        if (hasRidden)
            FinishEventRace(State::CYCLIST_EVENT, WON);
        game.PassEndOf(State::CYCLIST_EVENT);
        if (hasRidden) {
            EXPECT_EQ(game.Find<Text>("eventNameLabel").text, last);
            game.Tap("claimDue");
            game.Step(1);
            game.Tap("claimButton");
            game.Step(1.9);
            EXPECT_EQ(game.Find<Text>("eventNameLabel").text, last) << "his coins are still flying";
            game.Step(3);
        }
        EXPECT_NE(game.Find<Text>("eventNameLabel").text, last);
        EXPECT_TRUE(game.Find("playButton").IsActive());
    }
}

// Hunt and workshop end while he is on the hub, and he has too few points for a reward. So the
// events open with their first page instead of one on which nothing waits.
TEST(EventEnd, PromisesNoRewardThatWasNotWon) {
    for (const auto& [section, report] :
         {std::pair(State::PACK_EVENT, "PackEvent:PacksRewards:NoPackReceived 1"),
          {State::BIKE_PARTS_EVENT, "BikePartsEvent:PacksRewards:NoPackReceived 1"}}) {
        SCOPED_TRACE(section);
        EventGame game;
        game.Phone().analytics->Start();
        game.Phone().analytics->SetSubmission(true); // as if the player had agreed to it
        MultiplayerState().Refresh(section);
        FinishEventRace(section, {.bestPlace = 20});
        const auto last = MultiplayerState().FindRecord(section);
        game.PassEndOf(section);
        game.Show(KWYScreenManager::EventsScreen);
        EXPECT_EQ(game.Page(), 0);
        EXPECT_NE(MultiplayerState().FindRecord(section)->EventId(), last->EventId());
        game.KillAndStart();
        game.Step(3);
        EXPECT_EQ(std::ranges::count(game.PhoneCalls(), std::string("Analytics.Design ") + report),
                  1);
    }
}

// On RACE he sees that the day's challenge is new to him.
TEST(Events, AreNewToAPlayerWhoHasNotOpenedThem) {
    TeamGame game;
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/utils/time", 4});
    ServerTime::InvalidateServerTime(); // as after a pause
    PlayerState().SetXP(400);
    for (const bool isDayKnown : {false, true}) {
        game.Step(3.5);
        EXPECT_EQ(ServerTime::IsUpdated(), isDayKnown);
        EXPECT_EQ(Hub::CountBehind(KWYScreenManager::EventsScreen), isDayKnown);
        EXPECT_EQ(game.Find("raceModesBadge").IsActive(), isDayKnown);
    }
}

TEST(Workshop, SaysWhetherTheLastRaceWasWon) {
    EventGame game;
    MultiplayerState().Refresh(State::BIKE_PARTS_EVENT);
    for (const auto& [outcome, says] : {std::pair(WON, "RACE WON: +10 pts"),
                                        {EventOutcome{.bestPlace = 2}, "RACE LOST: +5 pts"}}) {
        FinishEventRace(State::BIKE_PARTS_EVENT, outcome);
        game.TheApp().LoadScene("MainMenu");
        game.ShowWindow(EventsScreens::ScrollToBikePartsEventWindow);
        EXPECT_TRUE(std::ranges::any_of(game.TheApp().FindAll<Text>(), [&says](const Text* text) {
            return text->text == says && text->IsActive();
        })) << says;
    }
}

// He reads the cup's rankings when it ends, and gets his final places, not those that he has read.
TEST(EventEnd, ComesWhileACupIsOpen) {
    EventGame game;
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    MultiplayerState().IsPlayingCompetitionEventSecondSlot = second;
    MultiplayerState().UpdateCompetitionEventData(second);
    game.Show(KWYScreenManager::SpecialEventsScreen);
    game.Step(5);
    const auto cup = MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    ASSERT_TRUE(cup && cup->WereAllRead());
    const int first = cup->Yellow.Rank();
    for (int race = 0; race < 40; ++race)
        FinishEventRace(cup->Section(), WON);
    Unsent::Send();
    game.Step(5);
    cup->Yellow.score.reset(); // the game must read the final place by itself
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(8));
    game.Step(10);
    EXPECT_TRUE(cup->AreThereWholeCompetitionRewardsToClaim());
    EXPECT_GT(cup->Yellow.Rank(), 0);
    EXPECT_LT(cup->Yellow.Rank(), first);

    // His result is reported once, when he comes to the menu next.
    game.Phone().analytics->Start();
    game.Phone().analytics->SetSubmission(true); // as if the player had agreed to it
    for (int time = 0; time < 2; ++time) {
        game.TheApp().LoadScene("MainMenu");
        game.Step(3);
    }
    EXPECT_EQ(std::ranges::count(game.PhoneCalls(), "Analytics.Design CompEvent:Participation 40"),
              1);
}

// A guest rides in the fifth place. The rider who had it may replace another one.
TEST(EventStar, LetsTheFifthRiderComeIn) {
    EventGame game;
    game.ShowTeamOfStar();
    const auto panel = game.TheApp().FindAll<CyclistEventTeamController>().front();
    panel->setCurrentCyclistSelected(panel->GetCurrentCyclists().front());
    game.Step(1);
    const auto riders = panel->GetCurrentTeam()->Cyclists;
    for (const Ref<CyclistCardView>& card : panel->replacmentController->cardList)
        for (std::size_t place = 0; place < riders.size(); ++place)
            if (card->cyclistModel && card->cyclistModel->CyclistId() == riders[place]->CyclistId())
                EXPECT_EQ(card->IsInCurrentTeam, place < 4) << place;
}

// He can't pick a rider who may not start.
TEST(EventStar, OffersOnlyRidersGoodEnoughForItsStage) {
    EventGame game;
    MultiplayerState().UpdateCyclistEventData();
    const auto& stages = *CyclistEventData::Current()->StaticData()->EtapesList;
    stages.front()->RarityRequirement = LeagueCategory::GOLD;
    std::size_t gold = 0;
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (rider->LeagueLevel == LeagueCategory::GOLD && ++gold <= 5)
            PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(
                {{"I_Cyclist_" + std::to_string(rider->CyclistId), 1}});
    game.ShowTeamOfStar();
    const auto panel = game.TheApp().FindAll<CyclistEventTeamController>().front();
    panel->setCurrentCyclistSelected(panel->GetCurrentCyclists().front());
    game.Step(1);
    const auto& offered = panel->replacmentController->currentCyclistsData;
    EXPECT_EQ(offered.size(), 5u);
    for (const CyclistDataPtr& rider : offered)
        EXPECT_EQ(rider->StaticData->LeagueLevel, LeagueCategory::GOLD);
}

// The player may wait on his team's page with his thumb above LET'S RIDE.
TEST(EventEnd, LeavesNothingToRideForAStar) {
    EventGame game;
    game.ShowTeamOfStar();
    game.PassEndOf(State::CYCLIST_EVENT);
    game.Tap("rideButton");
    game.Step(1);
    EXPECT_FALSE(MultiplayerState().MultiplayerGameStarted);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::EventsScreen));
}

// A race that began in time still brings points for hunt, workshop and star; only the rankings are
// closed.
TEST(EventEnd, ComesWhileARaceIsRidden) {
    EventGame game;
    for (const auto section : {State::PACK_EVENT, State::BIKE_PARTS_EVENT, State::CYCLIST_EVENT}) {
        MultiplayerState().Refresh(section);
        ASSERT_TRUE(MultiplayerState().Launch(section)) << section;
        game.SetDate(MultiplayerState().EndDate(section) + TimeSpan::FromMinutes(1));
        FindMultiplayerMode(section)->finished(MultiplayerState(), WON);
    }
    EXPECT_TRUE(MultiplayerState().CurrentPackEventData<PackEventData>()->CurrentScore > 0);
    EXPECT_EQ(MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>()->NumberOfWins, 1);
    EXPECT_TRUE(
        MultiplayerState().CurrentCyclistEventData<CyclistEventData>()->IsThereAnythingToClaim());
}

static void ClaimPlacesOfACup(bool ownsRider) {
    EventGame game;
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    MultiplayerState().UpdateCompetitionEventData(second);
    const auto current = [second] {
        return MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    };
    current()->IsStarted = true;
    const CyclistPtr rider = current()->StaticData()->FindMainCyclistReward();
    if (ownsRider)
        GiveItems({{"I_Cyclist_" + std::to_string(rider->CyclistId), 1}}, {});
    const auto read = [&] {
        current()->FetchCurrentLeaderboardsAndRanks({});
        game.Step(5);
    };
    read();
    current()->SubmitZeroScores();
    for (int race = 0; race < 40; ++race)
        FinishEventRace(std::string(current()->Section()), WON);
    Unsent::Send();
    game.Step(5);
    current()->ClaimParticipationReward({});
    game.Step(10);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(30));
    game.KillAndStart();
    ASSERT_TRUE(current());
    EXPECT_FALSE(current()->AreThereWholeCompetitionRewardsToClaim()) << "no place is known yet";
    read();
    const auto cup = current();
    ASSERT_TRUE(cup->AreThereWholeCompetitionRewardsToClaim());

    const Wealth before;
    int coins = 0, parts = 0, riders = 0;
    for (const JerseyType jersey :
         {JerseyType::TIME_RANKING_JERSEY, JerseyType::SPRINT_RANKING_JERSEY,
          JerseyType::MOUNTAIN_RANKING_JERSEY}) {
        const int rank = cup->BoardOf(jersey).Rank();
        if (const auto reward = cup->GetRewardsForJersey(rank, jersey)) {
            coins += int(reward->reward.ValueOr("C_SOFT", 0));
            parts += reward->bikeRewardsCountOverride;
        }
        riders = std::max(riders, int(cup->GetCyclistRewardForRank(rank, jersey) != nullptr));
    }
    EXPECT_EQ(riders, !ownsRider);
    EXPECT_EQ(coins >= rider->EstimatedValueInSoftCurrency, ownsRider);
    cup->ClaimRewardsAndFinish({});
    cup->ClaimRewardsAndFinish({}); // he taps twice
    game.Step(0.05);
    game.KillAndStart();
    game.Step(20);
    EXPECT_EQ(Wealth().coins, before.coins + coins);
    EXPECT_EQ(Wealth().parts, before.parts + parts);
    EXPECT_EQ(Wealth().riders, before.riders + riders);
    const auto next = current();
    EXPECT_TRUE(!next || next->EventId() != cup->EventId());
}

// The rewards for a cup's places wait for a month, and come once, whenever the game dies: the
// rider, or, if the player has him already, what the ranking pays instead.
TEST(EventEnd, ACupPaysItsPlacesOnceAfterAMonth) {
    for (const bool ownsRider : {false, true}) {
        SCOPED_TRACE(ownsRider);
        ClaimPlacesOfACup(ownsRider);
    }
}

// The rewards of hunt, workshop and rider event wait just as long.
TEST(EventEnd, RewardsWaitForAMonth) {
    EventGame game;
    for (const auto section : {State::PACK_EVENT, State::BIKE_PARTS_EVENT, State::CYCLIST_EVENT}) {
        MultiplayerState().Refresh(section);
        for (int race = 0; race < 3; ++race)
            FinishEventRace(section, WON);
    }
    game.Step(5);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(30));
    game.KillAndStart();
    EXPECT_TRUE(MultiplayerState().IsReadyToClaim(State::PACK_EVENT));
    EXPECT_TRUE(MultiplayerState().CurrentPackEventData<PackEventData>()->GetWonPack());
    EXPECT_TRUE(MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>()->WonAnyReward());
    const auto star = MultiplayerState().CurrentCyclistEventData<CyclistEventData>();
    ASSERT_TRUE(star);
    const int rider = star->GetLastPassedStage()->RewardCyclistId;
    star->Claim({});
    game.Step(20);
    EXPECT_TRUE(PlayerInventory::Instance().GetOwnedCyclist(rider));
}

// A race that never began is taken back at the next start, even if the tables no longer have its
// event.
TEST(EventEnd, ALaunchedRaceOutlivesItsEvent) {
    EventGame game;
    MultiplayerState().UpdatePlayerPackEventData();
    ASSERT_TRUE(MultiplayerState().Launch(State::PACK_EVENT));
    PlayerProfile::Instance().SavePlayerStateData({});
    game.Step(5);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(100));
    game.Expect("Pack event static data not found");
    game.KillAndStart();
    game.Step(1);
    const auto hunt = MultiplayerState().CurrentPackEventData<PackEventData>();
    EXPECT_TRUE(!hunt || hunt->NumberOfTries == 0);
}

// The answer comes when the event is over and the next one has begun.
TEST(EventEnd, ComesWhileAClaimIsOnItsWay) {
    for (const auto section : {State::BIKE_PARTS_EVENT, State::CYCLIST_EVENT}) {
        SCOPED_TRACE(section);
        const bool isStar = section == State::CYCLIST_EVENT;
        EventGame game;
        MultiplayerState().Refresh(section);
        for (int race = 0; race < 2; ++race)
            FinishEventRace(section, WON);
        // A workshop is claimed after its end, so here the next one ends.
        const DateTime end =
            MultiplayerState().EndDate(section) + TimeSpan::FromDays(isStar ? 0 : 3);
        game.SetDate(end - TimeSpan::FromSeconds(10));
        game.ShowWindow(isStar ? EventsScreens::ScrollToCyclistEventWindow
                               : EventsScreens::ScrollToBikePartsEventWindow);
        const int coins = Wealth().coins;
        game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/inventory/modify", 6});
        if (isStar)
            game.Tap("claimTap");
        game.Step(0.5);
        game.Tap("claimButton");
        game.Step(1);
        game.TheApp().Find<EventsScreen>()->EventIsGone(); // another one, and all windows are new
        game.Step(20);
        EXPECT_GT(Wealth().coins, coins);
        EXPECT_FALSE(Helpers::IsShowingWaitingPopup());
    }
}

// While the phone sleeps on a cup's page, its clock is set ahead by days. Until the backend has
// told the time, his victories in the running stage must stay.
TEST(EventEnd, OfACupsStageComesByTheBackendsClock) {
    TeamGame game;
    PlayerState().SetXP(400);
    game.Step(4);
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    MultiplayerState().IsPlayingCompetitionEventSecondSlot = second;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    game.Step(5);
    const auto cup = MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    ASSERT_TRUE(cup && cup->IsStarted);
    FinishEventRace(cup->Section(), WON);
    cup->ClaimParticipationReward({});
    game.Step(10);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/utils/time", 4});
    game.SetPhoneAhead((cup->StaticData()->EndTime - ServerTime::UtcNow()).TotalSeconds() + 60);
    game.Step(2);
    EXPECT_EQ(MultiplayerState().FindRecord(cup->Section()), cup);
}

// Right after a pause he opens a cup. By the phone's clock, which was set ahead, that is a stage
// that has not begun.
TEST(Events, ShowTheRunningStageOfACupOnceTheTimeIsKnown) {
    TeamGame game;
    PlayerState().SetXP(400);
    game.Step(4);
    MultiplayerStateData& state = MultiplayerState();
    const bool second = !state.CompetitionEventIsOngoing(false);
    const std::string running = state.GetCurrentCompetitionEvent(second)->EventID;
    state.DropRecord(State::Slot(second)); // he has not opened it before
    bool hasTapped = false, wasWrong = false;
    game.afterFrame = [&] {
        if (!ServerTime::IsUpdated() && !std::exchange(hasTapped, true))
            CupLook::OpenScreen(second);
        const auto opened = state.FindRecord(State::Slot(second));
        wasWrong |= opened && opened->EventId() != running;
    };
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 2, "/utils/time", 4});
    game.SetPhoneAhead(2 * DAY);
    game.Step(2);
    EXPECT_TRUE(wasWrong);
    const auto cup = state.CurrentCompetitionEventData<CompetitionEventData>(second);
    EXPECT_EQ(cup->EventId(), running);
    EXPECT_TRUE(cup->IsStarted);
}

// Soon after the hunt has begun, the phone's clock is set back by two hours, without a pause.
TEST(EventEnd, ComesNotByAClockThatIsSetBack) {
    EventGame game;
    MultiplayerState().Refresh(State::PACK_EVENT);
    game.PassEndOf(State::PACK_EVENT);
    MultiplayerState().CurrentPackEventData<PackEventData>()->CurrentScore = 1; // no pack yet
    MultiplayerState().SaveToProfile();
    game.Step(2);
    game.KillAndStart();
    game.Step(3);
    const auto hunt = MultiplayerState().CurrentPackEventData<PackEventData>();
    ASSERT_TRUE(hunt && !hunt->IsOver());
    ASSERT_EQ(hunt->CurrentScore, 1);
    game.SetDate(ServerTime::UtcNow() - TimeSpan::FromHours(2));
    game.Step(3);
    EXPECT_TRUE(hunt->IsComing());
    EXPECT_EQ(MultiplayerState().FindRecord(State::PACK_EVENT), hunt);
    MultiplayerState().LoadFromJSON(MultiplayerState().SaveToJSON()); // as after another login
    MultiplayerState().Loaded();
    EXPECT_EQ(MultiplayerState().FindRecord(State::PACK_EVENT), hunt);
    EXPECT_EQ(hunt->CurrentScore, 1);
}

// The same soon after midnight, and then he opens the new day's challenge.
TEST(Events, StayTheSameThoughTheClockIsSetBack) {
    EventGame game;
    game.SetDate("2026-06-16 00:30:00Z");
    game.Step(5);
    game.SetDate(ServerTime::UtcNow() - TimeSpan::FromHours(2));
    game.Show(KWYScreenManager::DailyChallengeScreen);
    const auto challenge = MultiplayerState().FindRecord(State::DAILY_CHALLENGE);
    game.Step(1);
    EXPECT_TRUE(challenge->IsComing());
    EXPECT_EQ(MultiplayerState().FindRecord(State::DAILY_CHALLENGE), challenge);
}

// For a quarter of an hour after a cup its window says "REWARDS IN" in place of the stage.
TEST(EventEnd, ComesWhileTheWindowOfACupIsOpen) {
    EventGame game;
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    MultiplayerState().UpdateCompetitionEventData(second);
    const auto cup = MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    cup->IsStarted = true;
    game.ShowWindow(EventsScreens::ScrollToCupWindow[second]);
    const std::string stage = game.Find<Text>("stageLabel").text;
    game.SetDate(cup->EndOfCompetition() + TimeSpan::FromMinutes(15) - TimeSpan::FromSeconds(5));
    for (const std::string& says : {CupLook::RewardsTitle(), stage}) {
        game.Step(4);
        EXPECT_EQ(game.Find<Text>("stageLabel").text, says);
    }
}

// On Monday the next cup gets a page beside the last one, whose places are still counted. All other
// pages move on by one, but he still sees the challenge of the day. After a race the menu is made
// anew.
TEST(EventEnd, OfACupLeavesHimWithTheEventThatHeSees) {
    for (const bool ridesMeanwhile : {false, true}) {
        SCOPED_TRACE(ridesMeanwhile);
        EventGame game;
        game.SetDate("2026-06-21 23:59:30Z");
        game.KillAndStart();
        const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
        MultiplayerState().UpdateCompetitionEventData(second);
        MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second)->IsStarted =
            true;
        game.ShowWindow(EventsScreens::ScrollToDailyChallengeWindow);
        const int page = game.Page();
        if (ridesMeanwhile)
            game.TheApp().LoadScene("MainMenu");
        game.Step(30);
        if (ridesMeanwhile)
            game.Show(KWYScreenManager::EventsScreen);
        EXPECT_EQ(game.Page(), page + 1);
        const auto today = MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
        EXPECT_EQ(game.Find<Text>("eventNameLabel").text,
                  UpperCase(Localized(today->StaticData()->ChallengeName)));
    }
}

// On Saturday at 0:00 the rider event and the challenge of the day end, while he sees the race of
// the week, which is between them. He turns back to the page of one of them, and finds the next
// event there.
TEST(EventEnd, ComesWhileHeSeesThePageBesideIt) {
    struct Case {
        const PerRun<bool>& window;
        const char *away, *back;
    };
    for (const Case& c :
         {Case{EventsScreens::ScrollToCyclistEventWindow, "RightArrow", "LeftArrow"},
          Case{EventsScreens::ScrollToDailyChallengeWindow, "LeftArrow", "RightArrow"}}) {
        SCOPED_TRACE(c.back);
        EventGame game;
        game.SetDate("2026-06-26 23:59:30Z");
        game.ShowWindow(c.window);
        game.Step(2.5); // the window looks at the clock each second: next while he turns back
        const int page = game.Page();
        const std::string last = game.Find<Text>("eventNameLabel").text;
        game.Tap(c.away);
        game.Step(30);
        ASSERT_NE(game.Page(), page);
        game.Tap(c.back);
        game.Step(3);
        EXPECT_EQ(game.Page(), page);
        EXPECT_NE(game.Find<Text>("eventNameLabel").text, last);
    }
}

// The news of a cup stays on the hub until he has read it. The cup's stage may end before that.
TEST(EventEnd, ComesWhileTheNewsOfACupLieOnTheHub) {
    EventGame game;
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    game.Find("infoParent").Get<MainHubSpecialEventsInfo>()->ShowIfNeeded(second);
    game.Step(1);
    Object& news = game.Find("news");
    EXPECT_TRUE(news.IsActive());
    const std::string town = game.Find<Text>("endCityLabel").text;
    game.SetDate(MultiplayerState().GetCurrentCompetitionEvent(second)->EndTime +
                 TimeSpan::FromMinutes(1));
    game.Step(2);
    const auto* next = MultiplayerState().GetCurrentCompetitionEvent(second);
    EXPECT_EQ(news.IsActive(), next != nullptr);
    if (next)
        EXPECT_NE(game.Find<Text>("endCityLabel").text, town);
}

// A cup that he has only looked at makes room on the hub for the next one. If he has won something,
// it stays.
TEST(EventEnd, ACupWithoutRewardsNeedsNoVisit) {
    for (const int victories : {0, 4}) {
        SCOPED_TRACE(victories);
        EventGame game;
        // Each week the cup is in the other slot, and this test needs one in the first.
        if (!MultiplayerState().CompetitionEventIsOngoing(false))
            game.SetDate(ServerTime::UtcNow() + TimeSpan::FromDays(7));
        MultiplayerState().IsPlayingCompetitionEventSecondSlot = false;
        game.Show(KWYScreenManager::SpecialEventsScreen);
        const auto cup =
            MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(false);
        const std::string section(cup->Section());
        for (int race = 0; race < victories; ++race)
            FinishEventRace(section, WON);
        game.Step(5);
        KWYScreenManager::Instance()->ToMainHub();
        game.SetDate(cup->EndOfCompetition() + TimeSpan::FromMinutes(20));
        game.Step(20);
        EXPECT_EQ(MultiplayerState().FindRecord(section) == cup, victories > 0);
    }
}

// He reads the news of a hunt until it is over, and gets to the next one.
TEST(EventEnd, ComesWhileTheNewsOfAHuntAreOpen) {
    EventGame game;
    MultiplayerState().UpdatePlayerPackEventData();
    const std::string old = MultiplayerState().FindRecord(State::PACK_EVENT)->EventId();
    Hub::FindOpening(KWYScreenManager::Turn::NEW_EVENTS)();
    game.Step(1);
    game.PassEndOf(State::PACK_EVENT);
    game.Tap("confirmButton");
    game.Step(4);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::EventsScreen));
    game.Tap("goThere");
    EXPECT_TRUE(MultiplayerState().MultiplayerGameStarted);
    EXPECT_NE(MultiplayerState().FindRecord(State::PACK_EVENT)->EventId(), old);
}

// The same player claims the same rewards on two phones.
TEST(EventEnd, TwoPhonesClaimTheSameReward) {
    TeamGame phone;
    const bool second = !MultiplayerState().CompetitionEventIsOngoing(false);
    const std::string_view cupSection =
        second ? State::COMPETITION_EVENT_SECOND_SLOT : State::COMPETITION_EVENT;
    for (const auto section :
         {State::PACK_EVENT, State::BIKE_PARTS_EVENT, State::CYCLIST_EVENT, cupSection}) {
        MultiplayerState().Refresh(section);
        for (int race = 0; race < 3; ++race)
            FinishEventRace(section, WON);
    }
    MultiplayerState().SaveToProfile();
    phone.Step(10);
    const std::string pack =
        MultiplayerState().CurrentPackEventData<PackEventData>()->GetWonPack()->Label();
    const int parts = MultiplayerState()
                          .CurrentBikePartsEventData<BikePartsEventData>()
                          ->GetWonRewards()
                          ->RewardPack->BikePartsAmount;
    const Wealth before(pack);
    TeamGame tablet(phone);
    const auto onBoth = [&](const std::function<void()>& claim) {
        for (TeamGame* each : {&phone, &tablet}) {
            const RunScope scope = each->Scope();
            claim();
            each->Step(15);
        }
    };
    onBoth([] {
        const auto workshop = MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>();
        ASSERT_TRUE(workshop);
        workshop->ClaimEventRewardsAndFinish({});
    });
    const RunScope scope = tablet.Scope();
    EXPECT_EQ(Wealth().parts, before.parts + parts);
    onBoth([] {
        const auto hunt = MultiplayerState().CurrentPackEventData<PackEventData>();
        ASSERT_TRUE(hunt);
        hunt->ClaimPackEventsRewardsAndFinish({});
    });
    EXPECT_EQ(Wealth(pack).riders, before.riders + 1);

    const auto cup = [second] {
        return MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(second);
    };
    const auto star = [] { return MultiplayerState().CurrentCyclistEventData<CyclistEventData>(); };
    const auto& goals = cup()->StaticData()->DailyGoalRewards; // he has reached two of them
    const auto goods = star()->UnpaidGoods();
    const Wealth opened;
    const int experience = PlayerState().XP();
    onBoth([&] {
        cup()->ClaimParticipationReward({});
        star()->Claim({});
    });
    EXPECT_EQ(Wealth().parts, opened.parts + goals[0].BikePartsToGive + goals[1].BikePartsToGive +
                                  goods.BikePartsReward);
    EXPECT_EQ(Wealth().coins, opened.coins + goals[0].SoftCurrencyReward() +
                                  goals[1].SoftCurrencyReward() + goods.SoftCurrencyReward);
    EXPECT_EQ(PlayerState().XP(), experience + goods.XpReward);
}

// A race of a single day has its own window, and opens the right event.
TEST(EventWindows, LeadToARaceOfASingleDay) {
    EventGame game;
    constexpr auto ONE_DAY = TournamentType::ONE_DAY_EVENT;
    GameDataManager::Instance().OneDayEventsStaticDataList = {
        *MultiplayerState().GetCurrentEvent(TournamentType::STANDARD)};
    game.ShowWindow(EventsScreens::ScrollToOneDayEventWindow);
    game.Step(2);
    game.Tap("goButton");
    game.Step(2);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::WeeklyEventScreen));
    ASSERT_TRUE(MultiplayerState().GetMultiEventData(ONE_DAY));
    EXPECT_TRUE(MultiplayerState().GetMultiEventData(ONE_DAY)->IsStarted);
}

} // namespace
} // namespace Kwy
