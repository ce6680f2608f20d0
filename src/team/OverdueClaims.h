#pragma once

#include "engine/Ref.h"

namespace Kwy {

// Trainings and parts of bikes that are done count once they are claimed. A rider's own page claims
// his; the pages before a race claim all, or he would ride as he was. `claimed` is called after
// each.
void ClaimWhatIsDone(const Callback<>& claimed);

} // namespace Kwy
