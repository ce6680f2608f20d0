#include "base/Find.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/Sorting.h"
#include "data/GameDataManager.h"
#include "data/PromotionTables.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "shop/packs/PackRules.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

// Chooses the contents of an offer for this player, when it starts. They stay the same until it
// ends, except for a rider whom the player gets in another way.
namespace Kwy {

namespace {

constexpr int HIGHEST_LEVEL = 50;
constexpr int MOST_DIFFERENT_PARTS = 6, MOST_ADDITIONAL_PARTS = 1000;
constexpr std::size_t PREFERRED = 3; // specialities

const PerRun<Random> promotionRandom;

// The specialities of which the player has the fewest come first. Equal ones are in a random order.
std::vector<CyclistType> RarestFirst(const std::vector<CyclistType>& owned) {
    std::map<CyclistType, int> counts;
    for (const CyclistType type : owned)
        ++counts[type];
    std::vector<CyclistType> types;
    for (const auto& [type, count] : counts)
        types.push_back(type);
    promotionRandom->Shuffle(types);
    SortBy(types, [&](CyclistType type) { return counts[type]; });
    types.resize(std::min(types.size(), PREFERRED));
    return types;
}

// Chooses a rider or bike of a speciality of which the player has few. There are few time trials,
// so riders for them are chosen less often.
template <typename Item, typename TypeOf>
Item ChooseFor(const std::vector<CyclistType>& owned, const std::vector<Item>& candidates,
               TypeOf typeOf) {
    if (candidates.empty() || owned.empty())
        return nullptr;
    std::vector<CyclistType> preferred = RarestFirst(owned);
    CyclistType first = promotionRandom->Choice(preferred);
    if (first == CyclistType::TIME_TRIALIST)
        first = promotionRandom->Choice(preferred);
    preferred.insert(preferred.begin(), first);
    for (const CyclistType type : preferred) {
        std::vector<Item> fitting;
        std::ranges::copy_if(candidates, std::back_inserter(fitting),
                             [&](const Item& item) { return typeOf(*item) == type; });
        if (!fitting.empty())
            return promotionRandom->Choice(fitting);
    }
    return promotionRandom->Choice(candidates);
}

std::vector<CyclistType> TypesOfOwnedRiders() {
    std::vector<CyclistType> types;
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        if (const CyclistPtr rider = FindCyclistStaticData(id))
            types.push_back(rider->Type);
    return types;
}

std::vector<CyclistPtr> RidersToOffer(LeagueCategory league, int forcedType) {
    std::vector<CyclistPtr> riders = RidersToWin();
    std::erase_if(riders, [league, forcedType](const CyclistPtr& rider) {
        return rider->LeagueLevel != league || (forcedType > 0 && int(rider->Type) != forcedType);
    });
    return riders;
}

int OwnedOfLeagueOrBetter(int league) {
    int count = 0;
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        if (const CyclistPtr rider = FindCyclistStaticData(id))
            count += rider->AvailableInShop && int(rider->LeagueLevel) >= league;
    return count;
}

int MeanLevelOfBestTeam() {
    const TeamDataPtr team = PlayerState().GetBestPlayerTeam();
    int sum = 0;
    if (team)
        for (const CyclistDataPtr& rider : team->Cyclists) {
            const auto benefits =
                TrainingManager::Instance().GetCurrentBenefitsForCyclist(rider->CyclistId());
            sum += benefits ? benefits->CardLevel : 1;
        }
    return team && !team->Cyclists.empty() ? sum / int(team->Cyclists.size()) : 0;
}

// How many levels a rider of that league is below the team's mean.
int LevelOffset(const PromotionStaticData& offer, int league) {
    const int offsets[] = {offer.CyclistToGive_TrainingLevelSilver_LowerThanAvg,
                           offer.CyclistToGive_TrainingLevelGold_LowerThanAvg,
                           offer.CyclistToGive_TrainingLevelPlatinum_LowerThanAvg,
                           offer.CyclistToGive_TrainingLevelDiamond_LowerThanAvg,
                           offer.CyclistToGive_TrainingLevelMaster_LowerThanAvg};
    return offsets[league - int(LeagueCategory::SILVER)];
}

// The highest league that the offer and the player's collection allow, and that still has a rider
// for him.
int ChooseLeague(const PromotionStaticData& offer) {
    constexpr int SILVER = int(LeagueCategory::SILVER), MASTER = int(LeagueCategory::MASTER);
    const int deciders[] = {
        -1, offer.CyclistToGive_RarityDeciderForGold, offer.CyclistToGive_RarityDeciderForPlatinum,
        offer.CyclistToGive_RarityDeciderForDiamond, offer.CyclistToGive_RarityDeciderForMaster};
    const int forced = offer.CyclistToGive_ForcedRarity;
    const bool isForced = forced >= SILVER && forced <= MASTER;
    for (int league = MASTER; league >= SILVER; --league)
        if ((isForced ? league == forced
                      : OwnedOfLeagueOrBetter(league - 1) >= deciders[league - SILVER]) &&
            !RidersToOffer(LeagueCategory(league), offer.CyclistToGive_ForcedType).empty())
            return league;
    return 0;
}

std::vector<BikePartItemReward> DrawParts(int count, int quality, int mostDifferent) {
    return BikeManager::RandomizeBikePartRewards(
        {.totalCountToGive = count,
         .maximumAllowedAmountOfDifferentTypes = mostDifferent,
         .forcedQuality = quality});
}

} // namespace

bool PromotionData::SetCustomDataForBikePartsNeededPromotion(const PromotionStaticData& offer) {
    BikePartsSpecialData.clear();
    const int counts[] = {offer.BikePartsToGive_Quality1, offer.BikePartsToGive_Quality2,
                          offer.BikePartsToGive_Quality3};
    for (int quality = 1; quality <= 3; ++quality)
        for (const BikePartItemReward& drawn :
             DrawParts(counts[quality - 1], quality, MOST_DIFFERENT_PARTS)) {
            auto* same = FindBy(BikePartsSpecialData, &BikePartItemReward::Item, drawn.Item);
            if (!same)
                BikePartsSpecialData.push_back(drawn);
            else
                same->Quantity += drawn.Quantity;
        }
    if (BikePartsSpecialData.empty())
        Log::Warning("PromotionData::SetCustomDataForBikePartsNeededPromotion - no bike parts "
                     "needed");
    return !BikePartsSpecialData.empty();
}

bool PromotionData::SetCustomDataForGivingBike(const PromotionStaticData& offer) {
    std::vector<BikePtr> bikes;
    for (const BikePtr& bike : GameDataManager::Instance().BikesStaticDataList)
        if (int(bike->Rarity) == offer.BikeToGive_ForcedRarity &&
            (offer.CyclistToGive_ForcedType < 0 ||
             int(bike->Speciality) == offer.CyclistToGive_ForcedType))
            bikes.push_back(bike);
    std::vector<CyclistType> owned;
    for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
        owned.push_back(bike->StaticData->Speciality);
    const BikePtr chosen =
        ChooseFor(owned, bikes, [](const BikeStaticData& bike) { return bike.Speciality; });
    BikeIdDataToGive = chosen ? chosen->Id : -1;
    return chosen != nullptr;
}

bool PromotionData::SetCustomDataForGivingCyclist(const PromotionStaticData& offer) {
    const int league = ChooseLeague(offer);
    if (league == 0) { // no rider is left whom the offer may bring
        Log::Warning("PromotionData::SetCustomDataForGivingCyclist - no available cyclist to "
                     "propose!");
        return false;
    }
    if (!ChooseRider(league, offer.CyclistToGive_ForcedType))
        return false;
    int level = std::max(1, MeanLevelOfBestTeam() - LevelOffset(offer, league));
    int lowest = offer.CyclistToGive_TrainingLevelMin,
        highest = offer.CyclistToGive_TrainingLevelMax;
    if (lowest >= 0 && highest >= 1) {
        if (highest < lowest)
            std::swap(lowest, highest);
        level = promotionRandom->Between(lowest, std::max(lowest, highest - 1));
    }
    CyclistTrainingData =
        std::min(HIGHEST_LEVEL, std::max(offer.CyclistToGive_TrainingMinimum, level));
    return true;
}

bool PromotionData::ChooseRider(int league, int forcedType) {
    const CyclistPtr rider =
        ChooseFor(TypesOfOwnedRiders(), RidersToOffer(LeagueCategory(league), forcedType),
                  [](const CyclistStaticData& candidate) { return candidate.Type; });
    if (rider)
        CyclistIdDataToGive = rider->CyclistId;
    return rider != nullptr;
}

// The player may have got the rider on the market meanwhile, or on another phone.
bool PromotionData::ReplaceOwnedRider() {
    const PromotionStaticData* offer = StaticData();
    if (!offer || CyclistIdDataToGive < 1 || !RidersOfPlayer().contains(CyclistIdDataToGive))
        return true;
    const CyclistPtr before = FindCyclistStaticData(CyclistIdDataToGive);
    return before && ChooseRider(int(before->LeagueLevel), offer->CyclistToGive_ForcedType);
}

bool PromotionData::ChooseContent(const PromotionStaticData& offer) {
    bool isSomething = offer.SoftCurrencyToGive > 0 || offer.HardCurrencyToGive > 0 ||
                       offer.StaminaToGive > 0 || offer.BoostersAmountToGive > 0 ||
                       offer.SpinTokensAmountToGive > 0 || offer.ShouldGivePack();
    if (offer.BoostersAmountToGive > 0)
        BoostersSpecialData = BoostersManager::SelectNeededBoosters(offer.BoostersAmountToGive);
    if (std::max({offer.BikePartsToGive_Quality1, offer.BikePartsToGive_Quality2,
                  offer.BikePartsToGive_Quality3}) > 0)
        isSomething = SetCustomDataForBikePartsNeededPromotion(offer);
    // If the bike or the rider can't be given, there is no offer.
    if (offer.BikeToGive_ForcedRarity > 0)
        isSomething = SetCustomDataForGivingBike(offer);
    if (offer.ShouldGiveCyclist())
        isSomething = SetCustomDataForGivingCyclist(offer);
    if (offer.AdditionalBoostersAmountToGive > 0)
        AdditionalBoostersSpecialData =
            BoostersManager::SelectNeededBoosters(offer.AdditionalBoostersAmountToGive);
    if (offer.AdditionalBikePartsAmountToGive > 0)
        AdditionalBikePartsSpecialData =
            DrawParts(offer.AdditionalBikePartsAmountToGive, 0, MOST_ADDITIONAL_PARTS);
    return isSomething;
}

bool PromotionData::StartPromotion(int promotionId, bool keepCurrentEndDate, bool save,
                                   bool endImmediately) {
    PromotionId = promotionId;
    const DateTime now = ServerTime::Now();
    const PromotionStaticData* offer = StaticData();
    bool isStarted = false;
    if (!offer) {
        Log::Error(fmt::format("PromotionData::StartPromotion - static data is null - cant start "
                               "promotion with id: {}",
                               promotionId));
    } else if (!endImmediately) {
        isStarted = ChooseContent(*offer);
    }
    if (!isStarted) {
        PromotionEndTime = now;
    } else {
        if (!keepCurrentEndDate)
            PromotionEndTime = now + TimeSpan::FromMinutes(offer->TimeInMinutes);
        PromotionHistory::Instance().SetLastPromotionDate(offer->Type, PromotionEndTime);
    }
    if (save)
        Player::PlayerProfile::Instance().SavePlayerStateData();
    return isStarted;
}

} // namespace Kwy
