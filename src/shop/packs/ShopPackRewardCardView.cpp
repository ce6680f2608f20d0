#include "shop/packs/ShopPackRewardCardView.h"

#include "base/Random.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "runtime/ServerTime.h"
#include "team/BikeData.h"
#include "team/BikePartRewards.h"
#include "team/CyclistCardView.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(ShopPackRewardCardView);

constexpr float FLOATING_MODIFIER = 0.012f;
constexpr float REVEAL_ANIMATION = 0.6f; // seconds
constexpr float SECONDS_BETWEEN_CARDS = 0.8f;
constexpr float PARTS_WIDTH = 428, ONLY_PART = 1.8f; // a single kind of part is larger
constexpr Vector2 CYCLIST_PARENT_HIDDEN_SIZE{1.43f, 1.415f};
constexpr Vector2 CYCLIST_PARENT_SHOWN_SIZE{1.63f, 1.615f};

void ShopPackRewardCardView::Wire(Wiring& w) {
    WIRE(CardButton, stranger, currencyImage, TapToRevealLabel, BikePartsParent, SoftCurrencyParent,
         CyclistCardParent, EmptyLabel, SoftCurrencyAmount, currencyName, partsAmount, partsGrid,
         writtenOnPlate, cardView, bikePartElements, frames, inkColor, masterColor);
    w.Action("OnCardClick", &ShopPackRewardCardView::OnCardClick);
}

void ShopPackRewardCardView::Init(const ShopPackReward& reward, int cardId, LeagueCategory rarityId,
                                  Callback<> callback, CyclistPtr overrideRider,
                                  BikePtr overrideBike) {
    packReward = reward;
    type = RewardCardViewType(cardId);
    clickCallback = std::move(callback);
    overrideRiderData = std::move(overrideRider);
    overrideBikeData = std::move(overrideBike);
    pressed = unlocked = false;
    autoRotation.Stop();

    const bool isEmpty =
        !IsOneOfTen() && ((type == RewardCardViewType::SoftCurrency && reward.softCurrency == 0 &&
                           reward.hardCurrency == 0) ||
                          (type == RewardCardViewType::BikeParts && reward.bikeParts.empty()));
    object->SetActive(!isEmpty);
    if (isEmpty)
        return;
    if (IsOneOfTen())
        autoRotation =
            AfterReal(float(cardId + 1) * SECONDS_BETWEEN_CARDS, Bind([this] { OnCardClick(); }));

    const int rarity =
        std::clamp(int(rarityId), int(LeagueCategory::BRONZE), int(LeagueCategory::MASTER));
    CardButton->sprite = frames[std::size_t(rarity - 1)];
    CardButton->interactable = true;
    SpriteLoader::LoadSprite(stranger, ShopPackItem::PACK_BUNDLE_NAME,
                             (reward.bikeData.empty() ? "stranger_" : "stranger_bike_") +
                                 std::to_string(rarity));
    for (const Ref<Text>& label : writtenOnPlate)
        label->color = rarityId == LeagueCategory::MASTER ? masterColor : inkColor;
    stranger->object->SetActive(true);
    TapToRevealLabel->SetActive(true);
    for (const Ref<Object>& content :
         {BikePartsParent, SoftCurrencyParent, CyclistCardParent, EmptyLabel})
        content->SetActive(false);

    randomOffset = Random().Between(2.0f, 7.0f);
    finalCyclistCardSize = CYCLIST_PARENT_HIDDEN_SIZE;
    CyclistCardParent->SetScale(CYCLIST_PARENT_HIDDEN_SIZE);
    BuildCardView();
    ShowParts();
    ShowMoney(reward.softCurrency, reward.hardCurrency);
}

