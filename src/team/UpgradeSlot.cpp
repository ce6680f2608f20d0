#include "team/UpgradeSlot.h"

#include "data/CyclistActions.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "runtime/RunningLesson.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "ui/NameText.h"

#include <map>

namespace Kwy {

REGISTER_COMPONENT(UpgradeSlot);

constexpr float LOCKED_OPACITY = 0.8f;

// --- The running upgrade

static RunningUpgrade Of(const TrainingState& training) {
    const CyclistPtr rider = FindCyclistStaticData(training.CyclistId);
    RunningUpgrade upgrade;
    upgrade.title = (rider ? rider->Name + " - " : "") + Localized("ID_TRAINING");
    upgrade.shortTitle = rider ? rider->Name : "";
    upgrade.showIcon = [rider](Ref<Image> icon) {
        if (rider)
            SpriteLoader::LoadSprite(icon, "portraits-gfx", rider->Portrait);
    };
    upgrade.secondsLeft = [training] { return training.RemainingTimeInSeconds(); };
    upgrade.speedUpPrice = [training] { return training.CurrentSpeedUpPrice(); };
    upgrade.open = [id = training.CyclistId] {
        TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(id);
    };
    return upgrade;
}

static RunningUpgrade Of(const BikeDataPtr& bike) {
    RunningUpgrade upgrade;
    upgrade.title = Localized(bike->StaticData->BikeNameLocId);
    upgrade.showIcon = [bike](Ref<Image> icon) {
        if (const auto part =
                BikeManager::GetBikePartItemForUpgrade(bike->CurrentUpgradeStaticData()))
            SpriteLoader::LoadSprite(icon, part->ImageBundle, part->ImageName);
    };
    upgrade.secondsLeft = [bike] { return bike->UpgradeData.RemainingTimeInSeconds(); };
    upgrade.speedUpPrice = [bike] { return bike->SpeedUpPrice(); };
    upgrade.open = [id = bike->GeneratedBikeId] { // a load may have replaced the bike
        TeamManagmentScreen::ShowCyclistDetailScreen(nullptr,
                                                     BikeManager::Instance().GetBikeData(id));
    };
    return upgrade;
}

static RunningUpgrade Of(const ActionLevelingData& data) {
    const CyclistActionType action = data.StaticData.ActionType;
    RunningUpgrade upgrade;
    upgrade.title =
        Helpers::WithValue(Localized("ID_MY_ACTIONS"), Localized(GetActionNameId(action, false)));
    upgrade.showIcon = [action](Ref<Image> icon) {
        SpriteLoader::LoadSprite(icon, "generic-action-card-assets",
                                 std::string(GetActionIconName(action)));
    };
    upgrade.secondsLeft = [data] { return data.RemainingTimeInSeconds(); };
    upgrade.speedUpPrice = [data] { return data.GetSpeedUpCost(); };
    upgrade.open = [action] { TeamManagmentScreen::TryToUpgradeAction(action); };
    return upgrade;
}

static auto& Providers() {
    static std::map<UpgradeSlotType, std::vector<RunningUpgrade> (*)()> providers;
    return providers;
}

bool ProvideRunningUpgrades(UpgradeSlotType slotType, std::vector<RunningUpgrade> (*provide)()) {
    return Providers().emplace(slotType, provide).second;
}

std::vector<RunningUpgrade> RunningUpgrades(UpgradeSlotType slotType) {
    if (const auto provider = Providers().find(slotType); provider != Providers().end())
        return provider->second();
    std::vector<RunningUpgrade> running;
    using Road = RunningLesson;
    if (Road::IsHidden(slotType == UpgradeSlotType::TRAINING ? Road::BLOCK_TRAINING_UIS
                       : slotType == UpgradeSlotType::BIKE   ? Road::BLOCK_BIKE_UPGRADE_UIS
                                                             : Road::BLOCK_ACTION_UPGRADE_UIS))
        return running;
    if (slotType == UpgradeSlotType::TRAINING)
        for (const TrainingState& training : TrainingManager::Instance().GetCurrentTrainings())
            running.push_back(Of(training));
    if (slotType == UpgradeSlotType::BIKE)
        for (const BikeDataPtr& bike : BikeManager::Instance().GetOngoingUpgrades())
            running.push_back(Of(bike));
    if (slotType == UpgradeSlotType::ACTION)
        for (const ActionLevelingData* data :
             ActionsLevelingManager::Instance().GetOngoingUpgrades())
            running.push_back(Of(*data));
    return running;
}

// --- The slot

void UpgradeSlot::Wire(Wiring& w) {
    WIRE(title, countdownLabel, priceLabel, slotNumberLabel, slotPriceLabel, freeSentence,
         runningColor, doneColor, icon, freePanel, busyPanel, toUnlockPanel, lockedPanel,
         claimButton, laterClaimButton, speedUpButton, price, freeLabel, notificationGlow);
    w.Action("SlotTapped", &UpgradeSlot::SlotTapped);
}

void UpgradeSlot::Setup(Callback<void(int)> tapped, UpgradeSlotType kind, int number) {
    slotTapped = std::move(tapped);
    slotType = kind;
    slotNumber = number;
}

bool UpgradeSlot::CanBeBought() const {
    return slotNumber == UpgradeSlotsService::GetAmountOfUnlockedSlots(slotType) + 1;
}

void UpgradeSlot::Refresh(std::optional<RunningUpgrade> shown) {
    constexpr const char* FREE_SENTENCES[] = {"ID_FREE_TRAINING_SLOT", "ID_FREE_BIKE_SLOT",
                                              "ID_FREE_ACTION_SLOT", "ID_FREE_TECH_SLOT"};
    const bool isLocked = UpgradeSlotsService::GetAmountOfUnlockedSlots(slotType) < slotNumber;
    upgrade = isLocked ? std::nullopt : std::move(shown);
    object->opacity = isLocked && !CanBeBought() ? LOCKED_OPACITY : 1;
    icon->object->SetActive(upgrade.has_value());
    notificationGlow->SetActive(false);
    isDone = false;
    title->object->SetActive(upgrade.has_value());
    timer = 0;
    if (upgrade) {
        title->text = upgrade->title;
        if (!upgrade->shortTitle.empty() && title->Layout().IsCut())
            ShowName(*title, upgrade->shortTitle);
        upgrade->showIcon(icon);
        CountDown();
        return ShowPanel(busyPanel);
    }
    if (!isLocked) {
        freeSentence->text = Localized(FREE_SENTENCES[int(slotType)]);
        return ShowPanel(freePanel);
    }
    if (!CanBeBought())
        return ShowPanel(lockedPanel);
    const auto slot = UpgradeSlotsService::GetUpgradeSlot(slotType, slotNumber);
    slotNumberLabel->text = Localized("ID_UPGRADE_SLOT", {std::to_string(slotNumber)});
    slotPriceLabel->text = slot ? std::to_string(slot->HardCurrencyPrice()) : "";
    ShowPanel(toUnlockPanel);
}

void UpgradeSlot::ShowPanel(const Ref<Object>& panel) {
    for (const Ref<Object>& one : {freePanel, busyPanel, toUnlockPanel, lockedPanel})
        one->SetActive(one == panel);
}

void UpgradeSlot::OnUpdate() {
    if (!upgrade)
        return;
    if (TimeIsUp(timer, 1))
        CountDown();
}

void UpgradeSlot::CountDown() {
    const int seconds = upgrade->secondsLeft();
    isDone = seconds < 1;
    if (!isDone)
        for (const Ref<Object>& button : {claimButton, laterClaimButton})
            button->SetActive(false);
    notificationGlow->SetActive(isDone);
    speedUpButton->SetActive(!isDone);
    countdownLabel->text =
        isDone ? Localized("ID_UPGRADE_DONE") : Helpers::GetTimeLeftString(seconds);
    countdownLabel->color = isDone ? doneColor : runningColor;
    const int cash = isDone ? 0 : upgrade->speedUpPrice();
    price->SetActive(cash > 0);
    freeLabel->SetActive(cash < 1);
    priceLabel->text = std::to_string(cash);
}

void UpgradeSlot::ShowClaim(bool isNextStep) {
    claimButton->SetActive(isNextStep);
    laterClaimButton->SetActive(!isNextStep);
}

void UpgradeSlot::SlotTapped() {
    if (upgrade) {
        const auto open = upgrade->open; // a copy, since it may refill this slot
        open();
    } else {
        slotTapped(GetIndex());
    }
}

} // namespace Kwy
