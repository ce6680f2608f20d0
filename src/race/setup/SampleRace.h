#pragma once

#include "base/PerRun.h"
#include "race/engine/RaceSetup.h"

#include <cstdint>
#include <optional>

namespace Kwy {

// Which race to look at; what is left open is drawn.
struct RaceChoice {
    std::optional<std::int64_t> stage;
    int season = 1;
    std::optional<std::uint64_t> seed;
};
std::uint64_t DrawRaceSeed(); // short enough to type again
// For the next race alone, so that scripts see the same one each time; 0: drawn.
inline const PerRun<std::uint64_t> NEXT_RACE_SEED;

// A race for looking on, for tests and for figures: the rivals of the stage's competition, all
// fresh and without jerseys, and for the player a team of `strength` times the value that the stage
// wishes. Reads the design tables and touches no progress. An unknown stage or a time trial is an
// Error.
RaceSetup SampleRace(std::int64_t stage, int season, std::uint64_t seed, float strength = 1);

} // namespace Kwy
