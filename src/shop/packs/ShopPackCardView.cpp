#include "shop/packs/ShopPackCardView.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "rewards/AdsManager.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/PlayerBehaviourDataService.h"
#include "team/Wording.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ShopPackCardView);

constexpr float WITHOUT_TEN = 1.25f; // how much larger the contents are without a button for ten

// --- Prices

bool PackHasIAPLabel(const ShopPackItem& pack) {
    return pack.IAPLabel && !pack.IAPLabel->empty() && *pack.IAPLabel != "-";
}

Shop::IAPPackagePtr GetIAPPackage(const ShopPackItem& pack) {
    for (const IAPShopViewEnum view : {IAPShopViewEnum::Packs, IAPShopViewEnum::Feature})
        if (const auto* packages = ItemDatabase::Instance().GetIAPShopList(view))
            for (const Shop::IAPPackagePtr& package : *packages)
                if (package->Label == pack.IAPLabel)
                    return package;
    Log::Error("ShopPackCardView::GetIAPPackage: pack that you are looking for is not in list of "
               "pack!");
    return nullptr;
}

bool SwitchesAdsOff(const ShopPackItem& pack) {
    const Shop::IAPPackagePtr package = PackHasIAPLabel(pack) ? GetIAPPackage(pack) : nullptr;
    return package && AdsManager::Instance().NoAdsAfterIAP(*package);
}

std::string AmountsIn(const std::vector<ShopPackItem::CurrencyChance>& table) {
    if (table.empty())
        return "";
    double percent = 0;
    for (const ShopPackItem::CurrencyChance& chance : table)
        percent += chance.percent;
    const auto least = percent < 100 ? 0 : Nearest(table.front().amount),
               most = Nearest(table.back().amount);
    return (least == most ? "" : GroupedText(least) + " - ") + GroupedText(most);
}

// In the lesson about packs the first one is free.
bool IsFreeInLesson(const ShopPackItem& pack) {
    return *RunningLesson::OUTGAME_TUTORIAL_II && pack.NameLocId == "ID_SMALL_SHOP_PACK";
}

PackPrice PriceOf(const ShopPackItem& pack, bool buy10) {
    if (PackHasIAPLabel(pack))
        return {Shop::PriceTextOf(GetIAPPackage(pack))};
    if (IsFreeInLesson(pack))
        return {Localized("ID_FREE")};
    const int soft = pack.GetSoftCurrencyPrice(), hard = pack.GetHardCurrencyPrice();
    return {std::to_string(std::max(soft, hard) * (buy10 ? 10 : 1)), hard < soft, soft < hard};
}

// --- The card

void ShopPackCardView::Wire(Wiring& w) {
    WIRE(Title, PackPrice, secondButtonPrice, buy10explanation, CoinsReward, bikePartsAmountLabel,
         lockedTimerLabel, head, PackIcon, lowestRarity, highestRarity, currencyImage, AllUsedState,
         Content, lockedParent, rangeParent, CoinsParent, bikePartsParent, amountsParent,
         SoftCurrencyIcon, HardCurrencyIcon, secondButtonParent, secondButtonSoftCurrencyIcon,
         secondButtonHardCurrencyIcon, contents, contentsInside, AdsModifierBackground, button,
         secondButton, headColors, headTextColors, coinSprite, cashSprite);
    w.Action("onConfirm", &ShopPackCardView::onConfirm);
    w.Action("onConfirmBuy10", &ShopPackCardView::onConfirmBuy10);
}

void ShopPackCardView::buildCard(ShopPackPtr shown) {
    pack = std::move(shown);
    contentsHeight = contents->OwnSize().y;
    Title->text = Localized(pack->NameLocId);
    const std::size_t rarity = std::clamp<std::size_t>(pack->RarityId, 1, headColors.size()) - 1;
    head->color = headColors[rarity];
    Title->color = headTextColors[rarity];
    SpriteLoader::LoadSprite(PackIcon, ShopPackItem::PACK_BUNDLE_NAME, pack->PackImageName);
    ShowPrice(false, PackPrice, SoftCurrencyIcon, HardCurrencyIcon);
    ShowPrice(true, secondButtonPrice, secondButtonSoftCurrencyIcon, secondButtonHardCurrencyIcon);
    buy10explanation->text = BuyShopPackModalController::GetBuy10ExplanationText(
        SecondLowestRarity(*pack), HighestRarity(*pack));
    ShowContents();
    UpdateLock();
    IAPManager::Instance().Initialized.Add( // the store knows the price of some packs
        Bind([this] { ShowPrice(false, PackPrice, SoftCurrencyIcon, HardCurrencyIcon); }));
}

