#include "shop/ui/JerseyShop.h"

#include "base/Find.h"
#include "base/Log.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/SoundManager.h"
#include "team/PagedCards.h"
#include "team/Spending.h"
#include "team/TeamController.h"
#include "team/TeamFreshness.h"
#include "ui/ScreenManager.h"
#include "ui/widgets/CardsScroller.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(JerseyCardView);
REGISTER_COMPONENT(JerseyShop);
REGISTER_COMPONENT(BuyJerseyModal);

namespace {

constexpr const char* JERSEY = "Jersey"; // the source of its orders

bool IsOwned(const JerseyStaticData& jersey) {
    const std::vector<int> owned = PlayerProfile::Instance().GetBoughtJerseysIds();
    return Contains(owned, jersey.JerseyDataId);
}

JerseyPtr Worn() {
    return PlayerState().PlayerDefinedTeamJersey();
}

Ref<BuyJerseyModal> Popup() {
    return ModalManager::Find<BuyJerseyModal>();
}

} // namespace

// --- One jersey

void JerseyCardView::Wire(Wiring& w) {
    WIRE(jerseyImage, labelName, costLabel, actionButton, alreadyBoughtParent, toBuyParent,
         alreadySelectedParent);
}

void JerseyCardView::BuildCard(JerseyPtr jersey, const JerseyStaticData& worn,
                               Callback<void(const JerseyPtr&)> clicked, bool isOwned,
                               bool forConfirmationPopup) {
    jerseyData = std::move(jersey);
    SpriteLoader::LoadSprite(jerseyImage, "teamjerseys-gfx",
                             std::to_string(jerseyData->JerseyDataId));
    labelName->text = jerseyData->Name();
    costLabel->text = std::to_string(jerseyData->Cost);
    actionButton->clicked = Bind([this, clicked] { clicked(jerseyData); });
    UpdateState(worn, isOwned, forConfirmationPopup);
}

void JerseyCardView::UpdateState(const JerseyStaticData& worn, bool isOwned,
                                 bool forConfirmationPopup) {
    const bool isSelected = jerseyData && jerseyData->JerseyDataId == worn.JerseyDataId;
    actionButton->interactable = !isSelected;
    alreadySelectedParent->SetActive(isSelected);
    alreadyBoughtParent->SetActive(isOwned && !forConfirmationPopup && !isSelected);
    toBuyParent->SetActive(!isOwned && !forConfirmationPopup && !isSelected);
}

// --- The panel

void JerseyShop::Wire(Wiring& w) {
    WIRE(scroller, teamController);
    w.Action("VerifyEmptyPage", &JerseyShop::VerifyEmptyPage);
}

void JerseyShop::OnCreate() {
    jerseyData = GameDataManager::Instance().JerseysStaticDataList;
    std::ranges::stable_sort(
        jerseyData, [](const JerseyPtr& a, const JerseyPtr& b) { return a->Cost < b->Cost; });
}

void JerseyShop::OnStart() {
    scroller->ForceStart();
    scroller->changePageCallback = Bind([this] { updateCardPage(); });
    for (const Ref<Object>& card : ColumnByColumn(*scroller))
        cardList.push_back(card->Find<JerseyCardView>());
    updateCardPage();
}

void JerseyShop::OnEnable() {
    updateCards();
}

void JerseyShop::updateCardPage() {
    const int first = TurnPage(*scroller, int(jerseyData.size()), currentPage);
    for (std::size_t i = 0; i < cardList.size(); ++i) {
        const std::size_t entry = std::size_t(first) + i;
        cardList[i]->object->SetActive(entry < jerseyData.size());
        if (entry < jerseyData.size())
            cardList[i]->BuildCard(jerseyData[entry], *Worn(),
                                   Bind([this](const JerseyPtr& jersey) { CardSelected(jersey); }),
                                   IsOwned(*jerseyData[entry]), false);
    }
    SlideIn(*scroller, scroller->currentSideScroll);
}

void JerseyShop::updateCards() {
    for (const Ref<JerseyCardView>& card : cardList)
        if (card->JerseyData())
            card->UpdateState(*Worn(), IsOwned(*card->JerseyData()), false);
}

