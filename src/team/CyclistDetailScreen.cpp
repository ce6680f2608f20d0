#include "team/CyclistDetailScreen.h"

#include "base/Numbers.h"
#include "data/DecimalText.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/RiderPicture.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "online/SpriteLoader.h"
#include "player/PlayerInventory.h"
#include "runtime/SoundManager.h"
#include "team/BikeManagementController.h"
#include "team/BikeManager.h"
#include "team/BikePicture.h"
#include "team/CyclistCardView.h"
#include "team/PriceLabel.h"
#include "team/RaceStatisticsView.h"
#include "team/RequirementsDataRow.h"
#include "team/RiderLook.h"
#include "team/StatsViews.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "team/WaitingCover.h"
#include "team/Wording.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

// The views of the screen and what they show.
namespace Kwy {

REGISTER_COMPONENT(CyclistDetailScreen);

using Content = CyclistDetailScreen::Content;

// The title of a view, and the view to which the back button leads.
struct View {
    const char* titleId;
    bool isBike;
    Content back;
};
static View ViewOf(Content content) {
    switch (content) {
    case Content::Rider:
        return {"ID_DETAILS_MAIN_DETAILS", false, Content::Rider};
    case Content::Bike:
        return {"ID_DETAILS_BIKE_DETAILS", true, Content::Bike};
    case Content::Skills_RiderOverall:
        return {"ID_DETAILS_SCREEN_RIDER_OVERALL", false, Content::Rider};
    case Content::Skills_BikeOverall:
        return {"ID_DETAILS_SCREEN_BIKE_OVERALL", true, Content::Bike};
    case Content::Skills_RiderFlat:
        return {"ID_DETAILS_SCREEN_RIDER_FLAT", false, Content::Skills_RiderOverall};
    case Content::Skills_RiderMountain:
        return {"ID_DETAILS_SCREEN_RIDER_MOUNTAIN", false, Content::Skills_RiderOverall};
    case Content::Skills_BikeFlat:
        return {"ID_DETAILS_SCREEN_BIKE_FLAT", true, Content::Skills_BikeOverall};
    case Content::Skills_BikeMountain:
        return {"ID_DETAILS_SCREEN_BIKE_MOUNTAIN", true, Content::Skills_BikeOverall};
    case Content::Skills_BikeParts:
        return {"ID_DETAILS_SCREEN_BIKE_PARTS", true, Content::Bike};
    case Content::Training_General:
        return {"ID_DETAILS_SCREEN_TRAINING_GENERAL", false, Content::Rider};
    case Content::Training_GeneralMulti:
        return {"ID_LONG_TRAINING", false, Content::Rider};
    case Content::Training_Speciality:
        return {"ID_DETAILS_SCREEN_TRAINING_SPECIALITY", false, Content::Rider};
    case Content::Training_Stamina:
        return {"ID_DETAILS_SCREEN_TRAINING_STAMINA", false, Content::Rider};
    case Content::Upgrade_Bike:
        return {"ID_DETAILS_SCREEN_UPGRADE_BIKE", true, Content::Bike};
    }
    return {"", false, Content::Rider};
}

// The bike's window fills the middle: below the back button if there is one, and between skills and
// parts on a wide screen.
constexpr float WINDOW = 1192, WINDOW_BELOW_BUTTON = WINDOW - 144;
constexpr float WINDOW_LEFT = 440, WINDOW_RIGHT = 832, DETAILS_WIDTH = 792;
constexpr float COLUMN_MIDDLE = 420;    // of the bike's parts, from the right edge
constexpr float RIDER_MIDDLE = 604;     // of the rider's window, from the middle
constexpr float NARROWEST_WINDOW = 600; // the length of a bike

void CyclistDetailScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(riderViews, bikeViews, bikeWindow, pairing, middle, info_cyclistMain, info_bikeMain,
         info_skillsOverall, info_skillsFlatOrMountain, info_bikeParts, info_generalTraining,
         info_bikeUpgrade, parent_TrainingSelection, parent_TrainingGeneral,
         parent_TrainingGeneralMulti, trainingCampButton, running, newPart, bikeSelection,
         waitingForServer);
    WIRE(cyclistCardParent, assignedCyclistCardParent, cyclistNameTitleLabel, detailsTypeLabel,
         nobodyLabel, pairingLabel, detailsTypeBackButton, sellButton, assignBikeButton);
    WIRE(flag, rarityIcon, specialityIcon, nationalityLabel, rarityLabel, specialityLabel,
         riderSkillValue, ageLabel, weightLabel, heightLabel, raceStatistics, riderPicture, gains);
    WIRE(bike_rarityIcon, bike_specialityIcon, bike_rarityLabel, bike_specialityLabel,
         bike_skillValue, bike_weightLabel, bikePicture, bikeManagement, partMarks);
    WIRE(overallSkillsFlat, overallSkillsMountain, overallFlatGauge, overallMountainGauge,
         flatGauge, mountainGauge, skillRows, skillLabels, skillValues, bikePartsLabels,
         bikePartsValues, bikePartsIcons, skillLabelsBikeUpgrade, skillValuesBikeUpgrade);
    WIRE(generalTrainingSkillsFlat, generalTrainingSkillsMountain, flatTrainingStats,
         mountainTrainingStats);
    WIRE(speedUpButton, speedUpCostIcon, finishLabel, speedUpCostLabel, freeCostLabel, timerLabel,
         runningLabel, newPartName, newPartImage);
    w("buttonParent", single.button);
    w("price", single.prices);
    w("generalTrainingDescriptionLabel", single.description);
    w("upgradeButtonTimerLabel", single.duration);
    w("softLabel", single.price);
    w("requirement", single.requirement);
    w("buttonParentMulti", multi.button);
    w("priceMulti", multi.prices);
    w("generalMultiTrainingDescriptionLabel", multi.description);
    w("upgradeButtonTimerLabelMulti", multi.duration);
    w("softLabelMulti", multi.price);
    w("requirementMulti", multi.requirement);

