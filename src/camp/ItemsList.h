#pragma once

#include "camp/ItemListElement.h"
#include "engine/Template.h"

#include <vector>

namespace Kwy::CampBuilder {

// A vertical list of items. Rows are created when they are needed, and reused.
class ItemsList : public Component {
public:
    // A tap on an item calls the callback with the same index, if there is one.
    void SetupItems(const std::vector<Modules::InventoryItemPtr>& items,
                    const std::vector<Callback<>>& tapped = {});
    void SetElement(std::size_t index, const Modules::InventoryItem& item, Callback<> tapped);

protected:
    void Wire(Wiring& w) override;

private:
    Template itemTemplate;
    Ref<Object> itemsParent;
    std::vector<Ref<ItemListElement>> elementsList;
};

} // namespace Kwy::CampBuilder
