#pragma once

#include "crosspromo/Promotion.h"
#include "engine/Task.h"

namespace Kwy::CrossPromo {

// Asks the backend for the list and for the pictures of those that are live now. The list is kept
// on the phone, and loaded again when it has changed; pictures of those that are over go. Without
// an answer, or with nothing to show, nobody is called.
Task FetchPromotions(Callback<void(std::vector<Promotion>)> ready);

} // namespace Kwy::CrossPromo
