#include "shop/packs/BuyShopPackModalController.h"

#include "base/Numbers.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/ShopPackCardView.h"
#include "team/Wording.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(BuyShopPackModalController);
REGISTER_COMPONENT(PackProbabilitiesPopupModal);

std::string BuyShopPackModalController::GetBuy10ExplanationText(LeagueCategory lowestSecondRarity,
                                                                LeagueCategory highestRarity) {
    std::string rarities = RarityName(lowestSecondRarity);
    if (lowestSecondRarity != highestRarity)
        rarities +=
            " " + Localized("ID_BUY_10_EXPLANATION_RARITY_OR") + " " + RarityName(highestRarity);
    return Localized("ID_BUY_10_EXPLANATION", {rarities});
}

static std::string ExplanationOf(const ShopPackItem& pack) {
    return BuyShopPackModalController::GetBuy10ExplanationText(SecondLowestRarity(pack),
                                                               HighestRarity(pack));
}

void BuyShopPackModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(Window, loader, buttonContainer, RiderParent, SoftCurrencyReward, HardCurrencyReward,
         BikePartsParent, HardCurrencyImage, SoftCurrencyImage, buyLabel, tutorialGlow,
         AdsModifierBackground, titleLabel, CoinsRange, CashRange, NumberOfBikeParts,
         CurrencyAmount, contentRiderOrBikeLabel, buy10Icon, buy10ExplanationLabel, BikeImage,
         rarities);
    w.Action("MoreInfoAboutRarityTapped", &BuyShopPackModalController::MoreInfoAboutRarityTapped);
}

void BuyShopPackModalController::Open() {
    AbstractModalController::Open();
    buttonClose->object->SetActive(!RunningLesson::IsMandatoryTutorialInProgress());
    confirmButton->object->SetActive(true);
    loader->SetActive(false);
}

void BuyShopPackModalController::onConfirm() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    buttonClose->object->SetActive(false);
    confirmButton->object->SetActive(false);
    loader->SetActive(true);
    const Callback<> callback = confirmCallback;
    callback();
}

void BuyShopPackModalController::ShowMoney(const std::string& coins, const std::string& cash) {
    SoftCurrencyReward->SetActive(!coins.empty());
    CoinsRange->text = coins;
    HardCurrencyReward->SetActive(!cash.empty());
    CashRange->text = cash;
}

void BuyShopPackModalController::ShowParts(int count) {
    BikePartsParent->SetActive(count > 0);
    NumberOfBikeParts->text = std::to_string(count) + " x";
}

// The window is as high as its contents.
void BuyShopPackModalController::ShowFrame(bool justPreview, bool explainsTen) {
    constexpr float WELLS = 588, EXPLANATION = 96, BUTTON = 206;
    titleLabel->text = Localized(justPreview ? "ID_BUY_SHOP_CONTENT_TITLE" : "ID_BUY_SHOPPACK");
    buttonContainer->SetActive(!justPreview);
    buy10Icon->SetActive(explainsTen);
    buy10ExplanationLabel->object->SetActive(explainsTen);
    Window->SetSize(
        {Window->Size().x, WELLS + (explainsTen ? EXPLANATION : 0) + (justPreview ? 0 : BUTTON)});
}

void BuyShopPackModalController::setData(const std::shared_ptr<const ShopPackItem>& pack,
                                         bool justPreview, bool buy10) {
    packItem = pack;
    isBuy10Opened = buy10;
    ShowFrame(justPreview, buy10);
    buy10ExplanationLabel->text = ExplanationOf(*pack);
    for (std::size_t i = 0; i < rarities.size(); ++i)
        rarities[i]->SetActive(ChanceOf(*pack, LeagueCategory(i + 1)) > 0);
    RiderParent->SetActive(HighestRarity(*pack) != LeagueCategory::ANY);
    ShowMoney(AmountsIn(pack->SoftCurrencyRewards), AmountsIn(pack->HardCurrencyRewards));
    ShowParts(int(pack->MaxNumberOfBikeParts));
    contentRiderOrBikeLabel->text = Localized(pack->IsBikePack ? "ID_BIKE" : "ID_RANKINGS_RIDER");

    const PackPrice price = PriceOf(*pack, buy10);
    CurrencyAmount->text = price.text;
    CurrencyAmount->grouped = price.isSoft || price.isHard;
    SoftCurrencyImage->SetActive(price.isSoft);
    HardCurrencyImage->SetActive(price.isHard);
    buyLabel->SetActive(!IsFreeInLesson(*pack));
    AdsModifierBackground->SetActive(SwitchesAdsOff(*pack));
    tutorialGlow->SetActive(RunningLesson::IsMandatoryTutorialInProgress());
    if (buy10) {
        Analytics& analytics = *Phone::Current().analytics;
        analytics.Design("Packs:BuyBy10:PopupOpened");
        analytics.Design(fmt::format("Packs:BuyBy10:{}:PopupOpened",
                                     pack->IsBikePack ? "BikePack" : "RiderPack"));
    }
}

void BuyShopPackModalController::Preview(const std::string& packNameId) {
    const auto pack = ItemDatabase::Instance().FindShopPack(packNameId);
    const auto screens = ScreenManager::Instance();
    if (const auto popup = screens ? screens->BuyShopPackModal() : nullptr; popup && pack) {
        popup->setData(pack, true, false);
        popup->Open();
    }
}

void BuyShopPackModalController::setDataForBikePartsPack(int bikeParts, int softCurrency,
                                                         int hardCurrency, bool justPreview) {
    packItem = nullptr;
    ShowFrame(justPreview, false);
    RiderParent->SetActive(false);
    ShowMoney(softCurrency > 0 ? GroupedText(softCurrency) : "",
              hardCurrency > 0 ? GroupedText(hardCurrency) : "");
    ShowParts(bikeParts);
    AdsModifierBackground->SetActive(false);
}

void BuyShopPackModalController::MoreInfoAboutRarityTapped() {
    const auto screens = Kwy::ScreenManager::Instance();
    if (const auto popup = screens ? screens->PackProbabilitiesPopupModal() : nullptr;
        popup && packItem)
        popup->Setup(packItem, isBuy10Opened);
}

// --- Chances

void PackProbabilitiesPopupModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(packImage, rarityChanceLabels, rarityRows, rarityImages, riderIcon, riderMasterIcon,
         bikeIcon, bikeMasterIcon, buy10ExplanationLabel);
}

void PackProbabilitiesPopupModal::Setup(const std::shared_ptr<const ShopPackItem>& pack,
                                        bool buy10) {
    buy10ExplanationLabel->object->SetActive(buy10);
    buy10ExplanationLabel->text = ExplanationOf(*pack);
    SpriteLoader::LoadSprite(packImage, ShopPackItem::PACK_BUNDLE_NAME, pack->PackImageName);
    const bool isBike = pack->IsBikePack;
    for (std::size_t i = 0; i < rarityRows.size(); ++i) {
        const bool isMaster = i + 1 == std::size_t(LeagueCategory::MASTER);
        const int chance = ChanceOf(*pack, LeagueCategory(i + 1));
        rarityRows[i]->SetActive(chance > 0);
        rarityChanceLabels[i]->text = std::to_string(chance) + "%";
        rarityImages[i]->sprite = isMaster ? (isBike ? bikeMasterIcon : riderMasterIcon)
                                           : (isBike ? bikeIcon : riderIcon);
    }
    Open();
}

} // namespace Kwy
