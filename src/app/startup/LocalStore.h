#pragma once

#include "app/startup/LocalSocialNetwork.h"

#include <functional>
#include <memory>

namespace Kwy {

// The platform's store of this machine. A sheet asks the player what becomes of his payment; one of
// its answers is that the game dies right after it, which `die` sees to. Its receipts are worth
// something where somebody vouches for them, so elsewhere nobody can pay.
std::shared_ptr<Store> MakeLocalStore(Phone& phone, Vouch vouch, std::function<void()> die);

} // namespace Kwy
