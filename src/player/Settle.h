#pragma once

#include "engine/Task.h"

#include <string_view>

namespace Kwy::Player {

struct OwedReward;

// Owe() for tasks: ends once all that follows the payment is there. Throws a FailedAnswer where
// that was refused, or still waits and comes by itself.
Task Settle(OwedReward reward);

// Whether an order still waits: it has been paid for already, or will be.
bool IsOwed(std::string_view name);

} // namespace Kwy::Player
