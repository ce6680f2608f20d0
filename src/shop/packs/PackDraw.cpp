#include "shop/packs/PackDraw.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "runtime/ServiceLocator.h"
#include "shop/packs/Chance.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/PacksController.h"
#include "shop/packs/PlayerBehaviourDataService.h"
#include "team/BikeManager.h"

#include <algorithm>
#include <iterator>
#include <type_traits>

// What is in a pack when it is opened. Riders and bikes are drawn alike, first the rarity and then
// the speciality; but a rider joins a team once, and bikes may come twice.
namespace Kwy {

namespace {

constexpr int RIDERS_IN_TEN = 10;
constexpr int MOST_DIFFERENT_PARTS = 6;
constexpr std::uint32_t COINS_WITHOUT_ANY_RIDER = 10000;

// The last speciality gets what the others leave of the chances.
constexpr CyclistType SPECIALITIES[] = {CyclistType::SPRINTER,      CyclistType::CLIMBER,
                                        CyclistType::ROULEUR,       CyclistType::BAROUDEUR,
                                        CyclistType::PUNCHER,       CyclistType::DOMESTIQUE,
                                        CyclistType::TIME_TRIALIST, CyclistType::THE_LEAD_OUT_MAN};

using Riders = std::vector<CyclistPtr>;
using Bikes = std::vector<BikePtr>;

LeagueCategory RarityOf(const CyclistStaticData& rider) {
    return rider.LeagueLevel;
}
LeagueCategory RarityOf(const BikeStaticData& bike) {
    return bike.Rarity;
}
CyclistType SpecialityOf(const CyclistStaticData& rider) {
    return rider.Type;
}
CyclistType SpecialityOf(const BikeStaticData& bike) {
    return bike.Speciality;
}

template <typename Cards>
Cards OfRarity(const Cards& cards, LeagueCategory rarity) {
    Cards found;
    std::ranges::copy_if(cards, std::back_inserter(found),
                         [rarity](const auto& card) { return RarityOf(*card) == rarity; });
    return found;
}

template <typename Cards>
Cards OfSpeciality(const Cards& cards, CyclistType speciality) {
    Cards found;
    std::ranges::copy_if(cards, std::back_inserter(found), [speciality](const auto& card) {
        return SpecialityOf(*card) == speciality;
    });
    return found;
}

// The first purchase of some packs gives the best rarity that is in them.
bool GivesBest(const ShopPackItem& pack, bool buy10) {
    const auto& behaviour = ServiceLocator::Instance().PlayerBehaviour;
    return pack.GiveBestOnFirstTry && !buy10 && behaviour &&
           !behaviour->WasPackPurchasedEver(pack.NameLocId);
}

LeagueCategory DrawRarity(const ShopPackItem& pack) {
    const double roll = Chance::Current().Roll();
    int total = 0;
    for (int rarity = int(LeagueCategory::BRONZE); rarity <= int(LeagueCategory::MASTER); ++rarity)
        if (roll < (total += ChanceOf(pack, LeagueCategory(rarity))))
            return LeagueCategory(rarity);
    return LeagueCategory::ANY;
}

CyclistType DrawSpeciality(const ShopPackItem& pack) {
    const double roll = Chance::Current().Roll();
    int total = 0;
    for (const CyclistType speciality : SPECIALITIES)
        if (roll < (total += ChanceOf(pack, speciality)))
            return speciality;
    return CyclistType::THE_LEAD_OUT_MAN;
}

template <typename Cards>
Cards FirstRarityLeft(const Cards& cards, LeagueCategory excluded, bool fromTheTop) {
    for (int step = 0; step < LEAGUE_CATEGORIES - 1; ++step) {
        const int rarity =
            fromTheTop ? int(LeagueCategory::MASTER) - step : int(LeagueCategory::BRONZE) + step;
        if (LeagueCategory(rarity) == excluded)
            continue;
        if (Cards found = OfRarity(cards, LeagueCategory(rarity)); !found.empty())
            return found;
    }
    return {};
}

// Draws a rarity and a speciality, and keeps the cards that have them.
template <typename Cards>
Cards Narrow(const ShopPackItem& pack, const Cards& cards, LeagueCategory excluded, bool isFirst) {
    constexpr bool ARE_RIDERS = std::is_same_v<Cards, Riders>;
    LeagueCategory rarity = LeagueCategory::ANY;
    if (!isFirst) {
        rarity = DrawRarity(pack);
        if (!ARE_RIDERS && rarity == LeagueCategory::ANY)
            rarity = LeagueCategory::BRONZE;
    }
    const CyclistType speciality = DrawSpeciality(pack);

    Cards left = rarity == excluded ? Cards() : OfRarity(cards, rarity);
    if (isFirst || rarity == excluded || (ARE_RIDERS && left.empty()))
        left = FirstRarityLeft(cards, excluded, isFirst);
    Cards found = OfSpeciality(left, speciality);
    if (ARE_RIDERS)
        for (const CyclistType other : SPECIALITIES)
            if (found.empty())
                found = OfSpeciality(left, other);
    return found;
}

// If all ten cards have the lowest rarity, the first one is replaced by a better one.
template <typename Cards, typename DrawOne>
Cards DrawCards(const ShopPackItem& pack, bool buy10, DrawOne drawOne, const char* complaint) {
    Cards cards;
    const auto take = [&](LeagueCategory excluded) {
        const Cards found = drawOne(cards, excluded);
        if (found.empty())
            return false;
        cards.push_back(Chance::Current().Choice(found));
        return true;
    };
    const int wanted = buy10 ? RIDERS_IN_TEN : 1;
    for (int i = 0; i < wanted; ++i)
        take(LeagueCategory::ANY);
    const LeagueCategory lowest = LowestRarity(pack);
    if (buy10 && !cards.empty() && OfRarity(cards, lowest).size() == cards.size() && take(lowest))
        cards.erase(cards.begin());
    if (int(cards.size()) < wanted)
        Log::Warning(complaint);
    return cards;
}

std::vector<NewBike> DrawBikes(const ShopPackItem& pack, bool buy10) {
    Bikes all = GameDataManager::Instance().BikesStaticDataList;
    std::erase_if(all, [&pack](const BikePtr& bike) {
        return !bike->AvailableInShop || ChanceOf(pack, bike->Rarity) == 0 ||
               ChanceOf(pack, bike->Speciality) == 0;
    });
    const auto drawOne = [&](const Bikes&, LeagueCategory excluded) {
        return Narrow(pack, all, excluded, GivesBest(pack, buy10));
    };
    std::vector<NewBike> bikes;
    for (const BikePtr& bike : DrawCards<Bikes>(pack, buy10, drawOne, "Not enough bikes selected!"))
        bikes.push_back({bike, BikeManager::NewGeneratedId()});
    return bikes;
}

// The estimated value of a random rider of the pack's best rarity.
std::uint32_t DrawCoinsInsteadOfRider(const ShopPackItem& pack) {
    const Riders best =
        OfRarity(GameDataManager::Instance().CyclistsStaticDataList, HighestRarity(pack));
    return best.empty()
               ? COINS_WITHOUT_ANY_RIDER
               : std::uint32_t(Chance::Current().Choice(best)->EstimatedValueInSoftCurrency);
}

std::uint32_t DrawAmount(const std::vector<ShopPackItem::CurrencyChance>& table) {
    const double roll = Chance::Current().Roll();
    double total = 0;
    for (const auto& [amount, percent] : table)
        if (roll <= (total += percent))
            return std::uint32_t(Nearest(amount));
    return 0;
}

CyclistPtr ForceSprinter(LeagueCategory rarity) {
    const Riders sprinters = OfSpeciality(OfRarity(RidersToWin(), rarity), CyclistType::SPRINTER);
    if (sprinters.empty())
        return nullptr;
    const double last = double(sprinters.size()) - 1;
    return sprinters[std::size_t(Nearest(Chance::Current().Roll() * last * 0.01))];
}

} // namespace

Riders GenerateCyclistRewardedSlow(const ShopPackItem& pack, bool searchInDifferentCategories,
                                   bool buy10) {
    const Riders all = RidersToWin(pack);
    const auto drawOne = [&](const Riders& drawn, LeagueCategory excluded) {
        Riders left = all;
        std::erase_if(left, [&drawn](const CyclistPtr& rider) { return Contains(drawn, rider); });
        const bool isFirst = GivesBest(pack, buy10);
        if (searchInDifferentCategories)
            return Narrow(pack, left, excluded, isFirst);
        left = OfRarity(left, isFirst ? HighestRarity(pack) : DrawRarity(pack));
        return OfSpeciality(left, DrawSpeciality(pack));
    };
    return DrawCards<Riders>(pack, buy10, drawOne, "Not enough cyclists selected!");
}

CyclistPtr ForceBronzeSprinter() {
    return ForceSprinter(LeagueCategory::BRONZE);
}
CyclistPtr ForceSilverSprinter() {
    return ForceSprinter(LeagueCategory::SILVER);
}

ShopPackReward PacksController::GetRandomRewardForSelectedCard(const ShopPackItem& pack,
                                                               bool buy10) {
    ShopPackReward reward;
    if (!pack.IsBikePack) {
        reward.cyclistData = GenerateCyclistRewardedSlow(pack, true, buy10);
        if (reward.cyclistData.empty())
            reward.additionalSoftCurrencyInsteadOfCyclist = DrawCoinsInsteadOfRider(pack);
    }
    reward.bikeParts = BikeManager::RandomizeBikePartRewards(
        {int(pack.MaxNumberOfBikeParts), MOST_DIFFERENT_PARTS});
    reward.softCurrency = DrawAmount(pack.SoftCurrencyRewards);
    if (pack.IsBikePack)
        reward.bikeData = DrawBikes(pack, buy10);
    reward.hardCurrency = DrawAmount(pack.HardCurrencyRewards);
    return reward;
}

} // namespace Kwy
