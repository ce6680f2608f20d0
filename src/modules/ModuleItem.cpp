#include "modules/ModuleItem.h"

#include "base/Numbers.h"

namespace Kwy::Modules {

std::string InventoryItem::Property(std::string_view key) const {
    const Value& value = item->GetValueFromProperties(key);
    return value.IsNone() ? "" : value.ToText();
}

int InventoryItem::Number(std::string_view key, int absent) const {
    const std::string text = Property(key);
    return text.empty() ? absent : ParseInt(text);
}

template <typename T>
static const T* First(const std::optional<std::vector<T>>& list) {
    return list && !list->empty() ? &list->front() : nullptr;
}

const Price* InventoryItem::GetPurchasePrice() const {
    return item->Content ? First(item->Content->Price) : nullptr;
}

const Larkvane::Orbitune::Entities::UpgradePrice* InventoryItem::GetUpgradePrice() const {
    return item->Content ? First(item->Content->UpgradePrices) : nullptr;
}

const Larkvane::Orbitune::Entities::ProducerConfig* InventoryItem::GetProducerConfig() const {
    const auto* made =
        item->Content && item->Content->Produces ? &*item->Content->Produces : nullptr;
    return made && made->ProducedItemLabel && made->ValueGained > 0 && made->IntervalSeconds > 0
               ? made
               : nullptr;
}

BundledDataConfig InventoryItem::Visual() const {
    // Coins and cash have pictures in the game itself, so they need no bundle.
    if (GetIdLabel() == "C_SOFT")
        return {"icons/coin", ""};
    if (GetIdLabel() == "C_HARD")
        return {"icons/cash", ""};
    constexpr std::pair<const char*, const char*> NAMES[] = {{"visual", "visualBundle"},
                                                             {"img", "img_b"},
                                                             {"ico", "ico_b"},
                                                             {"iconName", "iconBundle"},
                                                             {"imageName", "bundleName"},
                                                             {"Image", "Bundle"}};
    for (const auto& [resource, bundle] : NAMES)
        if (const BundledDataConfig found{Property(resource), Property(bundle)};
            found && !found.BundleName.empty())
            return found;
    const std::string label = GetIdLabel();
    if (label.find("BIKE_PARTS") != std::string::npos)
        return {"genericBikePart", "bike-parts-gfx"};
    return {};
}

} // namespace Kwy::Modules
