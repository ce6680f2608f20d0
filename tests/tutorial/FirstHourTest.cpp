#include "base/Clock.h"
#include "career/OpenResults.h"
#include "career/ReachedStage.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "multiplayer/DailyChallengeData.h"
#include "player/MultiplayerStateData.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/view/InGameActionButton.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "shop/offers/PromotionData.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/LessonLight.h"
#include "tutorial/LessonsWalk.h"
#include "tutorial/NewPlayer.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "tutorial/TutorialController.h"
#include "tutorial/TutorialResultsPopup.h"

#include <gmock/gmock.h>

namespace Kwy {
namespace {

using enum GlobalTutorialStep;

// A player who has reached this lesson in his first hour.
struct LearningGame : StartedGame {
    explicit LearningGame(GlobalTutorialStep step) : StartedGame({.hasLessons = true}) {
        Player::PlayerProfile::Instance().SetTutorialStep(int(step), true);
        Step(1);
        KillAndStart();
    }
};

int Step() {
    return Player::PlayerProfile::Instance().GetTutorialStep();
}

bool IsFree() {
    return Step() >= int(OUTGAME_IV) && !TutorialController::IsMandatoryTutorialInProgress();
}

void ExpectLearned() {
    EXPECT_TRUE(TrainingManager::Instance().AnyTrainingDone());
    EXPECT_TRUE(BikeManager::Instance().AnyUpgradeDone());
    EXPECT_TRUE(ActionsLevelingManager::Instance().AnyUpgradeDone());
    EXPECT_NE(Player::PlayerProfile::Instance().GetSelectedBooster(1), BoosterType::NONE);
    EXPECT_GE(PlayerInventory::Instance().SoftCurrencyAmount(), 1900);
    EXPECT_GE(PlayerInventory::Instance().HardCurrencyAmount(), 60);
    EXPECT_EQ(PlayerState().Level(), 2);
}

TEST(FirstHour, LeadsANewPlayerToTheFreeHub) {
    StartedGame game({.hasLessons = true});
    NewPlayer player(game);
    int bright = 0; // frames since the screen was dark around the highlighted element
    const OutgameTutorialPart* speaking = nullptr;
    float height = 0; // of the coach
    game.afterFrame = [&] {
        const Object* fade = game.TheApp().ById("TopFade");
        const auto* lesson = game.TheApp().Find<AbstractOutgameTutorialScenario>(false);
        const bool isDark =
            (fade && fade->IsActive() && (!lesson || lesson->object->opacity > 0)) ||
            Helpers::IsShowingWaitingPopup();
        EXPECT_FALSE(isDark && bright > 0 && bright < 10) << "after tap " << player.taps;
        bright = isDark ? 0 : bright + 1;
        const OutgameTutorialPart* part = lesson ? lesson->CurrentPart() : nullptr;
        const Object* coach = part ? part->object->ById("coach") : nullptr;
        if (!coach || coach->opacity == 0)
            return;
        if (std::exchange(speaking, part) == part)
            EXPECT_EQ(coach->Position().y, height)
                << "the coach leaps after tap " << player.taps << " step " << lesson->CurrentStep();
        height = coach->Position().y;
    };
    player.PlayUntil(IsFree, 900);
    ExpectLearned();
    EXPECT_LT(player.taps, 110);
    EXPECT_THAT(game.Warnings(), testing::Not(testing::Contains(testing::HasSubstr("to light"))));
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::MainScreen);
    game.Step(1);
    for (const char* way : {"rewardButton", "tasksButton", "wheelButton", "teamButton"})
        EXPECT_TRUE(game.Find(way).IsActive()) << way; // all is visible again
}

TEST(FirstHour, BeginsRightAfterTheQuestionOfTheStart) {
    StartedGame game({.scene = "StartScene", .hasLessons = true});
    game.PlayStartUntil([&] {
        const Object* decline = game.TheApp().ById("declineButton");
        return decline && decline->IsActive();
    });
    game.Step(1);
    game.Tap("declineButton");
    game.PlayStartUntil([] { return GameplayControllerHandlerTutorial::Current() != nullptr; });
    EXPECT_TRUE(*TutorialController::INGAME_TUTORIAL_I);
}

TEST(FirstHour, GoesOnAfterWrongAndImpatientTaps) {
    for (const NewPlayer::Habits& habits :
         {NewPlayer::Habits{2.5, true}, {2.5, false, true}, {0.25, false}}) {
        SCOPED_TRACE(habits.tapsTwice ? "twice" : habits.tapsBeside ? "beside" : "at once");
        StartedGame game({.hasLessons = true});
        NewPlayer player(game, habits);
        player.PlayUntil(IsFree, 900);
        ExpectLearned();
    }
}

// One of the players of `./bench lessons 1-100`.
TEST(Lessons, LeaveADisturbedPlayerWithTheSame) {
    const Learnt disturbed = WalkLessons(1);
    EXPECT_TRUE(disturbed.IsFairTo(WalkLessons(0))) << disturbed.Text();
}

// He goes on from the step that he had reached.
TEST(FirstHour, GoesOnAfterEachDeath) {
    StartedGame game({.hasLessons = true});
    NewPlayer player(game);
    for (int step = 2; step <= int(OUTGAME_III); ++step) {
        player.PlayUntil([&] { return Step() >= step; });
        game.Step(1);
        const int reached = Step();
        game.KillAndStart();
        EXPECT_EQ(Step(), reached);
    }
    player.PlayUntil(IsFree);
    ExpectLearned();
}

// Wherever the game has died, he goes on with the same part and owns the same.
TEST(FirstHour, GoesOnInTheCampWithWhatIsNotDoneYet) {
    LearningGame game(OUTGAME_III);
    const auto part = [&] {
        const auto* lesson = game.TheApp().Find<AbstractOutgameTutorialScenario>(false);
        return lesson ? lesson->CurrentStep() : -1;
    };
    NewPlayer player(game);
    constexpr int HANGAR = 10, STRATEGY_ROOM = 19, HASTE = 23, SPRINT = 25, BOOSTER = 34;
    for (const int reached : {HANGAR, STRATEGY_ROOM, HASTE, SPRINT, BOOSTER}) {
        SCOPED_TRACE(reached);
        player.PlayUntil([&] { return part() == reached; });
        game.Step(10); // until everything has arrived
        const std::string owned = WhatIsOwned().Text();
        game.KillAndStart();
        game.Step(10);
        EXPECT_EQ(part(), reached);
        EXPECT_EQ(WhatIsOwned().Text(), owned);
    }
    player.PlayUntil(IsFree);
    EXPECT_NE(Player::PlayerProfile::Instance().GetSelectedBooster(1), BoosterType::NONE);
}

// His session ends while a present is on its way. It arrives before the menu is back.
TEST(FirstHour, GivesItsPresentsWhereverHeIs) {
    LearningGame game(OUTGAME_III);
    const auto isOnItsWay = [] { return Player::IsOwed("LessonCash"); };
    NewPlayer(game).PlayUntil(isOnItsWay);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "", 0.5});
    game.TheApp().LoadScene(Globals::START_SCENE_NAME);
    game.WaitUntil([&] { return !isOnItsWay(); });
    EXPECT_EQ(game.TheApp().ActiveScene(), Globals::START_SCENE_NAME);
    game.WaitForScene("MainMenu");
}

