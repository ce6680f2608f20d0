#pragma once

namespace Kwy::LaunchReport {

// What the analytics hear once a run, when the hub opens for the first time: the launch, how long
// the last session was, and once a day what the player has bought and used.
void Send();

} // namespace Kwy::LaunchReport
