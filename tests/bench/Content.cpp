#include "Figure.h"
#include "content/CareerWalk.h"
#include "content/ShippedGame.h"

#include <fmt/format.h>

namespace Kwy {

constexpr const char* TODAY = "2026-06-15 12:00:00Z";

// `./bench career` also prints the whole curve, for whoever tunes content/tables/balance.json.
FIGURE("career tightest stage", "% of money earned") {
    ShippedGame game(TODAY);
    game.Load();
    const std::vector<CareerStep> steps = WalkCareer();
    if (!FigureWord().empty())
        fmt::print("{}", CareerTable(steps));
    return std::max_element(
               steps.begin(), steps.end(),
               [](const CareerStep& a, const CareerStep& b) { return a.Share() < b.Share(); })
               ->Share() *
           100;
}

} // namespace Kwy
