#pragma once

#include "career/PaidResultPopup.h"
#include "multiplayer/HeadToHeadRivalData.h"

#include <vector>

namespace Kwy {

class CountingText;
class RiderPicture;
class TeamView;

// The result of one race of a duel, the player's own or his rival's, with its rewards. CONTINUE
// notes them as owed in one frame, so they are paid once, even if the popup opens again.
class ResultPopup : public PaidResultPopup {
public:
    static constexpr const char* FILE = "ResultPopupModal";

    static constexpr float REWARDS_ANIMATION_TIME = 2.2f;

    void onConfirm() override { CustomClose(); } // also pays
    void Setup(HeadToHeadMatchResultsData newResults);
    void CustomClose() override; // the second tap skips the counting animation
    void OnRewardedVideoWatched() override;

protected:
    void Wire(Wiring& w) override;
    void GiveResultRewards() override;
    void Finish() override;

private:
    struct Side {
        Ref<TeamView> team;
        Ref<Object> won, lost;
        std::vector<Ref<Object>> games; // one for each race that this player has ridden
    };
    void ShowSide(const Side& side, bool won, int gamesPlayed);
    void SetupRewards();
    void ShowRewards();
    void ShowTotals(bool withRewards);
    int AllCoins() const { return softAmountToGive + softExtraToGive; }

    Ref<Text> titleLabel, descriptionLabel;
    Side player, rival;
    Ref<Object> softRewardParent, xpRewardParent, fansRewardParent, bonusIcon;
    Ref<Text> softRewardLabel, softStaffRewardLabel, xpRewardLabel, fansRewardLabel;
    Ref<CountingText> softLabel, xpLabel, fansLabel; // totals
    Ref<Object> rays, confetti, rewards;
    Ref<RiderPicture> winner;

    HeadToHeadMatchResultsData results;
    int softAmount = 0, xpAmount = 0, fansAmount = 0; // the totals before the rewards
    int softAmountToGive = 0, softExtraToGive = 0, xpAmountToGive = 0,
        fansAmountToGiveOrDecrease = 0;
};

} // namespace Kwy
