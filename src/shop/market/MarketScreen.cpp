#include "shop/market/MarketScreen.h"

#include "data/DecimalText.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Taps.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "online/SpriteLoader.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/market/MarketDataHandler.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/SellRiderConfirmationPopup.h"
#include "team/Spending.h"
#include "team/TeamFreshness.h"
#include "team/Wording.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(MarketCard);
REGISTER_COMPONENT(MarketScreenRiders);
REGISTER_COMPONENT(MarketScreenBikes);

constexpr float PULSE = 0.12f, PULSE_SECONDS = 0.5f;
constexpr float SECONDS_TO_NEW_BIKE = 0.5f;

static const char* KeyOf(MarketType market) {
    return market == MarketType::BIKE ? "bike" : "rider";
}

// --- One place

void MarketCard::Wire(Wiring& w) {
    WIRE(slotTitleLabel, buyButtonCostLabel, alreadyBoughtResetTimer, nothingLabel,
         unlockRequirement, defaultStateParent, alreadyBoughtParent, lockedStateParent,
         nothingToProposeParent, buyButtonCoinsIcon, buyButtonCashIcon, tooHigh, cardView);
    w.Action("BuyTapped", &MarketCard::BuyTapped);
    w.Action("GoToHouse", &MarketCard::GoToHouse);
}

void MarketCard::Setup(int slotNumber, MarketType market, int proposedId, bool isUnlocked) {
    selectedId = proposedId;
    // The second place sells for cash, the others for coins.
    const std::string currency = GameDataManager::Instance().GetSimpleDataString(
        fmt::format("{}_market_price_type_slot_{}", KeyOf(market), slotNumber),
        slotNumber == 2 ? Globals::HARD_KEY : Globals::SOFT_KEY);
    price = {0, currency != Globals::HARD_KEY};
    const bool isOffer = isUnlocked && proposedId > 0 && ShowOffer(market);
    const bool isBought = isUnlocked && proposedId == ALREADY_BOUGHT_VALUE;
    slotTitleLabel->text = fmt::format("{} {}", Localized("ID_SLOT"), slotNumber);
    nothingLabel->text =
        Localized(market == MarketType::BIKE ? "ID_MARKET_NO_BIKE" : "ID_MARKET_NOBODY");
    lockedStateParent->SetActive(!isUnlocked);
    if (!isUnlocked) {
        unlockRequirement->text = MarketBuilding(market).WhatOpens(slotNumber);
        houseThatOpens = MarketBuilding(market).LabelThatOpens(slotNumber);
    }
    alreadyBoughtParent->SetActive(isBought);
    defaultStateParent->SetActive(isOffer);
    nothingToProposeParent->SetActive(isUnlocked && !isBought && !isOffer);

    const PlayerInventory& owner = PlayerInventory::Instance();
    const int owned = price.isCoins ? owner.SoftCurrencyAmount() : owner.HardCurrencyAmount();
    buyButtonCostLabel->text = std::to_string(price.amount);
    buyButtonCoinsIcon->SetActive(price.isCoins);
    buyButtonCashIcon->SetActive(!price.isCoins);
    tooHigh->SetActive(owned < price.amount);
}

bool MarketCard::ShowOffer(MarketType market) {
    cardView->BlockAnyActions = true;
    if (market == MarketType::BIKE) {
        const BikePtr bike = FindBikeStaticData(selectedId);
        if (!bike)
            return false;
        price.amount = price.isCoins ? bike->Cost_SoftCurrency : bike->Cost_HardCurrency;
        cardView->buildCard(
            std::make_shared<BikeData>(-1, bike, -1,
                                       BikeUpgradeData{.DateOfGrantingUpgrade = ServerTime::Now()}),
            false);
    } else {
        const CyclistPtr rider = FindCyclistStaticData(selectedId);
        if (!rider)
            return false;
        price.amount = price.isCoins ? rider->EstimatedValueInSoftCurrency
                                     : rider->EstimatedValueInHardCurrency;
        cardView->buildCard(std::make_shared<CyclistData>(rider), false);
    }
    cardView->updateState();
    return true;
}

void MarketCard::AnimateNewContent() {
    if (defaultStateParent->IsActive())
        Tween::Punch(*cardView->object, PULSE, PULSE_SECONDS);
}

void MarketCard::ShowTimeLeft(const std::string& time) {
    alreadyBoughtResetTimer->text = time;
}

void MarketCard::BuyTapped() {
    buyTappedCallback(selectedId, price);
}

void MarketCard::GoToHouse() {
    Neighbours::GoToCamp(houseThatOpens);
}

// --- The screen

void MarketScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(marketCardsParent, resetNowButtonParent, resetCostCoinsIcon, resetCostCashIcon,
         marketCardTemplate, detailsLabel, timerLabel, resetLabel, resetCostLabel, house);
    w.Action("ResetNowTapped", &MarketScreen::ResetNowTapped);
}

