#include "base/Find.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "menu/RateAppHelper.h"
#include "online/OrbituneManager.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "team/BikeManager.h"
#include "team/SellingRules.h"
#include "team/TeamData.h"
#include "team/TeamFreshness.h"
#include "team/TrainingManager.h"
#include "team/Wording.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>

// How riders and bikes come to the player, and what he gets for those that he sells. The price of a
// sale is an order: it is paid once, even if the game is killed in between, and the other changes
// follow the payment.
namespace Kwy {

namespace {

constexpr const char *GIVEN_RIDER = "GivenRider", *SOLD_RIDER = "SoldCyclist",
                     *SOLD_BIKE = "SoldBike";

// The part of its cost that the player gets back; none without a rule.
std::optional<float> ShareOf(const std::vector<SellingRewardStaticData>& rules,
                             LeagueCategory rarity) {
    for (const SellingRewardStaticData& rule : rules)
        if (rule.Rarity == rarity)
            return rule.RewardAsCostPercentage;
    return {};
}

std::uint32_t PartOf(float share, std::int64_t cost) {
    return std::uint32_t(Up(share * float(cost)));
}

ItemsCollection Coins(std::uint32_t amount) {
    ItemsCollection coins;
    if (amount > 0)
        coins[Globals::SOFT_KEY] = amount;
    return coins;
}

void Refuse(const std::string& text, const ErrorCallback& errorCallback, bool isError = true) {
    if (isError)
        Log::Error(text);
    else
        Log::Warning(text);
    errorCallback(std::make_shared<Error>(text));
}

void ReportReward(const std::string& what, std::uint32_t coins) {
    const int level = PlayerState().Level();
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("Selling:" + what + ":Soft", coins);
    analytics.Design(fmt::format("Selling:{}:Soft_XP_{:02}", what, level), coins);
}

// Checks first whether it can still be sold: another phone may have sold it, or so many others that
// this one must stay.
Task Sell(std::function<bool()> isStillForSale, Player::OwedReward reward,
          std::function<void()> report, Callback<> callback, ErrorCallback errorCallback) {
    try {
        co_await TeamFreshness::Instance().BeSure();
    } catch (const FailedAnswer& failed) {
        errorCallback(failed.error);
        co_return;
    }
    if (!isStillForSale()) {
        Refuse(reward.source + " is no longer for sale", errorCallback, false);
        co_return;
    }
    const std::uint32_t coins = reward.items.ValueOr(Globals::SOFT_KEY, 0);
    const std::string thing = reward.source;
    Player::Owe(std::move(reward), OrbituneManager::Instance().Bind([=](Player::Payment payment) {
        if (payment == Player::Payment::REFUSED || payment == Player::Payment::WAITS) {
            errorCallback(std::make_shared<Error>("The sale was not paid yet"));
            return;
        }
        if (coins > 0)
            Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, Globals::SOFT_KEY, coins,
                                                 "Reward", thing);
        report();
        callback();
    }));
}

// If the answer was lost, the second order has the same name and gives no second card.
Task Give(CyclistPtr rider, std::string card, std::shared_ptr<const Entities::Item> training,
          int trainingLevel, int bikeLevel, Callback<> callback, ErrorCallback errorCallback) {
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.ShowWaitingPopup(true);
    std::optional<FailedAnswer> failed;
    try {
        Answer<Player::Payment> paid;
        Player::Owe({"", {{card, 1}, {*training->Label, 1}}, {}, GIVEN_RIDER, rider->CyclistId},
                    paid);
        const Player::Payment payment = co_await paid;
        if (payment == Player::Payment::REFUSED || payment == Player::Payment::WAITS)
            throw FailedAnswer{std::make_shared<Error>("The rider has not come yet")};
        Answer<> trained;
        TrainingManager::Instance().SetHigherTrainingLevelAsDefaultForCyclist(
            rider->CyclistId, trainingLevel, *training, trained, trained);
        co_await trained;
        if (bikeLevel >= 1) {
            Answer<> saved;
            BikeManager::Instance().CreateNewBikeData(rider->LeagueLevel, rider->Type, saved, saved,
                                                      bikeLevel, rider->CyclistId);
            co_await saved;
        }
    } catch (const FailedAnswer& failure) {
        failed = failure;
    }
    backend.ShowWaitingPopup(false);
    if (failed) {
        errorCallback(failed->error);
        co_return;
    }
    RateAppHelper::HandleCyclist(rider->LeagueLevel);
    callback();
}

} // namespace

