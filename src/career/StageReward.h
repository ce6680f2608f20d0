#pragma once

#include "data/BikePartItemReward.h"

#include <memory>
#include <vector>

namespace Kwy {

class EtapeData;
struct OpenResult;

// What so many stars of a run pay. A star pays its first reward only once, and later a smaller one.
// A run without a star pays a little, too.
struct StarsReward {
    int coins = 0, experience = 0, bikeParts = 0;
};
StarsReward RewardForStars(const EtapeData& stage, int stars, int starsBefore);

// All that the result of a career stage pays: the camp adds coins, and the bike parts are random.
struct StageReward {
    int coins = 0, fromMerchShop = 0, fromTechnology = 0, experience = 0;
    std::vector<BikePartItemReward> bikeParts;

    int AllCoins() const { return coins + fromMerchShop + fromTechnology; }
};
// The first call draws the parts and keeps them with the result: a restart must not change them.
StageReward RewardForResult(OpenResult& result, const std::shared_ptr<EtapeData>& stage);

} // namespace Kwy
