#pragma once

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// The clan of a profile; empty without one.
std::string ClanOf(Call& call, const std::string& profile);

} // namespace Kwy::LocalBackend
