#pragma once

#include "team/TeamGame.h"

namespace Kwy {

// A test's player who opens packs.
struct ShopGame : TeamGame {
    using TeamGame::TeamGame;

    bool HasOpenPack();
    void TurnCards();  // turns all cards that are not turned yet
    void ClaimPacks(); // waits for a pack, turns its cards and confirms them, until none follows
};

} // namespace Kwy
