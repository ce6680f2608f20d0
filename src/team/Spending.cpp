#include "team/Spending.h"

#include "base/Texts.h"
#include "engine/Phone.h"
#include "player/OwedRewards.h"
#include "runtime/Answer.h"
#include "shop/purchases/IAPManager.h"

namespace Kwy {

Task PayFor(std::string thing, ItemsCollection price) {
    Answer<Player::Payment> paid;
    Player::Owe({thing, {}, std::move(price)}, paid);
    if (co_await paid == Player::Payment::REFUSED)
        throw FailedAnswer{std::make_shared<Error>("The price was refused: " + thing)};
}

void ReportSpending(const std::string& currencyKey, double amount, const std::string& itemType,
                    const std::string& itemId, const std::string& nameAfterPurchase) {
    const auto report = [&](const std::string& type, const std::string& id) {
        // Currency names have no underscores there.
        Phone::Current().analytics->Resource(Analytics::Flow::SINK,
                                             ReplaceAll(currencyKey, "_", ""), amount, type, id);
    };
    report(itemType, itemId);
    if (!nameAfterPurchase.empty() && IAPManager::Instance().LastIAPMade30MinsAgoIngame())
        report("AfterIAP", nameAfterPurchase);
}

} // namespace Kwy
