#pragma once

#include "camp/CampPopup.h"
#include "camp/UpgradeViewData.h"

namespace Kwy {
class PriceLabel;
}

namespace Kwy::CampBuilder {

inline constexpr const char *SCENE_UPGRADE_POPUP = "UpgradePopup",
                            *SCENE_UPGRADE_POPUP_BUNDLE = "campbuilder-scenes";

// The contents of the popup, and the callback for the player's choice. The popup itself starts no
// upgrade.
struct UpgradePopupRequestMessage
    : Modules::MessageOf<UpgradePopupRequestMessage, Modules::UIRequestMessage> {
    enum class Form { UPGRADE, DETAILS, UNLOCK };
    UpgradePopupRequestMessage(CampDataHandler::HandlerPtr handler, Callback<> answer, Form form,
                               bool askToSpeedUp = false, bool isForTutorial = false)
        : MessageOf(SCENE_UPGRADE_POPUP, SCENE_UPGRADE_POPUP_BUNDLE, false),
          UpgradeHandler(std::move(handler)), AnswerCallback(std::move(answer)), ShownAs(form),
          AskToSpeedUp(askToSpeedUp), IsForTutorial(isForTutorial) {}

    CampDataHandler::HandlerPtr UpgradeHandler;
    Callback<> AnswerCallback; // starts, speeds up or claims the upgrade, depending on its state
    Form ShownAs;
    bool AskToSpeedUp; // the builders are busy here, but the player wanted another building
    bool IsForTutorial;
};

struct UpgradePopupUnloadRequestMessage
    : Modules::MessageOf<UpgradePopupUnloadRequestMessage, Modules::UIRequestMessage> {
    UpgradePopupUnloadRequestMessage()
        : MessageOf(SCENE_UPGRADE_POPUP, SCENE_UPGRADE_POPUP_BUNDLE, true) {}
};

void UnlockForPrice(const UpgradableEntityConfig& house); // the caller checks the player's level

// The popup of a building or a technology, with the button that upgrades it.
class UpgradePopupMaster
    : public CampPopup<UpgradePopupRequestMessage, UpgradePopupUnloadRequestMessage> {
public:
    void SetupView(const UpgradePopupRequestMessage& message) override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    using Form = UpgradePopupRequestMessage::Form;
    void ShowHead(const UpgradeViewData& data);
    void ShowPicture(const UpgradeViewData& data);
    void ShowBenefits(const UpgradeViewData& data);
    void ShowRequirements(const UpgradeViewData& data);
    void ShowPrice(const Price& price);
    void ShowFoot(const UpgradeViewData& data);
    void RefreshUpgradeTime();
    void UpgradeTriggered();
    void UnlockTapped();

    Ref<Text> titleLabel, levelBeforeLabel, levelAfterLabel, descriptionLabel, sentenceLabel,
        unlockFeatureNameLabel, timeLabel, upgradeTimeLabel, speedupCostLabel;
    Ref<Object> box, levelIncreaseArrow, houseParent, technologyParent, benefitsParent;
    Ref<Object> priceParent, requirementsParent, ongoingParent, maxedLevelLabel, upgradeTimeIcon;
    Ref<Object> startUpgradeButton, speedUpUpgradeButton, claimUpgradeButton, unlockButton;
    Ref<Object> speedupPrice, speedupCostFreeParent, upgradeButtonTutorialHand;
    Ref<Image> buildingImage, technologyImage, priceIcon;
    Ref<Object> ongoingProgressBar;
    Ref<PriceLabel> priceLabel;
    std::vector<Ref<Object>> rows;
    Ref<Object> onlyRequirement;               // used if there is only one requirement
    std::vector<Ref<Object>> requirementsList; // used if there are several

    CampDataHandler::HandlerPtr upgradeHandler;
    Callback<> answerCallback;
    Form form = Form::UPGRADE;
    bool askForSpeedUp = false, isForTutorial = false;
    float updateTimer = 0;  // seconds until the next update
    Color speedupCostColor; // for prices that he can pay
};

inline void ShowUpgradePopup(UpgradePopupRequestMessage request) {
    UpgradePopupMaster::Show(std::move(request));
}
inline void CloseUpgradePopup() {
    UpgradePopupMaster::Unload();
}

} // namespace Kwy::CampBuilder
