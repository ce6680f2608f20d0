#include "shop/purchases/PurchaseReports.h"

#include "backend/model/Boards.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "career/CareerStateData.h"
#include "online/FacebookManager.h"
#include "online/OrbituneManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"

#include <set>

namespace Kwy::Shop {

// "57", "200+", "1000000+"
static std::string SessionBucket(int session) {
    if (session < 100)
        return std::to_string(session);
    if (session > 999'999)
        return "1000000+";
    int step = 100;
    while (session >= 10 * step)
        step *= 10;
    return std::to_string(session / step * step) + "+";
}

static void SendIAPAnalytics(const std::string& event, float value, const std::string& itemId) {
    PlayerProfile& profile = PlayerProfile::Instance();
    const Player::PlayerStateData& player = PlayerState();
    const CompetitionStatePtr race = Career().GetLastUnlockedCompetition();
    const auto league = OrbituneManager::Instance().GetPlayerLeague();
    const int days = profile.GetNumberOfDaysFromProfileCreation();

    const auto send = [&event](const std::string& name, std::optional<double> number = {}) {
        Phone::Current().analytics->Design(event + ":" + name, number);
    };
    send("Competition:" + player.LastPlayedCompetitionLocId());
    send("MultiEvent:" + player.LastPlayedMultiEventLocId());
    send("OtherIAPsDone", player.InAppPurchasesMade());
    send("XPLevel", player.XP());
    send("XPLevelValue", player.Level());
    send("XPLevelValues:" + std::to_string(player.Level()));
    send("League:" + (league ? league->Name.value_or("None") : "None"));
    send("DayAfterInstall", days);
    if (value > 0)
        send("DayAfterInstValSpent:" + std::to_string(days), value);
    send("CareerSeason", race ? race->SeasonNumber : 0);
    if (!itemId.empty())
        send("ItemBought:" + itemId);
    send("SessionValues:" + SessionBucket(player.SessionNumber));
    send("SessionValue", player.SessionNumber);
}

void ReportCredit(const IAPPackagePtr& package) {
    if (!package->Content || !package->Content->AddedValue)
        return;
    for (const auto& added : *package->Content->AddedValue) {
        const std::string label = added.ItemLabel.value_or("");
        if (label.find(Globals::HARD_KEY) != std::string::npos ||
            label.find(Globals::SOFT_KEY) != std::string::npos)
            Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, label, added.Quantity,
                                                 "Purchase", StoreIdOf(package));
    }
}

void ReportPurchase(const IAPPackagePtr& package, const IAPTransaction& transaction,
                    const StoreProduct& product) {
    static const PerRun<std::set<std::string>> reported; // the ids of payments in the store
    if (!reported->insert(product.transactionId).second)
        return;
    Analytics& analytics = *Phone::Current().analytics;
    const std::string label = package->Label.value_or("undefined");
    analytics.Design("IAP:Orbitune:Verified_" + transaction.Status.value_or("NULL"));
    FacebookManager::Instance().PurchaseMadeAnalytics(ParseFloat(product.price), product.currency,
                                                      label);
    const std::string price = PropertyOf(package, "Proposed_Prize");
    const float value = price.empty() ? 0 : ParseFloat(price);
    Player::PlayerStateData& player = PlayerState();
    const int before = player.InAppPurchasesMade();
    if (before < 2)
        SendIAPAnalytics(before == 0 ? "FirstIAP" : "SecondIAP", value, label);
    SendIAPAnalytics("IAP", value, label);
    player.SetInAppPurchasesMade(before + 1);
    player.SetLastIAPDate(ServerTime::Now());
    player.AddNewIAPToHistory(value, ServerTime::Now());
    const std::string view = PropertyOf(package, "Shop_View");
    // In hundredths. The small addition makes up for binary rounding.
    analytics.Business(product.currency, int(ParseDouble(product.price) * 100 + 0.001),
                       view.empty() ? "GenericPurchase" : view, product.id, "Shop",
                       product.receipt);
}

} // namespace Kwy::Shop
