#pragma once

#include <cstdint>
#include <string>

namespace Kwy {

// Players earn, claim, buy and save on phones that run src/player, while network, backend, disks,
// clocks and batteries fail. One player has one phone, another has two. At the end of each day
// everything works again, and a ledger says what must be there. Gives the first difference with the
// steps that led to it, or "". The same seed gives the same run.
std::string SimulatePlayers(std::uint64_t seed, std::string* steps = nullptr);

} // namespace Kwy
