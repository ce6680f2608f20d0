#include "base/Texts.h"
#include "data/ItemDatabase.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/HubFeatures.h"
#include "menu/MainHUD.h"
#include "player/PlayerInventory.h"
#include "rewards/AdsManager.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "shop/packs/NextPackView.h"
#include "shop/packs/PackRules.h"
#include "shop/packs/PacksController.h"
#include "shop/packs/PlayerBehaviourDataService.h"
#include "shop/packs/ShopPackCardView.h"
#include "shop/purchases/ShopManager.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "shop/ui/ShopScreen.h"
#include "team/BikeManager.h"

#include <algorithm>

// The two pages of packs, and how a pack is bought there.
namespace Kwy {

REGISTER_COMPONENT(PacksController);

constexpr float SCROLL_DELAY = 0.25f, FAR_END = -10000;

namespace {

std::vector<ShopPackPtr> PacksInOrder(bool areBikes) {
    std::vector<ShopPackPtr> packs;
    for (const ShopPackPtr& pack : ItemDatabase::Instance().GetShopPacksList())
        if (pack->IsBikePack == areBikes && pack->VisibleInShop)
            packs.push_back(pack);
    std::ranges::stable_sort(packs, [](const ShopPackPtr& a, const ShopPackPtr& b) {
        return a->OrderOnScreen < b->OrderOnScreen;
    });
    return packs;
}

bool HasAnybody(const ShopPackItem& pack) {
    return pack.IsBikePack || !RidersToWin(pack).empty();
}

// Ten are only sold if enough common riders are left, and one that is better.
bool HasTen(const ShopPackItem& pack) {
    if (pack.IsBikePack)
        return true;
    const std::vector<CyclistPtr> riders = RidersToWin(pack);
    const auto count = [&riders](LeagueCategory rarity) {
        return std::ranges::count_if(
            riders, [rarity](const CyclistPtr& rider) { return rider->LeagueLevel == rarity; });
    };
    return count(LowestRarity(pack)) > 8 && count(SecondLowestRarity(pack)) > 0;
}

bool IsTeamGoodEnough(const ShopPackItem& pack) {
    return CountOwned(LeagueCategory(pack.RequiredLeagueOfOwnedCyclistsToSeePack),
                      pack.IsBikePack) >= int(pack.RequiredAmountOfOwnedCyclistsToSeePack);
}

std::vector<ShopPackPtr> ShownRiderPacks() {
    std::vector<ShopPackPtr> shown;
    for (const ShopPackPtr& pack : PacksInOrder(false))
        if (HasAnybody(*pack) && ConditionsMet(*pack, !shown.empty()))
            shown.push_back(pack);
    return shown;
}

} // namespace

// --- New packs

void PacksController::UpdateNotificationIconState() {
    static const PerRun<int> availablePacksCount{-1}; // -1: not counted yet, so nothing is marked
    static const PerRun<std::size_t> countedFor;
    const std::size_t riders = PlayerInventory::Instance().BoughtCyclistsIds().size();
    if (std::exchange(*countedFor, riders) == riders)
        return;                                      // only new riders open new packs
    const int count = int(ShownRiderPacks().size()); // the mark leads to the page of riders' packs
    const auto& info = ServiceLocator::Instance().Info;
    if (*availablePacksCount > 0 && count > *availablePacksCount && info)
        info->SetCyclistPackUnseen();
    *availablePacksCount = count;
}

HUB_BADGE(ShopScreen) {
    PacksController::UpdateNotificationIconState();
    const auto& info = ServiceLocator::Instance().Info;
    const auto menu = KWYScreenManager::Instance();
    return int(info && info->AnyCyclistPackUnseen()) +
           int(menu && menu->topUI && menu->topUI->AnyPromotionOngoingButNotSeen());
}

void PacksController::ShowNotificationIfNeeded(bool enteringScreen) {
    const auto& info = ServiceLocator::Instance().Info;
    if (notificationIcon)
        notificationIcon->SetActive(!enteringScreen && info && info->AnyCyclistPackUnseen());
}

bool ShopScreen::CanPayForBetterRiders(LeagueCategory than,
                                       const std::function<bool(const CyclistPtr&)>& wouldServe) {
    return std::ranges::any_of(ShownRiderPacks(), [&](const ShopPackPtr& pack) {
        if (PackHasIAPLabel(*pack) || !pack->Prices() ||
            !PlayerInventory::Instance().HasEnoughResourcesForPrice(pack->Prices()->front()))
            return false;
        std::vector<CyclistPtr> riders = RidersToWin(*pack);
        const auto chanceOf = [&pack](const CyclistPtr& rider) {
            return ChanceOf(*pack, rider->LeagueLevel);
        };
        const LeagueCategory usual = (*std::ranges::max_element(riders, {}, chanceOf))->LeagueLevel;
        std::erase_if(riders, [usual](const CyclistPtr& one) { return one->LeagueLevel != usual; });
        return usual > than && 2 * std::ranges::count_if(riders, wouldServe) > std::ssize(riders);
    });
}

// --- The page

void PacksController::Wire(Wiring& w) {
    WIRE_OPTIONAL(ShowBikePacks, noItemsInfoParent, notificationIcon);
    WIRE(cardTemplate, cardsContainer, nextPack);
}

void PacksController::OnCreate() {
    for (const ShopPackPtr& pack : PacksInOrder(ShowBikePacks)) {
        ShopPackCardView& card = *cardTemplate.Make(*cardsContainer).Get<ShopPackCardView>();
        card.buildCard(pack);
        card.confirmCallback =
            Bind([this](ShopPackPtr chosen, bool buy10) { openModal(chosen, buy10); });
        cardsList.push_back(&card);
    }
    nextPack->object->MoveToFront(); // it stays at the end of the row
}

void PacksController::OnEnable() {
    Refresh();
    const auto& info = ServiceLocator::Instance().Info;
    if (info && info->AnyCyclistPackUnseen()) {
        After(SCROLL_DELAY, Bind([this] { // scrolls to the end, where the new packs are
                  cardsContainer->SetPosition({FAR_END, cardsContainer->Position().y});
              }));
        info->SetAllCyclistPacksSeen();
    }
    ShowNotificationIfNeeded(true);
}

static std::size_t CountAll(bool bikes) {
    return bikes ? BikeManager::Instance().BikesDataList().size()
                 : PlayerInventory::Instance().BoughtCyclistsIds().size();
}

// An offer above the page may have brought a rider or a bike, too.
void PacksController::OnUpdate() {
    if (shownFor != CountAll(ShowBikePacks))
        Refresh();
}

void PacksController::Refresh() {
    shownFor = CountAll(ShowBikePacks);
    if (cardsList.empty())
        return; // the page was never shown
    bool isPreviousShown = false;
    ShopPackPtr next;
    for (const Ref<ShopPackCardView>& card : cardsList) {
        const ShopPackItem& pack = *card->ShopPackItem();
        card->SetBuy10Available(pack.Buy10Available && HasTen(pack));
        if (!HasAnybody(pack)) { // the card stays as a trophy once he has all its riders
            card->BlockCard();
            card->object->SetActive(HasSignedAll(pack));
            continue;
        }
        card->UnblockCard();
        const bool isShown = ConditionsMet(pack, isPreviousShown);
        card->object->SetActive(isShown);
        isPreviousShown |= isShown;
        if (!isShown && !next && !IsTeamGoodEnough(pack))
            next = card->ShopPackItem();
    }
    nextPack->Show(next);
    if (noItemsInfoParent)
        noItemsInfoParent->SetActive(std::ranges::none_of(
            cardsList, [](const auto& card) { return card->object->IsSwitchedOn(); }));
}

Vector2
PacksController::GetPositionOfCardAndCenterIfNecessary(const std::string& packLocalizationID,
                                                       float& widthOfRectangle) {
    widthOfRectangle = 0;
    for (const Ref<ShopPackCardView>& card : cardsList) {
        if (card->ShopPackItem()->NameLocId != packLocalizationID)
            continue;
        const float left = card->object->Corners()[0].x;
        if (left < 0)
            cardsContainer->SetScreenPosition(cardsContainer->ScreenPosition() - Vector2{left, 0});
        return card->GetCardPosition(widthOfRectangle);
    }
    return {};
}

// --- Buying

void PacksController::openModal(const ShopPackPtr& pack, bool buy10) {
    const auto menu = KWYScreenManager::Instance();
    const bool isForMoney = PackHasIAPLabel(*pack);
    const Price price = isForMoney || !pack->Prices() ? Price() : pack->Prices()->front();
    if (!isForMoney && !RunningLesson::IsMandatoryTutorialInProgress() &&
        !PlayerInventory::Instance().HasEnoughResourcesForPrice(price, buy10)) {
        using Kind = NotEnoughCashModalController::CashModalType;
        NotEnoughCashModalController::Show(price.Has("C_SOFT") ? Kind::COIN : Kind::CASH);
        return;
    }
    const Ref<BuyShopPackModalController> popup = menu->BuyShopPackModal();
    popup->setData(pack, false, buy10);
    popup->Open();
    isBuyingPackInProgress = false;
    popup->confirmCallback = Bind([=, this] {
        if (std::exchange(isBuyingPackInProgress, true))
            return;
        if (isForMoney)
            BuyForMoney(pack);
        else
            Buy(pack, buy10);
    });
}

void PacksController::Buy(const ShopPackPtr& pack, bool buy10) {
    ItemsCollection price;
    if (pack->Prices() && !IsFreeInLesson(*pack))
        for (const auto& [label, amount] : pack->Prices()->front())
            price[label] = amount * (buy10 ? 10 : 1);
    GiveCyclistPack(pack->NameLocId, true, "", Bind([=, this](bool isGiven) {
                        EndPurchase();
                        if (!isGiven) // another phone has spent the money meanwhile
                            Helpers::ShowNotEnoughFundsPopup(price.begin()->first);
                    }),
                    {.isPurchase = true, .buy10 = buy10, .price = price});
}

void PacksController::BuyForMoney(const ShopPackPtr& pack) {
    const Shop::IAPPackagePtr package = GetIAPPackage(*pack);
    if (!package) {
        EndPurchase();
        return;
    }
    const Ref<ShopScreen> shop = object->FindAbove<ShopScreen>();
    shop->SetLoading(true);
    Shop::ShopManager::Instance().BuyIAPPackage(
        package, Bind([=, this] {
            SoundManager::Instance().PlaySound("BUY");
            Phone::Current().analytics->Design(
                std::string("Shop:") + (*ShopScreen::directEnter ? "CashDirect:" : "CashByPopup:") +
                ReplaceAll(package->Label.value_or(""), "IAP_", ""));
            // The backend has put the pack into the inventory, from where opening takes it.
            GiveCyclistPack(pack->NameLocId, true, "", Bind([this] { EndPurchase(); }),
                            {.packFromIAP = true, .price = {{pack->Label(), 1}}});
        }),
        Bind([this] { EndPurchase(); }));
}

void PacksController::EndPurchase() {
    isBuyingPackInProgress = false;
    const auto menu = KWYScreenManager::Instance();
    if (const Ref<BuyShopPackModalController> popup = menu ? menu->BuyShopPackModal() : nullptr;
        popup && popup->IsStillOpen())
        popup->Close();
    AdsManager::Instance().RefreshPlayerConfiguration();
    object->FindAbove<ShopScreen>()->RefreshShop();
    UpdateNotificationIconState();
}

} // namespace Kwy
