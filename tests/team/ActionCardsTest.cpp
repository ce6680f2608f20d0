#include "TeamGame.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "player/PlayerStateData.h"
#include "race/RideAll.h"
#include "race/ai/Objectives.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/setup/SetupParts.h"
#include "team/ActionsLevelingManager.h"
#include "team/UpgradePopup.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace Kwy {

using enum CyclistActionType;
using Effects = PlayerRaceEffects;

constexpr int HIGHEST = 10;

// What a card's popup says of an effect at the present level; -1: nothing.
static float Shown(CyclistActionType action, const std::string& effect) {
    const ActionLevelingData& card =
        *ActionsLevelingManager::Instance().GetActionData_AllowNull(action);
    const auto popup = ModalManager::Find<UpgradePopup>();
    popup->SetDataForAction(card, card.Level < HIGHEST ? UpgradePopup::Kind::OFFER
                                                       : UpgradePopup::Kind::AT_MAXIMUM);
    const std::string name = Localized("ID_ACTION_UPGRADE_EFFECT_" + effect);
    for (const Text* text : popup->object->FindAll<Text>())
        if (text->text == name)
            return std::stof(text->object->Parent()->ById("value")->Get<Text>()->text);
    return -1;
}

static float Saved(float factor) { // of the energy that he would use without the effect
    return 100 - 100 / factor;
}

// What a card's popup says of each level must be true in the race, also with the camp's help.
TEST(ActionCards, PromiseWhatTheRaceKeeps) {
    const struct {
        CyclistActionType action;
        const char* effect;
        float (*inRace)(const Effects&);
        float tolerance = 0.1f;
    } PROMISES[] = {
        {OFFENSIVE_ESCAPE_FROM_PELOTON, "LONGER_ATTACK",
         [](const Effects& e) { return 100 * (e.EscapeDistanceFromPeloton - 1); }},
        {OFFENSIVE_ESCAPE_FROM_PELOTON, "ENERGY_COST",
         [](const Effects& e) { return Saved(e.ActionUpgrade_Escape_Energy); }, 1.2f},
        {OFFENSIVE_ESCAPE_FROM_PELOTON, "ACCELERATION_SPEED",
         [](const Effects& e) { return 100 * e.EscapeSpeedFromPeloton; }},
        {SPRINTING_ATTACK_WITH_TRAIN, "FORMATION_FASTER",
         [](const Effects& e) { return 100 * (e.TrainFormationSpeed - 1); }},
        {SPRINTING_ATTACK_WITH_TRAIN, "ENERGY_COST",
         [](const Effects& e) { return Saved(e.ActionUpgrade_CreateTrain_Energy); }, 1.2f},
        {GROUP_MAKE_A_PACELINE, "FORMATION_FASTER",
         [](const Effects& e) { return 100 * (e.PacelineFormationSpeed - 1); }},
        {GROUP_MAKE_A_PACELINE, "ENERGY_COST",
         [](const Effects& e) { return Saved(e.ActionUpgrade_Paceline_Energy); }, 1.2f},
        {RECOVER_BRING_SUPPLIES, "CARAVAN_CLOSER",
         [](const Effects& e) { return 100 * (e.SuppliesCloserToPeloton - 1); }},
        {RECOVER_BRING_SUPPLIES, "ACTION_IS_FASTER",
         [](const Effects& e) { return 100 * e.ActionUpgrade_BringSuppliesAvailableAfter; }},
        {RECOVER_BRING_SUPPLIES, "MORE_SUPPLIES",
         [](const Effects& e) { return 100 * (e.SuppliesEnergy - 1); }},
        {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, "ENERGY_COST",
         [](const Effects& e) { return Saved(e.ActionUpgrade_Catch_Energy); }, 1.2f},
        {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, "RIDERS_SLOWED",
         [](const Effects& e) { return float(e.RidersSlowedDown); }},
        {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, "SLOW_EFFECT",
         [](const Effects& e) { return 100 * (1 - e.SlowedDownGroupSpeed); }},
        {GROUP_SLIPSTREAM, "SHIFTS_ENERGY",
         [](const Effects& e) { return Saved(e.ActionUpgrade_Slipstream_Energy); }, 1.2f},
        // In miles. A tile is a hundred metres long.
        {SPRINTING_SPRINT_BEHIND_SOMEONE, "ACCELERATION_DISTANCE",
         [](const Effects& e) {
             return float(e.TilesBeforeWhereSprintWithTeammatePossible - 80) / 10 / 1.61f;
         },
         0.12f},
        {SPRINTING_SPRINT_BEHIND_SOMEONE, "ENERGY_COST",
         [](const Effects& e) { return Saved(e.ActionUpgrade_SprintWithTeammate_Energy); }, 1.2f},
        // A share of the seconds until he is slow.
        {RECOVER_AWAIT_NEXT_GROUP, "IDLE_SPEED",
         [](const Effects& e) { return Saved(e.ActionUpgrade_Wait_Speed); }, 1.2f},
        {RECOVER_AWAIT_NEXT_GROUP, "RESTORING_ENERGY",
         [](const Effects& e) { return Saved(e.ActionUpgrade_Wait_Energy); }, 1.2f},
    };
    TeamGame game;
    for (const int help : {0, 3}) { // points that the camp adds
        if (help)
            game.Give({{"benefit_s_action_energy_cost", help},
                       {"benefit_s_action_slow_effect", help},
                       {"benefit_s_action_acceleration_distance", help},
                       {"benefit_s_action_action_is_faster", help}});
        EXPECT_EQ(CurrentPlayerEffects().EscapeDistanceFromPeloton,
                  1 + float(8 + help) / float(80 + help));
        for (const auto& promise : PROMISES) {
            int& level =
                ActionsLevelingManager::Instance().GetActionData_AllowNull(promise.action)->Level;
            for (level = 1; level < HIGHEST; ++level) {
                SCOPED_TRACE(fmt::format("{} of {} at level {} with {}", promise.effect,
                                         int(promise.action), level, help));
                EXPECT_NEAR(Shown(promise.action, promise.effect),
                            promise.inRace(CurrentPlayerEffects()), promise.tolerance);
            }
            level = 1;
        }
    }
}

