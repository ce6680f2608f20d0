#pragma once

#include "team/TeamGame.h"

namespace Kwy {

// A player who opens packs.
struct ShopGame : TeamGame {
    using TeamGame::TeamGame;

    bool HasOpenPack();
    void TurnCards();  // all that lie face down
    void ClaimPacks(); // waits for one, and turns and confirms page by page until none follows
};

} // namespace Kwy
