#pragma once

namespace Kwy::LaunchReport {

// Reports to analytics, when the hub opens for the first time in a run: the launch, the length of
// the last session, and once a day what the player has bought and used.
void Send();

} // namespace Kwy::LaunchReport