// Some seconds in which a rider has only this order, while nobody follows a plan.
struct Ride {
    RaceSetup setup;
    CyclistActionType action;
    bool startsAhead; // of the peloton
    float from, seconds;
};

static float Distance(const Ride& ride) {
    Race race(ride.setup);
    const auto run = [&race](float seconds) {
        for (float time = 0; time < seconds; time += Race::STEP_SECONDS)
            race.Step();
    };
    run(15);
    Cyclist& leader = *race.PlayerLeader;
    const auto& team = leader.Team.Cyclists;
    if (ride.startsAhead) {
        const float front = race.Cyclists.front()->Position().x;
        float tiles = 20;
        for (Cyclist* rider : team)
            rider->SetPosition({front + tiles++ * race.Map.RoadElementWidthInSceneValues, 1});
        run(1.1f);
    }
    Cyclist& rider = ride.action == RECOVER_BRING_SUPPLIES ? *team[team[0] == &leader] : leader;
    for (Cyclist* other : team)
        if (other == &rider || ride.action == GROUP_MAKE_A_PACELINE)
            CyclistState::MakeAction(*other, ride.action, {});
    run(ride.from);
    const float start = rider.Position().x;
    run(ride.seconds);
    return rider.Position().x - start;
}

// The effect depends on the rider, so the popup gives its mean over the seasons.
TEST(ActionCards, MakeRidersAboutAsMuchFasterAsTheySay) {
    const struct {
        CyclistActionType action;
        const char* effect;
        float Effects::* speed;
        std::int64_t stage;
        bool startsAhead;
        float from, seconds;
    } PROMISES[] = {
        {OFFENSIVE_ESCAPE_FROM_PELOTON, "ESCAPE_SPEED", &Effects::ActionUpgrade_Escape_Speed,
         100102, false, 2, 4},
        {SPRINTING_SPRINT_BEHIND_SOMEONE, "SPRINT_SPEED",
         &Effects::ActionUpgrade_SprintWithTeammate_Speed, 100101, true, 2, 4},
        {SPRINTING_ATTACK_WITH_TRAIN, "ACTION_SPEED", &Effects::ActionUpgrade_CreateTrain_Speed,
         100101, true, 5, 15},
        {GROUP_MAKE_A_PACELINE, "RIDE_SPEED", &Effects::ActionUpgrade_Paceline_Speed, 100101, true,
         5, 15},
        {RECOVER_BRING_SUPPLIES, "ACTION_SPEED", &Effects::ActionUpgrade_Supplies_Speed, 100102,
         false, 0, 16}, // he falls back and comes up again
    };
    constexpr int SEASONS[] = {1, 3, 5};
    TeamGame game;
    for (ActionLevelingData& card : ActionsLevelingManager::Instance().ActionLevelingDataList)
        card.Level = HIGHEST;
    const Effects complete = CurrentPlayerEffects();
    const std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>> noObjectives;
    std::vector<Ride> rides;
    for (const auto& promise : PROMISES)
        for (const int season : SEASONS)
            for (const bool isFaster : {false, true}) {
                RaceSetup setup = SampleRace(promise.stage, season, 7);
                setup.Tables.AIObjectiveStaticDataList = &noObjectives;
                setup.Effects = {};
                if (isFaster)
                    setup.Effects.*promise.speed = complete.*promise.speed;
                for (StartingTeam& team : setup.Teams)
                    for (StartingRider& rider : team.Riders)
                        rider.Energy *= 6; // nobody gets too tired
                rides.push_back({std::move(setup), promise.action, promise.startsAhead,
                                 promise.from, promise.seconds});
            }
    const std::vector<float> distances = RideAll(rides, Distance);
    auto distance = distances.begin();
    for (const auto& promise : PROMISES) {
        float faster = 0;
        for (std::size_t season = 0; season < std::size(SEASONS); ++season) {
            const float before = *distance++;
            faster += 100 * (*distance++ / before - 1) / float(std::size(SEASONS));
        }
        EXPECT_NEAR(Shown(promise.action, promise.effect), faster, 2) << promise.effect;
        EXPECT_GT(faster, 1) << promise.effect;
    }
}

