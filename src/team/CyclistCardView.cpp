#include "team/CyclistCardView.h"

#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/App.h"
#include "engine/Motion.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/SpriteLoader.h"
#include "runtime/RunningLesson.h"
#include "team/BikeManager.h"
#include "team/BikePicture.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "ui/NameText.h"
#include "ui/widgets/StarView.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(CyclistCardView);

namespace {

constexpr Vector2 ART{336, 440};
constexpr float HIDDEN_OPACITY = 0.3f;
constexpr int WORTH_COUNTING = 2; // no countdown begins with so few seconds left
constexpr BikePartType SHOWN_PARTS[] = {BikePartType::WHEEL, BikePartType::FRAME,
                                        BikePartType::SHIFTER, BikePartType::PEDAL};

void SetShown(const Ref<Object>& element, bool shown) {
    if (element)
        element->SetActive(shown);
}

std::string LevelText(int level) {
    return Localized("ID_LEVEL") + " " + std::to_string(level);
}

} // namespace

void CyclistCardView::Wire(Wiring& w) {
    WIRE(art, tapButton);
    std::vector<float> sides;
    w.Optional("free", sides);
    if (sides.size() == 4)
        free = {sides[0], sides[1], sides[2], sides[3]};
    WIRE(frames, portrait, flag, specialityIcon, specialityPlate, valuePlate, bikeIcon, bandIcon,
         bikePicture, nameLabel, valueLabel, levelLabel, bonusLabel, bandLabel, riderGroup,
         bonusGroup, partsGroup, levelGroup, band, price, priceIcon, priceLabel, checkIcon, overlay,
         glowOutline, spinner, energyContainer, energyBar, matchingSpeciality, infoButton, stars,
         parts, specialityMatchColors, inkColor, plateColor, masterColor, masterPlateColor,
         noBikeColor);
}

void CyclistCardView::OnCreate() {
    infoButton->clicked = Bind([this] { ShowCyclistDetailScreen(); });
}

void CyclistCardView::OnLayout() {
    const Vector2 room =
        object->Area().Size() - Vector2{free.left + free.right, free.top + free.bottom};
    art->SetScale(std::min(room.x / ART.x, room.y / ART.y));
    art->SetPosition(Vector2{free.left - free.right, free.bottom - free.top} / 2);
}

// --- What it shows

void CyclistCardView::buildCard(CyclistDataPtr rider, bool) {
    ResetCardView();
    cyclistModel = std::move(rider);
    if (!cyclistModel || !cyclistModel->StaticData)
        return;
    const CyclistStaticData& data = *cyclistModel->StaticData;
    SpriteLoader::LoadSprite(flag, "flagssmall-gfx", data.Nationality);
    SpriteLoader::LoadSprite(portrait, "portraits-gfx", data.Portrait);
    Helpers::SetSpecialityImage(data.Type, *specialityIcon);
    SetProperVisuals(data.LeagueLevel);
    ShowName(*nameLabel, cyclistModel->Name());
    const TrainingBenefitsPtr trained = cyclistModel->TrainingData();
    ShowStars(trained ? trained->Stars() : 0);
    levelLabel->text = LevelText(trained ? trained->CardLevel : 1);
    const Kwy::BikeDataPtr bike = cyclistModel->BikeData();
    bonusLabel->text = bike ? "+" + std::to_string(bike->GetOverallValueAsInt(false)) : "";
    SetProperBikeLabelColor();
    updateState();
}

void CyclistCardView::buildCard(Kwy::BikeDataPtr bike, bool) {
    ResetCardView();
    BikeData = std::move(bike);
    if (!BikeData)
        return;
    const BikeStaticData& data = *BikeData->StaticData;
    Helpers::SetSpecialityImage(data.Speciality, *specialityIcon);
    SetProperVisuals(data.Rarity);
    bikePicture->Show(data);
    const CyclistPtr rider = FindCyclistStaticData(BikeData->PairedCyclistId);
    ShowName(*nameLabel, rider ? rider->Name : Localized(data.BikeNameLocId));
    updateState();
}

void CyclistCardView::update() {
    BikeData ? buildCard(BikeData) : buildCard(cyclistModel);
}

