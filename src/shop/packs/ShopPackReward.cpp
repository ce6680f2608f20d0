#include "shop/packs/ShopPackReward.h"

#include "data/ItemDatabase.h"
#include "runtime/Globals.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"

namespace Kwy {

std::uint32_t ShopPackReward::GeneratedSoftCurrencySum() const {
    return cyclistData.empty() ? softCurrency + additionalSoftCurrencyInsteadOfCyclist
                               : softCurrency;
}

ItemsCollection ShopPackReward::GenerateItemCollection() const {
    ItemsCollection items;
    for (const CyclistPtr& rider : cyclistData)
        if (const auto card = ItemDatabase::Instance().GetCyclistItemByID(rider->CyclistId))
            items[card->Label()] = 1;
    items = BikeManager::ParseBikeRewardsToItemsCollection(bikeParts, std::move(items));
    if (const std::uint32_t coins = GeneratedSoftCurrencySum(); coins > 0)
        items[Globals::SOFT_KEY] = coins;
    if (hardCurrency > 0)
        items[Globals::HARD_KEY] = hardCurrency;
    return items;
}

void ShopPackReward::AddBikeRewardToRelationIfNeeded(Callback<> callback,
                                                     ErrorCallback errorCallback) const {
    if (bikeData.empty())
        callback();
    else
        BikeManager::Instance().CreateNewBikesData(bikeData, std::move(callback),
                                                   std::move(errorCallback));
}

Value ShopPackReward::Save() const {
    Value riders = Value::List(), parts = Value::List(), bikes = Value::List();
    for (const CyclistPtr& rider : cyclistData)
        riders.Add(rider->CyclistId);
    for (const BikePartItemReward& part : bikeParts)
        parts.Add(part.SaveToJsonObject());
    for (const NewBike& bike : bikeData)
        bikes.Add(Value::Object({{"Id", bike.row->Id}, {"GenId", bike.generatedId}}));
    return Value::Object({{"Riders", riders},
                          {"Parts", parts},
                          {"Bikes", bikes},
                          {"Soft", softCurrency},
                          {"Instead", additionalSoftCurrencyInsteadOfCyclist},
                          {"Hard", hardCurrency}});
}

ShopPackReward ShopPackReward::Load(const Value& saved) {
    ShopPackReward reward;
    for (const Value& id : saved.At("Riders").Items())
        if (const CyclistPtr rider = FindCyclistStaticData(id.ToInt()))
            reward.cyclistData.push_back(rider);
    for (const Value& part : saved.At("Parts").Items())
        reward.bikeParts.emplace_back().LoadFromJsonObject(part);
    std::erase_if(reward.bikeParts, [](const BikePartItemReward& part) { return !part.Item; });
    for (const Value& bike : saved.At("Bikes").Items())
        if (const BikePtr row = FindBikeStaticData(bike.At("Id").ToInt()))
            reward.bikeData.push_back({row, bike.At("GenId").ToInt()});
    reward.softCurrency = saved.At("Soft").ToUnsigned();
    reward.additionalSoftCurrencyInsteadOfCyclist = saved.At("Instead").ToUnsigned();
    reward.hardCurrency = saved.At("Hard").ToUnsigned();
    return reward;
}

} // namespace Kwy
