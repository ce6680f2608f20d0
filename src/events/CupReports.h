#pragma once

namespace Kwy::CupReports {

// For analytics: how the player has fared in each stage of a cup that has ended within a week. Each
// is reported once.
void SendDue();

} // namespace Kwy::CupReports
