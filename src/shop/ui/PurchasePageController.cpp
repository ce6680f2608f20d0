#include "shop/ui/PurchasePageController.h"

#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/DecimalText.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "rewards/AdsManager.h"
#include "runtime/SoundManager.h"
#include "shop/ui/ShopScreen.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

namespace Kwy {

REGISTER_COMPONENT(PurchasePageController);
REGISTER_COMPONENT(PurchaseCardView);

using Shop::IAPManager, Shop::IAPPackagePtr;

constexpr float LARGER_IMAGE = 1.3f;

// --- One card

PurchaseCardModel::PurchaseCardModel(IAPPackagePtr package, const StoreProduct& product)
    : title(product.title), price(product.priceText), description(product.description),
      storeId(product.id), isNonConsumable(!product.consumable), IAP(std::move(package)) {
    // "iap-packs-gfx:coins_1"
    const std::vector<std::string> picture = Split(Shop::PropertyOf(IAP, "Image"), ':');
    if (picture.size() == 2) {
        bundle = picture[0];
        image = picture[1];
    }
}

int PurchaseCardModel::GetItemQuantity(std::string_view label) const {
    if (IAP->Content && IAP->Content->AddedValue)
        for (const auto& added : *IAP->Content->AddedValue)
            if (added.ItemLabel == label)
                return int(added.Quantity);
    return 0;
}

void PurchaseCardView::Wire(Wiring& w) {
    WIRE_OPTIONAL(buttonLabel, titleLabel, descriptionLabel, ReductionLabel, SoftCurrencyLabel,
                  HardCurrencyLabel, image, AdsModifierBackground, ReductionBackground, softIcon,
                  hardIcon);
    w.Action("onConfirm", &PurchaseCardView::onConfirm);
}

void PurchaseCardView::buildCard(PurchaseCardModel model) {
    purchaseModel = std::make_unique<PurchaseCardModel>(std::move(model));
    const auto show = [](const Ref<Text>& label, const std::string& text) {
        if (label)
            label->text = text;
    };
    const auto showAmount = [&show](const Ref<Text>& label, const Ref<Object>& icon, int amount) {
        show(label, std::to_string(amount));
        if (label)
            label->object->SetActive(amount > 0);
        if (icon)
            icon->SetActive(amount > 0);
    };
    show(buttonLabel, purchaseModel->price);
    show(titleLabel, purchaseModel->title);
    show(descriptionLabel, purchaseModel->description);
    showAmount(SoftCurrencyLabel, softIcon, purchaseModel->GetSoftCurrencyValue());
    showAmount(HardCurrencyLabel, hardIcon, purchaseModel->GetHardCurrencyValue());
    if (image)
        SpriteLoader::LoadSprite(image, purchaseModel->bundle, purchaseModel->image);
    ShowReduction();
    RefreshAdsModifier();
}

// The label says how much more this package gives for its price than the worst one: for cash in
// percent, for coins as a factor.
void PurchaseCardView::ShowReduction() {
    const bool givesCoins = purchaseModel->GetSoftCurrencyValue() > 0;
    const bool isShown = ReductionLabel && reduction > (givesCoins ? 10 : 0);
    if (ReductionBackground)
        ReductionBackground->SetActive(isShown);
    if (!isShown)
        return;
    ReductionLabel->text =
        givesCoins
            ? fmt::format("x <size=+40>{}</size> {}", DecimalText(reduction / 10.0, 1),
                          Localized("ID_SHOP_VALUE"))
            : fmt::format("<size=+40>{}%</size> {}", reduction, Localized("ID_SHOP_SHARE_FREE"));
}

void PurchaseCardView::onConfirm() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    confirmCallback(*purchaseModel);
}

void PurchaseCardView::RefreshAdsModifier() {
    if (AdsModifierBackground)
        AdsModifierBackground->SetActive(AdsManager::Instance().NoAdsAfterIAP(*purchaseModel->IAP));
}

void PurchaseCardView::ScaleUpImage() {
    if (image)
        image->object->SetScale(LARGER_IMAGE);
}

// --- The page

void PurchasePageController::Wire(Wiring& w) {
    WIRE_OPTIONAL(ShopType);
    WIRE(cardTemplate, cardsContainer, ShopNotInitializedCorrectlyInfoParent);
}

void PurchasePageController::OnCreate() {
    IAPManager::Instance().Initialized.Add(Bind([this] { BuildCards(); }));
}

void PurchasePageController::OnEnable() {
    BuildCards();
    Refresh();
}

std::uint32_t PurchasePageController::CurrencyIn(const IAPPackagePtr& package) const {
    if (package->Content && package->Content->AddedValue)
        for (const auto& added : *package->Content->AddedValue)
            if (added.ItemLabel == (IsCash() ? "C_HARD" : "C_SOFT"))
                return added.Quantity;
    return 0;
}

void PurchasePageController::BuildCards() {
    const auto* packages = ItemDatabase::Instance().GetIAPShopList(ShopType);
    if (!cardsList.empty() || !packages)
        return;
    const auto priceOf = [](const IAPPackagePtr& package) {
        return Nearest(TryParseDouble(Shop::PropertyOf(package, "Proposed_Prize")).value_or(0));
    };
    // How much the worst package gives for one unit of money. The others are compared with it.
    std::int64_t rate = std::numeric_limits<std::int64_t>::max();
    for (const IAPPackagePtr& package : *packages)
        rate = std::min(rate, priceOf(package) == 0 ? 0 : CurrencyIn(package) / priceOf(package));

    for (std::size_t i = 0; i < packages->size(); ++i) {
        const IAPPackagePtr& package = (*packages)[i];
        const StoreProduct* product =
            IAPManager::Instance().GetStoreProduct(Shop::StoreIdOf(package));
        if (!product)
            continue;
        Object& row = *cardsContainer[i * cardsContainer.size() / packages->size()];
        PurchaseCardView& card = *cardTemplate.Make(row).Get<PurchaseCardView>();
        const std::int64_t usual = priceOf(package) * rate, given = CurrencyIn(package);
        if (usual > 0)
            card.reduction = int(IsCash() ? (given - usual) * 100 / usual
                                          : Nearest(double(given) / double(usual) * 10));
        card.buildCard({package, *product});
        card.confirmCallback = Bind([this](const PurchaseCardModel& model) { openModal(model); });
        if (!IsCash() && i != 3 && i != 4)
            card.ScaleUpImage();
        cardsList.push_back(&card);
    }
    ShopNotInitializedCorrectlyInfoParent->SetActive(cardsList.empty());
}

void PurchasePageController::Refresh() {
    for (const Ref<PurchaseCardView>& card : cardsList)
        card->RefreshAdsModifier();
}

void PurchasePageController::openModal(const PurchaseCardModel& model) {
    const std::string label = model.IAP->Label.value_or("");
    object->FindAbove<ShopScreen>()->BuyForMoney(
        model.IAP, Bind([this, label] {
            Phone::Current().analytics->Design(fmt::format(
                "Shop:{}{}{}", IsCash() ? "Cash" : "Coins",
                *ShopScreen::directEnter ? "Direct:" : "ByPopup:", ReplaceAll(label, "IAP_", "")));
        }));
}

} // namespace Kwy
