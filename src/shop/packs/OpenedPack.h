#pragma once

#include "base/PerRun.h"
#include "engine/Task.h"
#include "shop/packs/ShopPackReward.h"

#include <functional>
#include <string>

namespace Kwy {

// A paid pack, until the player has turned its cards.
struct OpenedPack {
    std::string nameLocId;
    LeagueCategory rarity = LeagueCategory::ANY;
    bool buy10 = false;
    bool waitsForOtherPopups = false;
    ShopPackReward reward;
};

// Shows the cards of a pack when its turn has come, and ends when the player has confirmed them. A
// popup of the menu does so; a simulated player without a menu puts himself in its place.
extern const PerRun<std::function<Task(OpenedPack)>> TurnCards;

} // namespace Kwy
