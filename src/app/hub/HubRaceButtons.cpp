#include "app/hub/HubRaceButtons.h"

#include "app/hub/HubFeatures.h"
#include "app/hub/MainScreen.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerInventory.h"
#include "runtime/ServerTime.h"
#include "tutorial/TutorialController.h"

namespace Kwy {

REGISTER_COMPONENT(MainHubMultiplayerButton);
REGISTER_COMPONENT(MainHubLeaguesButton);
REGISTER_COMPONENT(MainHubDailyChallengeButton);

constexpr float SECONDS_BETWEEN_LOOKS = 3;

void LevelLockedButton::Wire(Wiring& w) {
    w("bg", bg);
    w("icon", icon);
    w("lock", lock);
    w("lockLabel", lockLabel);
    w("badge", badge);
    w("badgeLabel", badgeLabel);
}

void LevelLockedButton::OnUpdate() {
    updateTimer -= FrameSeconds();
    if (updateTimer > 0 || !GameDataManager::Instance().isDynamicDataLoaded)
        return;
    updateTimer += SECONDS_BETWEEN_LOOKS;
    const bool isOpen = IsUnlocked();
    bg->look = isOpen ? Tint::PLAIN : Tint::GREY;
    icon->SetActive(isOpen);
    lock->SetActive(!isOpen);
    lockLabel->text =
        isOpen ? ""
               : ReplaceAll(Localized("ID_XP_LEVEL_REQUIRED"), "{1}",
                            "<color=#FFCE4CFF>" + std::to_string(RequiredLevel()) + "</color>");
    const int waiting =
        isOpen && !TutorialController::IsMandatoryTutorialInProgress() ? Waiting() : 0;
    badgeLabel->text = std::to_string(waiting);
    badge->SetActive(waiting > 0);
}

bool MainHubMultiplayerButton::IsUnlocked() const {
    return PlayerInventory::Instance().AreEventsAvailable();
}

int MainHubMultiplayerButton::RequiredLevel() const {
    return PlayerInventory::Instance().RequiredXPLevelForEvents();
}

int MainHubMultiplayerButton::Waiting() const {
    return MainScreen::GetEventsNotificationsCount();
}

bool MainHubLeaguesButton::IsUnlocked() const {
    return PlayerInventory::Instance().IsOneOneOneAvailable();
}

int MainHubLeaguesButton::RequiredLevel() const {
    return PlayerInventory::Instance().RequiredXPLevelForOneOnOne();
}

int MainHubLeaguesButton::Waiting() const {
    return Hub::CountBehind(KWYScreenManager::LeaguesScreen);
}

void MainHubDailyChallengeButton::Wire(Wiring& w) {
    w("challengeNameLabel", challengeNameLabel);
}

void MainHubDailyChallengeButton::OnUpdate() {
    if (!refreshed)
        Refresh();
}

void MainHubDailyChallengeButton::Refresh() {
    if (!ServerTime::IsUpdated()) {
        challengeNameLabel->text = Localized("ID_LOADING") + "...";
        return;
    }
    const DateTime now = ServerTime::Now();
    challengeNameLabel->text = Localized("ID_DAILY_CHALLENGE_COMING_BACK");
    for (const DailyChallengeStaticData& day :
         GameDataManager::Instance().DailyChallengesStaticDataList)
        if (day.StartTime < now && now < day.EndTime)
            challengeNameLabel->text = Localized(day.ChallengeName);
    refreshed = true;
}

} // namespace Kwy
