#include "team/Spending.h"

#include "engine/Phone.h"
#include "shop/purchases/IAPManager.h"

namespace Kwy {

void ReportSpending(const std::string& currencyKey, double amount, const std::string& itemType,
                    const std::string& itemId, const std::string& nameAfterPurchase) {
    const auto report = [&](const std::string& type, const std::string& id) {
        Phone::Current().analytics->Resource(Analytics::Flow::SINK, currencyKey, amount, type, id);
    };
    report(itemType, itemId);
    if (!nameAfterPurchase.empty() && IAPManager::Instance().LastIAPMade30MinsAgoIngame())
        report("AfterIAP", nameAfterPurchase);
}

} // namespace Kwy
