#pragma once

#include <string>

namespace Kwy {

// Where the game keeps things on this machine, as the XDG variables say; made when first asked for.
std::string DataFolder();  // what must last: preferences, credentials, saves, purchases
std::string CacheFolder(); // downloads, which the system may delete

// Until this process ends no other one may play with what is in the DataFolder. An Error when one
// does already.
void KeepDataFolderForThisGame();

} // namespace Kwy
