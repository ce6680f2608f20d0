#include "deeds/Deeds.h"

#include "online/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "team/UpgradeSlots.h"

namespace Kwy {
namespace {

constexpr CyclistActionType SLIPSTREAM = CyclistActionType::GROUP_SLIPSTREAM;
constexpr int RIDER = 1, SPARE_RIDER = 2; // the second rides in no team

TrainingManager& Trainings() {
    return TrainingManager::Instance();
}
BikeManager& Bikes() {
    return BikeManager::Instance();
}
BikeDataPtr Bike() {
    return Bikes().GetBikeData(RIDER);
}

void Train(DeedGame&) {
    Trainings().TrainCyclist(FindCyclistStaticData(RIDER), false, {}, {});
}
void ImprovePedals(DeedGame&) {
    Bikes().UpgradeBike(Bike(), BikePartType::PEDAL, {}, {});
}
void ImproveSlipstream(DeedGame&) {
    ActionsLevelingManager::Instance().UpgradeAction(SLIPSTREAM, {}, {});
}

void GiveParts(DeedGame& game) {
    GiveMoney(game);
    game.Give(GetUpgradePriceItemsCollection(*Bikes().GetNextUpgrade(Bike(), BikePartType::PEDAL)));
}

void ImproveSparePedals(DeedGame& game) {
    GiveParts(game);
    Bikes().UpgradeBike(Bikes().GetBikeData(SPARE_RIDER), BikePartType::PEDAL, {}, {});
}

void SellRider(DeedGame&) {
    OrbituneManager::Instance().SellCyclist(SPARE_RIDER, {}, {}, true);
}
void FreeBike(DeedGame&) {
    Bikes().TakeBike(SPARE_RIDER, {}, {});
}
void SellBike(DeedGame&) {
    OrbituneManager::Instance().SellBike(Bikes().GetBikeData(SPARE_RIDER), {}, {}, true);
}
template <int RIDER_ID, int PLACE = 0>
void PickRider(DeedGame&) {
    PlayerState().ReplaceCyclist(0, PLACE,
                                 std::make_shared<CyclistData>(FindCyclistStaticData(RIDER_ID)));
}
void TrainSpareRider(DeedGame&) {
    Trainings().TrainCyclist(FindCyclistStaticData(SPARE_RIDER), false, {}, {});
}
void RideSpareBike(DeedGame&) {
    Bikes().ChangeBike(SPARE_RIDER, SPARE_RIDER, {}, {});
}
// While a sale still waits for its payment, he uses what he has sold.
template <void (*SELL)(DeedGame&), void (*USE)(DeedGame&)>
void SellAndUse(DeedGame& game) {
    SELL(game);
    game.Step(2);
    if (!PlayerState().Owed.entries.empty())
        USE(game);
}

const DeedRows TEAM{
    {"training", GiveMoney, Train},
    {"training by five levels", GiveMoney,
     [](DeedGame&) { Trainings().TrainCyclist(FindCyclistStaticData(RIDER), true, {}, {}); }},
    {"training's end for cash", After<GiveMoney, Train>,
     [](DeedGame&) { Trainings().SpeedUpTraining(RIDER, {}, {}); }, Comes::CHEAPER_LATER},
    {"training that is done", After<GiveMoney, Train, 5>,
     [](DeedGame&) { Trainings().FinishTraining(RIDER, {}, {}); }},
    {"bike's part", GiveParts, ImprovePedals},
    {"bike's part for cash", After<GiveParts, ImprovePedals>,
     [](DeedGame&) { Bikes().SpeedUpBikeUpgrade(Bike(), {}, {}); }, Comes::CHEAPER_LATER},
    {"bike's part that is done", After<GiveParts, ImprovePedals, 5>,
     [](DeedGame&) { Bikes().FinishBikeUpgrade(Bike(), {}, {}); }},
    {"action", GiveMoney, ImproveSlipstream},
    {"action's end for cash", After<GiveMoney, ImproveSlipstream>,
     [](DeedGame&) { ActionsLevelingManager::Instance().SpeedUpUpgrade(SLIPSTREAM, {}, {}); },
     Comes::CHEAPER_LATER},
    {"action that is done", After<GiveMoney, ImproveSlipstream, 24>,
     [](DeedGame&) { ActionsLevelingManager::Instance().FinishUpgrade(SLIPSTREAM, {}, {}); }},
    {"slot for trainings", GiveMoney,
     [](DeedGame&) {
         UpgradeSlotsService::UnlockWithHardCurrency(
             *UpgradeSlotsService::GetUpgradeSlot(UpgradeSlotType::TRAINING, 2), {}, {});
     }},
    {"place for a team", GiveMoney,
     [](DeedGame&) { PlayerInventory::Instance().BuyNextTeamSlot({}, {}); }},
    {"sold rider", BringNothing, SellRider},
    {"sold rider whose bike is in the workshop", ImproveSparePedals, SellRider},
    {"sold rider who then trains", GiveMoney, SellAndUse<SellRider, TrainSpareRider>},
    {"sold rider who then joins the team", PickRider<4>,
     SellAndUse<SellRider, PickRider<SPARE_RIDER, 1>>},
    {"sold bike", FreeBike, SellBike},
    {"sold bike that then gets a rider", FreeBike, SellAndUse<SellBike, RideSpareBike>},
    {"changed bikes", BringNothing, [](DeedGame&) { Bikes().ChangeBike(3, 4, {}, {}); }},
    {"changed rider", BringNothing, PickRider<SPARE_RIDER>},
};

} // namespace
} // namespace Kwy
