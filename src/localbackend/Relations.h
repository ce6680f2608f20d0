#pragma once

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// A Refusal when the relation belongs to somebody else.
void CheckRelation(Call& call, const std::string& relation);

} // namespace Kwy::LocalBackend
