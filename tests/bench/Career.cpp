#include "Figure.h"
#include "StartedGame.h"
#include "career/CareerStateData.h"

namespace Kwy {

FIGURE("career loaded", "ms") { // five seasons with all stage maps, after the tables
    StartedGame game;
    std::vector<double> costs;
    for (int i = 0; i < 15; ++i) {
        const double begin = CpuMilliseconds();
        Career().Init(true);
        costs.push_back(CpuMilliseconds() - begin);
    }
    return Median(std::move(costs));
}

} // namespace Kwy
