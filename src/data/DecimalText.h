#pragma once // open to all folders

#include <string>

namespace Kwy {

// A number as the player's language writes it: "4.91 M" in English is "4,91 M" in all the others.
std::string DecimalText(std::string number);
std::string DecimalText(double number, int decimals);
// In kilometres or miles, whichever the player reads: "4,4 km", "2.7 mi".
std::string DistanceText(float kilometers, int decimals);

} // namespace Kwy
