#include "hub/HubRaceButtons.h"

#include "data/EventTables.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "hub/MainScreen.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "online/OrbituneManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(MainHubMultiplayerButton);
REGISTER_COMPONENT(MainHubLeaguesButton);
REGISTER_COMPONENT(MainHubDailyChallengeButton);

constexpr float SECONDS_BETWEEN_LOOKS = 3;

void LevelLockedButton::Wire(Wiring& w) {
    WIRE(bg, icon, lock, lockLabel, badge, badgeLabel);
}

void LevelLockedButton::OnUpdate() {
    if (!GameDataManager::Instance().isDynamicDataLoaded ||
        !TimeIsUp(updateTimer, SECONDS_BETWEEN_LOOKS))
        return;
    const bool isOpen = IsUnlocked();
    bg->look = isOpen ? Tint::PLAIN : Tint::GREY;
    icon->SetActive(isOpen);
    lock->SetActive(!isOpen);
    lockLabel->text =
        isOpen ? Detail()
               : Localized("ID_XP_LEVEL_REQUIRED",
                           {"<color=sun>" + std::to_string(RequiredLevel()) + "</color>"});
    lockLabel->object->SetActive(!lockLabel->text.empty()); // otherwise the name is in the middle
    const int waiting = WaitingNow();
    badgeLabel->text = std::to_string(waiting);
    badge->SetActive(waiting > 0);
}

int LevelLockedButton::WaitingNow() const {
    return IsUnlocked() && !RunningLesson::IsMandatoryTutorialInProgress() ? Waiting() : 0;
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

std::string MainHubLeaguesButton::Detail() const {
    OrbituneManager& backend = OrbituneManager::Instance();
    if (!backend.AllLeaguesDataInitialized())
        return Localized("ID_LOADING");
    const auto league = backend.GetPlayerLeague();
    const int place = backend.GetPlayerLeagueRank();
    return !league ? Localized("ID_LEAGUE_GROUP_TYPE_NOT_ASSIGNED")
           : place > 0
               ? fmt::format("{} · {}",
                             OrbituneLeaguesManager::GetLeagueLocalizedName(league->Name), place)
               : OrbituneLeaguesManager::GetLeagueLocalizedName(league->Name);
}

void MainHubDailyChallengeButton::Wire(Wiring& w) {
    LevelLockedButton::Wire(w);
    w.Action("Open", &MainHubDailyChallengeButton::Open);
}

bool MainHubDailyChallengeButton::IsUnlocked() const {
    return PlayerInventory::Instance().AreEventsAvailable();
}

int MainHubDailyChallengeButton::RequiredLevel() const {
    return PlayerInventory::Instance().RequiredXPLevelForEvents();
}

int MainHubDailyChallengeButton::Waiting() const {
    return MultiplayerState().IsClaimable(MultiplayerStateData::DAILY_CHALLENGE);
}

std::string MainHubDailyChallengeButton::Detail() const {
    if (!ServerTime::IsUpdated())
        return Localized("ID_LOADING");
    const DailyChallengeStaticData* today = MultiplayerState().GetCurrentDailyChallenge();
    return Localized(today ? today->ChallengeName : "ID_DAILY_CHALLENGE_COMING_BACK");
}

void MainHubDailyChallengeButton::Open() {
    if (IsUnlocked())
        EventsScreens::GoToDailyChallenge();
}

} // namespace Kwy