// The lesson is over before the backend has answered that his rider trains.
TEST(FirstHour, GivesItsCashHoweverSlowTheNetworkIs) {
    LearningGame game(OUTGAME_III);
    auto* lesson = game.TheApp().Find<AbstractOutgameTutorialScenario>(false);
    ASSERT_TRUE(lesson);
    constexpr int TRAINING = 8, LAST = 39, CASH = 15;
    NewPlayer(game).PlayUntil([&] { return lesson->CurrentStep() == TRAINING - 1; });
    const int before = WhatIsOwned().cash;
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "", 5});
    lesson->GoToStep(TRAINING);
    game.Step(1);
    lesson->GoToStep(LAST);
    game.Backend()->ClearFaults();
    game.Step(20);
    EXPECT_EQ(WhatIsOwned().cash, before + CASH);
}

// The same when a lesson finishes an improvement at once.
TEST(FirstHour, TakesNoCashWhenItFinishesAnUpgradeAtOnce) {
    constexpr int BEFORE_IT_PRACTISES = 26, PRACTICE = 28, LAST = 39;
    LearningGame game(OUTGAME_III);
    auto* lesson = game.TheApp().Find<AbstractOutgameTutorialScenario>(false);
    ASSERT_TRUE(lesson);
    NewPlayer(game).PlayUntil([&] { return lesson->CurrentStep() == BEFORE_IT_PRACTISES; });
    const int cash = WhatIsOwned().cash;
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "", 5});
    lesson->GoToStep(PRACTICE);
    game.Step(1);
    lesson->GoToStep(LAST);
    game.Backend()->ClearFaults();
    game.Step(30);
    EXPECT_TRUE(ActionsLevelingManager::Instance().AnyUpgradeDone());
    EXPECT_EQ(WhatIsOwned().cash, cash);
}

