#include "camp/ItemListElement.h"

#include "camp/IGameBridge.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <fmt/format.h>

#include <cmath>

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(ItemListElement);

void ItemListElement::Wire(Wiring& w) {
    WIRE(itemLabel, itemImage);
    WIRE_OPTIONAL(descriptionLabel, backgroundImage, missingMark, doneMark, addedValueLabelColor,
                  removedValueLabelColor, normalBackgroundColor, missingBackgroundColor);
    w.Action("Tapped", &ItemListElement::Tapped);
}

void ItemListElement::Setup(const Modules::InventoryItem& item, Callback<> tapped) {
    tappedCallback = std::move(tapped);
    itemLabel->text = LabelOf(item);
    if (descriptionLabel)
        descriptionLabel->text = item.DescLocalized;
    if (missingMark)
        missingMark->SetActive(item.IsMissing);
    if (doneMark)
        doneMark->SetActive(!item.IsMissing);
    if (backgroundImage)
        backgroundImage->color = item.IsMissing ? missingBackgroundColor : normalBackgroundColor;
    Bridge().LoadSprite(itemImage, item.Visual());
}

static std::string HexText(const Color& color) {
    const auto byte = [](float share) { return int(std::lround(share * 255)); };
    return fmt::format("{:02X}{:02X}{:02X}", byte(color.r), byte(color.g), byte(color.b));
}

// "3 +2", a number, or the name of an item that comes once.
std::string ItemListElement::LabelOf(const Modules::InventoryItem& item) const {
    const int added = item.QuantityAdded;
    if (added != 0)
        return fmt::format("{} <color=#{}>{}{}</color>", std::int64_t(item.Quantity) - added,
                           HexText(added > 0 ? addedValueLabelColor : removedValueLabelColor),
                           added > 0 ? "+" : "", added);
    const bool isDescribed = descriptionLabel && !item.DescLocalized.empty();
    return item.Quantity > 1 || isDescribed ? std::to_string(item.Quantity) : item.NameLocalized;
}

} // namespace Kwy::CampBuilder
