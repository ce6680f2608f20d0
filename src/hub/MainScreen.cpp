#include "hub/MainScreen.h"

#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Taps.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "hub/HubRaceButtons.h"
#include "hub/LaunchReport.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "menu/ScreenEntry.h"
#include "online/OrbituneManager.h"
#include "player/MultiplayerStateData.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "rewards/AdsManager.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "shop/purchases/IAPManager.h"
#include "team/BikeManager.h"
#include "team/TeamSelectionWidget.h"
#include "ui/GenericPopups.h"

#include <algorithm>
#include <limits>

namespace Kwy {

REGISTER_COMPONENT(MainScreen);

constexpr float SECONDS_BETWEEN_COUNTS = 2;
constexpr double SECONDS_UNTIL_BIKES = 1;
static const PerRun<bool> firstLaunchDone;

void MainScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(bgBig, bgSmall, buttonsParent, labelRaceOpened, labelRaceClosed);
    WIRE_OPTIONAL(careerButtonGlow, eventsButtonGlow, newsButton);
    WIRE(raceModesBadge, raceModesBadgeLabel, street, tiles, front);
    w.Action("GoToCurrentCareerStep", &MainScreen::GoToCurrentCareerStep);
    w.Action("TappedRaceButton", &MainScreen::TappedRaceButton);
    w.Action("SideMenu", &MainScreen::SideMenu);
    w.Action("OpenTeam", &MainScreen::OpenTeam);
    w.Action("ReadNews", &MainScreen::ReadNews);
}

void MainScreen::OnCreate() {
    Phone::Current().device->SetNeverSleep(false);
    if (newsButton && Localized("ID_OPTIONS_SCREEN_MESSAGE_BOX").size() <= 3)
        newsButton->SetActive(false);
    PlaceParts();
}

void MainScreen::PlaceParts() {
    for (const Hub::Part& part : Hub::Parts()) {
        const Ref<Object>& layer = part.layer == Hub::Layer::STREET  ? street
                                   : part.layer == Hub::Layer::TILES ? tiles
                                                                     : front;
        if (Template::Exists(part.file))
            Template::Named(part.file).Make(*layer);
    }
}

void MainScreen::OnEnable() {
    idleTime = ShouldSeeHandPointingCareerWhenIdle()
                   ? GameDataManager::Instance().GetSimpleDataFloat(
                         "point_career_for_new_players_idle_time", 5)
                   : std::numeric_limits<float>::max();
    idleTimer = 0;
    framesSinceShown = 0;
    CheckNotifications();
    if (GameDataManager::Instance().isDynamicDataLoaded) { // continues delayed payments
        Player::PayOwed();
        if (IAPManager::Instance().DoesAnythingWait())
            Shop::OfferWhatWaits();
    }
    if (racesButtonsOpened)
        TappedRaceButton();
}

// The start does not wait for bikes, and without them all riders are weaker.
static void TellOfMissingBikes() {
    if (BikeManager::Instance().BikesDataList().empty())
        OrbituneManager::Instance().OnServerErrorException("Bike relation loading error");
}

void MainScreen::OnUpdate() {
    if (!*firstLaunchDone && GameDataManager::Instance().isDynamicDataLoaded) {
        *firstLaunchDone = true;
        LaunchReport::Send();
        AdsManager::Instance().Init();
        AfterReal(SECONDS_UNTIL_BIKES, Bind([] { TellOfMissingBikes(); }));
    }
    notificationsTimer -= RealFrameSeconds();
    if (notificationsTimer < 0)
        CheckNotifications();
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    // The first frames may take long, and don't count as idle time.
    idleTimer = ++framesSinceShown <= 5 ? 0 : idleTimer + RealFrameSeconds();
    ShowCareerButtonGlow(idleTimer > idleTime);
}

// --- Races

bool MainScreen::HasOtherRaces() const {
    const auto entries = buttonsParent->FindAll<ScreenEntry>();
    return std::ranges::any_of(entries,
                               [](const ScreenEntry* entry) { return entry->LeadsSomewhere(); });
}

void MainScreen::TappedRaceButton() {
    if (!racesButtonsOpened && !HasOtherRaces()) {
        GoToCurrentCareerStep();
        return;
    }
    TapLeadsOn(); // otherwise the second tap of a double tap would fold them again
    racesButtonsOpened = !racesButtonsOpened;
    for (const ScreenEntry* entry : buttonsParent->FindAll<ScreenEntry>())
        entry->object->SetActive(entry->LeadsSomewhere());
    bgBig->SetActive(racesButtonsOpened);
    bgSmall->SetActive(!racesButtonsOpened);
    buttonsParent->SetActive(racesButtonsOpened);
    labelRaceOpened->SetActive(racesButtonsOpened);
    labelRaceClosed->SetActive(!racesButtonsOpened && HasOtherRaces());
    CheckNotifications();
}

