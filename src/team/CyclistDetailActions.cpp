#include "base/Log.h"
#include "data/DecimalText.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Taps.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/SpriteLoader.h"
#include "player/PlayerInventory.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "team/BikeManagementController.h"
#include "team/BikeManager.h"
#include "team/BikeReports.h"
#include "team/CyclistDetailScreen.h"
#include "team/PriceLabel.h"
#include "team/RequirementsDataRow.h"
#include "team/StatsViews.h"
#include "team/TrainingManager.h"
#include "team/UpgradeSlots.h"
#include "team/WaitingCover.h"

#include <fmt/format.h>

#include <optional>

// What the player does on the screen: he trains riders and upgrades bikes, ends that early, or
// claims the result.
namespace Kwy {

using Content = CyclistDetailScreen::Content;

constexpr float PANEL_HEIGHT = 424, SENTENCE_HEIGHT = 128; // with prices and button; with text only
constexpr int CLAIM_SECONDS = 2; // a training with so little time left counts as finished
constexpr float REFRESH_SECONDS = 1;

static std::string Duration(int seconds) {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        seconds = RunningLesson::WAIT_SECONDS;
    return Helpers::GetTimeLeftString(seconds);
}

// "24.30 +0.33": the gain is yellow, to stand out on a dark background.
static std::string WithGain(float value, float gain) {
    return fmt::format("{} <color=sun>+{}</color>", DecimalText(value, 2), DecimalText(gain, 2));
}

// --- Trainings

void CyclistDetailScreen::SetDataForTrain(bool isMultiTraining) {
    if (!cyclistData || !cyclistData->StaticData)
        return;
    TrainingManager& trainings = TrainingManager::Instance();
    const TrainingLabels& panel = isMultiTraining ? multi : single;
    const int id = cyclistData->CyclistId();
    const LeagueCategory league = cyclistData->StaticData->LeagueLevel;
    const TrainingBenefitsPtr current = cyclistData->TrainingData();
    const int level = current ? current->CardLevel : 1;
    const TrainingStaticData* next = trainings.NextTraining(id, league, isMultiTraining);
    const TrainingBenefitsPtr nextBenefits =
        trainings.GetNextLevelBenefitsForCyclist(id, isMultiTraining);
    const bool isMaxed = !next || !nextBenefits;

    const std::string name = "<color=sun>" + cyclistData->Name() + "</color>";
    panel.description->text =
        isMaxed ? Localized("ID_RIDER_TRAINED_TO_MAX", {name})
                : Localized("ID_TRAINING_TITLE_BEFORE", {name, std::to_string(level)});
    const bool isHouseMissing = panel.requirement->ShowMissing(
        isMaxed ? UpgradeRequirementsListData{}
                : RequirementsOfTraining(cyclistData->GetOverallValue_RiderOnly()));
    panel.button->SetActive(!isMaxed && !isHouseMissing);
    panel.prices->SetActive(!isMaxed);
    Object& plate = *panel.description->object->Parent();
    plate.SetSize({plate.Size().x, isMaxed ? SENTENCE_HEIGHT : PANEL_HEIGHT});

    const float flat = cyclistData->GetAverageFlatValue();
    const float mountain = cyclistData->GetAverageMountainValue();
    if (isMaxed) {
        generalTrainingSkillsFlat->text = DecimalText(flat, 2);
        generalTrainingSkillsMountain->text = DecimalText(mountain, 2);
        flatTrainingStats->SetValue(DecimalText(flat, 2));
        mountainTrainingStats->SetValue(DecimalText(mountain, 2));
        flatTrainingStats->UpdateBar(1);
        mountainTrainingStats->UpdateBar(1);
        return;
    }
    const int price = int(next->SoftCurrencyPrice());
    panel.price->Show(price, PlayerInventory::Instance().SoftCurrencyAmount() >= price);
    panel.duration->text = Duration(int(next->DurationInSeconds));

    // The end of the bar is the value at the highest training level.
    const TrainingBenefitsPtr best =
        trainings.GetBenefitsForCyclistCard(league, trainings.MaxLevelOfTrainingForLeague(league));
    const float flatNow = current ? current->FlatBenefit() : 0;
    const float mountainNow = current ? current->MountainBenefit() : 0;
    const auto show = [](const Ref<Text>& label, const Ref<StatsTrainingView>& bar, float value,
                         float gain, float highest) {
        label->text = WithGain(value, gain);
        bar->SetValue(DecimalText(highest, 2));
        bar->UpdateBar(value / highest);
        bar->UpdateTempBar((value + gain) / highest);
    };
    show(generalTrainingSkillsFlat, flatTrainingStats, flat, nextBenefits->FlatBenefit() - flatNow,
         flat - flatNow + best->FlatBenefit());
    show(generalTrainingSkillsMountain, mountainTrainingStats, mountain,
         nextBenefits->MountainBenefit() - mountainNow,
         mountain - mountainNow + best->MountainBenefit());
}

void CyclistDetailScreen::StartGeneralTraining(bool multiTraining) {
    if (!ServerTime::IsUpdated())
        return waitingForServer->TapAtKnownTime(
            Bind([this, multiTraining] { StartGeneralTraining(multiTraining); }));
    if (!UpgradeSlotsService::HasFreeSlot(UpgradeSlotType::TRAINING)) {
        ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType::TRAINING);
        return;
    }
    if (!cyclistData || TellIfSold(cyclistData->CyclistId()))
        return;
    TrainingManager& trainings = TrainingManager::Instance();
    if (!trainings.HaveEnoughResourcesToTrainCyclist(*cyclistData, multiTraining)) {
        Helpers::ShowNotEnoughFundsPopup(Globals::SOFT_KEY);
        return;
    }
    ShowWaitingForServer(true);
    trainings.TrainCyclist(cyclistData->StaticData, multiTraining, Bind([this] {
                               SoundManager::Instance().PlaySound("MENU_SELECT");
                               EndRequest(Content::Rider);
                           }),
                           Bind([this](ErrorPtr error) { FailRequest(Content::Rider, error); }));
}

