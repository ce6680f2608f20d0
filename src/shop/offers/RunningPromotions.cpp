#include "data/GameDataManager.h"
#include "menu/HubFeatures.h"
#include "menu/MainHUD.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "shop/offers/PromotionRules.h"
#include "shop/packs/PackRules.h"
#include "ui/Neighbours.h"

#include <algorithm>

// The offers that run for the player: how they are loaded, and when new ones start.
namespace Kwy {

namespace {

using enum PromotionWhenToStart;

const PerRun<bool> isOurTurn; // an offer's popup may open now

void CheckInTurn(PromotionWhenToStart moment, bool playedCareer) {
    *isOurTurn = true;
    PlayerState().CheckForPromotions("", moment, playedCareer);
    *isOurTurn = false;
}

// An offer that started with a wrong clock would run for years, so it is shortened.
void CutToUsualTime(PromotionData& promotion) {
    const PromotionStaticData* offer = promotion.StaticData();
    if (offer && ServerTime::IsUpdated())
        promotion.PromotionEndTime =
            std::min(promotion.PromotionEndTime,
                     ServerTime::Now() + TimeSpan::FromMinutes(offer->TimeInMinutes));
}

} // namespace

namespace Player {

Value PlayerStateData::SavePromotion(const PromotionData& promotion) {
    return promotion.SaveToJsonObject();
}

// If the table of offers is missing, the offer is kept for the next start.
PromotionPtr PlayerStateData::LoadPromotion(const Value& saved) {
    const auto promotion = std::make_shared<PromotionData>();
    promotion->LoadFromJsonObject(saved);
    const bool isKnown =
        promotion->StaticData() || GameDataManager::Instance().PromotionsStaticDataList.empty();
    return isKnown && promotion->PromotionStillOngoing() ? promotion : nullptr;
}

// All offers are checked, even after one has started: the check also resets some to their first
// tier.
void PlayerStateData::CheckForPromotions(const std::string& screenLeft, PromotionWhenToStart moment,
                                         bool playedCareer) {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    std::erase_if(CurrentPlayerPromotions, [](const PromotionPtr& promotion) {
        CutToUsualTime(*promotion);
        return !promotion->PromotionStillOngoing();
    });
    bool isStarted = false;
    for (const PromotionStaticData& offer : GameDataManager::Instance().PromotionsStaticDataList) {
        if (!ShouldPromotionBeStarted(offer, {moment, screenLeft, playedCareer}) || isStarted)
            continue;
        const auto promotion = std::make_shared<PromotionData>();
        isStarted = promotion->StartPromotion(offer.Id);
        if (isStarted)
            StartPromotion(promotion);
    }
}

void PlayerStateData::StartPromotion(PromotionPtr promotion) {
    const PromotionStaticData* offer = promotion->StaticData();
    CurrentPlayerPromotions.push_back(promotion);
    if (!offer)
        return;
    PromotionHistory& history = PromotionHistory::Instance();
    history.SetGenericPromotionSeen(offer->Type, false);
    history.SetAmountOfTimePromotionNotBought(offer->Type, false);
    history.SetPlayerPromoTier(offer->Type, offer->LowerTierId);
    if (const auto menu = KWYScreenManager::Instance()) {
        const auto popup = menu->CombinedPromotionPopup();
        if (popup && offer->Id != Globals::STARTER_PROMOTION_ID) {
            if (*isOurTurn)
                popup->OpenByItself(promotion);
            else
                popup->Setup(promotion, false, false);
        }
        if (menu->topUI)
            menu->topUI->ShowShopNotificationIfNeeded(false);
    }
    PlayerProfile::Instance().SavePlayerStateData();
}

bool PlayerStateData::WasAnyGenericPromotionNotSeen() const {
    return std::ranges::any_of(CurrentPlayerPromotions, [](const PromotionPtr& promotion) {
        const PromotionStaticData* offer = promotion->StaticData();
        return offer && !PromotionHistory::Instance().WasGenericPromotionSeen(offer->Type);
    });
}

} // namespace Player

std::vector<int> RidersOnOffer() {
    std::vector<int> riders;
    for (const PromotionPtr& promotion : PlayerState().CurrentPlayerPromotions)
        riders.push_back(promotion->GetCyclistIdThatPromotionLocks());
    return riders;
}

void Neighbours::CheckForPromotionsAtExit(const std::string& screenLabel) {
    if (GameDataManager::Instance().isDynamicDataLoaded)
        PlayerState().CheckForPromotions(screenLabel, SCREEN_EXIT, false);
}

OPENS_BY_ITSELF(PROMOTIONS) {
    CheckInTurn(GAME_LAUNCH, false);
}

OPENS_BY_ITSELF(RACE_PROMOTION) {
    CheckInTurn(AFTER_GAMEPLAY, *KWYScreenManager::SCREEN_TO_REDIRECT ==
                                    KWYScreenManager::ScreenToRedirectType::STAGE);
}

} // namespace Kwy
