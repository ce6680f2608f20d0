#pragma once

#include "data/BikePartItemReward.h"
#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;
class CountingText;

// What a race of the first hour has earned. Its one button takes it all, and the lessons go on.
class TutorialResultsPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "TutorialResultsPopupModal";
    void Setup(int step);
    void CustomClose(); // CONTINUE

    struct Reward {
        int softCurrency = 500, xp = 5, bikeParts = 0;
    };
    // What the race of this step pays: that of a result, or the next one while a lesson of the menu
    // runs. Without settings, or with odd ones, these amounts apply.
    static Reward RewardOf(int step);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override {} // no way back: the base would close it with the back key

private:
    struct Row {
        Ref<Object> parent;
        Ref<CountingText> label; // what he owns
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
