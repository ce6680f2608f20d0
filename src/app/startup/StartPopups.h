#pragma once

#include "engine/Names.h"

#include <cstdint>
#include <string>

// The popups that all parts of the start use.
namespace Kwy::StartPopups {

// The popup for errors, with a line that says why; on a full phone the popup below instead. Closing
// it tries again. False if the scene has no such popup.
bool ShowError(const std::string& reason, Callback<> tryAgain);
bool ShowFullPhone(std::uint64_t needed, std::uint64_t left, Callback<> tryAgain); // in bytes
void ShowConnectionLost(bool isLost);

} // namespace Kwy::StartPopups
