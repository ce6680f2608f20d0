#include "modules/camp/ItemListElement.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "modules/camp/IGameBridge.h"

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(ItemListElement);

void ItemListElement::Wire(Wiring& w) {
    w("itemLabel", itemLabel);
    w("itemImage", itemImage);
    w("missingMark", missingMark);
    w("doneMark", doneMark);
    w.Action("Tapped", &ItemListElement::Tapped);
}

void ItemListElement::Setup(const Modules::InventoryItem& item, Callback<> tapped) {
    tappedCallback = std::move(tapped);
    itemLabel->text = item.NameLocalized;
    missingMark->SetActive(item.IsMissing);
    doneMark->SetActive(!item.IsMissing);
    Bridge().LoadSprite(itemImage, item.Visual());
}

} // namespace Kwy::CampBuilder
