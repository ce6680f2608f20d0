#pragma once

#include <cstdint>
#include <string>

namespace Kwy {

// Players buy, sell, upgrade, claim and save on several phones at once, while the wire loses,
// delays and repeats what they send, and while phones and backend are killed and started again. A
// ledger beside it knows what each player must own. Gives the first difference with the steps that
// led to it, or an empty text. The same seed gives the same run; `steps` gets those of its last
// day.
std::string SimulateBackend(std::uint64_t seed, std::string* steps = nullptr);

} // namespace Kwy
