#pragma once

namespace Kwy::CupReports {

// Reports to analytics how the player has done in each stage of a cup that has ended in the last
// seven days. Each is reported once.
void SendDue();

} // namespace Kwy::CupReports
