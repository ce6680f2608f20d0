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

// All that the game keeps there but for downloads.
std::vector<std::string> FilesOf(const PlayersMachine& machine);

// What the player of a machine like this one owns after a start with this file damaged, or why it
// never comes so far.
std::string StartDamaged(const PlayersMachine& machine, const std::string& file, Damage damage);

} // namespace Kwy
