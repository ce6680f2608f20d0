#pragma once

#include "data/BikePartItemReward.h"
#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;
class CountingText;

// The rewards of a race in the first lessons. The only button claims them, and the lessons go on.
class TutorialResultsPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "TutorialResultsPopupModal";
    void Setup(int step);
    void CustomClose(); // called by CONTINUE

    struct Reward {
        int softCurrency = 500, xp = 5, bikeParts = 0;
    };
    // The reward of the race that belongs to this step: for a result the race before it, for a
    // lesson of the menu the next one. If the backend's settings are missing or wrong, these
    // default amounts apply.
    static Reward RewardOf(int step);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override {} // prevents the base class from closing it with the back key

private:
    struct Row {
        Ref<Object> parent;
        Ref<CountingText> label; // the amount that he owns
        Ref<Text> rewardLabel;
        int owned = 0, reward = 0;
    };
    static void Prepare(Row& row, int owned, int reward, const std::string& name);
    void GiveRewards();
    void Finish();

    Row soft, xp, bikeParts;
    Ref<BikePartRewardViewWithLevel> bikePartsRewardIcon;
    Ref<Object> button, loadingIndicator, skip;
    std::vector<BikePartItemReward> bikePartsToGive;
    int tutorialStep = 0;
    bool continueClicked = false;
    TaskHandle counting;
};

} // namespace Kwy
