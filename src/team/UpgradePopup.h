#pragma once

#include "team/ActionsLevelingManager.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

class ActionCardView;
class PriceLabel;
class RequirementsDataRow;

// What the next level of a race action adds and costs, or what the last one has added.
class UpgradePopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "UpgradePopupModal";

    enum class Kind { OFFER, DONE, AT_MAXIMUM };
    void SetDataForAction(const ActionLevelingData& data, Kind kind);
    void onConfirm() override;

protected:
    void Wire(Wiring& w) override;

private:
    struct Row;
    void ShowTitle(const ActionLevelingData& data);
    void ShowBenefits(const ActionLevelingData& data, const ActionLevelStaticData* level);
    void ShowPrice(const ActionLevelStaticData* level);

    Ref<Text> title, durationLabel, claimLabel;
    Ref<PriceLabel> softPrice;
    Ref<RequirementsDataRow> requirement;
    Ref<Object> upgradeWithPrice, upgradeButton, claimButton, cardParent;
    std::vector<Ref<Object>> rows;
    Template cardTemplate;
    Ref<ActionCardView> card;
    Kind kind = Kind::OFFER;
};

} // namespace Kwy
