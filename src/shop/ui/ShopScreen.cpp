#include "shop/ui/ShopScreen.h"

#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "online/FacebookManager.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/AdsManager.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "shop/packs/PackOpenModalController.h"
#include "shop/packs/PacksController.h"
#include "shop/packs/PlayerBehaviourDataService.h"
#include "shop/purchases/ShopManager.h"
#include "shop/ui/MoraleItemsShop.h"
#include "shop/ui/PurchasePageController.h"
#include "ui/widgets/PageView.h"
#include "ui/widgets/TwoStatesButton.h"

namespace Kwy {

REGISTER_COMPONENT(ShopScreen);

constexpr float SECONDS_TO_START = 2;

void ShopScreen::Wire(Wiring& w) {
    FadeScreen::Wire(w);
    WIRE(pageView, packsController, bikePacksController, specialTab, restoreButton);
    w.Action("Restore", &ShopScreen::Restore);
    w.Action("SeeBikePacks", &ShopScreen::SeeBikePacks);
}

void ShopScreen::Open(Page page, bool direct) {
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (!menu)
        return;
    *directEnter = direct;
    if (menu->IsCurrent(KWYScreenManager::ShopScreen)) {
        menu->Screen<ShopScreen>(KWYScreenManager::ShopScreen)->ShowPage(page);
        return;
    }
    *OverrideStarterContentId = page; // before the change, which may show the page at once
    menu->GoTo(KWYScreenManager::ShopScreen);
}

void ShopScreen::OpenOnNews() {
    const auto& info = ServiceLocator::Instance().Info;
    const bool anyPackUnseen =
        info && PlayerProfile::Instance().IsLoaded() && info->AnyCyclistPackUnseen();
    Open(PlayerState().WasAnyGenericPromotionNotSeen() ? SPECIAL_ITEMS
         : anyPackUnseen                               ? RIDER_PACKS
                                                       : CASH);
}

void ShopScreen::ShowPage(Page page) {
    pageView->GoTo(page);
}

void ShopScreen::OnEnable() {
    specialTab->ShopRefreshed();
    packsController->ShopRefreshed();
    bikePacksController->ShopRefreshed();
    if (const auto before = screenManager ? screenManager->getPrevScreen() : nullptr;
        before && before != this)
        customPrevScreen = before;
}

void ShopScreen::TransitionIn() {
    FadeScreen::TransitionIn();
    const int page = *OverrideStarterContentId;
    pageView->startedContentID = page;
    Component& runner = App::Current().Runner(); // the screen itself may still be switched off
    runner.After(SECONDS_TO_START, runner.Bind([page] {
        if (*OverrideStarterContentId == page) // no other page was asked for since
            *OverrideStarterContentId = CASH;
        const auto menu = KWYScreenManager::Instance();
        if (menu && menu->IsCurrent(KWYScreenManager::ShopScreen))
            menu->PackOpenModal(); // created now, so that opening the first pack is smooth
    }));
    pageView->Reset();

    IAPManager& store = IAPManager::Instance();
    store.InitializePurchasing();
    restoreButton->SetActive(!store.GetBoughtNonConsumables().empty());
    Player::PayOwed();
    Shop::OfferWhatWaits();

    PlayerProfile::Instance().SetStepDone("StoreEnter");
    Phone::Current().analytics->Design("IngameStoreEntry");
    FacebookManager::Instance().LogFacebookEvent("IngameStoreEntry");
}

void ShopScreen::TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) {
    FadeScreen::TransitionOut(next, callbacks);
    PlayerProfile::Instance().SetStepDone("StoreExit");
}

void ShopScreen::SetLoading(bool show) {
    if (screenManager && screenManager->LoadingScreen)
        screenManager->LoadingScreen->SetActive(show);
}

void ShopScreen::RefreshShop() {
    packsController->Refresh();
    bikePacksController->Refresh();
    PlayerInventory::Instance().LoadPlayerInventory(
        Bind([this] {
            for (PurchasePageController* page : pageView->object->FindAll<PurchasePageController>())
                page->Refresh();
            if (const auto menu = KWYScreenManager::Instance())
                menu->refreshUI();
            SetLoading(false);
            PacksController::OpenWaitingPacks("IAP"); // such as those of a package that was bought
        }),
        Bind([this] { SetLoading(false); }));
}

void ShopScreen::BuyForMoney(const Shop::IAPPackagePtr& package, Callback<> bought) {
    SetLoading(true);
    Shop::ShopManager::Instance().BuyIAPPackage(
        package, Bind([this, bought] {
            SoundManager::Instance().PlaySound("BUY");
            AdsManager::Instance().RefreshPlayerConfiguration();
            RefreshShop();
            bought();
        }),
        Bind([this] { SetLoading(false); }));
}

void ShopScreen::Restore() {
    SetLoading(true);
    IAPManager::Instance().RestorePurchases(Bind([this] { RefreshShop(); }));
}

Vector2 ShopScreen::GetPositionOfTab(const std::string& tabLabel, float& width) const {
    width = 0;
    for (const Ref<PageView::Content>& page : pageView->contentList)
        if (page->label == tabLabel && page->twoStatesButton)
            return page->twoStatesButton->GetButtonPosition(width);
    return {};
}

} // namespace Kwy
