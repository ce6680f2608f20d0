#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "modules/framework/ModuleItem.h"

namespace Kwy::CampBuilder {

// A level of a house or technology that something asks for: its picture and name, and whether the
// player has it. A tap leads there.
class ItemListElement : public Component {
public:
    void Setup(const Modules::InventoryItem& item, Callback<> tapped);

protected:
    void Wire(Wiring& w) override;

private:
    void Tapped() { tappedCallback(); }

    Ref<Text> itemLabel;
    Ref<Image> itemImage;
    Ref<Object> missingMark, doneMark;
    Callback<> tappedCallback;
};

} // namespace Kwy::CampBuilder
