#pragma once // open to all folders

#include "ui/AbstractModalController.h"

namespace Kwy {

// The player lacks the stamina for a race. The popup sells some for cash, or gives a little for a
// video.
class NotEnoughStaminaModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "NotEnoughStaminaModal";
    void SetModalType(); // fills the popup
    static void Show();  // fills and opens it; does nothing outside the menu
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;

private:
    void OnWatchRewardedVideo();

    Ref<Text> refillAmountForCash, refillCostForCash, refillAmountForVideo, refillCostForVideo;
    Ref<Object> refillForAdButton;
};

} // namespace Kwy
