#pragma once

#include "data/BikePartItemReward.h"
#include "data/RewardTables.h"
#include "ui/AbstractModalController.h"

#include <deque>
#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;

// Greets the player with messages, one after another in one popup, some with a present. Each
// message counts as seen once he has answered it.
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
    std::vector<BikePartItemReward> parts;  // random parts that come with it
    double shownAt = 0;
};

// The messages that the player should see now.
std::deque<CustomMessageData> MessagesValidToShow();

} // namespace Kwy
