#pragma once

#include "data/InventoryItem.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>

namespace Kwy {

// The end of a row of packs: the next kind, and how many good riders or bikes it waits for.
class NextPackView : public Component {
public:
    void Show(const std::shared_ptr<const ShopPackItem>& pack); // none: there is no further one

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> nameLabel, ownedLabel, whatLabel;
    Ref<Image> picture, rarity;
    Ref<Object> ownedBar;
};

} // namespace Kwy