    w.Action("SkillsMoreDetailsClicked", &CyclistDetailScreen::SkillsMoreDetailsClicked);
    w.Action("FlatSkillsTapped", &CyclistDetailScreen::FlatSkillsTapped);
    w.Action("MountainSkillsTapped", &CyclistDetailScreen::MountainSkillsTapped);
    w.Action("BikePartsDetailsClicked", &CyclistDetailScreen::BikePartsDetailsClicked);
    w.Action("TrainingSelected", &CyclistDetailScreen::TrainingSelected);
    w.Action("AssignedClicked", &CyclistDetailScreen::AssignedClicked);
    w.Action("ClickedElsewhere", &CyclistDetailScreen::ClickedElsewhere);
    w.Action("GeneralTrainingConfirmed", &CyclistDetailScreen::GeneralTrainingConfirmed);
    w.Action("GeneralMultiTrainingConfirmed", &CyclistDetailScreen::GeneralMultiTrainingConfirmed);
    w.Action("SpeedUpTapped", &CyclistDetailScreen::SpeedUpTapped);
    w.Action("ChangeBikeTapped", &CyclistDetailScreen::ChangeBikeTapped);
    w.Action("CloseBikeSelection", &CyclistDetailScreen::CloseBikeSelection);
    w.Action("SellCyclistTapped", &CyclistDetailScreen::SellCyclistTapped);
}

void CyclistDetailScreen::Setup(CyclistDataPtr rider, BikeDataPtr bike,
                                std::shared_ptr<const CyclistStatisticData> statistics,
                                Content detailContent) {
    if (!rider && bike && bike->PairedCyclistId > 0)
        if (const CyclistPtr row = FindCyclistStaticData(bike->PairedCyclistId))
            rider = std::make_shared<CyclistData>(row);
    cyclistData = std::move(rider);
    bikeData = bike || !cyclistData ? std::move(bike) : cyclistData->BikeData();
    statisticData = std::move(statistics);
    originalDetailContent = detailContent;
    SetCorrectDetailsInfo(detailContent);
}

