#pragma once

#include "career/PaidResultPopup.h"
#include "multiplayer/HeadToHeadRivalData.h"

#include <vector>

namespace Kwy {

class CountingText;
class RiderPicture;
class TeamView;

// How a race of a duel has ended, be it the player's own or his rival's, and what it brings.
// CONTINUE notes it as owed in one frame, so it is paid once however often the popup comes back.
class ResultPopup : public PaidResultPopup {
public:
    static constexpr const char* FILE = "ResultPopupModal";

    static constexpr float REWARDS_ANIMATION_TIME = 2.2f;

    void onConfirm() override { CustomClose(); } // pays first
    void Setup(HeadToHeadMatchResultsData newResults);
    void CustomClose() override; // a second tap ends the counting
    void OnRewardedVideoWatched() override;

protected:
    void Wire(Wiring& w) override;
    void GiveResultRewards() override;
    void Finish() override;

private:
    struct Side {
        Ref<TeamView> team;
        Ref<Object> won, lost;
        std::vector<Ref<Object>> games; // one for each race of this side that is ridden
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
    int softAmount = 0, xpAmount = 0, fansAmount = 0; // before the rewards
    int softAmountToGive = 0, softExtraToGive = 0, xpAmountToGive = 0,
        fansAmountToGiveOrDecrease = 0;
};

} // namespace Kwy
