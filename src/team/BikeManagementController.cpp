#include "team/BikeManagementController.h"

#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "player/PlayerInventory.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "team/BikeManager.h"
#include "team/PriceLabel.h"
#include "team/RequirementsDataRow.h"
#include "team/StatsViews.h"
#include "team/Wording.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(BikePartPanelView);
REGISTER_COMPONENT(InBikePartView);
REGISTER_COMPONENT(BikeManagementController);

constexpr float OPENING_SECONDS = 0.5f, CLOSING_SECONDS = 0.3f;

static int Owned(const BikeUpgradeStaticData& upgrade) {
    return PlayerInventory::Instance().GetAmountOfItems(upgrade.Price_BikePart);
}
static float ShareOwned(const BikeUpgradeStaticData& upgrade) {
    return upgrade.Price_BikePartAmount < 1
               ? 1
               : float(Owned(upgrade)) / float(upgrade.Price_BikePartAmount);
}
static std::string OwnedText(const BikeUpgradeStaticData& upgrade) {
    return fmt::format("{}/{}", Owned(upgrade), upgrade.Price_BikePartAmount);
}

void BikePartPanelView::Wire(Wiring& w) {
    WIRE(button, level, title, progressBarLabel, partImage, progressBarCurrent, starsList,
         houseMissing);
}

void BikePartPanelView::UpdateStats(const BikeDataPtr& bike) {
    const BikeUpgradeStaticData* next = BikeManager::Instance().GetNextUpgrade(bike, type);
    const BikeUpgradeStaticData* current = GetUpgradeDataOfSpecificLevel(
        type, bike->GetCurrentUpgradeLevelOfPart(type), bike->StaticData->Rarity);
    const auto part = BikeManager::GetBikePartItemForUpgrade(current);
    const auto needed = BikeManager::GetBikePartItemForUpgrade(next);
    title->text = BikeManager::GetPartNameLocalized(type);
    level->text = next ? fmt::format("{} {}", Localized("ID_LVL_BIKE_SLOT"), next->Level - 1)
                       : Localized("ID_MAX_BIKE_SLOT");
    progressBarLabel->text = next ? OwnedText(*next) : Localized("ID_MAX_BIKE_SLOT");
    FillFromLeft(*progressBarCurrent, next ? ShareOwned(*next) : 1);
    Helpers::EnableElements(starsList, needed ? needed->Quality : 0);
    houseMissing->SetActive(next && !RequirementsOfPart(bike, type).AreAllRequirementsMet());
    if (part)
        SpriteLoader::LoadSprite(partImage, part->ImageBundle, part->ImageName);
}

void InBikePartView::Wire(Wiring& w) {
    WIRE(activeObject, deactiveObject);
}

void InBikePartView::Active() {
    activeObject->SetActive(true);
    deactiveObject->SetActive(false);
}

void InBikePartView::Deactive() {
    activeObject->SetActive(false);
    deactiveObject->SetActive(true);
}

void BikeManagementController::Wire(Wiring& w) {
    WIRE(partsPanelList, buyPanel, levelBar, progressBarCurrent, titleLabel, descriptionLabel,
         purchasePartsCount, upgradeTimeLabel, purchaseButtonLabel, purchasePreviousImage,
         purchaseImage, partIcon, purchaseUpgradeButton, requirement, closePurchaseButton,
         starsList);
    w.Action("BikePartsInfoButtonTapped", &BikeManagementController::BikePartsInfoButtonTapped);
}

void BikeManagementController::OnCreate() {
    for (std::size_t part = 0; part < partsPanelList.size(); ++part) {
        partsPanelList[part]->type = BikePartType(part);
        partsPanelList[part]->button->clicked.Add(Bind([this, part] { partSelected(int(part)); }));
    }
    closePurchaseButton->clicked.Add(Bind([this] { closeModal(); }));
    purchaseUpgradeButton->clicked.Add(
        Bind([this] { upgradeSelectedCallback(currentBikePartType); }));
}

void BikeManagementController::Reset(BikeDataPtr bike, Callback<void(BikePartType)> upgradeSelected,
                                     Callback<void(BikePartType, bool)> partChosen) {
    bikeData = std::move(bike);
    upgradeSelectedCallback = std::move(upgradeSelected);
    selectedBikePartType = std::move(partChosen);
    Refresh();
}

void BikeManagementController::Refresh() {
    Tween::StopAll(*buyPanel);
    purchaseOpened = inTransition = false;
    buyPanel->SetActive(false);
    ShowParts();
}

void BikeManagementController::ShowParts() {
    if (!bikeData)
        return;
    for (const Ref<BikePartPanelView>& panel : partsPanelList)
        panel->UpdateStats(bikeData);
    const BikeUpgradeStaticData* next =
        BikeManager::Instance().GetNextUpgrade(bikeData, currentBikePartType);
    if (purchaseOpened && next)
        FillPurchase(*next);
}

