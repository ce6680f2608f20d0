#include "data/GameDataManager.h"
#include "player/PlayerStateData.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "ui/Neighbours.h"

#include <algorithm>

// The offers that run for the player: how his record keeps them, and when a new one starts.
namespace Kwy {

namespace Player {

Value PlayerStateData::SavePromotion(const PromotionData& promotion) {
    return promotion.SaveToJsonObject();
}

// Without its table an offer waits for the next start.
PromotionPtr PlayerStateData::LoadPromotion(const Value& saved) {
    const auto promotion = std::make_shared<PromotionData>();
    promotion->LoadFromJsonObject(saved);
    const bool isKnown =
        promotion->StaticData() || GameDataManager::Instance().PromotionsStaticDataList.empty();
    return isKnown && promotion->PromotionStillOngoing() ? promotion : nullptr;
}

void PlayerStateData::CheckForPromotions(const std::string&, PromotionWhenToStart, bool) {}

void PlayerStateData::StartPromotion(PromotionPtr promotion) {
    CurrentPlayerPromotions.push_back(std::move(promotion));
}

bool PlayerStateData::WasAnyGenericPromotionNotSeen() const {
    return std::any_of(CurrentPlayerPromotions.begin(), CurrentPlayerPromotions.end(),
                       [](const PromotionPtr& promotion) {
                           const PromotionStaticData* offer = promotion->StaticData();
                           return offer && !PromotionHistory::Instance().WasGenericPromotionSeen(
                                               offer->Type);
                       });
}

} // namespace Player

void Neighbours::CheckForPromotionsAtExit(const std::string& screenLabel) {
    GameDataManager::Instance().PlayerStateData().CheckForPromotions(
        screenLabel, PromotionWhenToStart::SCREEN_EXIT, false);
}

} // namespace Kwy
