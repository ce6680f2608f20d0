#pragma once

#include "camp/ItemListElement.h"
#include "engine/Template.h"

#include <vector>

namespace Kwy::CampBuilder {

// Things of the catalogue one below the other. Its rows are made as they are needed, and used
// again.
class ItemsList : public Component {
public:
    // A tap on a thing calls the callback at its place, if there is one.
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