void MarketScreen::OnCreate() {
    for (int slot = 0; slot < MarketBuilding(marketType).Slots(); ++slot) {
        MarketCard& card = *marketCardTemplate.Make(*marketCardsParent).Get<MarketCard>();
        card.buyTappedCallback =
            Bind([this](int id, MarketCard::Price price) { BuyTapped(id, price); });
        cardsList.push_back(&card);
    }
}

void MarketScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    Refresh();
}

void MarketScreen::Refresh() {
    resetLabel->text = Localized(marketType == MarketType::BIKE ? "ID_MARKET_DETAILS_NEW_BIKES"
                                                                : "ID_MARKET_DETAILS_NEW_RIDERS");
    const int level = std::clamp(MarketBuilding(marketType).Level(), 1, 5);
    SpriteLoader::LoadSprite(
        house, "campbuilder-gfx",
        fmt::format("{}_{}", marketType == MarketType::BIKE ? "hall" : "utilities", level));
    SetupDetailsInfo();
    RefreshProposedEntities();
    SetupResetNowPrice();
    resetTimer = 0;
}

void MarketScreen::SetupDetailsInfo() {
    const IMarketDataHandler& rules = *ServiceLocator::Instance().MarketData;
    const auto line = [](const char* id, const std::string& value) {
        return Helpers::WithValue(Localized(id), "<color=#FFCC00>" + value + "</color>") + "\n";
    };
    const auto percent = [](float share) { return DecimalText(share * 100, 1) + "%"; };
    detailsLabel->text =
        line("ID_MARKET_DETAILS_RARITY", rules.GetBestRarityToGet(marketType, -1)) +
        line("ID_MARKET_DETAILS_RARITY_PROB",
             percent(rules.GetBestRarityProbability(marketType, -1))) +
        line("ID_MARKET_DETAILS_SPECIALITY_PROB",
             percent(rules.GetSpecialityLackingMostProbability(marketType, -1)));
    const MarketBuilding building(marketType);
    if (building.OpenSlots() < building.Slots())
        detailsLabel->text +=
            "\n<size=42><color=mist>" + Localized("ID_MARKET_DETAILS_UPGRADE") + "</color></size>";
}

MarketCard::Price MarketScreen::ResetPrice() const {
    const GameDataManager& data = GameDataManager::Instance();
    const std::string key = std::string(KeyOf(marketType)) + "_market_reset_price";
    return {data.GetSimpleDataInt(key, 0),
            data.GetSimpleDataString(key + "_type", Globals::HARD_KEY) == Globals::SOFT_KEY};
}

void MarketScreen::SetupResetNowPrice() {
    const MarketCard::Price price = ResetPrice();
    resetNowButtonParent->SetActive(IsResetNowEnabled());
    resetCostLabel->text = std::to_string(price.amount);
    resetCostCoinsIcon->SetActive(price.isCoins);
    resetCostCashIcon->SetActive(!price.isCoins);
}

void MarketScreen::RefreshProposedEntities() {
    shownIds = GetProposedIds();
    const int open = MarketBuilding(marketType).OpenSlots();
    const bool animates = std::exchange(shouldAnimate, false);
    for (std::size_t i = 0; i < cardsList.size(); ++i) {
        cardsList[i]->Setup(int(i) + 1, marketType,
                            i < shownIds.size() ? shownIds[i] : MarketCard::ALREADY_BOUGHT_VALUE,
                            int(i) < open);
        if (animates)
            cardsList[i]->AnimateNewContent();
    }
}

void MarketScreen::ForceResetOffers() {
    ProposeNewIds();
    shouldAnimate = true;
    Refresh();
}

void MarketScreen::OnUpdate() {
    if (!TimeIsUp(resetTimer, 1))
        return;
    const DateTime now = ServerTime::Now(); // new offers come at its midnight
    const std::string left = Helpers::GetTimeLeftString(now.Date() + TimeSpan::FromDays(1) - now);
    timerLabel->text = left;
    for (const Ref<MarketCard>& card : cardsList)
        card->ShowTimeLeft(left);
    if (GetProposedIds() != shownIds) {
        RefreshProposedEntities();
        SetupResetNowPrice();
    }
}

// --- Buying

static ItemsCollection AsItems(MarketCard::Price price) {
    ItemsCollection items;
    if (price.amount > 0)
        items[price.isCoins ? Globals::SOFT_KEY : Globals::HARD_KEY] = std::uint32_t(price.amount);
    return items;
}

static bool CanPay(MarketCard::Price price) {
    const PlayerInventory& owner = PlayerInventory::Instance();
    if ((price.isCoins ? owner.SoftCurrencyAmount() : owner.HardCurrencyAmount()) >= price.amount)
        return true;
    Helpers::ShowNotEnoughFundsPopup(price.isCoins ? Globals::SOFT_KEY : Globals::HARD_KEY);
    return false;
}

void MarketScreen::BuyTapped(int id, MarketCard::Price price) {
    if (CanPay(price) && !Helpers::IsShowingWaitingPopup())
        Start(BuySurely(id, price));
}