void CyclistCardView::ResetCardView() {
    training = trainingComplete = false;
    updateStateTimer = 0;
    cyclistModel = nullptr;
    BikeData = nullptr;
    SetShown(overlay, false);
    GlowCard(false);
}

void CyclistCardView::SetProperVisuals(LeagueCategory rarity) {
    const bool isMaster = rarity == LeagueCategory::MASTER;
    const std::size_t frame = rarity > LeagueCategory::ANY ? std::size_t(rarity) - 1 : 0;
    if (!frames.empty())
        tapButton->sprite = frames[frame < frames.size() ? frame : 0];
    nameLabel->color = isMaster ? masterColor : inkColor;
    valueLabel->color = isMaster ? masterColor : Color{};
    specialityPlate->color = isMaster ? masterPlateColor : plateColor;
    specialityIcon->color = isMaster ? Color{} : inkColor;

    constexpr Tint TINTS[] = {Tint::PLAIN,    Tint::BRONZE,  Tint::SILVER, Tint::GOLD,
                              Tint::PLATINUM, Tint::DIAMOND, Tint::MASTER};
    const Kwy::BikeDataPtr bike = cyclistModel ? cyclistModel->BikeData() : nullptr;
    const LeagueCategory bikeRarity = bike ? bike->StaticData->Rarity : LeagueCategory::BRONZE;
    bikeIcon->look = TINTS[std::clamp(int(bikeRarity), 0, LEAGUE_CATEGORIES - 1)];
}

// The colour of the bonus shows how well the rider's speciality fits the bike's.
void CyclistCardView::SetProperBikeLabelColor() {
    if (specialityMatchColors.empty())
        return;
    std::size_t match = 0;
    if (const Kwy::BikeDataPtr bike = cyclistModel->BikeData()) {
        const SimpleBalanceData& balance = SimpleBalanceData::Current();
        const float bonus = GameDataManager::Instance().GetSpecialityPairingBonus(
            bike->StaticData->Speciality, cyclistModel->CyclistId());
        for (const float less :
             {balance.SPECIALITY_PAIRING_BONUS_VALUE_2, balance.SPECIALITY_PAIRING_BONUS_VALUE_3,
              balance.SPECIALITY_PAIRING_BONUS_VALUE_4})
            match += bonus <= less ? 1 : 0;
    }
    bonusLabel->color = specialityMatchColors[std::min(match, specialityMatchColors.size() - 1)];
}

void CyclistCardView::ShowStars(int count) {
    for (std::size_t i = 0; i < stars.size(); ++i)
        int(i) < count ? stars[i]->fill() : stars[i]->unfill();
}

void CyclistCardView::ShowBikeParts() {
    for (std::size_t i = 0; i < parts.size() && i < std::size(SHOWN_PARTS); ++i) {
        const BikePartType type = SHOWN_PARTS[i];
        const auto item = BikeManager::GetBikePartItemForUpgrade(GetUpgradeDataOfSpecificLevel(
            type, BikeData->GetCurrentUpgradeLevelOfPart(type), BikeData->StaticData->Rarity));
        parts[i]->object->SetActive(item != nullptr);
        if (item)
            SpriteLoader::LoadSprite(parts[i], item->ImageBundle, item->ImageName);
    }
}

// --- States

void CyclistCardView::HideAllStates() {
    for (const Ref<Object>& element : {levelGroup, band, checkIcon, energyContainer})
        SetShown(element, false);
    SetShown(bonusGroup, cyclistModel && cyclistModel->BikeData());
}

void CyclistCardView::ShowBand(const char* icon, const std::string& text) {
    bandIcon->sprite = Picture::Named(icon);
    bandLabel->text = text;
    SetShown(band, true);
    SetShown(price, false);
    SetShown(bonusGroup, false); // both are in the same place
}

void CyclistCardView::ShowWork() {
    ShowBand("icons/clock", timeLeft);
    SetShown(price, true);
    SetShown(priceIcon, speedUpPrice > 0);
    priceLabel->text = speedUpPrice > 0 ? std::to_string(speedUpPrice) : Localized("ID_FREE");
}

