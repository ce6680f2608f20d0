#pragma once

#include "engine/Task.h"

#include <optional>
#include <string>
#include <string_view>

// What the phone itself keeps of a player, apart for each profile. All of it needs a loaded one.
namespace Kwy::SaveHelper {

void SaveData(std::string_view key, std::string_view value);
void SaveTimestamp(std::string_view key, std::string_view value);
bool HasSavedData(std::string_view key);
std::optional<std::string> LoadData(std::string_view key);
std::optional<std::string> LoadTimestamp(std::string_view key);

// Ends once the disk has what this frame changes, or has refused it.
Task DiskAnswers();

// Saves a record of the profile, and ends when it will be remembered: on the disk, or on the
// backend when that is full. For what must be known before the next request leaves.
Task SaveSurely(std::string tag, bool& isKept);

} // namespace Kwy::SaveHelper
