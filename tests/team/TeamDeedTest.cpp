#include "data/GameDataManager.h"
#include "integration/OrbituneManager.h"
#include "modules/camp/CampDataHandler.h"
#include "modules/camp/UpgradePopup.h"
#include "modules/sponsors/SponsorsHandler.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/MortalGame.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "team/UpgradeSlots.h"

#include <fmt/format.h>

#include <map>
#include <set>

// Everything that a player can do with his team and his camp. A phone may die between any two
// requests: what he was doing is then done or not, and never half, so he has what he has paid for,
// and has paid for no more. And however often he taps, it happens once.

namespace Kwy {
namespace {

using CampBuilder::TheCamp;

constexpr CyclistActionType SLIPSTREAM = CyclistActionType::GROUP_SLIPSTREAM;
constexpr int SPARE_RIDER = 2; // rides in no team

struct Belongings {
    std::map<std::string, std::uint32_t> items;
    std::set<std::string> team; // riders, bikes and actions with their levels
    bool operator==(const Belongings&) const = default;
};

void PrintTo(const Belongings& owned, std::ostream* out) {
    for (const auto& [label, amount] : owned.items)
        *out << label << " x" << amount << ", ";
    for (const std::string& one : owned.team)
        *out << one << ", ";
}

Belongings Owned() {
    Belongings owned;
    for (const auto& [label, amount] : *PlayerInventory::Instance().GetInventory())
        if (amount > 0)
            owned.items[label] = amount;
    TrainingManager& trainings = TrainingManager::Instance();
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        owned.team.insert(fmt::format("rider {} of level {}{}", id,
                                      trainings.GetCurrentBenefitsForCyclist(id)->CardLevel,
                                      trainings.IsCyclistInTraining(id) ? " in training" : ""));
    for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList()) {
        const BikeUpgradeData& parts = bike->UpgradeData;
        owned.team.insert(fmt::format("bike {} of {} with pedals {}{}", bike->GeneratedBikeId,
                                      bike->PairedCyclistId, parts.Levels[0],
                                      parts.IsCurrentlyBeingUpgraded ? " in the workshop" : ""));
    }
    const ActionLevelingData& action =
        *ActionsLevelingManager::Instance().GetActionData_AllowNull(SLIPSTREAM);
    owned.team.insert(
        fmt::format("slipstream {} on the way to {}", action.Level, action.TargetLevel));
    const auto& teams = PlayerState().TeamDataList;
    owned.team.insert(fmt::format("{} leads the team", teams[0]->GetCyclistIdsArray()[0]));
    // The levels of houses and technologies are things of the inventory.
    for (const auto& all : {TheCamp()->GetBuildings(), TheCamp()->GetTechnologies()})
        for (const auto& one : all)
            if (one->IsCurrentlyUpgrading())
                owned.team.insert("builders at " + one->GetType());
    for (const auto& house : TheCamp()->GetBuildings())
        if (TheCamp()->IsBuildingUnlocked(house->GetType()))
            owned.team.insert(house->GetType() + " is open");
    owned.team.insert("sponsor " + PlayerProfile::Instance().GetSignedSponsor());
    return owned;
}

using Operation = std::function<void(Callback<>, ErrorCallback)>;

void Train(Callback<> done, ErrorCallback failed) {
    TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(1), false, done, failed);
}
void ImprovePedals(Callback<> done, ErrorCallback failed) {
    BikeManager& bikes = BikeManager::Instance();
    bikes.UpgradeBike(bikes.GetBikeData(1), BikePartType::PEDAL, done, failed);
}
void ImproveAction(Callback<> done, ErrorCallback failed) {
    ActionsLevelingManager::Instance().UpgradeAction(SLIPSTREAM, done, failed);
}

// The camp calls nobody back: what it has ordered shows in it.
void BuildHall(Callback<> done, ErrorCallback) {
    TheCamp()->GetBuilding("training_ground")->StartUpgrade();
    done();
}
void StudyWheels(Callback<> done, ErrorCallback) {
    TheCamp()->GetTechnologies().front()->StartUpgrade();
    done();
}
void SignSponsor(Callback<> done, ErrorCallback) {
    Sponsors::TheSponsors()->Sign(*Sponsors::TheSponsors()->GetSponsorsConfigs().front());
    done();
}

struct Deed {
    const char* name;
    Operation before; // what must have happened
    double hoursLater;
    Operation operation;
};

void PrintTo(const Deed& deed, std::ostream* out) {
    *out << deed.name;
}

