#pragma once

#include <string>

// What screens and popups ask of features that lie above them, and which source answers.
namespace Kwy::Neighbours {

// menu/KWYScreenManager.cpp: the backend may close a part of the game.
bool IsOpen(const std::string& screenLabel);
// shop/offers/RunningPromotions.cpp: some promotions begin when the player leaves a screen.
void CheckForPromotionsAtExit(const std::string& screenLabel);

} // namespace Kwy::Neighbours