void MainScreen::GoToCurrentCareerStep() {
    if (!*RunningLesson::OUTGAME_TUTORIAL_IV)
        SideMenu("Career");
}

// Only beginners need to be shown where the career is.
bool MainScreen::ShouldSeeHandPointingCareerWhenIdle() const {
    const GameDataManager& data = GameDataManager::Instance();
    if (!data.isDynamicDataLoaded)
        return false;
    CareerStateData& career = Career();
    career.InitInside();
    const EtapePtr stage = career.StaticData.FindEtapeStaticData(
        data.GetSimpleDataInt("point_career_for_new_players_stage_id", 100105));
    const CompetitionStatePtr last = career.GetLastUnlockedCompetition();
    if (career.SelectedSeason > 1 || !stage || !last || last->SeasonNumber > 1)
        return false;
    const int order = career.FindCompetitionStaticData(stage->CompetitionId)->Order;
    return last->StaticData->Order < order ||
           (last->StaticData->Order == order &&
            last->GetLastUnlockedEtapeData()->StaticData->EtapeId < stage->EtapeId);
}

// --- Other screens

void MainScreen::SideMenu(std::string way) {
    if (const Ref<KWYScreenManager> menu = KWYScreenManager::Instance(); menu && menu->topUI)
        menu->topUI->SideMenu(std::move(way));
}

void MainScreen::OpenTeam() {
    if (const Ref<TeamSelectionWidget> team = TeamSelectionWidget::InScene())
        team->OpenClicked();
}

void MainScreen::ReadNews() {
    screenManager->InfoModal()->Setup(Localized("ID_OPTIONS_SCREEN_NEWS"),
                                      Localized("ID_OPTIONS_SCREEN_MESSAGE_BOX"),
                                      Localized("ID_CLOSE"), {});
}

bool MainScreen::FoldAll() {
    bool isAnyFolded = racesButtonsOpened;
    if (racesButtonsOpened)
        TappedRaceButton();
    for (Hub::Unfolding* open : App::Current().FindAll<Hub::Unfolding>())
        isAnyFolded = open->Fold() || isAnyFolded;
    return isAnyFolded;
}

Ref<AbstractScreen> MainScreen::CustomPrevScreen() {
    if (FoldAll())
        return nullptr;
    screenManager->ConfirmModal()->Setup(Localized("ID_ARE_YOU_SURE"), Localized("ID_QUIT_GAME"),
                                         Localized("ID_YES"), Localized("ID_NO"),
                                         Bind([](bool leaves) {
                                             if (leaves)
                                                 App::Current().Quit();
                                         }),
                                         {.showCloseButton = true, .showPersonImage = true});
    return AbstractScreen::CustomPrevScreen();
}

// --- Badges and highlights

// Buttons that need a level update their own badges.
void MainScreen::CheckNotifications() {
    notificationsTimer = SECONDS_BETWEEN_COUNTS;
    if (!GameDataManager::Instance().isDynamicDataLoaded)
        return;
    MultiplayerState().UpdateRecords(); // new events count, those without a reward no longer do
    // This begins the record of the day's challenge, so it counts as new even if the player has
    // never opened the events. By the phone's clock it could be another day.
    if (PlayerInventory::Instance().AreEventsAvailable() && ServerTime::IsUpdated())
        MultiplayerState().UpdateRecord(MultiplayerStateData::DAILY_CHALLENGE);
    for (ScreenEntry* entry : object->FindAll<ScreenEntry>())
        if (!entry->object->Get<LevelLockedButton>())
            entry->ShowBadge();
    int folded = 0;
    if (!racesButtonsOpened)
        for (const LevelLockedButton* way : buttonsParent->FindAll<LevelLockedButton>())
            if (!dynamic_cast<const MainHubDailyChallengeButton*>(way)) // EVENTS includes it
                folded += way->WaitingNow();
    raceModesBadge->SetActive(folded > 0);
    raceModesBadgeLabel->text = std::to_string(folded);
}

int MainScreen::GetEventsNotificationsCount() {
    return Hub::CountBehind(KWYScreenManager::EventsScreen);
}

void MainScreen::ShowCareerButtonGlow(bool show) {
    if (careerButtonGlow)
        careerButtonGlow->SetActive(show);
}

} // namespace Kwy
