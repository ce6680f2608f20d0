#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "modules/ModuleItem.h"

#include <string>

namespace Kwy::CampBuilder {

// An item of the catalogue: its picture, its name or amount, and whether the player lacks it.
class ItemListElement : public Component {
public:
    void Setup(const Modules::InventoryItem& item, Callback<> tapped);

protected:
    void Wire(Wiring& w) override;

private:
    void Tapped() { tappedCallback(); }

    std::string LabelOf(const Modules::InventoryItem& item) const;

    Ref<Text> itemLabel, descriptionLabel;
    Ref<Image> itemImage, backgroundImage;
    Ref<Object> missingMark, doneMark;
    Color addedValueLabelColor{0, 1, 0, 1}, removedValueLabelColor{1, 0, 0, 1};
    Color normalBackgroundColor{1, 1, 1, 1}, missingBackgroundColor{1, 0, 0, 1};
    Callback<> tappedCallback;
};

} // namespace Kwy::CampBuilder
