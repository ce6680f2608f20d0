#pragma once // open to all folders

#include "ui/AbstractModalController.h"

namespace Kwy {

// A race wants more stamina than the player has: some for cash, or a little for a video.
class NotEnoughStaminaModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "NotEnoughStaminaModal";
    void SetModalType(); // fills it
    static void Show();  // and opens it, where there is a menu
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;

private:
    void OnWatchRewardedVideo();

    Ref<Text> refillAmountForCash, refillCostForCash, refillAmountForVideo, refillCostForVideo;
    Ref<Object> refillForAdButton;
};

} // namespace Kwy
