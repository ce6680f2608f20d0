#include "team/SellingRules.h"

#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "menu/KWYScreenManager.h"
#include "player/AmountLeft.h"
#include "player/EventRecord.h"
#include "player/MultiplayerStateData.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr std::size_t FEWEST_RIDERS_TO_SELL_ONE = 6;

const char* NameOf(SellingCyclistsBlockers blocker) {
    constexpr const char* NAMES[] = {"NONE",
                                     "USED_IN_CAREER",
                                     "CURRENTLY_TRAINED",
                                     "HIS_BIKE_CURRENTLY_UPGRADED",
                                     "ASSIGNED_IN_TEAMSET",
                                     "LAST_OF_5_RIDERS",
                                     "ASSIGNED_TO_CLUB_EVENT",
                                     "FEATURED_CYCLIST_IN_CYCLIST_EVENT",
                                     "BIKE_ITSELF_CURRENTLY_UPGRADED",
                                     "BIKE_PAIRED_WITH_RIDER"};
    return NAMES[int(blocker)];
}

// Teams that are not unlocked yet don't count.
int TeamOfCyclist(int cyclistId) {
    const auto& teams = PlayerState().TeamDataList;
    const std::size_t usable = std::min(
        teams.size(), std::size_t(std::max(0, PlayerInventory::Instance().LastUnlockedTeamSlot())));
    const auto end = teams.begin() + std::ptrdiff_t(usable);
    const auto found = std::find_if(teams.begin(), end, [cyclistId](const TeamDataPtr& team) {
        return team &&
               std::ranges::any_of(team->Cyclists, [cyclistId](const CyclistDataPtr& rider) {
                   return rider->CyclistId() == cyclistId;
               });
    });
    return found == end ? 0 : int(found - teams.begin()) + 1;
}

// A rider who can be won in the player's rider event must not be sold meanwhile.
static bool IsStarOfEvent(int cyclistId) {
    const GameDataManager& data = GameDataManager::Instance();
    const auto record = MultiplayerState().FindRecord(MultiplayerStateData::CYCLIST_EVENT);
    const CyclistEventStaticData* event =
        record ? FindEvent(data.CyclistEventsStaticDataList, record->EventId()) : nullptr;
    return event && std::any_of(event->EtapesList->begin(), event->EtapesList->end(),
                                [cyclistId](const auto& stage) {
                                    return stage->RewardCyclistId == cyclistId;
                                });
}

SellingCyclistsBlockers CanSellCyclist(int cyclistId) {
    if (Neighbours::RidesForClan(cyclistId))
        return SellingCyclistsBlockers::ASSIGNED_TO_CLUB_EVENT;
    if (IsStarOfEvent(cyclistId))
        return SellingCyclistsBlockers::FEATURED_CYCLIST_IN_CYCLIST_EVENT;
    if (TrainingManager::Instance().IsCyclistInTraining(cyclistId))
        return SellingCyclistsBlockers::CURRENTLY_TRAINED;
    if (TeamOfCyclist(cyclistId) > 0)
        return SellingCyclistsBlockers::ASSIGNED_IN_TEAMSET;
    if (PlayerInventory::Instance().GetOwnedCyclists().size() < FEWEST_RIDERS_TO_SELL_ONE)
        return SellingCyclistsBlockers::LAST_OF_5_RIDERS;
    return SellingCyclistsBlockers::NONE;
}

SellingCyclistsBlockers CanSellBike(const BikeData& bike) {
    return bike.UpgradeData.IsCurrentlyBeingUpgraded || BikeManager::IsPartOwed(bike)
               ? SellingCyclistsBlockers::BIKE_ITSELF_CURRENTLY_UPGRADED
           : bike.PairedCyclistId > 0 ? SellingCyclistsBlockers::BIKE_PAIRED_WITH_RIDER
                                      : SellingCyclistsBlockers::NONE;
}

std::string NameOfSale(const BikeData& bike) {
    return fmt::format("SoldBike_{}_{}", bike.GeneratedBikeId,
                       std::int64_t(bike.UpgradeData.DateOfGrantingUpgrade.UnixSeconds()));
}

static bool TellThatItIsSold(bool isSold) {
    if (const auto menu = isSold ? KWYScreenManager::Instance() : nullptr)
        menu->DisappearingMessageModal()->Setup(Localized("ID_SALE_WAITS_FOR_COINS"));
    return isSold;
}

bool TellIfSold(int cyclistId) {
    const auto card = PlayerInventory::Instance().GetOwnedCyclist(cyclistId);
    return TellThatItIsSold(card && Player::AmountLeft(card->Label()) < 1);
}

bool TellIfSold(const BikeData& bike) {
    return TellThatItIsSold(Player::IsOwed(NameOfSale(bike)));
}

bool IsBikeInAnyTeam(const BikeData& bike) {
    const int rider = bike.PairedCyclistId;
    return rider > 0 &&
           (TeamOfCyclist(rider) > 0 || IsStarOfEvent(rider) || Neighbours::RidesForClan(rider));
}

} // namespace Kwy