void BikeManagementController::partSelected(int part) {
    const BikePartType type = BikePartType(part);
    const BikeUpgradeStaticData* next = BikeManager::Instance().GetNextUpgrade(bikeData, type);
    if (inTransition || purchaseOpened || !next)
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    currentBikePartType = type;
    purchaseOpened = true;
    FillPurchase(*next);
    // The part's panel grows out of the row that was tapped and covers all rows.
    const float rows = float(partsPanelList.size());
    const float middle = 1 - (float(part) + 0.5f) / rows;
    buyPanel->SetActive(true);
    inTransition = true;
    buyPanel->SetAnchors({0, middle}, {1, middle});
    Tween::AnchorMin(*buyPanel, {0, 0}, OPENING_SECONDS);
    Tween::AnchorMax(*buyPanel, {1, 1}, OPENING_SECONDS).OnEnd(Bind([this] {
        inTransition = false;
    }));
    selectedBikePartType(type, false);
}

void BikeManagementController::TellOpenPart() {
    if (purchaseOpened)
        selectedBikePartType(currentBikePartType, false);
}

void BikeManagementController::closeModal() {
    if (inTransition || !purchaseOpened)
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    purchaseOpened = false;
    inTransition = true;
    Tween::AnchorMin(*buyPanel, {0, 1}, CLOSING_SECONDS).OnEnd(Bind([this] { Refresh(); }));
    selectedBikePartType(BikePartType::FRAME, true);
}

void BikeManagementController::FillPurchase(const BikeUpgradeStaticData& next) {
    const auto current = BikeManager::GetBikePartItemForUpgrade(
        GetUpgradeDataOfSpecificLevel(next.Type, next.Level - 1, next.Rarity));
    const auto item = BikeManager::GetBikePartItemForUpgrade(&next);
    const int highest = GetMaxUpgradeForPart(next.Type, next.Rarity);
    titleLabel->text = BikeManager::GetPartNameLocalized(next.Type);
    levelBar->UpdateBar(float(next.Level - 1) / float(highest));
    levelBar->UpdateTempBar(float(next.Level) / float(highest));
    levelBar->UpdateLabels(fmt::format("{} {}/{}", Localized("ID_LEVEL"), next.Level - 1, highest));
    if (current)
        SpriteLoader::LoadSprite(purchasePreviousImage, current->ImageBundle, current->ImageName);
    if (item) {
        SpriteLoader::LoadSprite(purchaseImage, item->ImageBundle, item->ImageName);
        SpriteLoader::LoadSprite(partIcon, item->IconBundle, item->IconName);
        descriptionLabel->text = Localized(item->Label());
        Helpers::EnableElements(starsList, item->Quality);
    }
    purchasePartsCount->Show(OwnedText(next), ShareOwned(next) >= 1);
    FillFromLeft(*progressBarCurrent, ShareOwned(next));
    purchaseButtonLabel->Show(next.Price_SoftCurrency,
                              PlayerInventory::Instance().SoftCurrencyAmount() >=
                                  next.Price_SoftCurrency);
    purchaseUpgradeButton->object->SetActive(
        !requirement->ShowMissing(RequirementsOfPart(bikeData, next.Type)));
    const bool isLesson = RunningLesson::IsMandatoryTutorialInProgress();
    upgradeTimeLabel->text =
        Helpers::GetTimeLeftString(isLesson ? RunningLesson::WAIT_SECONDS : next.TimeInSeconds);
}

std::shared_ptr<const BikePartItem> BikeManagementController::NeededPart() const {
    return BikeManager::GetBikePartItemForUpgrade(
        BikeManager::Instance().GetNextUpgrade(bikeData, currentBikePartType));
}

void BikeManagementController::BikePartsInfoButtonTapped() {
    const BikeUpgradeStaticData* next =
        BikeManager::Instance().GetNextUpgrade(bikeData, currentBikePartType);
    const auto item = NeededPart();
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const Ref<GenericInformationPopup> popup = screens ? screens->InfoModal() : nullptr;
    if (!item || !popup)
        return;
    constexpr const char* KINDS[BIKE_PARTS] = {"ID_BIKE_PEDALS", "ID_BIKE_WHEELS",
                                               "ID_BIKE_HANDLEBARS", "ID_BIKE_FRAMES",
                                               "ID_BIKE_SHIFTERS"};
    popup->Setup(
        Localized("ID_BIKE_UPGRADE_EXPLANATION_TITLE"),
        Localized("ID_BIKE_UPGRADE_EXPLANATION",
                  {std::to_string(next->Price_BikePartAmount), RarityName(next->Rarity),
                   Localized(KINDS[int(item->Type)]) + "\n", std::to_string(item->Quality)}),
        Localized("ID_CLOSE"), {});
}

} // namespace Kwy
