#pragma once

#include "base/PerRun.h"
#include "engine/Task.h"
#include "shop/packs/ShopPackReward.h"

#include <functional>
#include <string>

namespace Kwy {

// A pack that is paid, whose cards the player has not turned yet.
struct OpenedPack {
    std::string nameLocId;
    LeagueCategory rarity = LeagueCategory::ANY;
    bool buy10 = false;
    bool waitsForOtherPopups = false;
    ShopPackReward reward;
};

// Shows the cards of a pack when its turn has come, and ends when the player has confirmed them.
// The menu does this by a popup; a simulated player without a menu replaces the function.
extern const PerRun<std::function<Task(OpenedPack)>> TurnCards;

} // namespace Kwy