// The price that it has counted down does not come back before it is paid, even if cash arrives
// meanwhile.
TEST(FirstHour, TakesThePricesThatItShows) {
    constexpr int TRAINING = 7, CASH = 15;
    LearningGame game(OUTGAME_III);
    auto* lesson = game.TheApp().Find<AbstractOutgameTutorialScenario>(false);
    ASSERT_TRUE(lesson);
    NewPlayer player(game);
    player.PlayUntil([&] { return lesson->CurrentStep() == TRAINING; });
    game.Step(1.5);
    const auto shown = [&game](const char* id) { return std::stoi(game.Find<Text>(id).text); };
    const int cash = WhatIsOwned().cash, price = shown("speedUpCostLabel");
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/relations", 3});
    const int coins = shown("softCurrencyLabel");
    player.PlayUntil([&] {
        EXPECT_EQ(shown("softCurrencyLabel"), coins);
        return HasFailure() || WhatIsOwned().coins == coins;
    });
    game.Step(10);
    EXPECT_EQ(WhatIsOwned().cash, cash + CASH - price);
}

// The builders finish while he reads that he can hurry them.
TEST(FirstHour, AsksForNoHasteIfTheBuildersAreDone) {
    constexpr int HASTE = 23;
    LearningGame game(OUTGAME_III);
    const auto step = [&game] {
        return game.TheApp().Find<AbstractOutgameTutorialScenario>(false)->CurrentStep();
    };
    NewPlayer(game).PlayUntil([&] { return step() == HASTE; });
    game.Step(1);
    game.SetDate(DateText(DeviceClock::UtcNow() + TimeSpan::FromHours(1)));
    game.Step(2);
    EXPECT_GT(step(), HASTE);
}

// No offer, present, question or advertisement interrupts a new player's lesson.
TEST(FirstHour, OpensNothingByItself) {
    for (int step = int(INGAME_I); step < int(END); ++step) {
        SCOPED_TRACE(step);
        LearningGame game{GlobalTutorialStep(step)};
        game.Step(60);
        for (const AbstractModalController* popup :
             game.TheApp().FindAll<AbstractModalController>())
            EXPECT_TRUE(!popup->HoldsBack() || dynamic_cast<const TutorialResultsPopup*>(popup))
                << popup->object->id;
    }
}

TEST(FirstHour, KeepsItsSentenceThroughAPhoneCall) {
    StartedGame game({.hasLessons = true});
    const auto step = [] { return GameplayControllerHandlerTutorial::Current()->TutorialStep(); };
    game.WaitUntil([&] { return GameplayControllerHandlerTutorial::Current() && step() == 2; });
    game.TheApp().Pause(true);
    game.TheApp().Pause(false);
    game.Frame(300);
    EXPECT_EQ(step(), 2);
    game.Step(3.5);
    EXPECT_GT(step(), 2);
}