// Refills all views that a request may have changed, however it ended.
void CyclistDetailScreen::EndRequest(Content content) {
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    currentContentToDisplay = content;
    requestEnded = SecondsSinceStart();
    const bool isBike = IsCurrentContentBikeContent();
    const float before = shownStrength[isBike];
    ShowWaitingForServer(false);
    ShowGain(isBike, shownStrength[isBike] - before);
}

void CyclistDetailScreen::FailRequest(Content content, const ErrorPtr& error) {
    EndRequest(content);
    Log::Warning("TryToTrainCyclist - error: " +
                 (error ? error->FullText() : "(exception is null)"));
    if (const auto menu = KWYScreenManager::Instance())
        menu->ShowServerErrorPopup();
}

// Animates the strength that has grown and shows the gain beside it. One level adds less than a
// whole point, so the number itself may not change.
void CyclistDetailScreen::ShowGain(bool ofBike, float gained) {
    constexpr float LEAST = 0.05f; // less would be shown as 0
    const Ref<Text>& gain = gains[ofBike];
    gain->object->SetActive(gained >= LEAST);
    gain->text = "+" + DecimalText(gained, 1);
    if (gained >= LEAST)
        Tween::Scale(*(ofBike ? bike_skillValue : riderSkillValue)->object, 1, 0.5f)
            .From(1.5f)
            .With(Ease::OUT_BACK);
}

// --- Parts of the bike

void CyclistDetailScreen::SetDataForBikeUpgrade() {
    if (!bikeData)
        return;
    const bool isUpgrading = bikeData->UpgradeData.IsCurrentlyBeingUpgraded;
    if (isUpgrading)
        MarkPart(bikeData->UpgradeData.PartToBeGranted);
    if (bikeData == bikeDataWidgetsSet && isUpgrading == bikeWasUpgrading && wasShowingBikeContent)
        return bikeManagement->ShowParts(); // the player's chosen part stays chosen
    bikeDataWidgetsSet = bikeData;
    bikeWasUpgrading = isUpgrading;
    if (!isUpgrading)
        MarkPart({});
    bikeManagement->Reset(bikeData, Bind([this](BikePartType part) { BikeUpgradeSelected(part); }),
                          Bind([this](BikePartType part, bool nothing) {
                              SetSpecificBikePartUpgradeData(part, nothing);
                          }));
}

