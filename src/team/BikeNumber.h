#pragma once

#include <string_view>

namespace Kwy {

// The number of a bike that is owed: the same on every phone that gives it, and of no other bike.
int BikeNumberOf(std::string_view debt);

} // namespace Kwy
