#include "base/Find.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/HubFeatures.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionContents.h"
#include "shop/offers/PromotionData.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

HUB_PART(FRONT, HubPromotion);

namespace {

constexpr float FLIP_SECONDS = 0.5f;

// The running offers, in the order of their ids.
std::vector<PromotionPtr> Ongoing() {
    std::vector<PromotionPtr> ongoing;
    for (const PromotionPtr& promotion : PlayerState().CurrentPlayerPromotions)
        if (promotion->PromotionStillOngoing() && promotion->StaticData())
            ongoing.push_back(promotion);
    std::ranges::stable_sort(
        ongoing, [](const auto& a, const auto& b) { return a->PromotionId < b->PromotionId; });
    return ongoing;
}

} // namespace

// The panel of the hub with the player's offers, one after the other. A tap opens the one that is
// shown.
class CombinedPromotionMainHub : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(container, promotionNameLabel, promotionTimerLabel, contents, price);
        WIRE_OPTIONAL(exchangeContentTime);
        w.Action("ClickedPromotion", &CombinedPromotionMainHub::ClickedPromotion);
    }
    void OnCreate() override { container->SetActive(false); }
    void OnEnable() override { exchangeContentTimer = 0; }

    void OnUpdate() override {
        if (TimeIsUp(exchangeContentTimer, exchangeContentTime))
            SetNewContent();
        Flip();
        if (promotionData && TimeIsUp(updateTimerTimer, 1)) {
            ShowTimeAndPrice();
            if (!promotionData->PromotionStillOngoing()) // bought, or its time is over
                exchangeContentTimer = 0;
        }
    }

private:
    void ClickedPromotion() {
        if (RunningLesson::IsMandatoryTutorialInProgress())
            return;
        exchangeContentTimer = 0;
        const auto popup = ScreenManager::Instance()->CombinedPromotionPopup();
        if (popup && promotionData && promotionData->PromotionStillOngoing())
            popup->Setup(promotionData, false, true);
    }

    // Shows the next offer; the first one comes after the last.
    void SetNewContent() {
        const std::vector<PromotionPtr> ongoing = Ongoing();
        if (ongoing.empty()) {
            container->SetActive(false);
            promotionData = nullptr;
            return;
        }
        const int current = promotionData ? promotionData->PromotionId : -1;
        const auto later =
            FindWhere(ongoing, [&](const auto& other) { return other->PromotionId > current; });
        next = later ? later : ongoing.front();
        if (next == promotionData && shownRider == next->CyclistIdDataToGive) {
            next = nullptr;
        } else if (!promotionData) {
            SetContent();
        } else {
            flipTimer = FLIP_SECONDS;
        }
    }

    // The panel turns away and comes back with the next offer.
    void Flip() {
        if (flipTimer <= 0)
            return;
        flipTimer -= RealFrameSeconds();
        const float share = std::clamp(flipTimer / FLIP_SECONDS, 0.0f, 1.0f);
        if (share <= 0.5f && next)
            SetContent();
        container->SetScale(Vector2{std::max(0.01f, std::abs(2 * share - 1)), 1});
    }

    void SetContent() {
        promotionData = std::exchange(next, nullptr);
        if (!promotionData->IsStillThere())
            return;
        shownRider = promotionData->CyclistIdDataToGive;
        container->SetActive(true);
        promotionNameLabel->text = Localized(promotionData->StaticData()->TitleLocalizationId);
        contents->Show(*promotionData);
        ShowTimeAndPrice();
    }

    void ShowTimeAndPrice() {
        promotionTimerLabel->text = Helpers::GetTimeLeftString(
            std::max(TimeSpan{}, promotionData->PromotionEndTime - ServerTime::Now()));
        price->Show(*promotionData, "");
    }

    Ref<Object> container;
    Ref<Text> promotionNameLabel, promotionTimerLabel;
    Ref<PromotionContents> contents;
    Ref<PromotionPrice> price;
    float exchangeContentTime = 8; // seconds until the next offer is shown
    float exchangeContentTimer = 0, updateTimerTimer = 0, flipTimer = 0;
    PromotionPtr promotionData, next;
    int shownRider = -1;
};

REGISTER_COMPONENT(CombinedPromotionMainHub);

} // namespace Kwy
