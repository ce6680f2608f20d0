#pragma once

#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

// Coins, cash or bike parts are missing, and a button opens the page that sells them. Set what is
// missing and open it, or do both with Show().
class NotEnoughCashModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "NotEnoughCashModal";

    enum class CashModalType { CASH, COIN, BIKE_PARTS };

    void SetModalType(CashModalType kind, bool goToShopAfterConfirm);
    static void Show(CashModalType kind); // does nothing outside the menu
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> titleLabel, buttonLabel, contentLabel;
    std::vector<Ref<Object>> pictures; // by what is missing
    CashModalType modalType = CashModalType::CASH;
    bool goToShopAfterConfirm = true;
};

} // namespace Kwy
