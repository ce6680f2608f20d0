#include "camp/CampDataHandler.h"
#include "player/PlayerInventory.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/TeamFreshness.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

// After a failure the game reads again all that the player owns. One of the answers comes late, and
// he goes on meanwhile: by then it is outdated.
namespace Kwy {
namespace {

constexpr int RIDER = 1;
constexpr double DAY = 24 * 3600;

TrainingManager& Trainings() {
    return TrainingManager::Instance();
}
BikeManager& Bikes() {
    return BikeManager::Instance();
}
BikeDataPtr Bike() {
    return Bikes().GetBikeData(RIDER);
}
ActionLevelingData& Action() {
    return *ActionsLevelingManager::Instance().GetActionData_AllowNull(
        CyclistActionType::GROUP_SLIPSTREAM);
}
CampBuilder::UpgradableEntityHandler& House() {
    return *CampBuilder::TheCamp()->GetBuilding("training_ground");
}

struct Change {
    const char* name;
    void (*make)();
    bool (*isThere)();
};

const Change CHANGES[] = {
    {"training", [] { Trainings().TrainCyclist(FindCyclistStaticData(RIDER), false, {}, {}); },
     [] { return Trainings().IsCyclistInTraining(RIDER); }},
    {"training that is done", [] { Trainings().FinishTraining(RIDER, {}, {}); },
     [] {
         return !Trainings().IsCyclistInTraining(RIDER) &&
                Trainings().GetCurrentBenefitsForCyclist(RIDER)->CardLevel == 2;
     }},
    {"bike's part", [] { Bikes().UpgradeBike(Bike(), BikePartType::PEDAL, {}, {}); },
     [] { return Bike()->UpgradeData.IsCurrentlyBeingUpgraded; }},
    {"bike's part that is done", [] { Bikes().FinishBikeUpgrade(Bike(), {}, {}); },
     [] { return Bike()->GetCurrentUpgradeLevelOfPart(BikePartType::PEDAL) == 2; }},
    {"changed bikes", [] { Bikes().ChangeBike(3, RIDER, {}, {}); },
     [] { return Bike()->PairedCyclistId == 3; }},
    {"action",
     [] {
         ActionsLevelingManager::Instance().UpgradeAction(Action().StaticData.ActionType, {}, {});
     },
     [] { return Action().IsUpgrading(); }},
    {"action that is done",
     [] {
         ActionsLevelingManager::Instance().FinishUpgrade(Action().StaticData.ActionType, {}, {});
     },
     [] { return Action().Level == 2; }},
    {"house", [] { House().StartUpgrade(); }, [] { return House().IsCurrentlyUpgrading(); }},
    {"house that is done", [] { House().SpeedupUpgrade(); },
     [] { return House().GetLevel() == 2; }},
    {"place for a team", [] { PlayerInventory::Instance().BuyNextTeamSlot({}, {}); },
     [] { return PlayerInventory::Instance().LastUnlockedTeamSlot() == 2; }},
};

std::vector<bool> WhatIsThere() {
    std::vector<bool> isThere;
    for (const Change& change : CHANGES)
        isThere.push_back(change.isThere());
    return isThere;
}

struct LateLook : TeamGame {
    void LookWithOneLateAnswer(const std::string& to, int number) {
        late = to;
        requestsBefore = number;
        CampBuilder::TheCamp()->ReloadCamp({});
        TheApp().Runner().Start(TeamFreshness::Instance().LookAgain());
        WaitUntil([this] { return requestsBefore < 0; });
    }

private:
    LocalBackend::Response Answer(const LocalBackend::Request& request) override {
        const bool isAsked =
            request.method == "GET" && request.target.find(late) != std::string::npos;
        if (isAsked && requestsBefore >= 0 && requestsBefore-- == 0)
            Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "", 3});
        return Backend()->Handle(request);
    }
    std::string late;
    int requestsBefore = -1;
};

TEST(LateAnswers, TakeNothingBack) {
    // Camp and team are read at the same time.
    for (const auto& [late, number] : {std::pair("/upgrades", 0),
                                       {"/upgrades", 1},
                                       {"/relations", 0},
                                       {"/relations", 1},
                                       {"/inventory", 0}}) {
        LateLook game;
        ItemsCollection money =
            GetUpgradePriceItemsCollection(*Bikes().GetNextUpgrade(Bike(), BikePartType::PEDAL));
        money["C_SOFT"] += 100000;
        money["C_HARD"] += 500;
        game.Give(money);
        for (const Change& change : CHANGES) {
            SCOPED_TRACE(fmt::format("{}, answer {} to {} is late", change.name, number, late));
            game.Wait(DAY);
            game.Step(2); // until all answers have arrived
            game.LookWithOneLateAnswer(late, number);
            change.make();
            game.WaitUntil(change.isThere, 2);
            game.Step(4);
            EXPECT_TRUE(change.isThere());
        }
        const std::vector<bool> isThere = WhatIsThere();
        game.KillAndStart();
        game.Step(5);
        EXPECT_EQ(WhatIsThere(), isThere);
    }
}

} // namespace
} // namespace Kwy
