#include "shop/packs/PackReports.h"

#include "base/Texts.h"
#include "engine/Phone.h"
#include "player/GainReports.h"
#include "runtime/Globals.h"
#include "team/Spending.h"
#include "team/Wording.h"

#include <fmt/format.h>

namespace Kwy {

static std::string SpecialityKey(CyclistType speciality) {
    switch (speciality) {
    case CyclistType::SPRINTER:
        return "Sprinter";
    case CyclistType::CLIMBER:
        return "Climber";
    case CyclistType::ROULEUR:
        return "Rouler";
    case CyclistType::BAROUDEUR:
        return "Baroudeur";
    case CyclistType::PUNCHER:
        return "Puncher";
    case CyclistType::DOMESTIQUE:
        return "Domestique";
    case CyclistType::TIME_TRIALIST:
        return "TimeTrialist";
    default:
        return "TheLeadOutMan";
    }
}

void SendPackRewardAnalytics(const ShopPackItem& pack, const ShopPackReward& reward,
                             const std::string& eventName, const std::string& eventSubType,
                             bool isPackFromShop, bool buy10) {
    Analytics& analytics = *Phone::Current().analytics;
    const std::string key = ReplaceAll(pack.NameLocId, "ID_", "");
    if (buy10) {
        analytics.Design("Packs:BuyBy10:Bought");
        analytics.Design("Packs:BuyBy10:BoughtByPack:" + key);
        analytics.Design(
            fmt::format("Packs:BuyBy10:{}:Bought", pack.IsBikePack ? "BikePack" : "RiderPack"));
    }
    for (const CyclistPtr& rider : reward.cyclistData) {
        const std::string rarity = RarityKey(rider->LeagueLevel);
        const std::string kind = rarity + SpecialityKey(rider->Type);
        analytics.Design("Packs:" + key + ":" + kind);
        analytics.Design("Packs:ReceivedCyclists:" + kind);
        analytics.Design("Packs:ReceivedCyclists:" + rarity + "Total");
    }
    const auto gained = [&](const char* currency, std::uint32_t amount) {
        if (amount > 0)
            analytics.Resource(Analytics::Flow::SOURCE, currency, amount, eventName, eventSubType);
    };
    gained(Globals::SOFT_KEY, reward.GeneratedSoftCurrencySum());
    gained(Globals::HARD_KEY, reward.hardCurrency);
    ReportPartsOwned(reward.bikeParts);
    if (!isPackFromShop)
        return;
    analytics.Design("Shop:Packs:" + key);
    const auto spent = [&](const char* currency, int price) {
        if (price > 0)
            ReportSpending(currency, double(price) * (buy10 ? 10 : 1), eventName, eventSubType);
    };
    spent(Globals::SOFT_KEY, pack.GetSoftCurrencyPrice());
    spent(Globals::HARD_KEY, pack.GetHardCurrencyPrice());
}

void ReportPackOfMode(const std::string& mode, const ShopPackItem& pack,
                      const ShopPackReward& reward) {
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design(mode + ":Rewards:" + pack.NameLocId, 1);
    if (reward.softCurrency > 0)
        analytics.Design(mode + ":Rewards:CSOFT", reward.GeneratedSoftCurrencySum());
    if (reward.hardCurrency > 0)
        analytics.Design(mode + ":Rewards:CHARD", reward.hardCurrency);
}

} // namespace Kwy