void OrbituneManager::GiveCyclist(int cyclistId, int trainingLevel, int bikeLevel,
                                  Callback<> callback, ErrorCallback errorCallback) {
    const std::string name = "CyclistManageHelper::GiveCyclist - ";
    if (PlayerInventory::Instance().GetOwnedCyclist(cyclistId))
        return Refuse(fmt::format("{}player already have cyclist with id: {}", name, cyclistId),
                      errorCallback, false);
    const auto card = ItemDatabase::Instance().GetCyclistItemByID(cyclistId);
    if (!card)
        return Refuse(fmt::format("{}there is no item for cyclist with id: {}", name, cyclistId),
                      errorCallback);
    const CyclistPtr rider = FindCyclistStaticData(cyclistId);
    if (!rider)
        return Refuse(fmt::format("{}there is no cyclist static data for cyclist with id: {}", name,
                                  cyclistId),
                      errorCallback);
    const auto& leagues = TrainingManager::Instance().TrainingStaticDataList;
    const std::size_t league = std::size_t(int(rider->LeagueLevel) - 1);
    if (league >= leagues.size() || trainingLevel < 1 ||
        std::size_t(trainingLevel) > leagues[league].size())
        return Refuse(fmt::format("{}wrong training level: {}", name, trainingLevel),
                      errorCallback);
    Start(Give(rider, card->Label(), leagues[league][std::size_t(trainingLevel - 1)].Item,
               trainingLevel, bikeLevel, std::move(callback), std::move(errorCallback)));
}

std::uint32_t OrbituneManager::GetSellingCyclistReward(int cyclistId) {
    const CyclistPtr rider = FindCyclistStaticData(cyclistId);
    if (!rider)
        return 0;
    const auto share =
        ShareOf(GameDataManager::Instance().SellingCyclistsRewards, rider->LeagueLevel);
    if (!share) {
        Log::Error(fmt::format("Could not find sell config for cyclist id: {}", cyclistId));
        return 0;
    }
    TrainingManager& trainings = TrainingManager::Instance();
    const TrainingBenefitsPtr benefits = trainings.GetCurrentBenefitsForCyclist(cyclistId);
    const std::size_t level = std::size_t(benefits ? benefits->CardLevel : 1);
    const std::size_t league = std::size_t(int(rider->LeagueLevel) - 1);
    std::int64_t trained = 0;
    if (league < trainings.TrainingStaticDataList.size()) {
        const TrainingManager::LevelList& levels = trainings.TrainingStaticDataList[league];
        for (std::size_t i = 0; i < std::min(level, levels.size()); ++i)
            trained += levels[i].SoftCurrencyPrice();
    }
    return PartOf(*share, rider->EstimatedValueInSoftCurrency) + PartOf(*share, trained);
}

std::uint32_t OrbituneManager::GetSellingBikeReward(std::shared_ptr<BikeData> bikeData) {
    if (!bikeData)
        return 0;
    const GameDataManager& data = GameDataManager::Instance();
    const LeagueCategory rarity = bikeData->StaticData->Rarity;
    const auto share = ShareOf(data.SellingBikesRewards, rarity);
    if (!share) {
        Log::Error(std::string("Could not find sell config for bike rarity: ") + RarityKey(rarity));
        return 0;
    }
    std::int64_t upgraded = 0;
    for (const BikeUpgradeStaticData& row : data.BikeUpgradesStaticDataList)
        if (row.Rarity == rarity && row.Level <= bikeData->GetCurrentUpgradeLevelOfPart(row.Type))
            upgraded += row.Price_SoftCurrency;
    return PartOf(*share, bikeData->StaticData->Cost_SoftCurrency) + PartOf(*share, upgraded);
}

