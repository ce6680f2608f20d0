#include "StartedGame.h"

#include "data/CareerTables.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "race/view/GateArch.h"
#include "race/view/InGameActionButton.h"
#include "race/view/InGameBoosterButton.h"
#include "race/view/InGameCamera.h"
#include "race/view/InGameCyclistNameBubble.h"
#include "race/view/InGameGroupUIController.h"
#include "ui/Monkey.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace Kwy {
namespace {

using enum CyclistActionType;

// A player in a race, without AUTO.
struct RaceInPlay : StartedGame {
    explicit RaceInPlay(std::array<BoosterType, 3> boosters = {}) { StartRace(boosters); }
    void StartRace(std::array<BoosterType, 3> boosters = {}) {
        RaceSetup setup = SampleRace(100101, 1, 7);
        setup.Boosters = boosters;
        GameplayController::Enter(std::move(setup), true);
        WaitUntil([] {
            const GameplayController* controller = GameplayController::Instance();
            return controller && controller->IsStarted();
        });
        if (TheRace().AutoplayOn())
            TheRace().ToggleAutoplay();
    }

    GameplayController& Controller() { return *GameplayController::Instance(); }
    Race& TheRace() { return *Controller().TheRace(); }
    InGameActionButton* CardOrNone(CyclistActionType action) {
        for (InGameActionButton* card : TheApp().FindAll<InGameActionButton>())
            if (card->Action() == action)
                return card;
        return nullptr;
    }
    InGameActionButton& Card(CyclistActionType action) { return *CardOrNone(action); }
    void WaitForCard(CyclistActionType action) {
        WaitUntil([&] { return CardOrNone(action) && Card(action).IsVisible(); }, 10);
        Step(1); // it has to come up
    }
    Vector2 PlaceOf(const Component& element) { return element.object->ScreenPosition(); }
    InGameCyclistNameBubble& Name(const Cyclist& cyclist) {
        const auto names = TheApp().FindAll<InGameCyclistNameBubble>();
        return **std::find_if(names.begin(), names.end(),
                              [&](const auto* name) { return &name->GetCyclist() == &cyclist; });
    }
    // Drags the card to this place.
    void Carry(CyclistActionType action, Vector2 place) {
        const Vector2 from = PlaceOf(Card(action));
        PressAt(from);
        for (int step = 0; step < 8; ++step) {
            Move((place - from) / 8);
            Frame();
        }
        Release();
        Step(0.1);
    }
};

TEST(RaceScreen, GivesATappedCardToTheTeamAndADraggedOneToOneRider) {
    RaceInPlay game;
    game.WaitForCard(OFFENSIVE_ESCAPE_FROM_PELOTON);
    const Cyclist& leader = *game.TheRace().PlayerLeader;
    const Cyclist& other = **std::find_if(leader.Team.Cyclists.begin(), leader.Team.Cyclists.end(),
                                          [&](const Cyclist* rider) { return rider != &leader; });

    game.Carry(OFFENSIVE_ESCAPE_FROM_PELOTON, game.PlaceOf(game.Name(other)));
    EXPECT_EQ(other.Action(), OFFENSIVE_TRY_ESCAPE);
    EXPECT_EQ(leader.Action(), GROUP_MATCH_PACE);

    // Dropped where no rider is, it gives no order.
    game.Carry(OFFENSIVE_ESCAPE_FROM_PELOTON, {1024, 900});
    EXPECT_EQ(leader.Action(), GROUP_MATCH_PACE);

    game.TapAt(game.PlaceOf(game.Card(OFFENSIVE_ESCAPE_FROM_PELOTON)));
    game.Step(0.1);
    EXPECT_EQ(leader.Action(), OFFENSIVE_ESCAPE_FROM_PELOTON);
}

TEST(RaceScreen, LetsAnotherOneAttackWhenTheLeaderCannot) {
    RaceInPlay game;
    game.WaitForCard(OFFENSIVE_ESCAPE_FROM_PELOTON);
    Cyclist& leader = *game.TheRace().PlayerLeader;
    leader.SetVirtualEnergy(0);
    game.TapAt(game.PlaceOf(game.Card(OFFENSIVE_ESCAPE_FROM_PELOTON)));
    game.Step(0.1);
    const auto& riders = game.TheRace().PlayerCyclists;
    EXPECT_EQ(std::count_if(riders.begin(), riders.end(),
                            [](const Cyclist* rider) {
                                return rider->Action() == OFFENSIVE_ESCAPE_FROM_PELOTON;
                            }),
              1);
}

TEST(RaceScreen, DropsTheDraggedCardWhenThePhoneRings) {
    RaceInPlay game;
    game.WaitForCard(OFFENSIVE_ESCAPE_FROM_PELOTON);
    const Cyclist& leader = *game.TheRace().PlayerLeader;
    const Vector2 from = game.PlaceOf(game.Card(OFFENSIVE_ESCAPE_FROM_PELOTON));
    const Vector2 way = game.PlaceOf(game.Name(leader)) - from;
    game.PressAt(from);
    game.Move(way / 2);
    game.Frame();
    game.TheApp().Pause(true);
    game.TheApp().Pause(false);
    game.Move(way / 2);
    game.Frame();
    game.Release();
    game.Step(0.1);
    EXPECT_TRUE(game.Controller().IsPaused());
    EXPECT_EQ(leader.Action(), GROUP_MATCH_PACE);
    EXPECT_TRUE(game.Controller().Orders().empty());
}

TEST(RaceScreen, FollowsTheRiderOrGroupThatThePlayerTouches) {
    RaceInPlay game;
    game.Step(1);
    const InGameCamera& camera = game.Controller().GameCamera();
    const Cyclist& last = *game.TheRace().PlayerCyclists.back();
    game.TapAt(game.PlaceOf(game.Name(last)));
    EXPECT_EQ(camera.CameraFollowedCyclistSpecial, &last);
    game.TapAt(game.PlaceOf(game.Name(last)));
    EXPECT_EQ(camera.CameraFollowedCyclistSpecial, nullptr);

    game.PressAt(game.PlaceOf(*game.TheApp().FindAll<InGameGroupUIController>().front()));
    game.Step(0.5);
    EXPECT_EQ(camera.TemporaryFollowedGroup, game.TheRace().Peloton);
    game.Release();
    EXPECT_EQ(camera.TemporaryFollowedGroup, nullptr);
}

// The group's marker disappears with it, under the finger.
TEST(RaceScreen, ComesBackFromAGroupThatIsGone) {
    RaceInPlay game;
    game.Step(1);
    const InGameCamera& camera = game.Controller().GameCamera();
    for (InGameGroupUIController* marker : game.TheApp().FindAll<InGameGroupUIController>()) {
        if (!marker->object->IsActive())
            continue;
        game.PressAt(game.PlaceOf(*marker));
        game.Frame();
        ASSERT_TRUE(camera.TemporaryFollowedGroup);
        marker->Hide();
        game.Frame();
        EXPECT_FALSE(camera.TemporaryFollowedGroup);
        game.Release();
        return;
    }
    FAIL() << "no group has a marker";
}

// The advice after a race names a moment by this distance.
TEST(RaceScreen, TellsHowFarItIsToTheFinish) {
    RaceInPlay game;
    const Map& map = game.TheRace().Map;
    const auto shown = [&] { return std::stof(game.Find<Text>("distanceLeft").text); };
    const float miles = Helpers::KilometersInMilesIfNecessary(map.StaticData->DistanceKM);
    game.Step(1);
    EXPECT_NEAR(shown(), miles, 1);
    game.Controller().SetFastForwardingSpeed(2);
    const float half = map.FinishingLine->Position.x / 2;
    const Cyclist& leader = *game.TheRace().PlayerLeader;
    game.WaitUntil([&] { return leader.Group()->GroupBegining() > half; }, 600);
    game.Step(1);
    EXPECT_NEAR(shown(), miles / 2, 1);
}

// On a generated road sprints and summits have no names of their own.
TEST(GateArch, SaysWhatAGateWithoutANameIs) {
    StartedGame game;
    EtapeGateStaticData gate;
    gate.Type = EtapeGateType::GATE_TYPE_MOUNTAIN_4;
    EXPECT_EQ(SignOf(gate), "Summit");
    gate.Type = EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT;
    EXPECT_EQ(SignOf(gate), "Sprint");
    gate.Name = "Cap Sorelle";
    EXPECT_EQ(SignOf(gate), "Cap Sorelle");
}

TEST(RaceScreen, TakesOrdersDuringThePause) {
    RaceInPlay game;
    game.WaitForCard(OFFENSIVE_ESCAPE_FROM_PELOTON);
    game.Back();
    game.Step(0.5);
    ASSERT_TRUE(game.Controller().IsPaused());
    const int steps = game.TheRace().StepsDone();
    game.TapAt(game.PlaceOf(game.Card(OFFENSIVE_ESCAPE_FROM_PELOTON)));
    game.Step(2);
    EXPECT_EQ(game.TheRace().StepsDone(), steps);
    EXPECT_EQ(game.TheRace().PlayerLeader->Action(), OFFENSIVE_ESCAPE_FROM_PELOTON);
    game.Back();
    game.Step(1);
    EXPECT_GT(game.TheRace().StepsDone(), steps);
}

TEST(RaceScreen, LeavesEachRiderThePlaceOfTheResult) {
    RaceInPlay game;
    game.Controller().SetFastForwardingSpeed(12);
    const auto isIn = [](const Cyclist* rider) { return rider->Finished; };
    const auto& riders = game.TheRace().PlayerCyclists;
    game.WaitUntil([&] { return std::any_of(riders.begin(), riders.end(), isIn); }, 600);
    const std::vector<int>& result = game.TheRace().Map.LastGateData().Ranking;
    int compared = 0;
    for (const Cyclist* rider : riders) {
        const auto place = std::find(result.begin(), result.end(), rider->AssignedId);
        if (place == result.end())
            continue;
        EXPECT_EQ(game.Name(*rider).object->ById("labelValue")->Get<Text>()->text,
                  Helpers::GetRankText(int(place - result.begin()) + 1));
        ++compared;
    }
    EXPECT_GT(compared, 0);
}

// Riders roll on behind the finish; the rankings use the seconds at the line.
TEST(RaceScreen, MeasuresNoGapBehindTheFinish) {
    RaceInPlay game;
    const Race& race = game.TheRace();
    const float finish = race.Map.FinishingLine->Position.x;
    for (Cyclist* rider : std::vector(race.Cyclists)) {
        const bool isOwn = &rider->Team == &race.PlayerLeader->Team;
        rider->SetPosition({finish + (isOwn ? -60.0f : -5.0f), rider->Position().y});
    }
    game.WaitUntil([&] { return race.GroupManager.Groups.front()->GroupEnding() > finish + 1; });
    for (Cyclist* rider : std::vector(race.Cyclists))
        if (rider->Finished)
            rider->SetPosition({finish + 300, rider->Position().y});
    game.Step(1.5);
    int minutes = 0, seconds = 0;
    ASSERT_EQ(std::sscanf(game.Find<Text>("LabelDistanceGroupAhead").text.c_str(), "%d'%d''",
                          &minutes, &seconds),
              2);
    EXPECT_GT(minutes * 60 + seconds, 0);
    EXPECT_LE(minutes * 60 + seconds, 60 * 3.5f);
    EXPECT_FALSE(game.Find("gapBehind").IsActive()) << "the peloton is ahead, too";
}

TEST(RaceScreen, StartsEachBoosterOnce) {
    RaceInPlay game({BoosterType::BOOSTER_TYPE_1_CANNONBALL});
    const auto buttons = game.TheApp().FindAll<InGameBoosterButton>();
    const Vector2 full = game.PlaceOf(*buttons[0]), empty = game.PlaceOf(*buttons[1]);
    const RaceBoosters& boosters = game.TheRace().Boosters;
    game.TapAt(empty);
    EXPECT_TRUE(game.Controller().Orders().empty());
    game.TapAt(full);
    game.Step(0.5);
    EXPECT_TRUE(boosters.IsOngoing(BoosterType::BOOSTER_TYPE_1_CANNONBALL));
    game.TapAt(full);
    game.Controller().SetFastForwardingSpeed(12);
    game.WaitUntil([&] { return !boosters.IsOngoing(BoosterType::BOOSTER_TYPE_1_CANNONBALL); });
    game.Step(0.5);
    game.TapAt(full);
    EXPECT_EQ(game.Controller().Orders().size(), 1u);
}

TEST(RaceScreen, IgnoresCardsWhileTheTeamRidesByItself) {
    RaceInPlay game;
    game.WaitForCard(OFFENSIVE_ESCAPE_FROM_PELOTON);
    const Object& mark = game.Find("autoplayMark");
    EXPECT_FALSE(mark.IsActive());
    game.TheRace().ToggleAutoplay();
    EXPECT_TRUE(mark.IsActive());
    game.TapAt(game.PlaceOf(game.Card(OFFENSIVE_ESCAPE_FROM_PELOTON)));
    game.Carry(OFFENSIVE_ESCAPE_FROM_PELOTON,
               game.PlaceOf(game.Name(*game.TheRace().PlayerLeader)));
    for (const Cyclist* rider : game.TheRace().PlayerCyclists)
        EXPECT_THAT(rider->Action(), testing::Not(testing::AnyOf(OFFENSIVE_ESCAPE_FROM_PELOTON,
                                                                 OFFENSIVE_TRY_ESCAPE)));
}

// Both have the same place on the screen.
TEST(RaceScreen, ShowsAGateLongerThanWhatTheTeamBeginsByItself) {
    RaceInPlay game;
    game.TheRace().ToggleAutoplay();
    const Cyclist* leader = game.TheRace().PlayerLeader;
    const Object& gate = game.Find("GateApproachingNotification");
    const Object& action = game.Find("ActionAutoPlayNotification");
    game.Controller().gateAhead.Raise(leader, &game.TheRace().Map.LastGateData());
    ASSERT_TRUE(gate.IsActive());
    const auto begin = [&](CyclistActionType type) {
        game.Controller().actionStarted.Raise({type, leader, false});
    };
    begin(GROUP_MAKE_A_PACELINE);
    EXPECT_TRUE(gate.IsActive());
    EXPECT_FALSE(action.IsActive());
    game.Step(3);
    begin(GROUP_MAKE_A_PACELINE);
    EXPECT_TRUE(action.IsActive());
    game.Step(0.5);
    begin(GROUP_SLIPSTREAM);
    EXPECT_EQ(action.opacity, 1) << "it blinks";
}

// With random taps, drags and keys, and phone calls at any time.
TEST(RaceScreen, MonkeyFindsNothingWrong) {
    RaceInPlay game;
    Monkey monkey(game, 5);
    int racesLeft = 0;
    for (int step = 1; step <= 1500; ++step) {
        if (!GameplayController::Instance()) {
            game.WaitForScene("MainMenu");
            game.StartRace();
            ++racesLeft;
        }
        monkey.Play(1);
        if (step % 50 == 0) {
            game.TheApp().Pause(true);
            game.TheApp().Pause(false);
        }
    }
    EXPECT_GT(racesLeft, 0);
}

} // namespace
} // namespace Kwy
