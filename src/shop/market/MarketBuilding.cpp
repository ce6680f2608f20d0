#include "shop/market/MarketBuilding.h"

#include "base/Numbers.h"
#include "data/LocalizationManager.h"
#include "player/ICampHandlerService.h"
#include "runtime/ServiceLocator.h"

#include <algorithm>

namespace Kwy {

MarketBuilding::MarketBuilding(MarketType market)
    : type(market == MarketType::BIKE ? "hall" : "utilities") {}

static const ICampHandlerService& Camp() {
    return *ServiceLocator::Instance().Camp;
}

// Without the building the market can't be opened. Its offers are then those of level 1.
int MarketBuilding::Level() const {
    return std::max(1, Camp().PlayerOwnedBuildingLevel(type));
}

int MarketBuilding::Slots() const {
    return int(Nearest(Camp().GetCustomInfluenceOfMaxBuildingLevel(type)));
}

int MarketBuilding::OpenSlots() const {
    return int(Nearest(Camp().GetCustomInfluenceOfCurrentBuildingLevel(type, 0)));
}

std::string MarketBuilding::LabelThatOpens(int slot) const {
    return Camp().GetBuildingIdWhereCustomInfluenceIsEqualOrAbove(type, float(slot));
}

std::string MarketBuilding::WhatOpens(int slot) const {
    const std::string label = LabelThatOpens(slot);
    return Localized(Camp().GetNameLocId(label)) + " " + std::to_string(Camp().GetLevel(label));
}

} // namespace Kwy
