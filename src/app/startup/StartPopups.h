#pragma once

#include "engine/Names.h"

#include <string>

// The two popups that every part of the start may need.
namespace Kwy::StartPopups {

// "FLAT TYRE" with a line that says why. Closing it tries again. False where the scene has none.
bool ShowError(const std::string& reason, Callback<> tryAgain);
void ShowConnectionLost(bool isLost);

} // namespace Kwy::StartPopups
