#pragma once

#include "menu/KWYScreenManager.h"

#include <functional>

namespace Kwy {

// For what has arrived, wherever the player is by then: runs `tell` in the menu, once its turn has
// come. What comes during a race, or has not had its turn before the next one, waits for him.
void TellInTurn(std::function<void()> tell,
                KWYScreenManager::Turn turn = KWYScreenManager::Turn::LAST);

// Something of that is open, or due right now.
bool IsMenuBusy();

} // namespace Kwy
