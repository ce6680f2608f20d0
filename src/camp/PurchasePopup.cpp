#include "camp/PurchasePopup.h"

#include "base/Log.h"
#include "camp/CampDataHandler.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/OwedRewards.h"
#include "runtime/Globals.h"
#include "team/PriceLabel.h"

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(PurchasePopupMaster);

void PurchasePopupMaster::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(toBuyImage, toBuyLabel, descriptionLabel, priceList);
}

void PurchasePopupMaster::SetupView(const PurchasePopupRequestMessage& message) {
    const Modules::InventoryItem& item = *message.ToBuyItem;
    confirmCallback = message.PurchaseConfirmedCallback;
    Bridge().LoadSprite(toBuyImage, item.Visual());
    toBuyLabel->text = Bridge().GetLocalizedString(item.Property("locId"));
    descriptionLabel->text = Bridge().GetLocalizedString(item.Property("descLocId"));
    const Price price = item.GetPurchasePrice() ? *item.GetPurchasePrice() : Price();
    auto due = price.begin();
    for (const Ref<PriceLabel>& row : priceList) {
        row->object->SetActive(due != price.end());
        if (due == price.end())
            continue;
        const auto& [currency, amount] = *due++;
        row->Show(Bridge().GetStringValueWithShortcut(int(amount)),
                  Bridge().GetAmountOfPlayerItemsByLabel(currency) >= int(amount));
        row->object->ById("priceIcon")->Get<Image>()->sprite =
            Picture::Named(currency == Globals::SOFT_KEY ? "icons/coin" : "icons/cash");
    }
}

// One order takes the price and brings the builder, so neither comes without the other. If the
// answer was lost, another tap repeats that order.
static void PayWorker(const std::string& label, const Price& price) {
    if (!CanPay(price))
        return;
    Bridge().ShowWaitingForServer(true);
    Player::Owe({.name = "",
                 .items = {{label, 1}},
                 .price = ItemsCollection::FromDictionary(price.ToDictionary()),
                 .source = "CampWorker",
                 .note = label},
                App::Current().Runner().Bind([](Player::Payment payment) {
                    Bridge().ShowWaitingForServer(false);
                    if (payment == Player::Payment::REFUSED || payment == Player::Payment::WAITS)
                        Bridge().ShowErrorPopup();
                    TheCamp()->ReloadCamp({});
                }));
}

void BuyUpgradeWorker(const std::string& label) {
    const InventoryItemPtr worker = Bridge().GetDatabaseItemByName(label);
    if (!worker)
        return;
    if (!worker->GetPurchasePrice()) {
        Component& runner = App::Current().Runner();
        if (const std::string package = worker->GetPurchaseIAP(); !package.empty())
            Bridge().PurchaseItemByIAP(package, runner.Bind([] { TheCamp()->ReloadCamp({}); }),
                                       runner.Bind([](ErrorPtr error) {
                                           Log::Error("Worker IAP purchase error: " +
                                                      FullText(error));
                                       }));
        return;
    }
    const auto pay = [label, price = *worker->GetPurchasePrice()] { PayWorker(label, price); };
    PurchasePopupMaster::Show({App::Current().Runner().Bind(pay), worker});
}

} // namespace Kwy::CampBuilder
