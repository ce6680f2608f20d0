#pragma once

#include <string>

// What screens and popups ask of features that stand below them in the house.
namespace Kwy::Neighbours {

bool IsOpen(const std::string& screenLabel); // the backend may close a part of the game

// Some promotions begin when the player leaves a screen.
void CheckForPromotionsAtExit(const std::string& screenLabel);

} // namespace Kwy::Neighbours