void CyclistCardView::updateState() {
    HideAllStates();
    if (isWaitingForServer)
        return;
    valueLabel->text = BikeData ? "+" + std::to_string(BikeData->GetOverallValueFor(bikeIsFor))
                       : cyclistModel
                           ? std::to_string(cyclistModel->GetOverallValue_RiderOnlyAsInt())
                           : "-";
    infoButton->object->SetActive(IsForShowingMoreInfoOnFront);
    SetShown(riderGroup, !BikeData);
    portrait->object->SetActive(!BikeData);
    SetShown(levelGroup, !BikeData);
    SetShown(partsGroup, BikeData != nullptr);
    bikePicture->object->SetActive(BikeData != nullptr);
    if (BikeData)
        ShowBikeParts();

    if (BlockAnyActions)
        tapButton->interactable = false;
    else if (IsClanEventAlreadyUsed)
        ShowBand("icons/lock", Localized("ID_CARD_HAS_RIDDEN"));
    else if (IsClanEventSelected)
        SetShown(checkIcon, true);
    else if (BikeData)
        ShowBikeState();
    else if (training)
        ShowWork();
    else if (!trainingComplete && !IsForTraining && !IsInTeamset && !IsInCurrentTeam &&
             ShowAssignState)
        ShowBand("icons/plus", Localized("ID_CARD_PICK"));
}

void CyclistCardView::ShowBikeState() {
    const CyclistPtr rider = FindCyclistStaticData(BikeData->PairedCyclistId);
    const auto name = [this](const std::string& text, bool isFaint) {
        ShowName(*nameLabel, text);
        nameLabel->object->opacity = isFaint ? 0.65f : 1;
    };
    switch (BikeCardState) {
    case Kwy::BikeCardState::NONE:
        if (training)
            ShowWork();
        break;
    case Kwy::BikeCardState::NOT_ASSIGNED:
        name(Localized("ID_AVAILABLE_BIKE"), true);
        ShowBand("icons/plus", Localized("ID_CARD_PICK"));
        break;
    case Kwy::BikeCardState::ASSIGNED_AVAILABLE_TO_CHANGE:
        name(rider ? rider->Name : "", false);
        ShowBand("icons/swap", Localized("ID_CARD_SWAP"));
        break;
    case Kwy::BikeCardState::ASSIGNED_BLOCKED:
        name(rider ? rider->Name : "", false);
        ShowBand("icons/lock", Localized("ID_CARD_IN_TEAM"));
        break;
    case Kwy::BikeCardState::CURRENTLY_USED_BY_SELECTED_RIDER_POSSIBLE_TO_REMOVE:
        name(Localized("ID_CURRENTLY_USED"), true);
        ShowBand("icons/close", Localized("ID_CARD_TAKE_OFF"));
        break;
    case Kwy::BikeCardState::CURRENTLY_USED_BY_SELECTED_RIDER_BLOCKED:
        name(Localized("ID_CURRENTLY_USED"), true);
        ShowBand("icons/lock", Localized("ID_CARD_IN_TEAM"));
        break;
    }
}

void CyclistCardView::forceShow() {
    object->SetActive(true);
    object->opacity = 1;
    Shown = true;
}

void CyclistCardView::forceHide() {
    object->SetActive(false);
    object->opacity = HIDDEN_OPACITY;
    Shown = false;
}

void CyclistCardView::notAllowedState() {
    SetShown(checkIcon, false);
    SetShown(overlay, true);
    tapButton->interactable = true;
}

void CyclistCardView::removeNotAllowedState() {
    SetShown(overlay, false);
}

void CyclistCardView::setSelectedState() {
    SetShown(checkIcon, true);
    SetShown(band, false);
    tapButton->interactable = false;
}

void CyclistCardView::removeSelectedState() {
    SetShown(checkIcon, false);
    SetShown(overlay, false);
    tapButton->interactable = true;
}

void CyclistCardView::SetAsSelected() {
    SetShown(checkIcon, true);
}

void CyclistCardView::GlowCard(bool glow) {
    SetShown(glowOutline, glow);
}

void CyclistCardView::ShowMatchingSpeciality(bool show) {
    SetShown(matchingSpeciality, show);
}