const Deed DEEDS[] = {
    {"Train", {}, 0, Train},
    {"TrainFiveLevels",
     {},
     0,
     [](auto done, auto failed) {
         TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(1), true, done, failed);
     }},
    {"EndTrainingEarly", Train, 0,
     [](auto done, auto failed) { TrainingManager::Instance().SpeedUpTraining(1, done, failed); }},
    {"ClaimTraining", Train, 5,
     [](auto done, auto failed) { TrainingManager::Instance().FinishTraining(1, done, failed); }},
    {"ImprovePedals", {}, 0, ImprovePedals},
    {"EndPedalsEarly", ImprovePedals, 0,
     [](auto done, auto failed) {
         BikeManager& bikes = BikeManager::Instance();
         bikes.SpeedUpBikeUpgrade(bikes.GetBikeData(1), done, failed);
     }},
    {"ImproveAction", {}, 0, ImproveAction},
    {"EndActionEarly", ImproveAction, 0,
     [](auto done, auto failed) {
         ActionsLevelingManager::Instance().SpeedUpUpgrade(SLIPSTREAM, done, failed);
     }},
    {"BuySlot",
     {},
     0,
     [](auto done, auto failed) {
         UpgradeSlotsService::UnlockWithHardCurrency(
             *UpgradeSlotsService::GetUpgradeSlot(UpgradeSlotType::TRAINING, 2), done, failed);
     }},
    {"SellRider",
     {},
     0,
     [](auto done, auto failed) {
         OrbituneManager::Instance().SellCyclist(SPARE_RIDER, done, failed, true);
     }},
    {"SellBike",
     [](auto done, auto failed) { BikeManager::Instance().TakeBike(SPARE_RIDER, done, failed); }, 0,
     [](auto done, auto failed) {
         OrbituneManager::Instance().SellBike(BikeManager::Instance().GetBikeData(SPARE_RIDER),
                                              done, failed, true);
     }},
    {"SwapBikes",
     {},
     0,
     [](auto done, auto failed) { BikeManager::Instance().ChangeBike(3, 4, done, failed); }},
    {"ReplaceRider",
     {},
     0,
     [](auto done, auto) {
         PlayerState().ReplaceCyclist(
             0, 0, std::make_shared<CyclistData>(FindCyclistStaticData(SPARE_RIDER)));
         done();
     }},
    {"BuildHouse", {}, 0, BuildHall},
    {"EndHouseEarly", BuildHall, 0,
     [](auto done, auto) {
         TheCamp()->GetBuilding("training_ground")->SpeedupUpgrade();
         done();
     }},
    {"ClaimTechnology", StudyWheels, 5,
     [](auto done, auto) {
         TheCamp()->GetTechnologies().front()->SpeedupUpgrade();
         done();
     }},
    {"EmptyHouse",
     {},
     5.5,
     [](auto done, auto) {
         TheCamp()->GetBuilding("march_shop")->ClaimProducedItems();
         done();
     }},
    {"OpenHouse",
     {},
     0,
     [](auto done, auto) {
         CampBuilder::BuyDoor(*TheCamp()->GetBuilding("march_shop")->GetConfig());
         done();
     }},
    {"SignSponsor", {}, 0, SignSponsor},
    {"LeaveSponsor", SignSponsor, 0,
     [](auto done, auto) {
         Sponsors::TheSponsors()->Cancel();
         done();
     }},
};

class TeamDeed : public testing::TestWithParam<Deed> {
protected:
    static void Prepare(MortalGame& game) {
        ItemsCollection items =
            GetUpgradePriceItemsCollection(*BikeManager::Instance().GetNextUpgrade(
                BikeManager::Instance().GetBikeData(1), BikePartType::PEDAL));
        items[Globals::SOFT_KEY] = 5000;
        game.Give(items);
        if (GetParam().before)
            EXPECT_TRUE(game.Do(GetParam().before));
        game.Settle();
        game.Wait(GetParam().hoursLater * 3600);
    }
};

TEST_P(TeamDeed, IsDoneOrNotWhenThePhoneDies) {
    const Deed& deed = GetParam();
    Belongings before, after;
    int changes = 0;
    {
        MortalGame game;
        Prepare(game);
        before = Owned();
        game.DieAfter(1000);
        EXPECT_TRUE(game.Do(deed.operation));
        game.Settle();
        changes = game.made;
        game.KillAndStart();
        game.Settle();
        after = Owned();
    }
    EXPECT_NE(before, after);
    for (int change = 0; change <= changes; ++change) {
        SCOPED_TRACE(fmt::format("dies after {} of {} changes", change, changes));
        MortalGame game;
        Prepare(game);
        game.DieAfter(change);
        deed.operation({}, {});
        game.Settle([&] { return game.made >= change; });
        game.KillAndStart();
        game.Settle();
        const Belongings now = Owned();
        EXPECT_TRUE(now == before || now == after) << "before: " << testing::PrintToString(before)
                                                   << "\nnow: " << testing::PrintToString(now)
                                                   << "\nafter: " << testing::PrintToString(after);
    }
}

TEST_P(TeamDeed, HappensOnceForManyTaps) {
    const auto ownedAfter = [](int taps) {
        MortalGame game;
        Prepare(game);
        for (int tap = 0; tap < taps; ++tap) {
            GetParam().operation({}, {});
            game.Frame();
        }
        game.Settle();
        return Owned();
    };
    EXPECT_EQ(ownedAfter(5), ownedAfter(1));
}

INSTANTIATE_TEST_SUITE_P(Of, TeamDeed, testing::ValuesIn(DEEDS),
                         [](const auto& deed) { return std::string(deed.param.name); });

} // namespace
} // namespace Kwy