void ShopPackCardView::ShowPrice(bool buy10, const Ref<Text>& label, const Ref<Object>& softIcon,
                                 const Ref<Object>& hardIcon) {
    const auto price = PriceOf(*pack, buy10);
    label->text = price.text;
    label->grouped = price.isSoft || price.isHard;
    softIcon->SetActive(price.isSoft);
    hardIcon->SetActive(price.isHard);
}

void ShopPackCardView::ShowContents() {
    const LeagueCategory low = LowestRarity(*pack), high = HighestRarity(*pack);
    lowestRarity->sprite = Picture::Named(RarityIcon(low));
    highestRarity->sprite = Picture::Named(RarityIcon(high));
    highestRarity->object->SetActive(low != high);
    rangeParent->SetActive(low != high);
    const std::string coins = AmountsIn(pack->SoftCurrencyRewards);
    const std::string money = coins.empty() ? AmountsIn(pack->HardCurrencyRewards) : coins;
    const int parts = int(pack->MaxNumberOfBikeParts);
    currencyImage->sprite = coins.empty() ? cashSprite : coinSprite;
    CoinsReward->text = money;
    CoinsParent->SetActive(!money.empty());
    bikePartsAmountLabel->text = "x" + std::to_string(parts);
    bikePartsParent->SetActive(parts > 0);
    amountsParent->SetActive(!money.empty() || parts > 0);
}

void ShopPackCardView::SetBuy10Available(bool available) {
    available &= !*RunningLesson::OUTGAME_TUTORIAL_II && !PackHasIAPLabel(*pack);
    secondButtonParent->SetActive(available);
    const float below = secondButtonParent->Size().y;
    contents->SetSize({contents->Size().x, contentsHeight + (available ? 0 : below)});
    contentsInside->SetScale(available ? 1 : WITHOUT_TEN);
}

void ShopPackCardView::BlockCard() {
    Content->SetActive(false);
    AllUsedState->SetActive(true);
}

void ShopPackCardView::UnblockCard() {
    Content->SetActive(true);
    AllUsedState->SetActive(false);
    AdsModifierBackground->SetActive(SwitchesAdsOff(*pack));
}

void ShopPackCardView::OnUpdate() {
    if (pack && TimeIsUp(lockUpdateTimer, 1))
        UpdateLock();
}

// Some packs can be bought again only after some hours.
void ShopPackCardView::UpdateLock() {
    const auto& behaviour = ServiceLocator::Instance().PlayerBehaviour;
    TimeSpan left;
    if (pack->BlockageTimer > 0 && behaviour)
        left = behaviour->GetLastDatePackPurchased(pack->NameLocId) +
               TimeSpan::FromMinutes(pack->BlockageTimer) - ServerTime::Now();
    const bool isLocked = left > TimeSpan();
    lockedParent->SetActive(isLocked);
    lockedTimerLabel->text = isLocked ? Helpers::GetTimeLeftString(left) : "";
    PackIcon->look = isLocked ? Tint::GREY : Tint::PLAIN;
    button->interactable = secondButton->interactable = !isLocked;
}

void ShopPackCardView::Confirm(bool buy10) {
    if (lockedParent->IsSwitchedOn())
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    confirmCallback(pack, buy10);
}

// On a picture wider than 1.95:1 the position is stretched away from the middle.
Vector2 ShopPackCardView::GetCardPosition(float& width) const {
    constexpr float USUAL_ASPECT = 1.95f;
    const Vector2 screen = App::Current().PictureSize();
    const float stretch = std::max(1.0f, screen.x / screen.y / USUAL_ASPECT);
    const float middle = std::floor(screen.x / 2);
    Vector2 sum;
    float least = screen.x * 2, greatest = -screen.x;
    for (const Vector2 corner : object->Corners()) {
        const float x = stretch * (corner.x - middle) + middle;
        sum = sum + Vector2{x, corner.y};
        least = std::min(least, x);
        greatest = std::max(greatest, x);
    }
    width = (greatest - least) / screen.x;
    return {sum.x / 4, sum.y / 4};
}

} // namespace Kwy
