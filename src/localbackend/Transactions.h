#pragma once

#include "base/Value.h"

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// Writes down what the backend did to an inventory and gives the entry's id.
std::string Record(Call& call, const std::string& type, const std::string& status,
                   const Value& properties);
std::string TransactionText(Call& call, const std::string& id);

} // namespace Kwy::LocalBackend