// The faster a rider is, the more he pays: the popup speaks of the player's best sprinter.
TEST(ActionCards, TellWhatAFasterSprintTakesInALongRace) {
    TeamGame game;
    ActionLevelingData& card = *ActionsLevelingManager::Instance().GetActionData_AllowNull(
        SPRINTING_SPRINT_BEHIND_SOMEONE);
    const auto more = [](const RaceSetup& sample) {
        RaceSetup setup = sample;
        setup.Effects = CurrentPlayerEffects();
        Race race(setup);
        float most = 0;
        for (Cyclist* rider : race.PlayerCyclists) {
            CyclistState::MakeAction(*rider, OFFENSIVE_GIVE_ALL_YOU_HAVE, {});
            most = std::max(most, 100 * (rider->LongSprintCost() - 1));
        }
        return most;
    };
    RaceSetup own = SampleRace(100101, 1, 7);
    own.Teams.front() = EnterTeam(PlayerState().TeamDataList.front());
    EXPECT_EQ(more(own), 0) << "of a card that was never improved";
    card.Level = HIGHEST;
    EXPECT_NEAR(Shown(SPRINTING_SPRINT_BEHIND_SOMEONE, "LONG_SPRINT_COST"), more(own), 0.1);
    EXPECT_LT(2 * more(own), more(SampleRace(100101, 5, 7)));
}

} // namespace Kwy
