#pragma once // open to all folders

#include "player/OwedRewards.h"
#include "team/BikePartItemReward.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Kwy {

struct RewardGrant {
    std::uint32_t softCurrency = 0, hardCurrency = 0;
    int bikeParts = 0;    // drawn by what the career has reached
    std::string packName; // the id of its name, as the tables have it; empty for none
};

// Gives the player what he has earned, all of it or, should the game end before, all of it later.
// The name says what it is for: one name is paid once, for ever. The callback gets the parts that
// were drawn; none if another phone may have drawn others, or if the payment waits.
void GrantRewards(const RewardGrant& grant, const std::string& name,
                  Callback<void(std::vector<BikePartItemReward>)> callback);

} // namespace Kwy
