#include "camp/ItemsList.h"

#include "engine/Object.h"
#include "engine/Wiring.h"

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(ItemsList);

void ItemsList::Wire(Wiring& w) {
    WIRE(itemTemplate, itemsParent);
}

void ItemsList::SetupItems(const std::vector<Modules::InventoryItemPtr>& items,
                           const std::vector<Callback<>>& tapped) {
    for (const Ref<ItemListElement>& element : elementsList)
        element->object->SetActive(false);
    for (std::size_t i = 0; i < items.size(); ++i)
        SetElement(i, *items[i], i < tapped.size() ? tapped[i] : Callback<>());
}

void ItemsList::SetElement(std::size_t index, const Modules::InventoryItem& item,
                           Callback<> tapped) {
    while (index >= elementsList.size())
        elementsList.push_back(itemTemplate.Make(*itemsParent).Find<ItemListElement>());
    const Ref<ItemListElement>& element = elementsList[index];
    element->object->SetActive(true);
    element->Setup(item, std::move(tapped));
}

} // namespace Kwy::CampBuilder
