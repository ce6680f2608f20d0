#pragma once

#include "base/Value.h"

#include <string>
#include <vector>

namespace Kwy::LocalBackend {

struct Call;

// Writes properties and everything that follows from them, and marks the profile as just used.
void SaveProperties(Call& call, const std::string& profile, const Value& properties);

// A profile inside the answer of another list: the fields and properties that its join names. The
// names come mixed; what is no field is a property.
std::string JoinedProfile(Call& call, const std::string& profile,
                          const std::vector<std::string>& names);

} // namespace Kwy::LocalBackend