void CyclistDetailScreen::OnEnable() {
    claimUpgradeAutomatically_TryDone = false;
    for (const Ref<Text>& gain : gains)
        gain->object->SetActive(false);
    SetCorrectDetailsInfo(originalDetailContent);
    if (originalDetailContent == Content::Bike)
        bikeManagement->TellOpenPart(); // so that the middle shows the effect of its next level
    Phone::Current().analytics->Design("Selling:EnteredDetailsScreen");
}

void CyclistDetailScreen::OnLateUpdate() {
    UpdateSpeedUpButtonState();
    TeamManagmentScreen::CheckIfAnyPopupsToShow();
    if (!waitingForServer->IsActive() && IsGone()) // a sale may be answered after he has come back
        LeaveAfterSale();
}

bool CyclistDetailScreen::IsCurrentContentBikeContent() const {
    return ViewOf(currentContentToDisplay).isBike;
}

Ref<AbstractScreen> CyclistDetailScreen::CustomPrevScreen() {
    *CURRENT_PAGE = IsCurrentContentBikeContent() ? TeamPage::BIKE : TeamPage::TRAINING;
    if (!screenManager)
        return nullptr;
    // Opened from a stage, it leads back there.
    const Ref<AbstractScreen> from = screenManager->getPrevScreen();
    return from && from->object->name == KWYScreenManager::StageScreen
               ? from
               : screenManager->getScreen(KWYScreenManager::TeamManagment);
}

void CyclistDetailScreen::ShowWaitingForServer(bool show) {
    waitingForServer->Show(show);
    if (!show)
        Setup(cyclistData,
              bikeData ? BikeManager::Instance().GetBikeData(bikeData->GeneratedBikeId) : nullptr,
              statisticData, currentContentToDisplay);
}

void CyclistDetailScreen::SetCorrectDetailsInfo(Content detailContent,
                                                bool justViewSwitchNoDataChange) {
    currentContentToDisplay = detailContent;
    const bool isBike = IsCurrentContentBikeContent();
    ShowPanels(detailContent);
    ShowCards();
    updateTimer = 0;
    if (!justViewSwitchNoDataChange) {
        SetCyclistInfo();
        SetBikeInfo();
        SetupSkillsDetails();
        if (detailContent == Content::Skills_BikeParts)
            SetupBikePartsDetails();
        if (isBike)
            SetDataForBikeUpgrade();
    }
    if (!isBike) {
        // Both panels use the same labels for gains, so the visible one must be filled last.
        SetDataForTrain(true);
        if (detailContent != Content::Training_GeneralMulti)
            SetDataForTrain(false);
    }
    wasShowingBikeContent = isBike;
}

