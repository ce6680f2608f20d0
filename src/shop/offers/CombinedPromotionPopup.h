#pragma once

#include "ui/AbstractModalController.h"

#include <memory>
#include <string>

namespace Kwy {

class PromotionContents;
class PromotionData;
class PromotionPrice;

// An offer with all its contents, and the button that buys it. It opens from the hub and from the
// shop, and once by itself when the offer starts.
class CombinedPromotionPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "CombinedPromotionPopupModal";

    // Opens it: after a tap at once, otherwise when no other popup is open.
    void Setup(std::shared_ptr<PromotionData> promotion, bool fromShop, bool fromMainHub);
    void OpenByItself(std::shared_ptr<PromotionData> promotion); // when its turn has come
    void ConfirmTapped();
    void CancelTapped() { Close(); } // LATER
    void RewardTapped();             // shows the contents of the pack

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void Show(std::shared_ptr<PromotionData> promotion);
    void Refresh();
    Task Buy(bool opensByItself);
    void FillDescriptionParam(int index, const std::string& value);

    Ref<Text> titleLabel, timerLabel, descriptionLabel;
    Ref<Object> window, additionalTextParent;
    Ref<PromotionContents> contents;
    Ref<PromotionPrice> price;
    Color hurryColor; // of the timer in the last minute
    std::shared_ptr<PromotionData> promotionData;
    bool isTriggeredFromShop = false, isTriggeredFromMainHub = false;
    int shownRider = -1;
    float timerUpdateTimer = 0;
    double openedAt = 0; // seconds since start
};

} // namespace Kwy
