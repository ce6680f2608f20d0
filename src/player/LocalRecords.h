#pragma once

#include "engine/Task.h"

#include <optional>
#include <string>
#include <string_view>

// What the phone itself keeps of a player, separately for each profile. All of it needs a loaded
// profile.
namespace Kwy::SaveHelper {

void SaveData(std::string_view key, std::string_view value);
void SaveTimestamp(std::string_view key, std::string_view value);
bool HasSavedData(std::string_view key);
std::optional<std::string> LoadData(std::string_view key);
std::optional<std::string> LoadTimestamp(std::string_view key);

// Ends once the disk has kept the changes of this frame, or has refused them.
Task DiskAnswers();

// Saves a record of the profile and tells whether it is safe: on the disk, or on the backend if the
// disk is full. For what must not be lost once the next request has left.
TaskOf<bool> SaveSurely(std::string tag);

} // namespace Kwy::SaveHelper
