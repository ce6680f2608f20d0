#pragma once

#include "crosspromo/Promotion.h"
#include "engine/Task.h"

#include <string>
#include <vector>

namespace Kwy::CrossPromo {

// Where the list is, and whether each step is logged. Where the game has not set up the backend's
// client, the advertising does so itself, with the address and key named here.
struct PromotionSource {
    bool useOrbituneInitFromPlugin = false;
    std::string orbituneServerAddress, orbituneAppId;
    std::string orbituneFileLabelWithCrossPromoConfig = "LarkvaneCrossPromoConfig";
    int orbituneFileVersion = 168;
    bool loggingEnabled = false;
};

// Asks the backend for the list and for the pictures of those that are live now. The list is kept
// on the phone, and loaded again when it has changed; pictures of those that are over go. Without
// an answer, or with nothing to show, nobody is called.
Task FetchPromotions(PromotionSource source, Callback<void(std::vector<Promotion>)> ready);

} // namespace Kwy::CrossPromo
