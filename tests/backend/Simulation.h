#pragma once

#include <cstdint>
#include <string>

namespace Kwy {

// Players buy, sell, upgrade, claim and save on several phones at once, while the network loses,
// delays and repeats what they send, and phones and backend are killed and restarted. A ledger
// knows what each player must own. Gives the first difference with the steps that led to it, or "".
// The same seed gives the same run; `steps` gets those of the last day.
std::string SimulateBackend(std::uint64_t seed, std::string* steps = nullptr);

} // namespace Kwy