void CyclistDetailScreen::ShowPanels(Content content) {
    const bool isBike = ViewOf(content).isBike;
    const bool isDeeper = content != Content::Rider && content != Content::Bike;
    const bool isTraining =
        content >= Content::Training_General && content <= Content::Training_Stamina;
    const bool isUpgrade = content == Content::Upgrade_Bike;
    const bool isRunning = IsRunning();
    const auto show = [](const Ref<Object>& panel, bool shown) { panel->SetActive(shown); };

    ShowBikeSelection(false);
    show(riderViews, !isBike);
    show(bikeViews, isBike);
    show(middle, isDeeper);
    show(info_cyclistMain, content == Content::Rider);
    show(info_bikeMain, content == Content::Bike);
    show(info_skillsOverall,
         content == Content::Skills_RiderOverall || content == Content::Skills_BikeOverall);
    show(info_skillsFlatOrMountain,
         content >= Content::Skills_RiderFlat && content <= Content::Skills_BikeMountain);
    show(info_bikeParts, content == Content::Skills_BikeParts);
    show(info_generalTraining, isTraining && content <= Content::Training_GeneralMulti);
    show(info_bikeUpgrade, isUpgrade);
    const float left = WINDOW_LEFT + (isDeeper && !isUpgrade ? DETAILS_WIDTH : 0);
    bikeWindow->SetPosition({(left - WINDOW_RIGHT) / 2, bikeWindow->Position().y});
    bikeWindow->SetSize({-left - WINDOW_RIGHT, isUpgrade ? WINDOW_BELOW_BUTTON : WINDOW});
    show(bikeWindow, bikeWindow->Area().width > NARROWEST_WINDOW);

    // A fully trained rider has nothing to choose from: his panel says so at once.
    const auto canLearn = [this](bool inCamp) {
        return !cyclistData || !cyclistData->StaticData ||
               TrainingManager::Instance().NextTraining(
                   cyclistData->CyclistId(), cyclistData->StaticData->LeagueLevel, inCamp);
    };
    const bool isMaxed = !canLearn(false);
    show(parent_TrainingSelection, !isTraining && !isRunning && !isMaxed);
    show(trainingCampButton, canLearn(true)); // a camp gives five levels, which may be too many
    show(parent_TrainingGeneral,
         (content == Content::Training_General || (isMaxed && !isTraining)) && !isRunning);
    show(parent_TrainingGeneralMulti, content == Content::Training_GeneralMulti && !isRunning);
    show(running, isRunning);
    // The button is below the new part in its column, or in the middle of the rider's window.
    running->SetAnchors({isBike ? 1.0f : 0.5f, 0}, {isBike ? 1.0f : 0.5f, 0});
    running->SetPosition({isBike ? -COLUMN_MIDDLE : RIDER_MIDDLE, running->Position().y});
    show(bikeManagement->object, isBike && !isRunning);
    show(newPart, isBike && isRunning);

    show(assignBikeButton, !isBike && !isRunning);
    show(sellButton, !isRunning);
    pairingLabel->text = Localized(isBike ? "ID_TEAM_RIDES_THIS" : "ID_TEAM_IN_TRAINING");
    show(pairing, isBike ? cyclistData != nullptr : isRunning);
    detailsTypeLabel->text = Localized(ViewOf(content).titleId);
    cyclistNameTitleLabel->text =
        isBike        ? bikeData ? Localized(bikeData->StaticData->BikeNameLocId) : "-"
        : cyclistData ? cyclistData->Name()
                      : "-";
    riderPicture->frameRate = isRunning ? 12 : 0; // a rider in training is shown riding
    if (cyclistData && cyclistData->StaticData)
        riderPicture->pose.colors = ColorsOfOwnRider(*cyclistData->StaticData);
}

void CyclistDetailScreen::ShowCards() {
    const auto show = [this](const Ref<Object>& parent, bool showsBike) {
        Ref<CyclistCardView> card = parent->Find<CyclistCardView>();
        const bool isThere = showsBike ? bikeData != nullptr : cyclistData != nullptr;
        parent->SetActive(isThere);
        if (!isThere)
            return;
        card->BlockAnyActions = true;
        card->bikeIsFor = cyclistData ? cyclistData->CyclistId() : 0;
        if (showsBike)
            card->buildCard(bikeData);
        else
            card->buildCard(cyclistData);
    };
    const bool isBike = IsCurrentContentBikeContent();
    show(cyclistCardParent, isBike);
    show(assignedCyclistCardParent, !isBike);
    nobodyLabel->text = Localized(isBike ? "ID_TEAM_NO_RIDER" : "ID_TEAM_NO_BIKE");
}

// --- What they show