// Hides the cards that are out of view. If none is left in view, the page goes back to its start.
void JerseyShop::VerifyEmptyPage() {
    const float columns = float(scroller->cardsOnScreenHorizontal);
    bool isAnyShown = false;
    for (const Ref<JerseyCardView>& card : cardList) {
        const float column =
            card->object->LocalPosition().x / card->object->Size().x + columns / 2 - 0.5f;
        const bool isShown = -0.25f < column && column < columns - 0.5f && card->JerseyData() &&
                             card->object->IsSwitchedOn();
        card->object->SetActive(isShown);
        isAnyShown |= isShown;
    }
    if (!isAnyShown)
        scroller->resetPositions();
}

void JerseyShop::CardSelected(const JerseyPtr& jersey) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    if (IsOwned(*jersey)) {
        PlayerState().SetPlayerDefinedTeamJersey(*jersey);
        teamController->ToTeamManagment(false);
        teamController->ChangeJerseyButton(*jersey);
        teamController->updateCards(); // also the riders' cards
        updateCards();
        return;
    }
    jerseyBeingBought = jersey;
    const Ref<BuyJerseyModal> popup = Popup();
    popup->setData(jersey);
    popup->Open();
    popup->confirmCallback = Bind([this] { confirmBuyCard(); });
}

static void AddToOwned(int jerseyId) {
    PlayerProfile& profile = PlayerProfile::Instance();
    std::vector<int> owned = profile.GetBoughtJerseysIds();
    if (Contains(owned, jerseyId))
        return;
    owned.push_back(jerseyId);
    profile.SetBoughtJerseysIds(owned, true);
}

void JerseyShop::confirmBuyCard() {
    const JerseyPtr jersey = std::exchange(jerseyBeingBought, nullptr);
    if (!jersey) {
        Log::Error("JerseyShop::confirmBuyCard - jerseyBeingBought is null!");
        return;
    }
    if (PlayerInventory::Instance().HardCurrencyAmount() < jersey->Cost) {
        Popup()->Close();
        Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY);
        return;
    }
    Start(Buy(jersey));
}

// One order takes the price, and its WHEN_PAID adds the jersey to the player's, even if the game
// ends in between. The same list holds the jerseys that he has bought on other phones.
Task JerseyShop::Buy(JerseyPtr jersey) {
    Player::Payment payment = Player::Payment::WAITS;
    try {
        co_await TeamFreshness::Instance().BeSureOf({"BoughtJerseysIds"});
        ItemsCollection price;
        if (jersey->Cost > 0)
            price[Globals::HARD_KEY] = std::uint32_t(jersey->Cost);
        Answer<Player::Payment> paid;
        Player::Owe({fmt::format("Jersey_{}", jersey->JerseyDataId),
                     {},
                     price,
                     JERSEY,
                     Value(jersey->JerseyDataId)},
                    paid);
        payment = co_await paid;
    } catch (const FailedAnswer&) { // it stays for sale
    }
    const bool isBought =
        payment == Player::Payment::ARRIVED || payment == Player::Payment::CAME_BEFORE;
    if (isBought) // the WHEN_PAID of the order runs later
        AddToOwned(jersey->JerseyDataId);
    BuyFinished(jersey, isBought);
}

WHEN_PAID(JERSEY) {
    AddToOwned(reward.note.ToInt());
    co_return;
}

void JerseyShop::BuyFinished(const JerseyPtr& jersey, bool isBought) {
    if (isBought) {
        SoundManager::Instance().PlaySound("BUY");
        Neighbours::RefreshTopBar();
        Phone::Current().analytics->Design("Shop:Jerseys:Id" +
                                           std::to_string(jersey->JerseyDataId));
        ReportSpending(Globals::HARD_KEY, jersey->Cost, "Jersey", "BuyJersey", "Jersey");
    }
    Popup()->Close();
    updateCards();
}

// --- The popup that asks before a jersey is bought

void BuyJerseyModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(toBuy, costLabel, loader);
}

void BuyJerseyModal::setData(const JerseyPtr& jersey) {
    costLabel->text = std::to_string(jersey->Cost);
    toBuy->BuildCard(jersey, *Worn(), {}, false, true);
}

void BuyJerseyModal::Open() {
    AbstractModalController::Open();
    ShowWaiting(false);
}

void BuyJerseyModal::ShowWaiting(bool isWaiting) {
    buttonClose->object->SetActive(!isWaiting);
    confirmButton->object->SetActive(!isWaiting);
    loader->SetActive(isWaiting);
}

void BuyJerseyModal::onConfirm() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ShowWaiting(true);
    const Callback<> callback = confirmCallback;
    callback();
}

} // namespace Kwy
