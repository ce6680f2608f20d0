#pragma once

#include "app/HomePlayer.h"

#include <string>
#include <vector>

namespace Kwy {

enum class Damage { GONE, EMPTIED, CUT, FLIPPED_AT_START, FLIPPED_IN_MIDDLE, FLIPPED_AT_END };
inline constexpr Damage ALL_DAMAGES[] = {
    Damage::GONE,
    Damage::EMPTIED,
    Damage::CUT,
    Damage::FLIPPED_AT_START,
    Damage::FLIPPED_IN_MIDDLE,
    Damage::FLIPPED_AT_END,
};
const char* NameOf(Damage damage);

// All files that the game keeps there, except downloads.
std::vector<std::string> FilesOf(const PlayersMachine& machine);

// Damages this file in a copy of the machine and starts the game there. Gives what the player then
// owns, or why the start fails.
std::string StartDamaged(const PlayersMachine& machine, const std::string& file, Damage damage);

} // namespace Kwy
