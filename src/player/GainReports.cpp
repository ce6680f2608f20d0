#include "player/GainReports.h"

#include "engine/Phone.h"
#include "player/PlayerInventory.h"

namespace Kwy {

void ReportGained(const ItemsCollection& items, const std::string& category) {
    for (const auto& [label, amount] : items)
        Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, label, amount, "Reward",
                                             category);
}

void ReportPartsOwned(const std::vector<BikePartItemReward>& parts) {
    for (const BikePartItemReward& part : parts)
        Phone::Current().analytics->Design(
            "BikeParts:Quantity:" + part.Item->Label(),
            PlayerInventory::Instance().GetAmountOfItems(part.Item->Label()));
}

} // namespace Kwy
