#pragma once

#include "menu/KWYScreenManager.h"

#include <functional>

namespace Kwy {

// For news that may arrive anywhere in the game: runs `tell` in the menu, once its turn has come.
// It waits during a race, and until the next visit if its turn did not come.
void TellInTurn(std::function<void()> tell,
                KWYScreenManager::Turn turn = KWYScreenManager::Turn::LAST);

// A popup is open, or about to open.
bool IsMenuBusy();

} // namespace Kwy
