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

// One kind of part of the shown bike: its level, and whether the parts for the next one are there.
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

// A mark with two looks.
class InBikePartView : public Component {
public:
    void Active();
    void Deactive();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> activeObject, deactiveObject;
};

// The parts of a bike. A tap on one opens what its next level brings and takes; the owner hears
// which part is chosen and starts the upgrade.
class BikeManagementController : public Component {
public:
    void Reset(BikeDataPtr bike, Callback<void(BikePartType)> upgradeSelectedCallback,
               Callback<void(BikePartType, bool nothing)> selectedBikePartType);
    void Refresh();
    void ShowParts(); // as many as there are by now
    void partSelected(int part);
    void TellOpenPart(); // again, if one is open
    void closeModal();
    std::shared_ptr<const BikePartItem> NeededPart() const; // for the shown part's next level
    void BikePartsInfoButtonTapped(); // how many parts of which kind it takes, and where from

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
    bool inTransition = false; // taps wait until it has grown or shrunk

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
