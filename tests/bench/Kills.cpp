#include "Figure.h"

#include "app/Deeds.h"
#include "base/Random.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace Kwy {

// `./bench kills 100` kills the real game a hundred times for each deed that costs or pays, and
// `./bench kills 100 training` for that one: half of the times within 20 ms of the tap, while most
// is written. Prints what was lost or came twice. Among all figures only the first deed is killed.
FIGURE("kills that cost or gave something", "") {
    const int kills = std::max(2, std::atoi(std::string(FigureArgument()).c_str()));
    Random random(1);
    int wrong = 0;
    for (const Deed& deed : AllDeeds().first(FigureWord().empty() ? 1 : AllDeeds().size())) {
        if (std::string_view(deed.name).find(FigureArgument(1)) == std::string_view::npos)
            continue;
        const KilledDeed killed(deed);
        fmt::print("{}, {:.2f} s: {}\n", deed.name, killed.Seconds(), killed.After());
        for (int i = 0; i < kills; ++i) {
            const double at = random.Between(0.0f, i % 2 ? 0.02f : float(killed.Seconds()));
            std::string end;
            try {
                end = killed.Kill(at);
            } catch (const std::exception& error) {
                end = error.what();
            }
            if (!end.empty())
                fmt::print("  killed after {:.4f} s: {}\n", at, end);
            wrong += !end.empty();
            std::fflush(stdout);
        }
    }
    return wrong;
}

} // namespace Kwy