// Bikes win races, so a rider without one must not look as good as the others.
void CyclistCardView::ShowMissingBike() {
    bikeIcon->look = Tint::GREY;
    bonusLabel->text = "+0";
    bonusLabel->color = noBikeColor;
    SetShown(bonusGroup, true);
}

void CyclistCardView::ShowEnergy() {
    SetShown(energyContainer, true);
}

void CyclistCardView::UpdateEnergy(float value, float time, float delay) {
    const float share = std::floor(std::clamp(value, 0.0f, 1.0f) * 10) / 10;
    Tween::StopAll(*energyBar);
    Tween::AnchorMax(*energyBar, {share, 1}, time).InRealTime().Delay(delay);
}

void CyclistCardView::ShowBottomLevelValue() {
    SetShown(levelGroup, true);
}

void CyclistCardView::OverrideBottomLevelLabel(int level) {
    levelLabel->text = LevelText(level);
    ShowBottomLevelValue();
}

void CyclistCardView::finalizeWork() {
    isWaitingForServer = false;
    SetShown(spinner, false);
    reset();
}

void CyclistCardView::reset() {
    isTrainingFinished = false;
    update();
}

// --- Countdown

bool CyclistCardView::IsWorkRequested() const {
    return BikeData ? BikeManager::Instance().HasOngoingRequest(*BikeData)
                    : cyclistModel &&
                          TrainingManager::Instance().HasOngoingRequest(cyclistModel->CyclistId());
}

std::optional<int> CyclistCardView::SecondsOfWork() const {
    if (RunningLesson::IsHidden(BikeData ? RunningLesson::BLOCK_BIKE_UPGRADE_UIS
                                         : RunningLesson::BLOCK_TRAINING_UIS))
        return std::nullopt;
    if (BikeData)
        return BikeData->UpgradeData.IsCurrentlyBeingUpgraded
                   ? std::optional(BikeData->UpgradeData.RemainingTimeInSeconds())
                   : std::nullopt;
    const TrainingState* state =
        cyclistModel
            ? TrainingManager::Instance().GetCurrentTrainingOfCyclist(cyclistModel->CyclistId())
            : nullptr;
    return state ? std::optional(state->RemainingTimeInSeconds()) : std::nullopt;
}

int CyclistCardView::PriceOfWork() const {
    return BikeData ? BikeData->SpeedUpPrice()
                    : TrainingManager::Instance()
                          .GetCurrentTrainingOfCyclist(cyclistModel->CyclistId())
                          ->CurrentSpeedUpPrice();
}

void CyclistCardView::OnUpdate() {
    if (BikeData ? BlockAnyActions : !IsForTraining)
        return;
    if (TimeIsUp(updateStateTimer, 1))
        CountDown();
}

void CyclistCardView::CountDown() {
    if (const bool isRequested = IsWorkRequested(); isRequested != isWaitingForServer) {
        isWaitingForServer = isRequested;
        SetShown(spinner, isRequested);
        updateState();
    }
    const std::optional<int> seconds = SecondsOfWork();
    if (!seconds) {
        training = false;
        return updateState();
    }
    timeLeft = Helpers::GetTimeLeftString(*seconds);
    speedUpPrice = PriceOfWork();
    if (!training && *seconds > WORTH_COUNTING) {
        training = true;
        updateState();
    }
    if (*seconds < 1 && !(isTrainingFinished && trainingComplete))
        finishTraining();
    if (price->IsActive()) // not while a request runs, or while the bike is offered to a rider
        ShowWork();
}

void CyclistCardView::finishTraining() {
    training = false;
    trainingComplete = isTrainingFinished = true;
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    updateState();
}

// --- Taps

Vector2 CyclistCardView::GetCardPosition(float& widthOfRectangle) const {
    const auto corners = object->Corners();
    widthOfRectangle = (corners[2].x - corners[0].x) / App::Current().PictureSize().x;
    return (corners[0] + corners[2]) / 2;
}

void CyclistCardView::CardTapped() {
    if (IsForShowingMoreInfo)
        ShowCyclistDetailScreen();
}

void CyclistCardView::ShowCyclistDetailScreen() {
    TeamManagmentScreen::ShowCyclistDetailScreen(cyclistModel, BikeData);
}

} // namespace Kwy
