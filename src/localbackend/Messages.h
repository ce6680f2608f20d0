#pragma once

#include "base/Value.h"

#include <string>

namespace Kwy::LocalBackend {

struct Call;

// A message from the backend itself; its "attachments" wait to be claimed.
void SendGift(Call& call, const std::string& profile, const Value& properties,
              const Value& body = Value::Object());

} // namespace Kwy::LocalBackend
