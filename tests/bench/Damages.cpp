#include "Figure.h"

#include "app/Damages.h"
#include "app/Deeds.h"

#include <fmt/format.h>

#include <cstdio>

namespace Kwy {

// `./bench damages` spoils each file that the game keeps, in all ways, and starts the real game
// with it. Prints what the player owns then, if it is not the same as before.
FIGURE("damages that cost something", "") {
    const KilledDeed ridden(AllDeeds().front());
    fmt::print("he owns {}\n", ridden.Before());
    int wrong = 0;
    for (const std::string& file : FigureWord().empty() ? std::vector<std::string>{"backend.sqlite"}
                                                        : FilesOf(ridden.Machine()))
        for (const Damage damage : ALL_DAMAGES) {
            const std::string owned = StartDamaged(ridden.Machine(), file, damage);
            if (owned != ridden.Before())
                fmt::print("{}, {}: {}\n", file, NameOf(damage), owned);
            wrong += owned != ridden.Before();
            std::fflush(stdout);
        }
    return wrong;
}

} // namespace Kwy
