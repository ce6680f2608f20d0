#pragma once

namespace Kwy {

class CompetitionStateData;
class EtapeData;
class Random;

namespace RankingsHelpers {

// Time trials are worked out in one go instead of being ridden, and leave behind what a race does:
// results, jerseys, objectives, statistics and tired riders. With `handleOnlyRankings` just results
// and jerseys.
void SimulateTimeTrial(CompetitionStateData& competition, EtapeData& stage, bool isTeamTimeTrial,
                       bool handleOnlyRankings, Random& random);

} // namespace RankingsHelpers
} // namespace Kwy
