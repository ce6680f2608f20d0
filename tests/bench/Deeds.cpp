#include "Figure.h"

#include "base/Numbers.h"
#include "deeds/Sweep.h"

#include <fmt/format.h>

#include <cstdio>
#include <thread>

namespace Kwy {

// `./bench deeds` has all that can go wrong happen at each moment of each deed that pays a player
// or costs him something; `./bench deeds WORD` takes those with that word. An unfair end comes with
// the line that repeats it alone.
LONG_FIGURE("deeds that were unfair", "") {
    DeedGame hub;
    SweepOptions options;
    options.moment = TryParseInt(std::string(FigureArgument(1))).value_or(-1);
    options.trouble = FigureArgument(2);
    options.sideBySide = int(std::thread::hardware_concurrency());
    SweepResult all;
    for (const DeedRow& deed : AllDeedRows()) {
        if (std::string_view(deed.name).find(FigureArgument()) == std::string_view::npos)
            continue;
        const SweepResult result = Sweep(hub, deed, options);
        fmt::print("{}: {} cuts, {} unfair\n", deed.name, result.cuts, result.unfair);
        std::fflush(stdout);
        all.cuts += result.cuts;
        all.unfair += result.unfair;
    }
    IsInRange("unfair", all.unfair, 0, 0);
    return all.unfair;
}

} // namespace Kwy
