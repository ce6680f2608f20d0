#pragma once

#include <string>

namespace Kwy {

// Where the game keeps things on this machine, as the XDG variables say; made when first asked for.
std::string DataFolder();  // what must last: preferences, credentials, saves, purchases
std::string CacheFolder(); // downloads, which the system may delete

// Keeps other games out of the DataFolder until this process ends. Throws an Error if another one
// uses it already.
void KeepDataFolderForThisGame();

} // namespace Kwy