void CyclistDetailScreen::SetCyclistInfo() {
    const CyclistPtr row = cyclistData ? cyclistData->StaticData : nullptr;
    rarityIcon->sprite =
        Picture::Named(RarityIcon(row ? row->LeagueLevel : LeagueCategory::BRONZE));
    Helpers::SetSpecialityImage(row ? row->Type : CyclistType::SPRINTER, *specialityIcon);
    nationalityLabel->text = row ? Helpers::GetLocalizedNationality(row->Nationality) : "---";
    rarityLabel->text = row ? RarityName(row->LeagueLevel) : "-";
    specialityLabel->text = row ? Helpers::GetSpecialityName(row->Type) : "-";
    shownStrength[0] = cyclistData ? cyclistData->GetOverallValue_RiderOnly() : 0;
    riderSkillValue->text =
        cyclistData ? std::to_string(cyclistData->GetOverallValue_RiderOnlyAsInt()) : "-";
    ageLabel->text = row ? Localized("ID_TEAM_AGE", {std::to_string(row->Age)}) : "-";
    heightLabel->text = row ? FixedText(row->Height, 0) + " cm" : "-";
    weightLabel->text = row ? FixedText(row->Weight, 0) + " kg" : "-";
    if (row)
        SpriteLoader::LoadSprite(flag, "flagssmall-gfx", row->Nationality);
    raceStatistics->SetStatisticsData(statisticData.get());
    flatGauge->SetValues("ID_BKE_FLAT", cyclistData ? cyclistData->GetAverageFlatValue() : 0, 0);
    mountainGauge->SetValues("ID_BIKE_MOUNTAIN",
                             cyclistData ? cyclistData->GetAverageMountainValue() : 0, 0);
}

void CyclistDetailScreen::SetBikeInfo() {
    const BikePtr row = bikeData ? bikeData->StaticData : nullptr;
    bike_rarityIcon->sprite =
        Picture::Named(RarityIcon(row ? row->Rarity : LeagueCategory::BRONZE));
    Helpers::SetSpecialityImage(row ? row->Speciality : CyclistType::SPRINTER,
                                *bike_specialityIcon);
    bike_rarityLabel->text = row ? RarityName(row->Rarity) : "-";
    bike_specialityLabel->text = row ? Helpers::GetSpecialityName(row->Speciality) : "-";
    shownStrength[1] = bikeData ? bikeData->GetOverallValue(false) : 0;
    bike_skillValue->text =
        bikeData ? fmt::format("+{}", bikeData->GetOverallValueAsInt(false)) : "-";
    bike_weightLabel->text = row ? DecimalText(row->Weight, 1) + " kg" : "-";
    if (row)
        bikePicture->Show(*row);
}

// The highest value of a skill among all of the player's riders or bikes: the end of the bar.
static float BestValue(SkillSetType skill, bool flat, bool ofBikes) {
    float best = 0;
    if (ofBikes) {
        for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
            best = std::max(best, bike->GetSkillTypeBenefit(skill, flat));
    } else {
        for (const auto& card : PlayerInventory::Instance().GetOwnedCyclists()) {
            const CyclistData rider(FindCyclistStaticData(card->CyclistId));
            best = std::max(best, rider.Skills()[std::size_t(skill)]->GetParamValue(flat, false));
        }
    }
    return best;
}