void CyclistDetailScreen::SetSpecificBikePartUpgradeData(BikePartType type, bool unselected) {
    MarkPart(unselected ? std::nullopt : std::optional(type));
    if (!bikeData || unselected) {
        SetCorrectDetailsInfo(Content::Bike, true);
        return;
    }
    SetCorrectDetailsInfo(Content::Upgrade_Bike, true);
    SetBikeUpgradeSkillLabels(
        BikeManager::Instance().GetNextUpgrade(bikeData, type),
        GetUpgradeDataOfSpecificLevel(type, bikeData->GetCurrentUpgradeLevelOfPart(type),
                                      bikeData->StaticData->Rarity));
}

void CyclistDetailScreen::MarkPart(std::optional<BikePartType> marked) {
    for (std::size_t part = 0; part < partMarks.size(); ++part)
        if (marked == BikePartType(part))
            partMarks[part]->Active();
        else
            partMarks[part]->Deactive();
}

void CyclistDetailScreen::SetBikeUpgradeSkillLabels(const BikeUpgradeStaticData* target,
                                                    const BikeUpgradeStaticData* base) {
    std::vector<std::pair<std::string, std::string>> gains;
    for (const bool flat : {true, false})
        for (int i = 0; i < SKILL_SETS; ++i) {
            const SkillSetType skill = SkillSetType(i);
            const float gain = (target ? EffectOf(*target, skill, flat) : 0) -
                               (base ? EffectOf(*base, skill, flat) : 0);
            if (gain > 0)
                gains.emplace_back(
                    Helpers::WithValue(Localized(flat ? "ID_BKE_FLAT" : "ID_BIKE_MOUNTAIN"),
                                       Helpers::GetParamName(skill, false)),
                    "+" + WithGain(bikeData->GetSkillTypeBenefit(skill, flat), gain));
        }
    for (std::size_t i = 0; i < skillLabelsBikeUpgrade.size(); ++i) {
        const bool isThere = i < gains.size();
        skillLabelsBikeUpgrade[i]->text = isThere ? gains[i].first : "";
        skillValuesBikeUpgrade[i]->text = isThere ? gains[i].second : "";
    }
}

void CyclistDetailScreen::BikeUpgradeSelected(BikePartType type) {
    if (!ServerTime::IsUpdated())
        return waitingForServer->TapAtKnownTime(Bind([this, type] { BikeUpgradeSelected(type); }));
    if (!UpgradeSlotsService::HasFreeSlot(UpgradeSlotType::BIKE)) {
        ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType::BIKE);
        return;
    }
    BikeManager& bikes = BikeManager::Instance();
    if (!bikeData || TellIfSold(*bikeData))
        return;
    if (!bikes.IsUpgradePurchasable(bikeData, type)) {
        const bool hasParts = bikes.HaveEnoughPartsForUpgrade(bikes.GetNextUpgrade(bikeData, type));
        Helpers::ShowNotEnoughFundsPopup(hasParts ? Globals::SOFT_KEY : Globals::BIKE_PARTS);
        return;
    }
    ShowWaitingForServer(true);
    bikes.UpgradeBike(bikeData, type, Bind([this] {
                          SoundManager::Instance().PlaySound("MENU_SELECT");
                          EndRequest(Content::Bike);
                      }),
                      Bind([this](ErrorPtr error) { FailRequest(Content::Bike, error); }));
}

// --- Running upgrades

bool CyclistDetailScreen::IsRunning() const {
    if (IsCurrentContentBikeContent())
        return bikeData && bikeData->UpgradeData.IsCurrentlyBeingUpgraded;
    return cyclistData && TrainingManager::Instance().IsCyclistInTraining(cyclistData->CyclistId());
}

