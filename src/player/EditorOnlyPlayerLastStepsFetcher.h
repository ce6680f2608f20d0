#pragma once

#include "base/Dates.h"
#include "engine/Task.h"

#include <string>
#include <vector>

// Shows where players stop playing: those who took the same steps are together, the largest group
// first. Nothing in the game calls it.
namespace Kwy::EditorOnlyPlayerLastStepsFetcher {

// Covers players who have been away for that long. With `debug` it goes on past players without
// steps, up to 500. The report is "LastPlayerSteps.txt".
Task FetchLastStepsAndWriteToFile(TimeSpan notActiveFor, bool debug = false,
                                  std::uint32_t offset = 0);
std::string ReportOf(const std::vector<std::string>& lastSteps);

} // namespace Kwy::EditorOnlyPlayerLastStepsFetcher
