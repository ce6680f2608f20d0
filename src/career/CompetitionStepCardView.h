#pragma once

#include "career/CompetitionStateData.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;
class TwoSidedCard;

// Whether the player can claim the rewards for the whole race.
bool IsClaimable(const CompetitionStatePtr& race);

// The card of one race in one season: whether it is open, and its stars. Its back shows the rewards
// for the whole race.
class CompetitionStepCardView : public Component {
public:
    using TapCallback = Callback<void(int competitionId)>;

    void BuildCard(const CompetitionStatePtr& competition, TapCallback tapped);
    void RefreshState();
    void ShowTutorialGlow(bool show);

protected:
    void Wire(Wiring& w) override;

private:
    void SetupRewards();
    void ShowNextSeason(bool isCurrent);
    void ShowLock();
    void ShowStars(int stars, int of);
    void Tapped();
    void TappedShowRewards();
    void TappedHideRewards();
    void TappedClaimRewards();

    CompetitionStatePtr stateData;
    TapCallback tapCallback;
    bool isLocked = false, claimingInProgress = false;

    Ref<TwoSidedCard> sides;
    std::vector<Ref<Image>> heads; // on the front and on the back
    std::vector<Ref<Text>> nameLabel, seasonLabel;
    Ref<Image> imageCompetition, logo;
    Ref<Object> lockedParent, lockedBecauseOfPreviousCompetition, lockedBecauseOfStars;
    Ref<Object> starsParent, letsGoParent, claimedParent, tutorialGlow;
    Ref<Text> starsLabel, nextSeason, readyToClaim;
    Ref<Image> starsBar;
    Ref<Object> rewardsButton, claimBadge;
    Ref<Text> rewardsButtonLabel;

    Ref<Text> softCurrencyRewardLabel, hardCurrencyRewardLabel, xpRewardLabel, packLabel;
    Ref<BikePartRewardViewWithLevel> bikePartsReward;
    Ref<Image> packImage;
    Ref<Object> claimButton;
};

} // namespace Kwy