// Another phone may have bought the same rider or bike a moment ago, so this reads the present
// state first.
Task MarketScreen::BuySurely(int id, MarketCard::Price price) {
    Helpers::ShowWaitingPopup(true);
    Player::Payment payment = Player::Payment::WAITS;
    try {
        co_await TeamFreshness::Instance().BeSure();
        co_await TeamFreshness::Instance().BeSureOf({"Market-"});
        if (Contains(GetProposedIds(), id)) {
            Answer<Player::Payment> paid;
            Buy(id, AsItems(price), paid);
            RefreshProposedEntities(); // from now on the offer counts as bought
            payment = co_await paid;
        }
    } catch (const FailedAnswer&) { // the offer stays
    }
    Helpers::ShowWaitingPopup(false);
    if (payment == Player::Payment::REFUSED) // another phone has spent the money
        Helpers::ShowNotEnoughFundsPopup(price.isCoins ? Globals::SOFT_KEY : Globals::HARD_KEY);
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    RefreshProposedEntities();
    if (payment == Player::Payment::ARRIVED)
        Present(id, price);
}

void MarketScreen::Present(int id, MarketCard::Price price) {
    const BikePtr bike = marketType == MarketType::BIKE ? FindBikeStaticData(id) : nullptr;
    const CyclistPtr rider = bike ? nullptr : FindCyclistStaticData(id);
    SendMarketAnalytics(bike ? bike->Rarity : rider->LeagueLevel,
                        bike ? bike->Speciality : rider->Type, price);
    const std::string name = bike ? Localized(bike->BikeNameLocId) : rider->Name;
    // A bike is created a moment after the payment.
    After(bike ? SECONDS_TO_NEW_BIKE : 0, Bind([this, id, isBike = bool(bike), name] {
              screenManager->SellRiderConfirmationPopup()->Setup(
                  isBike ? -1 : id, isBike ? boughtBike : -1, 0, {}, {},
                  {.forShowingRewardOnly = true,
                   .buttonText = Localized("ID_CLAIM"),
                   .overrideTitleText = Localized("ID_MARKET_YOU_BOUGHT", {name})});
          }));
}

void MarketScreen::SendMarketAnalytics(LeagueCategory rarity, CyclistType speciality,
                                       MarketCard::Price price) const {
    constexpr const char* SPECIALITIES[CYCLIST_TYPES] = {
        "UNKNOWN", "SPRINTER",      "BAROUDEUR",  "ROULEUR",         "CLIMBER",
        "PUNCHER", "TIME_TRIALIST", "DOMESTIQUE", "THE_LEAD_OUT_MAN"};
    const std::string type = TypeName(), kind = RarityKey(rarity), prefix = "Market:" + type + ":";
    const int level = MarketBuilding(marketType).Level();
    const char* currency = price.isCoins ? "CSOFT" : "CHARD";
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design(prefix + "Rarity:" + kind);
    analytics.Design(prefix + "Speciality:" + SPECIALITIES[int(speciality)]);
    analytics.Design(fmt::format("{}BuildingLevelAtOfferBuy:{}", prefix, level));
    analytics.Design(prefix + "BuildingLevelAtOfferBuyValue", level);
    analytics.Design(fmt::format("{}BuildingLevelAt{}:Level{:02}", prefix, kind, level));
    analytics.Design(prefix + "BuildingLevelValueAt:" + kind, level);
    analytics.Design(fmt::format("{}RarityAtBuildingLevel{:02}:{}", prefix, level, kind));
    analytics.Design(prefix + "BoughtWith:" + currency);
    analytics.Resource(Analytics::Flow::SINK, currency, price.amount, "Market", "Market" + type);
}

void MarketScreen::ResetNowTapped() {
    const MarketCard::Price price = ResetPrice();
    if (SecondsSinceStart() < resetEnded + SECOND_TAP || !CanPay(price) ||
        Helpers::IsShowingWaitingPopup())
        return;
    const std::string currency = price.isCoins ? Globals::SOFT_KEY : Globals::HARD_KEY;
    Helpers::ShowWaitingPopup(true);
    Player::Owe({"", {}, AsItems(price), NEW_OFFERS, int(marketType)},
                Bind([this, price, currency](Player::Payment payment) {
                    resetEnded = SecondsSinceStart();
                    Helpers::ShowWaitingPopup(false);
                    if (payment == Player::Payment::REFUSED) // another phone has spent the money
                        Helpers::ShowNotEnoughFundsPopup(currency);
                    if (payment != Player::Payment::ARRIVED)
                        return;
                    if (const auto menu = KWYScreenManager::Instance())
                        menu->refreshUI();
                    resetTimer = 0; // shows the new offers in the next frame
                    Phone::Current().analytics->Design("Market:" + TypeName() + ":ResetNow");
                    ReportSpending(currency, price.amount, "Market", "ResetNow");
                }));
}

} // namespace Kwy
