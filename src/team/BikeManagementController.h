#pragma once

#include "data/InventoryItem.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "team/BikeData.h"

#include <vector>

namespace Kwy {

class BikePartBarStateView;
class PriceLabel;
class RequirementsDataRow;

// The row of one part of the shown bike: its level, and whether the player has what the next one
// needs.
class BikePartPanelView : public Component {
public:
    void UpdateStats(const BikeDataPtr& bike);

    BikePartType type = BikePartType::PEDAL;
    Ref<Button> button;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> level, title, progressBarLabel;
    Ref<Image> partImage;
    Ref<Object> progressBarCurrent, houseMissing;
    std::vector<Ref<Object>> starsList;
};

// A mark with two states.
class InBikePartView : public Component {
public:
    void Active();
    void Deactive();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> activeObject, deactiveObject;
};

// The parts of a bike. A tap on one shows what its next level adds and costs. The owner is told
// which part is chosen and starts the upgrade.
class BikeManagementController : public Component {
public:
    void Reset(BikeDataPtr bike, Callback<void(BikePartType)> upgradeSelectedCallback,
               Callback<void(BikePartType, bool nothing)> selectedBikePartType);
    void Refresh();
    void ShowParts(); // shows the current numbers of parts
    void partSelected(int part);
    void TellOpenPart(); // tells the owner again which part is open, if there is one
    void closeModal();
    std::shared_ptr<const BikePartItem> NeededPart() const; // that the part's next level costs
    void BikePartsInfoButtonTapped(); // opens a popup: which parts the levels cost, and where from

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    void FillPurchase(const BikeUpgradeStaticData& next);

    BikeDataPtr bikeData;
    Callback<void(BikePartType)> upgradeSelectedCallback;
    Callback<void(BikePartType, bool)> selectedBikePartType;
    BikePartType currentBikePartType = BikePartType::FRAME;
    bool purchaseOpened = false;
    bool inTransition = false; // the panel is growing or shrinking: taps are ignored

    std::vector<Ref<BikePartPanelView>> partsPanelList; // by BikePartType
    Ref<Object> buyPanel, progressBarCurrent;
    Ref<BikePartBarStateView> levelBar;
    Ref<RequirementsDataRow> requirement;
    Ref<Text> titleLabel, descriptionLabel, upgradeTimeLabel;
    Ref<PriceLabel> purchaseButtonLabel, purchasePartsCount;
    Ref<Image> purchasePreviousImage, purchaseImage, partIcon;
    Ref<Button> purchaseUpgradeButton, closePurchaseButton;
    std::vector<Ref<Object>> starsList;
};

} // namespace Kwy