void CyclistDetailScreen::SetupSkillsDetails() {
    const Content content = currentContentToDisplay;
    const bool isBike = IsCurrentContentBikeContent();
    const float highest = SimpleBalanceData::Current().MAX_CYCLIST_SKILL_RATING;
    const auto overall = [&](bool flat, const Ref<Text>& label, const Ref<Object>& gauge) {
        float value = 0;
        if (isBike && bikeData)
            value = flat ? bikeData->GetAverageFlatValue() : bikeData->GetAverageMountainValue();
        else if (!isBike && cyclistData)
            value =
                flat ? cyclistData->GetAverageFlatValue() : cyclistData->GetAverageMountainValue();
        const bool isThere = isBike ? bikeData != nullptr : cyclistData != nullptr;
        label->text = isThere ? (isBike ? "+" : "") + DecimalText(value, 2) : "-";
        FillFromLeft(*gauge, value / highest);
    };
    overall(true, overallSkillsFlat, overallFlatGauge);
    overall(false, overallSkillsMountain, overallMountainGauge);

    const bool flat = content == Content::Skills_RiderFlat || content == Content::Skills_BikeFlat;
    // Filling the rows compares this one with all riders or bikes, which takes time. So it happens
    // only while they are visible.
    if ((isBike ? !bikeData : !cyclistData) || !info_skillsFlatOrMountain->IsSwitchedOn())
        return;
    for (std::size_t i = 0; i < skillRows.size() && i < SKILL_SETS; ++i) {
        const SkillSetType skill = SkillSetType(i);
        const float value = isBike ? bikeData->GetSkillTypeBenefit(skill, flat)
                                   : cyclistData->Skills()[i]->GetParamValue(flat, false);
        skillLabels[i]->text = Helpers::GetParamName(skill, isBike);
        skillValues[i]->text =
            isBike ? "+" + DecimalText(value, 2) : DecimalText(std::ceil(value), 2);
        skillRows[i]->UpdateBar(value / std::max(1.0f, BestValue(skill, flat, isBike)));
    }
}

// Shows the picture of a bike's part at this level.
static void ShowPart(const Ref<Image>& image, const BikeUpgradeStaticData* level) {
    if (const auto part = BikeManager::GetBikePartItemForUpgrade(level))
        SpriteLoader::LoadSprite(image, part->ImageBundle, part->ImageName);
}

void CyclistDetailScreen::SetupBikePartsDetails() {
    constexpr BikePartType ORDER[] = {BikePartType::FRAME, BikePartType::HANDLEBAR,
                                      BikePartType::PEDAL, BikePartType::SHIFTER,
                                      BikePartType::WHEEL};
    for (std::size_t i = 0; i < bikePartsValues.size() && i < BIKE_PARTS; ++i) {
        const int level = bikeData ? bikeData->GetCurrentUpgradeLevelOfPart(ORDER[i]) : 1;
        bikePartsLabels[i]->text = BikeManager::GetPartNameLocalized(ORDER[i]);
        bikePartsValues[i]->text = fmt::format("{} {}", Localized("ID_LEVEL"), level);
        if (bikeData)
            ShowPart(bikePartsIcons[i],
                     GetUpgradeDataOfSpecificLevel(ORDER[i], level, bikeData->StaticData->Rarity));
    }
}

// --- From view to view

void CyclistDetailScreen::SwitchTo(Content content) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    SetCorrectDetailsInfo(content);
}

void CyclistDetailScreen::SkillsMoreDetailsClicked() {
    SwitchTo(currentContentToDisplay == Content::Rider ? Content::Skills_RiderOverall
                                                       : Content::Skills_BikeOverall);
}
void CyclistDetailScreen::FlatSkillsTapped() {
    SwitchTo(currentContentToDisplay == Content::Skills_BikeOverall ? Content::Skills_BikeFlat
                                                                    : Content::Skills_RiderFlat);
}
void CyclistDetailScreen::MountainSkillsTapped() {
    SwitchTo(currentContentToDisplay == Content::Skills_BikeOverall
                 ? Content::Skills_BikeMountain
                 : Content::Skills_RiderMountain);
}
void CyclistDetailScreen::BikePartsDetailsClicked() {
    SwitchTo(Content::Skills_BikeParts);
}

void CyclistDetailScreen::TrainingSelected(std::string type) {
    SetCorrectDetailsInfo(type == "4" ? Content::Training_GeneralMulti : Content::Training_General);
}

void CyclistDetailScreen::AssignedClicked() {
    if (cyclistData && cyclistData->BikeData())
        SwitchTo(IsCurrentContentBikeContent() ? Content::Rider : Content::Bike);
}

void CyclistDetailScreen::ClickedElsewhere() {
    SetCorrectDetailsInfo(ViewOf(currentContentToDisplay).back);
}

} // namespace Kwy
