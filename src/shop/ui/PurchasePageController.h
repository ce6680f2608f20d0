#pragma once

#include "data/ItemDatabase.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Wiring.h"
#include "shop/purchases/IAPManager.h"

#include <string>

namespace Kwy {

class ShopScreen;

template <>
struct EnumNames<IAPShopViewEnum> {
    static constexpr std::pair<std::string_view, IAPShopViewEnum> ALL[] = {
        {"Feature", IAPShopViewEnum::Feature},
        {"SoftCurrency", IAPShopViewEnum::SoftCurrency},
        {"HardCurrency", IAPShopViewEnum::HardCurrency},
        {"Packs", IAPShopViewEnum::Packs}};
};

// The contents of a card on a page that sells for money, with the texts of the phone's store.
struct PurchaseCardModel {
    std::string title, price, description, image, bundle, storeId;
    bool isNonConsumable = false;
    Shop::IAPPackagePtr IAP;

    PurchaseCardModel(Shop::IAPPackagePtr package, const StoreProduct& product);
    int GetItemQuantity(std::string_view label) const;
    int GetSoftCurrencyValue() const { return GetItemQuantity("C_SOFT"); }
    int GetHardCurrencyValue() const { return GetItemQuantity("C_HARD"); }
};

// One package of the phone's store, with its price on its button.
class PurchaseCardView : public Component {
public:
    Callback<void(const PurchaseCardModel&)> confirmCallback;
    int reduction = 0; // how much more it gives than the worst package, as its page calculates it

    void buildCard(PurchaseCardModel model);
    void onConfirm();
    void RefreshAdsModifier();
    void ScaleUpImage();

protected:
    void Wire(Wiring& w) override;

private:
    void ShowReduction();

    std::unique_ptr<PurchaseCardModel> purchaseModel;
    Ref<Text> buttonLabel, titleLabel, descriptionLabel, ReductionLabel, SoftCurrencyLabel,
        HardCurrencyLabel;
    Ref<Image> image;
    Ref<Object> AdsModifierBackground, ReductionBackground, softIcon, hardIcon;
};

// A page that sells coins or cash for money. Its cards appear when the phone's store answers.
class PurchasePageController : public Component {
public:
    void Refresh();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnEnable() override;

private:
    void BuildCards();
    void openModal(const PurchaseCardModel& model);
    std::uint32_t CurrencyIn(const Shop::IAPPackagePtr& package) const;
    bool IsCash() const { return ShopType == IAPShopViewEnum::HardCurrency; }

    IAPShopViewEnum ShopType = IAPShopViewEnum::HardCurrency;
    Template cardTemplate;
    std::vector<Ref<Object>> cardsContainer; // rows for the cards
    std::vector<Ref<PurchaseCardView>> cardsList;
    Ref<Object> ShopNotInitializedCorrectlyInfoParent;
};

} // namespace Kwy
