#include "shop/packs/PackRules.h"

#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "shop/packs/PacksController.h"
#include "team/BikeManager.h"

#include <algorithm>

namespace Kwy {

constexpr int LOWEST = int(LeagueCategory::BRONZE), HIGHEST = int(LeagueCategory::MASTER);

int ChanceOf(const ShopPackItem& pack, LeagueCategory rarity) {
    const std::uint32_t chances[LEAGUE_CATEGORIES] = {0,
                                                      pack.BronzeCardProbability,
                                                      pack.SilverCardProbability,
                                                      pack.GoldCardProbability,
                                                      pack.PlatinumCardProbability,
                                                      pack.DiamondCardProbability,
                                                      pack.MasterCardProbability};
    return int(rarity) >= LOWEST && int(rarity) <= HIGHEST ? int(chances[int(rarity)]) : 0;
}

int ChanceOf(const ShopPackItem& pack, CyclistType speciality) {
    switch (speciality) {
    case CyclistType::SPRINTER:
        return int(pack.SprinterCardProbability);
    case CyclistType::CLIMBER:
        return int(pack.ClimberCardProbability);
    case CyclistType::ROULEUR:
        return int(pack.RoulerCardProbability);
    case CyclistType::BAROUDEUR:
        return int(pack.BarouderCardProbability);
    case CyclistType::PUNCHER:
        return int(pack.PuncherCardProbability);
    case CyclistType::DOMESTIQUE:
        return int(pack.DomestiqueCardProbability);
    case CyclistType::TIME_TRIALIST:
        return int(pack.TimeTrialistCardProbability);
    case CyclistType::THE_LEAD_OUT_MAN:
        return int(pack.LeadOutManCardProbability);
    default:
        return 0;
    }
}

LeagueCategory GetPossibleRarity(const ShopPackItem& pack, bool getHighestRarity,
                                 bool secondRarity) {
    const auto has = [&pack](int rarity) { return ChanceOf(pack, LeagueCategory(rarity)) != 0; };
    const int first = getHighestRarity ? HIGHEST : LOWEST,
              last = getHighestRarity ? LOWEST : HIGHEST;
    const int step = getHighestRarity ? -1 : 1;
    if (!secondRarity) {
        for (int rarity = first; rarity != last + step; rarity += step)
            if (has(rarity))
                return LeagueCategory(rarity);
        return LeagueCategory::ANY;
    }
    // The second of the first two neighbouring rarities that the pack has; if there are none, the
    // last rarity.
    for (int rarity = first; rarity != last - step; rarity += step)
        if (has(rarity) && has(rarity + step))
            return LeagueCategory(rarity + step);
    return LeagueCategory(last);
}

bool ConditionsMet(const ShopPackItem& pack, bool isPreviousPackAvailable) {
    const ShopPackItem* last = &pack;
    for (const auto& other : ItemDatabase::Instance().GetShopPacksList())
        if (other->IsBikePack == pack.IsBikePack && other->OrderOnScreen >= last->OrderOnScreen)
            last = other.get();
    return PacksController::RarityConditionsMet(
        LeagueCategory(pack.RequiredLeagueOfOwnedCyclistsToSeePack),
        int(pack.RequiredAmountOfOwnedCyclistsToSeePack), pack.IsBikePack, LowestRarity(pack),
        isPreviousPackAvailable, last == &pack);
}

static std::set<int> OwnedRiders() {
    const std::vector<int> bought = PlayerInventory::Instance().BoughtCyclistsIds();
    return {bought.begin(), bought.end()};
}

int CountOwned(LeagueCategory atLeast, bool bikes) {
    if (bikes) {
        const auto& owned = BikeManager::Instance().BikesDataList();
        return int(std::ranges::count_if(owned, [atLeast](const BikeDataPtr& bike) {
            return bike->StaticData->Rarity >= atLeast;
        }));
    }
    const std::set<int> owned = OwnedRiders();
    const auto& riders = GameDataManager::Instance().CyclistsStaticDataList;
    return int(std::ranges::count_if(riders, [&](const CyclistPtr& rider) {
        return rider->LeagueLevel >= atLeast && owned.contains(rider->CyclistId);
    }));
}

bool PacksController::RarityConditionsMet(LeagueCategory requiredLeague, int requiredAmount,
                                          bool isBikePack, LeagueCategory highestProbableRarity,
                                          bool isPreviousPackAvailable, bool isLastPack) {
    const auto hasEnough = [=] {
        return CountOwned(requiredLeague, isBikePack) >= std::max(requiredAmount, 1);
    };
    if (isBikePack)
        return hasEnough();
    const std::set<int> owned = OwnedRiders();
    const bool anyRarity = isLastPack || highestProbableRarity == LeagueCategory::ANY;
    const auto& riders = GameDataManager::Instance().CyclistsStaticDataList;
    const bool isSomebodyLeft = std::ranges::any_of(riders, [&](const CyclistPtr& rider) {
        return (anyRarity || rider->LeagueLevel == highestProbableRarity) &&
               !owned.contains(rider->CyclistId);
    });
    return isSomebodyLeft && (!isPreviousPackAvailable || hasEnough());
}

std::set<int> RidersOfPlayer() {
    std::set<int> riders = OwnedRiders();
    for (const Player::OwedReward& reward : PlayerState().Owed.entries) {
        riders.insert(reward.note["cyclist"].IntOr(0)); // whose card is still to come; 0: none
        for (const auto& [label, amount] : reward.items)
            if (const auto rider = ItemDatabase::Instance().GetCyclistItemByItemName(label))
                riders.insert(rider->CyclistId);
    }
    return riders;
}

std::vector<CyclistPtr> RidersToWin() {
    std::set<int> taken = RidersOfPlayer();
    for (const int id : RidersOnOffer())
        taken.insert(id);
    std::vector<CyclistPtr> riders = GameDataManager::Instance().CyclistsStaticDataList;
    std::erase_if(riders, [&taken](const CyclistPtr& rider) {
        return !rider->AvailableInShop || taken.contains(rider->CyclistId);
    });
    return riders;
}

static bool MayHold(const ShopPackItem& pack, const CyclistStaticData& rider) {
    return ChanceOf(pack, rider.LeagueLevel) > 0 && ChanceOf(pack, rider.Type) > 0;
}

std::vector<CyclistPtr> RidersToWin(const ShopPackItem& pack) {
    std::vector<CyclistPtr> riders = RidersToWin();
    std::erase_if(riders, [&pack](const CyclistPtr& rider) { return !MayHold(pack, *rider); });
    return riders;
}

bool HasSignedAll(const ShopPackItem& pack) {
    const std::set<int> signedOnes = RidersOfPlayer();
    const auto& riders = GameDataManager::Instance().CyclistsStaticDataList;
    return std::ranges::none_of(riders, [&](const CyclistPtr& rider) {
        return rider->AvailableInShop && MayHold(pack, *rider) &&
               !signedOnes.contains(rider->CyclistId);
    });
}

} // namespace Kwy
