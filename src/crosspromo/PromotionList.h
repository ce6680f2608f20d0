#pragma once

#include "crosspromo/Promotion.h"
#include "engine/Task.h"

#include <string>
#include <vector>

namespace Kwy::CrossPromo {

// Where the list is, and whether each step is logged. With `useOrbituneInitFromPlugin` the
// advertising itself sets up the backend's client, with the address and key named here.
struct PromotionSource {
    bool useOrbituneInitFromPlugin = false;
    std::string orbituneServerAddress, orbituneAppId;
    std::string orbituneFileLabelWithCrossPromoConfig = "LarkvaneCrossPromoConfig";
    int orbituneFileVersion = 168;
    bool loggingEnabled = false;
};

// Reads the list from the backend, and the pictures of running promotions. The phone keeps the
// list, and loads it again when it has changed. Pictures of promotions that are over are deleted.
// Without an answer, or without promotions, `ready` is not called.
Task FetchPromotions(PromotionSource source, Callback<void(std::vector<Promotion>)> ready);

} // namespace Kwy::CrossPromo
