#pragma once

#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/ItemsCollection.h"
#include "backend/model/Transactions.h"
#include "base/Ids.h"
#include "engine/App.h"
#include "online/PlayerSide.h"
#include "online/SendRequest.h"
#include "player/PlayerInventory.h"

#include <utility>

namespace Kwy {

// Changes the player's inventory on the backend; `done` is called once the game has read it.
inline void GiveItems(ItemsCollection items, Callback<> done, ItemsCollection taken = {}) {
    using namespace Larkvane::Orbitune;
    Services::ModificationOrder order;
    order.ProfileId = PlayerSide::ProfileId();
    order.IdempotencyId = NewId();
    if (!items.Empty())
        order.ToAdd = std::move(items);
    if (!taken.Empty())
        order.ToRemove = std::move(taken);
    Component& runner = App::Current().Runner();
    SendRequest<Entities::Inventory>(
        [&] {
            return Services::Registry::InventoryRequestFactory().PrepareModifyInventoryRequest(
                order);
        },
        runner.Bind([done](Entities::Inventory) {
            PlayerInventory::Instance().LoadPlayerInventory(done, {});
        }),
        {});
}

} // namespace Kwy