void ShopPackRewardCardView::BuildCardView() {
    cardView->BlockAnyActions = true;
    const CyclistPtr rider = overrideRiderData                ? overrideRiderData
                             : packReward.cyclistData.empty() ? nullptr
                                                              : packReward.cyclistData.front();
    const BikePtr bike = overrideBikeData              ? overrideBikeData
                         : packReward.bikeData.empty() ? nullptr
                                                       : packReward.bikeData.front().row;
    if (rider)
        cardView->buildCard(std::make_shared<CyclistData>(rider), false);
    else if (bike)
        cardView->buildCard(
            std::make_shared<BikeData>(-1, bike, -1,
                                       BikeUpgradeData{.DateOfGrantingUpgrade = ServerTime::Now()}),
            false);
    else
        return;
    cardView->updateState();
    cardView->tapButton->interactable = false;
}

void ShopPackRewardCardView::ShowMoney(std::uint32_t coins, std::uint32_t cash) {
    SoftCurrencyAmount->text = std::to_string(coins > 0 ? coins : cash);
    SpriteLoader::LoadSprite(currencyImage, ShopPackItem::PACK_BUNDLE_NAME,
                             coins > 0 ? "coins_1" : "cash_1");
    currencyName->text = Localized(coins > 0 ? "ID_SHOP_SOFT_CURRENCY" : "ID_SHOP_HARD_CURRENCY");
}

void ShopPackRewardCardView::ShowParts() {
    int total = 0;
    for (const BikePartItemReward& part : packReward.bikeParts)
        total += part.Quantity;
    partsAmount->text = std::to_string(total);
    const bool isOnly = packReward.bikeParts.size() == 1;
    partsGrid->SetSize({isOnly ? PARTS_WIDTH / 2 : PARTS_WIDTH, 0});
    partsGrid->SetScale(isOnly ? ONLY_PART : 1);
    for (std::size_t i = 0; i < bikePartElements.size(); ++i)
        if (i < packReward.bikeParts.size())
            bikePartElements[i]->Show(packReward.bikeParts[i]);
        else
            bikePartElements[i]->SetActive(false);
}

void ShopPackRewardCardView::OnCardClick() {
    if (pressed)
        return;
    animationTimer = 0;
    pressed = true;
    CardButton->interactable = false;
    clickCallback();
}

// When the card is seen from its edge, it changes to its front.
void ShopPackRewardCardView::UnlockContent() {
    unlocked = true;
    TapToRevealLabel->SetActive(false);
    stranger->object->SetActive(false);
    if (!IsOneOfTen() && type != RewardCardViewType::Cyclist) {
        (type == RewardCardViewType::BikeParts ? BikePartsParent : SoftCurrencyParent)
            ->SetActive(true);
        return;
    }
    if (IsOneOfTen() || !packReward.cyclistData.empty() || !packReward.bikeData.empty()) {
        CyclistCardParent->SetActive(true);
        finalCyclistCardSize = CYCLIST_PARENT_SHOWN_SIZE;
        return;
    }
    const std::uint32_t coins = packReward.additionalSoftCurrencyInsteadOfCyclist;
    ShowMoney(coins, 0);
    (coins > 0 ? SoftCurrencyParent : EmptyLabel)->SetActive(true);
}

void ShopPackRewardCardView::OnUpdate() {
    const float breath =
        1 + FLOATING_MODIFIER * float(std::sin(App::Current().RealTime() * randomOffset));
    object->SetScale(breath);
    if (pressed)
        Turn();
}

void ShopPackRewardCardView::Turn() {
    constexpr float HALF = REVEAL_ANIMATION / 2;
    animationTimer += FrameSeconds();
    if (animationTimer < HALF) {
        object->SetScale({1 - animationTimer / HALF, object->Scale().y});
        return;
    }
    if (!unlocked)
        UnlockContent();
    const float share = std::min(1.0f, (animationTimer - HALF) / HALF);
    if (share < 1)
        object->SetScale({share, object->Scale().y});
    CyclistCardParent->SetScale(Mix(CYCLIST_PARENT_HIDDEN_SIZE, finalCyclistCardSize, share));
}

} // namespace Kwy