void OrbituneManager::SellCyclist(int cyclistId, Callback<> callback, ErrorCallback errorCallback,
                                  bool giveRewards) {
    const std::string name = "CyclistManageHelper::SellCyclist - ";
    const CyclistPtr rider = FindCyclistStaticData(cyclistId);
    if (!rider)
        return Refuse(fmt::format("{}error, no CyclistStaticData for id: {}", name, cyclistId),
                      errorCallback);
    const auto card = PlayerInventory::Instance().GetOwnedCyclist(cyclistId);
    if (!card)
        return Refuse(fmt::format("{}error, no CyclistItem for id: {} - maybe player doesn't own "
                                  "that cyclist!",
                                  name, cyclistId),
                      errorCallback);
    if (const auto blocker = CanSellCyclist(cyclistId); blocker != SellingCyclistsBlockers::NONE)
        return Refuse(name + "not selling - cyclist blocked because: " + NameOf(blocker),
                      errorCallback, false);

    const std::uint32_t coins = giveRewards ? GetSellingCyclistReward(cyclistId) : 0;
    const auto benefits = TrainingManager::Instance().GetCurrentBenefitsForCyclist(cyclistId);
    const auto report = [=, level = benefits ? benefits->CardLevel : 1] {
        if (!giveRewards)
            return;
        Analytics& analytics = *Phone::Current().analytics;
        analytics.Design("Selling:Sold");
        analytics.Design(std::string("Selling:SoldRarity:") + RarityKey(rider->LeagueLevel));
        analytics.Design(fmt::format("Selling:SoldLevel:{}", level));
        analytics.Design("Selling:SoldLevelAsValue", level);
        ReportReward("SellRewards", coins);
    };
    // The order takes the rider's card as its price, so no rider is sold twice.
    const auto isStillForSale = [cyclistId] {
        return PlayerInventory::Instance().GetOwnedCyclist(cyclistId) &&
               CanSellCyclist(cyclistId) == SellingCyclistsBlockers::NONE;
    };
    Start(Sell(isStillForSale, {"", Coins(coins), {{card->Label(), 1}}, SOLD_RIDER, cyclistId},
               report, std::move(callback), std::move(errorCallback)));
}

WHEN_PAID(SOLD_RIDER) {
    const int cyclistId = reward.note.ToInt();
    co_await BikeManager::Instance().BeLoaded();
    Answer<> unpaired;
    BikeManager::Instance().TakeBike(cyclistId, unpaired, unpaired);
    co_await unpaired;
    Answer<> forgotten;
    TrainingManager::Instance().DeleteCyclistTrainingData(cyclistId, forgotten, forgotten);
    co_await forgotten;
    OrbituneManager::Instance().ClearCyclistStatistics(cyclistId);
    // He may be in a team that a later level opens.
    for (const TeamDataPtr& team : PlayerState().TeamDataList) {
        const std::vector<int> riders = team->GetCyclistIdsArray();
        if (Contains(riders, cyclistId))
            team->Reset();
    }
}

void OrbituneManager::SellBike(std::shared_ptr<BikeData> bikeData, Callback<> callback,
                               ErrorCallback errorCallback, bool giveRewards) {
    if (!bikeData)
        return Refuse("CyclistManageHelper::SellBike - bikeData or bikeStaticData is null!",
                      errorCallback);
    if (const auto blocker = CanSellBike(*bikeData); blocker != SellingCyclistsBlockers::NONE)
        return Refuse(std::string("CyclistManageHelper::SellBike - not selling - bike blocked "
                                  "because: ") +
                          NameOf(blocker),
                      errorCallback, false);
    const std::uint32_t coins = giveRewards ? GetSellingBikeReward(bikeData) : 0;
    const auto report = [=, rarity = bikeData->StaticData->Rarity] {
        if (!giveRewards)
            return;
        Analytics& analytics = *Phone::Current().analytics;
        analytics.Design("Selling:SoldBike");
        analytics.Design(std::string("Selling:SoldBikeRarity:") + RarityKey(rarity));
        ReportReward("SellBikeRewards", coins);
    };
    const int id = bikeData->GeneratedBikeId;
    const auto isStillForSale = [id] {
        const BikeDataPtr bike = BikeManager::Instance().GetBikeData(id);
        return bike && CanSellBike(*bike) == SellingCyclistsBlockers::NONE;
    };
    Start(Sell(isStillForSale, {NameOfSale(*bikeData), Coins(coins), {}, SOLD_BIKE, id}, report,
               std::move(callback), std::move(errorCallback)));
}

WHEN_PAID(SOLD_BIKE) {
    co_await BikeManager::Instance().BeLoaded();
    if (const BikeDataPtr bike = BikeManager::Instance().GetBikeData(reward.note.ToInt())) {
        Answer<> deleted;
        BikeManager::Instance().DeleteBikeData(bike, deleted, deleted);
        co_await deleted;
    }
}

} // namespace Kwy
