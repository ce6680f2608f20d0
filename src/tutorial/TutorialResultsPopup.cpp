#include "tutorial/TutorialResultsPopup.h"

#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/GainReports.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "tutorial/TutorialController.h"
#include "ui/CountingText.h"

#include <algorithm>
#include <optional>

namespace Kwy {

REGISTER_COMPONENT(TutorialResultsPopup);

using Player::PlayerProfile;

namespace {

constexpr double REWARDS_ANIMATION_TIME = 1.3; // seconds
constexpr std::size_t LEAST_SETTINGS = 5;      // with fewer settings all are ignored

// The index of the race whose reward is shown in a step: for a result the race before it, for a
// lesson of the menu the race after it.
std::optional<std::size_t> RewardIndex(int step) {
    constexpr int INDEX_OF_STEP[] = {-1, -1, 0, 1, -1, 1, 2, -1, 2, 3, -1, 3, 4, -1, 4, -1, 4, 4};
    const bool isKnown = step >= 0 && step < int(std::size(INDEX_OF_STEP));
    if (!isKnown || INDEX_OF_STEP[step] < 0)
        return {};
    return std::size_t(INDEX_OF_STEP[step]);
}

} // namespace

TutorialResultsPopup::Reward TutorialResultsPopup::RewardOf(int step) {
    Reward reward;
    const Ref<TutorialController> road = TutorialController::InMenu();
    const auto settings = road ? road->tutorialRewards : nullptr;
    const auto index = RewardIndex(step);
    if (!settings || settings->size() < LEAST_SETTINGS || !index || *index >= settings->size())
        return reward;
    const Value& setting = (*settings)[*index];
    const auto read = [&setting](const char* key, int& amount) {
        amount = std::max(0, setting[key].IntOr(amount));
    };
    read("soft_c", reward.softCurrency);
    read("XP", reward.xp);
    read("bike_parts", reward.bikeParts);
    return reward;
}

void TutorialResultsPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    w("softLabel", soft.label);
    w("softRewardLabel", soft.rewardLabel);
    w("softRewardParent", soft.parent);
    w("xpLabel", xp.label);
    w("xpRewardLabel", xp.rewardLabel);
    w("xpRewardParent", xp.parent);
    w("bikePartsLabel", bikeParts.label);
    w("bikePartsRewardLabel", bikeParts.rewardLabel);
    w("bikePartsRewardParent", bikeParts.parent);
    WIRE(bikePartsRewardIcon, button, loadingIndicator, skip);
    w.Action("Continue", &TutorialResultsPopup::CustomClose);
    w.Action("Finish", &TutorialResultsPopup::Finish);
}

void TutorialResultsPopup::Setup(int step) {
    tutorialStep = step;
    continueClicked = false;
    counting.Stop();
    loadingIndicator->SetActive(false);
    skip->SetActive(false);
    button->SetActive(true);

    const Reward reward = RewardOf(step);
    bikePartsToGive.clear();
    if (reward.bikeParts > 0)
        bikePartsToGive = BikeManager::RandomizeBikePartRewards(
            {reward.bikeParts, 1, BikePartType::PEDAL, false, 1}); // for the next lesson
    const PlayerInventory& inventory = PlayerInventory::Instance();
    Prepare(soft, inventory.SoftCurrencyAmount(), reward.softCurrency, Localized("ID_DUEL_COINS"));
    Prepare(xp, PlayerState().XP(), reward.xp, Localized("ID_DUEL_EXPERIENCE"));
    if (bikePartsToGive.empty()) {
        Prepare(bikeParts, 0, 0, "");
    } else {
        const BikePartItemReward& part = bikePartsToGive.front();
        const std::string label = part.Item->Label();
        Prepare(bikeParts, inventory.GetAmountOfItems(label), part.Quantity, Localized(label));
        bikePartsRewardIcon->Show(part);
    }
    Open();
    const auto index = RewardIndex(step);
    Phone::Current().analytics->Design("Tut:BeforeOutgame_" +
                                       std::to_string(index ? int(*index) + 1 : 6));
    TutorialController::SendTutorialAnalytics(true, index ? int(*index) + 1 : 0, -1);
}

void TutorialResultsPopup::Prepare(Row& row, int owned, int reward, const std::string& name) {
    row.owned = owned;
    row.reward = reward;
    row.parent->SetActive(reward > 0);
    row.label->ShowAtOnce(owned);
    row.rewardLabel->text = "+" + std::to_string(reward) + " " + name;
}

// --- Closing

void TutorialResultsPopup::CustomClose() {
    if (std::exchange(continueClicked, true))
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    button->SetActive(false);
    loadingIndicator->SetActive(true);
    skip->SetActive(true);
    for (const Row* row : {&soft, &xp, &bikeParts})
        row->label->Show(row->owned + row->reward);
    counting = AfterReal(REWARDS_ANIMATION_TIME, Bind([this] { Finish(); }));
    if (const auto menu = KWYScreenManager::Instance(); menu && menu->topUI && soft.reward > 0)
        menu->topUI->AnimateSoftCurrencyBy(soft.reward, 1, 0.5f);
    GiveRewards();
}

// All in one frame, so that it is saved together: the lessons go on, and what the race has earned
// is owed until it arrives.
void TutorialResultsPopup::GiveRewards() {
    PlayerProfile& profile = PlayerProfile::Instance();
    Analytics& analytics = *Phone::Current().analytics;
    ItemsCollection items;
    if (soft.reward > 0) {
        items[Globals::SOFT_KEY] = std::uint32_t(soft.reward);
        analytics.Resource(Analytics::Flow::SOURCE, "CSOFT", soft.reward, "Reward", "Tutorial");
    }
    items = BikeManager::ParseBikeRewardsToItemsCollection(bikePartsToGive, std::move(items));
    if (xp.reward > 0) {
        // The popup for a new level must wait until this one is closed.
        const auto shows = std::exchange(profile.LevelUpCallback, {});
        PlayerState().GrantXP(xp.reward);
        profile.LevelUpCallback = shows;
        analytics.Resource(Analytics::Flow::SOURCE, "XP", xp.reward, "Reward", "Tutorial");
    }
    if (TutorialController::IsMandatoryTutorialInProgress()) {
        const auto index = RewardIndex(tutorialStep);
        TutorialController::SendTutorialAnalytics(true, index ? int(*index) + 1 : 0, 0);
        profile.SetTutorialStep(tutorialStep + 1, true);
    }
    if (!items.Empty())
        Player::Owe(
            {"LessonReward_" + std::to_string(tutorialStep), items},
            App::Current().Runner().Bind([parts = bikePartsToGive](Player::Payment payment) {
                if (payment != Player::Payment::ARRIVED || parts.empty())
                    return;
                ReportPartsOwned(parts);
                ServiceLocator::Instance().Rewards->SendSourceBikePartsAnalytics(parts, "Tutorial",
                                                                                 false);
            }));
}

void TutorialResultsPopup::Finish() {
    counting.Stop();
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    Close();
}

} // namespace Kwy