void CyclistDetailScreen::UpdateSpeedUpButtonState() {
    if (!TimeIsUp(updateTimer, REFRESH_SECONDS))
        return;
    // A page before a race may have claimed the upgrade. If the answer comes only now, this screen
    // still shows it as running, and is filled again.
    if (running->IsSwitchedOn() && !IsRunning() && !waitingForServer->object->IsActive())
        ShowWaitingForServer(false);
    if (!IsRunning() || !ServerTime::IsUpdated())
        return;
    int secondsLeft = 0, price = 0;
    if (IsCurrentContentBikeContent()) {
        secondsLeft = bikeData->UpgradeData.RemainingTimeInSeconds();
        price = bikeData->SpeedUpPrice();
        const BikePartType part = bikeData->UpgradeData.PartToBeGranted;
        const std::string name = BikeManager::GetPartNameLocalized(part);
        newPartName->text = name;
        runningLabel->text = fmt::format("{} {}", Localized("ID_LEVEL"),
                                         bikeData->GetCurrentUpgradeLevelOfPart(part) + 1);
        if (const auto item =
                BikeManager::GetBikePartItemForUpgrade(bikeData->CurrentUpgradeStaticData()))
            SpriteLoader::LoadSprite(newPartImage, item->ImageBundle, item->ImageName);
    } else {
        const TrainingState& training =
            *TrainingManager::Instance().GetCurrentTrainingOfCyclist(cyclistData->CyclistId());
        secondsLeft = training.RemainingTimeInSeconds();
        price = secondsLeft > CLAIM_SECONDS ? training.CurrentSpeedUpPrice() : 0;
        runningLabel->text = Localized("ID_TEAM_IN_TRAINING");
    }
    const bool isOver = secondsLeft < 1;
    timerLabel->text =
        isOver ? Localized("ID_UPGRADE_DONE") : Helpers::GetTimeLeftString(secondsLeft);
    finishLabel->SetActive(price > 0);
    speedUpCostIcon->SetActive(price > 0);
    speedUpCostLabel->object->SetActive(price > 0);
    speedUpCostLabel->text = std::to_string(price);
    freeCostLabel->object->SetActive(price <= 0);
    freeCostLabel->text = Localized(isOver ? "ID_CLAIM" : "ID_FREE");
    if (isOver && !claimUpgradeAutomatically_TryDone) {
        claimUpgradeAutomatically_TryDone = true;
        SpeedUp();
    }
}

// This button costs cash and appears where the player has just started the upgrade, so the second
// tap of a double tap does not count.
void CyclistDetailScreen::SpeedUpTapped() {
    if (SecondsSinceStart() >= requestEnded + SECOND_TAP)
        SpeedUp();
}

void CyclistDetailScreen::SpeedUp() {
    if (!IsRunning() || waitingForServer->object->IsActive())
        return;
    if (!ServerTime::IsUpdated())
        return waitingForServer->TapAtKnownTime(Bind([this] { SpeedUp(); }));
    const bool isBike = IsCurrentContentBikeContent();
    const Content content = isBike ? Content::Bike : Content::Rider;
    const bool isClaim = isBike && bikeData->UpgradeData.RemainingTimeInSeconds() < 1;
    const int bikeId = isBike ? bikeData->GeneratedBikeId : -1;
    const auto done = Bind([this, content, isClaim, bikeId] {
        SoundManager::Instance().PlaySound(isClaim ? "MENU_SELECT" : "TRAINING_SPEEDUP");
        ReportFrame(bikeId); // the screen may show another bike by now
        EndRequest(content);
    });
    const auto failed = Bind([this, content](ErrorPtr error) { FailRequest(content, error); });
    if (isBike) {
        if (PlayerInventory::Instance().HardCurrencyAmount() < bikeData->SpeedUpPrice()) {
            Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY);
            return;
        }
        ShowWaitingForServer(true);
        BikeManager::Instance().SpeedUpBikeUpgrade(
            bikeData, done, failed, bikeData->UpgradeData.RemainingTimeInSeconds() > 0);
        return;
    }
    TrainingManager& trainings = TrainingManager::Instance();
    const int id = cyclistData->CyclistId();
    const bool isOver =
        trainings.GetCurrentTrainingOfCyclist(id)->RemainingTimeInSeconds() <= CLAIM_SECONDS;
    if (!isOver && !trainings.CanSpeedUpCyclistById(id)) {
        Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY);
        return;
    }
    ShowWaitingForServer(true);
    if (isOver)
        trainings.FinishTraining(id, done, failed);
    else
        trainings.SpeedUpTraining(id, done, failed);
}

} // namespace Kwy
