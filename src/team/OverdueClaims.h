#pragma once

#include "engine/Ref.h"

namespace Kwy {

// Finished trainings and bike parts only count once they are claimed. A rider's own page claims
// his. The pages before a race claim all, since he would ride without them. `claimed` is called
// after each.
void ClaimWhatIsDone(const Callback<>& claimed);

} // namespace Kwy
