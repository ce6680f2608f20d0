#pragma once

#include <string>

// Functions of later folders that screens and popups call, each with the source that defines it.
namespace Kwy::Neighbours {

// menu/KWYScreenManager.cpp: the backend may close a part of the game.
bool IsOpen(const std::string& screenLabel);
// shop/offers/RunningPromotions.cpp: some promotions begin when the player leaves a screen.
void CheckForPromotionsAtExit(const std::string& screenLabel);

} // namespace Kwy::Neighbours
