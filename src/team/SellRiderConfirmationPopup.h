#pragma once

#include "ui/AbstractModalController.h"

#include <cstdint>
#include <string>

namespace Kwy {

class CyclistCardView;

// Asks before a rider or a bike is sold, tells why it can't be sold, or shows a new one.
class SellRiderConfirmationPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "SellRiderConfirmationPopupModal";

    struct Words {
        bool forShowingRewardOnly = false;
        std::string sellBlockedText = {}; // the reason; empty if it can be sold
        std::string buttonText = {};      // of the single button; "OK" when empty
        bool isNotTheWeakest = false;     // warns that the player has a weaker one
        std::string overrideTitleText = {};
    };
    // Pass a rider's id and -1, or -1 and the number of a bike. Otherwise the popup stays closed.
    void Setup(int cyclistId, int generatedBikeId, std::uint32_t softCurrencyRewards,
               Callback<> confirmCallback, Callback<> cancelCallback, const Words& words);

protected:
    void Wire(Wiring& w) override;

private:
    bool ShowCard(int cyclistId, int generatedBikeId);

    Ref<CyclistCardView> cardView;
    Ref<Text> titleLabel, softRewardLabel, okButtonLabel, sellingReconsiderationLabel,
        sellingBlockedLabel;
    Ref<Object> rewardsParent, besideCard, sellButton, cancelButton, okButton;
};

} // namespace Kwy