// The sentence makes room for the hand, which is in its place from the first picture on.
TEST(FirstHour, KeepsItsSentenceWhereItAppears) {
    LearningGame game(OUTGAME_II);
    game.TheApp().Find<AbstractOutgameTutorialScenario>(false)->GoToStep(2);
    const auto light = [&game] { return game.TheApp().Find<LessonLight>(); };
    game.WaitUntil([&] { return light() && light()->IsRectangleVisible(); });
    const float height = game.Find("coach").Position().y;
    game.Step(1);
    EXPECT_EQ(game.Find("coach").Position().y, height);
}

// If the thing that it explains is gone, a tap anywhere leads on.
TEST(FirstHour, GoesOnWithoutTheElementToHighlight) {
    LearningGame game(OUTGAME_II);
    auto* lesson = game.TheApp().Find<AbstractOutgameTutorialScenario>(false);
    ASSERT_TRUE(lesson);
    lesson->GoToStep(2);
    game.Frame();
    game.Find("careerButton").SetActive(false);
    game.Expect("has nothing to light: careerButton");
    game.Step(4);
    game.Tap("anywhere");
    game.Frame();
    EXPECT_EQ(lesson->CurrentStep(), 3);
}

// Once he has paid to finish at once, nothing is shown as in progress.
TEST(FirstHour, ShowsThePedalsAsSoonAsTheyAreFinished) {
    LearningGame game(OUTGAME_III);
    auto* lesson = game.TheApp().Find<AbstractOutgameTutorialScenario>(false);
    ASSERT_TRUE(lesson);
    NewPlayer player(game);
    player.PlayUntil([&] { return lesson->CurrentStep() == 16; });
    game.Step(1);
    EXPECT_TRUE(game.Find("speedUpButton").IsActive());
    player.PlayUntil([&] { return lesson->CurrentStep() == 18; });
    game.Step(1);
    EXPECT_TRUE(BikeManager::Instance().AnyUpgradeDone());
    EXPECT_FALSE(game.Find("speedUpButton").IsActive());
}

// The last lesson waits until the player has seen the rewards of his first own race.
TEST(FirstHour, EndsWithTheTasks) {
    LearningGame game(OUTGAME_IV);
    EXPECT_TRUE(IsFree());
    FinishStage(3, 1);
    game.Step(1);
    game.TheApp().LoadScene("MainMenu");
    NewPlayer player(game);
    player.PlayUntil([] { return Step() == int(END); });
    EXPECT_FALSE(OpenResults::Next());
    EXPECT_TRUE(IsFree());
    game.Step(3);
    const auto& offers = PlayerState().CurrentPlayerPromotions;
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers.front()->PromotionId, Globals::STARTER_PROMOTION_ID);
}

// If he leaves the page that a lesson explains, the lesson is over.
TEST(FirstHour, EndsALessonWhenHeLeavesItsPage) {
    StartedGame game({.hasLessons = true});
    auto& profile = Player::PlayerProfile::Instance();
    profile.SetTutorialStep(int(END), true);
    game.Step(1);
    game.TheApp().LoadScene("MainMenu");
    game.Step(1);
    *DailyChallengeTutorialScenario::TutorialStarted = true;
    *DailyChallengeTutorialScenario::WentToGameplay = true;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyChallengeScreen);
    const auto speaks = [&] {
        return game.TheApp().Find<AbstractOutgameTutorialScenario>(false) != nullptr;
    };
    game.WaitUntil(speaks);
    game.Step(15); // until all has been sent
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::MainScreen);
    game.Step(1);
    EXPECT_FALSE(speaks());
    game.Step(14);
    StartedGame tablet({.backend = game.Backend(), .hasLessons = true});
    tablet.TakeAccountOf(game);
    EXPECT_EQ(Player::PlayerProfile::Instance().GetPropertyAsInt("DailyChTut"), 1);
}

void BeginWithEvents(StartedGame& game) {
    auto& profile = Player::PlayerProfile::Instance();
    profile.SetTutorialStep(int(END), true);
    while (profile.PlayerStateData().Level() < 5)
        profile.PlayerStateData().SetXP(profile.PlayerStateData().XPNeededForNextLevel());
    game.Step(1);
    game.TheApp().LoadScene("MainMenu");
}

