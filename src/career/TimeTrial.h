#pragma once

namespace Kwy {

class CompetitionStateData;
class EtapeData;
class Random;

namespace RankingsHelpers {

// Time trials are calculated at once instead of being ridden. They leave the same as a race:
// results, jerseys, objectives, statistics and tired riders. With `handleOnlyRankings` only results
// and jerseys.
void SimulateTimeTrial(CompetitionStateData& competition, EtapeData& stage, bool isTeamTimeTrial,
                       bool handleOnlyRankings, Random& random);

} // namespace RankingsHelpers
} // namespace Kwy
