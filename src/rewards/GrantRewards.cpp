#include "rewards/GrantRewards.h"

#include "data/ItemDatabase.h"
#include "engine/App.h"
#include "runtime/Globals.h"
#include "shop/packs/PacksController.h"
#include "team/BikeManager.h"

namespace Kwy {

constexpr int MOST_DIFFERENT_PARTS = 5;

// Its pack opens as soon as it is there, also when that is at the next start.
WHEN_PAID("CompetitionReward") {
    PacksController::OpenWaitingPacks(reward.source);
    co_return;
}

void GrantRewards(const RewardGrant& grant, const std::string& name,
                  Callback<void(std::vector<BikePartItemReward>)> callback) {
    const std::vector<BikePartItemReward> parts =
        BikeManager::RandomizeBikePartRewards({grant.bikeParts, MOST_DIFFERENT_PARTS});
    ItemsCollection items;
    if (grant.softCurrency > 0)
        items[Globals::SOFT_KEY] = grant.softCurrency;
    if (grant.hardCurrency > 0)
        items[Globals::HARD_KEY] = grant.hardCurrency;
    if (const auto pack = ItemDatabase::Instance().FindShopPack(grant.packName))
        items[pack->Label()] = 1;
    items = BikeManager::ParseBikeRewardsToItemsCollection(parts, std::move(items));
    Player::Owe({name, std::move(items), {}, "CompetitionReward", {}},
                App::Current().Runner().Bind([parts, callback](Player::Payment payment) {
                    callback(payment == Player::Payment::ARRIVED
                                 ? parts
                                 : std::vector<BikePartItemReward>());
                }));
}

} // namespace Kwy
