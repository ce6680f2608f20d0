#pragma once

#include "base/Dates.h"

#include <cstddef>
#include <set>
#include <string>

// Special events for simulated players. The events of each kind follow one another, and one race is
// enough for the reward.
namespace Kwy::SimulatedEvents {

constexpr std::size_t KINDS = 3;
constexpr const char *HUNT = "PackEvent_", *WORKSHOP = "BPEvent_", *CUP = "CompEvent_";
constexpr int WORKSHOP_COINS = 17, CUP_COINS = 19;

void Fill(DateTime first, const std::string& pack); // the tables for some weeks; hunts pay `pack`

// Both return what was done, or "" if there was nothing to do.
std::string Ride(std::size_t kind);
std::string Claim(std::size_t kind);

// The payments that the player has won and not claimed yet, by name.
std::set<std::string> Won();

} // namespace Kwy::SimulatedEvents
