#pragma once

#include "data/BikePartItemReward.h"
#include "data/RewardTables.h"
#include "ui/AbstractModalController.h"

#include <deque>
#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;

// Messages that greet the player, one after another in one popup, some with a present. Each counts
// as seen with its own answer.
class CustomMessageModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "CustomMessageModal";
    void Setup(std::deque<CustomMessageData> messages);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowNext();
    void ShowRewards(const CustomMessageData& message);
    void OnConfirmClick();
    void OnOpenLinkButtonClick();

    Ref<Text> Title, Description, buttonLabel, softLabel, hardLabel, staminaLabel, packLabel;
    Ref<Image> packImage;
    Ref<Object> rewardArea, softReward, hardReward, bikeReward, staminaReward, packReward,
        linkButton;
    Ref<BikePartRewardViewWithLevel> bikeView;

    std::deque<CustomMessageData> messages; // the first one is shown
    std::vector<BikePartItemReward> parts;  // drawn for it
    double shownAt = 0;
};

// Which messages of the table the player sees now.
std::deque<CustomMessageData> MessagesValidToShow();

} // namespace Kwy