void GoToEventsAndBack(StartedGame& game, NewPlayer& player) {
    player.PlayUntil([] {
        const auto menu = KWYScreenManager::Instance();
        return menu && menu->IsCurrent(KWYScreenManager::EventsScreen);
    });
    game.Step(1);
    game.Back();
    game.Step(1);
}

TEST(FirstHour, EndsTheChallengeLessonIfHeTurnsBackTwice) {
    StartedGame game({.hasLessons = true});
    BeginWithEvents(game);
    NewPlayer player(game);
    GoToEventsAndBack(game, player);
    EXPECT_TRUE(game.TheApp().Find<AbstractOutgameTutorialScenario>(false));
    GoToEventsAndBack(game, player);
    game.Step(5);
    EXPECT_FALSE(game.TheApp().Find<AbstractOutgameTutorialScenario>(false));
    EXPECT_EQ(Player::PlayerProfile::Instance().GetPropertyAsInt("DailyChTut"), 0);
}

// From the hub to the ranking after his first event race, which is easy to win.
TEST(FirstHour, LeadsToTheFirstDailyChallenge) {
    StartedGame game({.hasLessons = true});
    auto& profile = Player::PlayerProfile::Instance();
    game.Phone().analytics->Start();
    game.Phone().analytics->SetSubmission(true); // as if the player had agreed to it
    BeginWithEvents(game);
    NewPlayer player(game);
    GoToEventsAndBack(game, player);
    ASSERT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen));
    EXPECT_EQ(game.TheApp().Find<AbstractOutgameTutorialScenario>(false)->CurrentStep(), 0);
    player.PlayUntil([] { return *DailyChallengeTutorialScenario::WentToGameplay; });
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::DailyChallengeScreen));
    const auto isInRace = [&] { return game.TheApp().ActiveScene() == "Gameplay"; };
    player.PlayUntil(isInRace);
    game.Back(); // turns back before the start
    game.WaitForScene("MainMenu");
    game.WaitUntil([&] { return game.TheApp().Find<AbstractOutgameTutorialScenario>(false); });
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::DailyChallengeScreen));
    EXPECT_EQ(game.Find("staminaCostLabel").Get<Text>()->text, "0");
    player.PlayUntil(isInRace);
    game.WaitUntil([&] { return game.Find<Button>("StartButton").interactable; });
    const MultiplayerStateData& contests = MultiplayerState();
    for (const TeamDataPtr& rival : contests.CurrentMultiplayerOpponents)
        EXPECT_LE(rival->GetValue(), 1.3f * contests.SelectedTeam->GetValue()); // seems equal
    game.Step(1);
    game.Tap("StartButton");
    SetTimeScale(8);
    game.WaitUntil(
        [&] {
            for (InGameActionButton* card : game.TheApp().FindAll<InGameActionButton>())
                if (card->IsVisible() &&
                    card->Action() == CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE)
                    card->OnTap({});
            const Object* end = game.TheApp().ById("ContinueButton");
            return end && end->IsActive();
        },
        600);
    SetTimeScale(1);
    game.Step(1);
    game.Tap("ContinueButton");
    player.PlayUntil([&] { return profile.GetPropertyAsInt("DailyChTut") == 1; });
    for (const char* step : {"event_tap", "daily_go_tap", "daily_text1", "daily_lets_ride_tap",
                             "start_after_loading", "daily_continue", "daily_text2"})
        EXPECT_THAT(game.PhoneCalls(),
                    testing::Contains(std::string("Analytics.Design Tut:Daily:") + step));
    EXPECT_EQ(MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>()->Score(), 1);
    EXPECT_FALSE(*DailyChallengeTutorialScenario::TutorialStarted);
    game.Step(1); // the next race costs stamina, and the page shows it
    EXPECT_NE(game.Find("staminaCostLabel").Get<Text>()->text, "0");
}

} // namespace
} // namespace Kwy
