#pragma once

#include <string_view>

namespace Kwy {

// Of the bike that a debt brings: the same on every phone that pays it, and of no other bike.
int BikeNumberOf(std::string_view debt);

} // namespace Kwy
