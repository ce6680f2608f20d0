#pragma once

#include "data/InventoryItem.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>

namespace Kwy {

// The end of a row of packs: the next kind of pack, and how many good riders or bikes the player
// needs for it.
class NextPackView : public Component {
public:
    void Show(const std::shared_ptr<const ShopPackItem>& pack); // none: there is no next kind

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> nameLabel, ownedLabel, whatLabel;
    Ref<Image> picture, rarity;
    Ref<Object> ownedBar;
};

} // namespace Kwy
