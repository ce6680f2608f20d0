#pragma once

#include <string>
#include <vector>

namespace Kwy::LocalBackend {

struct Call;

// A profile inside the answer of another list: the fields and properties that its join names. The
// names come mixed; what is no field is a property.
std::string JoinedProfile(Call& call, const std::string& profile,
                          const std::vector<std::string>& names);

} // namespace Kwy::LocalBackend
