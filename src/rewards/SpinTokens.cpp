#include "rewards/SpinTokens.h"

#include "backend/model/Resources.h"
#include "data/ItemDatabase.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "rewards/AdsManager.h"
#include "runtime/Globals.h"
#include "shop/purchases/ShopManager.h"

namespace Kwy::Wheel {

namespace {

constexpr const char *ONE_TOKEN = "IAP_Spin_Token-1", *TOKEN_PACK = "IAP_Spin_Token-5";
constexpr int REPORTED_FOR_PACK = 10; // as readers of the reports expect

TokenPackage FindPackage(const char* label) {
    ItemDatabase& items = ItemDatabase::Instance();
    return items.IsIAPExists(label) ? items.GetIAP(label) : nullptr;
}

void ReportPurchase(const std::string& label) {
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Resource(Analytics::Flow::SOURCE, "SPINTOKEN",
                       label == TOKEN_PACK ? REPORTED_FOR_PACK : 1, "Purchase", "WoF");
    analytics.Design("WoF:IAP:" + label.substr(std::string_view("IAP_").size()));
}

} // namespace

TokenPackage GetSingleTokenIAP() {
    return FindPackage(ONE_TOKEN);
}
TokenPackage GetTokenPackIAP() {
    return FindPackage(TOKEN_PACK);
}

std::string GetIAPPriceString(const TokenPackage& package) {
    return Shop::PriceTextOf(package);
}

int GetSpinsAmountForIAP(const TokenPackage& package) {
    if (package && package->Content && package->Content->AddedValue)
        for (const auto& added : *package->Content->AddedValue)
            if (added.ItemLabel == Globals::SPIN_TOKEN)
                return int(added.Quantity);
    return 0;
}

void BuySpinIAP(const TokenPackage& package, Callback<> bought, Callback<> failed) {
    const Component& runner = App::Current().Runner();
    const auto arrived = runner.Bind([bought, label = package->Label.value_or("")] {
        bought();
        AdsManager::Instance().RefreshPlayerConfiguration();
        ReportPurchase(label);
    });
    const auto notSeen = runner.Bind([failed](ErrorPtr) {
        if (const auto menu = KWYScreenManager::Instance())
            menu->ShowServerErrorPopup();
        failed();
    });
    ShopManager::Instance().BuyIAPPackage(package, runner.Bind([arrived, notSeen] {
        PlayerInventory::Instance().LoadPlayerInventory(arrived, notSeen);
    }),
                                          runner.Bind([failed](ErrorPtr) { failed(); }));
}

void BuyTokenPack(Callback<> bought) {
    const TokenPackage pack = GetTokenPackIAP();
    if (!pack)
        return;
    BuySpinIAP(pack, App::Current().Runner().Bind([bought] {
        Phone::Current().analytics->Design("WoF:IAP:TokenPackBought");
        if (const auto menu = KWYScreenManager::Instance())
            menu->GoTo(KWYScreenManager::WheelOfFortuneScreen);
        PlayerProfile::Instance().SetDateOfLastWoFTokenUsed();
        bought();
    }),
               {});
}

} // namespace Kwy::Wheel
