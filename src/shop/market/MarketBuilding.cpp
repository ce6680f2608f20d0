#include "shop/market/MarketBuilding.h"

#include "career/CareerStateData.h"
#include "data/GameDataManager.h"

#include <algorithm>

namespace Kwy {

constexpr int SLOTS = 3;

// Until the camp stands, the career says how far the scouts get around.
int MarketBuilding::Level() const {
    const CompetitionStatePtr race =
        GameDataManager::Instance().CareerStateData().GetLastUnlockedCompetition();
    return std::max(1, race ? race->SeasonNumber : 1);
}

int MarketBuilding::Slots() const {
    return SLOTS;
}

int MarketBuilding::OpenSlots() const {
    return SLOTS;
}

} // namespace Kwy
