#pragma once

#include <cstdint>
#include <string>

namespace Kwy {

// Players earn, claim, buy and save on phones with the whole player side of the game, while wire,
// backend, disks, clocks and batteries fail them. One has a phone of his own, another plays on two.
// At the end of each day all mends, and a ledger says what must be there. Gives the first
// difference with the steps that led to it, or an empty text. The same seed gives the same run.
std::string SimulatePlayers(std::uint64_t seed, std::string* steps = nullptr);

} // namespace Kwy
