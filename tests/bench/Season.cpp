#include "Figure.h"

#include "career/SeasonPlayer.h"
#include "data/GameDataManager.h"

#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>

namespace Kwy {

// `./bench season` rides all five seasons and prints a line for each stage; `./bench season 7`
// those of another player. `./bench season 7 idle` rides with one who never hires nor trains, and
// fails if he wins a race of the third season. Without its name, `./bench` rides only the first
// race.
FIGURE("season", "s") {
    const bool isWanted = FigureWord() == "season";
    const auto print = [isWanted](const std::string& line) {
        if (!isWanted)
            return;
        fmt::print("{}\n", line);
        std::fflush(stdout);
    };
    const double begin = CpuMilliseconds();
    const std::uint64_t seed = std::strtoull(std::string(FigureArgument()).c_str(), nullptr, 10);
    SeasonPlayer player(seed ? seed : 1, print);
    player.IsIdle = isWanted && FigureArgument(1) == "idle";
    print(SeasonPlayer::Heading());
    if (!isWanted)
        player.RideRace(1, 1);
    try {
        for (int season = 1; isWanted && season <= Globals::SEASONS_COUNT; ++season) {
            if (player.IsIdle && season == 3) {
                player.RideRace(season, 1);
                throw std::runtime_error("who never hires nor trains gets too far");
            }
            player.RideSeason(season);
        }
    } catch (const TooWeak& stopped) {
        if (!player.IsIdle)
            throw;
        print(stopped.what());
    }
    return (CpuMilliseconds() - begin) / 1000;
}

} // namespace Kwy
