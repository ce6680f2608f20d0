#include "shop/ui/MoraleItemsShop.h"

#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "shop/offers/CombinedPromotionInShop.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(MoraleItemsShop);

constexpr float FIRST_CARD = 10000; // so far to the right that the newest card comes into view

void MoraleItemsShop::Wire(Wiring& w) {
    WIRE(combinedPromotionTemplate, contentParent);
    WIRE_OPTIONAL(noItemsLabel, notificationIcon);
}

void MoraleItemsShop::OnCreate() {
    AddCards(false);
}

void MoraleItemsShop::OnEnable() {
    AddCards(true);
}

// Cards hide by themselves when their offer is bought or over.
void MoraleItemsShop::OnUpdate() {
    if (noItemsLabel)
        noItemsLabel->SetActive(std::ranges::none_of(combinedPromotionsAdded, [](const auto& card) {
            return card->object->IsSwitchedOn();
        }));
}

void MoraleItemsShop::OnDisable() {
    object->SetActive(false);
}

void MoraleItemsShop::AddCards(bool entering) {
    // A copy: IsStillThere() may end an offer and change the list.
    const auto running = PlayerState().CurrentPlayerPromotions;
    for (const PromotionPtr& promotion : running) {
        const bool hasCard =
            std::ranges::any_of(combinedPromotionsAdded, [&promotion](const auto& card) {
                return card->PromotionData() == promotion;
            });
        if (hasCard || promotion->PromotionEndTime <= ServerTime::Now())
            continue;
        Object& made = combinedPromotionTemplate.Make(*contentParent);
        made.SetIndex(0);
        combinedPromotionsAdded.push_back(made.Get<CombinedPromotionInShop>());
        combinedPromotionsAdded.back()->Setup(promotion);
    }
    ShowNotificationIfNeeded(entering);
    if (entering)
        for (const PromotionPtr& promotion : running)
            if (const PromotionStaticData* offer = promotion->StaticData())
                PromotionHistory::Instance().SetGenericPromotionSeen(offer->Type, true);
    contentParent->SetPosition({FIRST_CARD, contentParent->Position().y});
}

void MoraleItemsShop::ShowNotificationIfNeeded(bool entering) {
    const auto menu = KWYScreenManager::Instance();
    if (notificationIcon)
        notificationIcon->SetActive(!entering && menu && menu->topUI &&
                                    menu->topUI->AnyPromotionOngoingButNotSeen());
}

} // namespace Kwy
