#pragma once

#include <string_view>

namespace Kwy {

// The number for a bike that a reward brings: the same on every phone that gives the bike, and
// different from all others.
int BikeNumberOf(std::string_view debt);

} // namespace Kwy
