#include "events/BikePartsEventClaimPopup.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "data/TableRow.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/BikePartsEventData.h"
#include "menu/KWYScreenManager.h"
#include "menu/TellInTurn.h"
#include "player/ItemSums.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"
#include "team/BikePartRewards.h"

namespace Kwy {

REGISTER_COMPONENT(BikePartsEventClaimPopup);

constexpr std::size_t PARTS_A_ROW = 3;

void BikePartsEventClaimPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, bikeRewardParents, bikeRewardsElements, softRewardLabel, softRewardParent,
         hardRewardLabel, hardRewardParent);
}

void BikePartsEventClaimPopup::Setup(const std::string& titleId,
                                     const std::vector<BikePartItemReward>& parts, int softReward,
                                     int hardReward) {
    titleLabel->text = titleId.empty() ? "" : UpperCase(Localized(titleId));
    for (std::size_t row = 0; row < bikeRewardParents.size(); ++row)
        bikeRewardParents[row]->SetActive(parts.size() > row * PARTS_A_ROW);
    for (std::size_t i = 0; i < bikeRewardsElements.size(); ++i)
        if (i < parts.size() && parts[i].Item)
            bikeRewardsElements[i]->Show(parts[i]);
        else
            bikeRewardsElements[i]->SetActive(false);
    softRewardLabel->text = std::to_string(softReward);
    softRewardParent->SetActive(softReward > 0);
    hardRewardLabel->text = std::to_string(hardReward);
    hardRewardParent->SetActive(hardReward > 0);
    Open();
}

// The popup shows the parts once they have arrived, also in a later run.
WHEN_PAID(BikePartsEventData::REWARD_SOURCE) {
    const auto parts = GetBikePartsFromItemCollection(reward.items);
    if (const auto rewards = ServiceLocator::Instance().Rewards)
        rewards->SendSourceBikePartsAnalytics(parts, "BikePartsEvent", false);
    co_await Until([] { return !RaceIsRunning(); }); // the player would not see it there
    if (payment == Player::Payment::CAME_BEFORE)
        co_return; // another phone may have drawn other parts
    Neighbours::RefreshTopBar();
    TellInTurn([reward, parts] {
        const auto screens = ScreenManager::Instance();
        if (const auto popup = screens ? screens->BikePartsEventClaimPopup() : nullptr)
            popup->Setup(reward.note.TextOr(""), parts,
                         ShownAmount(reward.items.ValueOr(Globals::SOFT_KEY, 0)),
                         ShownAmount(reward.items.ValueOr(Globals::HARD_KEY, 0)));
    });
}

} // namespace Kwy
