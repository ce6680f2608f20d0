#pragma once

#include "app/startup/LocalSocialNetwork.h"

#include <functional>
#include <memory>

namespace Kwy {

// The platform's store of this machine. A sheet asks the player what becomes of his payment; one of
// the answers ends the game right after it, by `die`. The backend takes only receipts that `vouch`
// has signed, so without that nobody can pay.
std::shared_ptr<Store> MakeLocalStore(Phone& phone, Vouch vouch, std::function<void()> die);

} // namespace Kwy
