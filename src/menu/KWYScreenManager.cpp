#include "menu/KWYScreenManager.h"

#include "base/Log.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Motion.h"
#include "engine/Stage.h"
#include "menu/HubFeatures.h"
#include "menu/MainHUD.h"
#include "menu/MenuGuide.h"
#include "menu/Neighbours.h"
#include "menu/TeamPage.h"
#include "online/SceneRedirector.h"
#include "player/LevelUpModalController.h"
#include "player/OtherPhones.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "ui/GenericPopups.h"
#include "ui/Neighbours.h"
#include "ui/widgets/SideDrawer.h"

#include <utility>

namespace Kwy {

REGISTER_COMPONENT(KWYScreenManager);

Ref<KWYScreenManager> KWYScreenManager::Instance() {
    return dynamic_cast<KWYScreenManager*>(ScreenManager::Instance().Get());
}

void KWYScreenManager::Wire(Wiring& w) {
    ScreenManager::Wire(w);
    WIRE_OPTIONAL(topUI, world, camp, background, AnimatorFade);
}

bool KWYScreenManager::ArePopupsAllowed() {
    const PlayerProfile* profile = PlayerProfile::InstanceOrNone();
    if (!profile || RunningLesson::IsMandatoryTutorialInProgress())
        return false;
    // Between the first lessons nothing opens by itself, either.
    const bool isOnRoad =
        profile->IsLoaded() && profile->GetTutorialStep() < int(GlobalTutorialStep::END);
    const Ref<MenuGuide> guide = isOnRoad ? MenuGuide::InMenu() : nullptr;
    return !guide || !guide->EnabledTutorial;
}

// --- The first screen of the menu

void KWYScreenManager::OnCreate() {
    ScreenManager::OnCreate();
    Player::PlayerStateData& player = PlayerState();
    player.AmountOfPromosBoughtWithoutLeavingOutgame = 0;
    player.AmountOfBikePromosBoughtWithoutLeavingOutgame = 0;
    ChooseFirstScreen();
    if (auto* guide = object->Find<MenuGuide>(); guide && guide->Begin(*this))
        return; // for a race
    SoundManager& sounds = SoundManager::Instance();
    sounds.LoadSounds("MainMenu");
    if (!sounds.PlayingMusics().contains("OUTGAME_MUSIC")) // it goes on when the menu is reloaded
        sounds.PlayMusic("OUTGAME_MUSIC", true, 15);
}

void KWYScreenManager::ChooseFirstScreen() {
    using From = ScreenToRedirectType;
    // If the game ended before the player saw a result, the menu shows that first.
    if (Neighbours::WaitsForResult() && *SCREEN_TO_REDIRECT == From::NONE)
        *SCREEN_TO_REDIRECT = From::STAGE;
    if (const Hub::FirstScreen choose = Hub::FindFirstScreen(*SCREEN_TO_REDIRECT)) {
        if (const Ref<AbstractScreen> chosen = choose(*this))
            currentScreen = chosen;
        return;
    }
    const std::pair<From, const char*> usual[] = {
        {From::WEEKLY_EVENT, WeeklyEventScreen}, {From::DAILY_CHALLENGE, DailyChallengeScreen},
        {From::HEAD_TO_HEAD, LeaguesScreen},     {From::COMPETITION_EVENT, SpecialEventsScreen},
        {From::PACK_EVENT, EventsScreen},        {From::BIKE_PARTS_EVENT, EventsScreen},
        {From::CYCLIST_EVENT, EventsScreen},     {From::CLAN_EVENT, ClanScreen},
    };
    for (const auto& [from, screen] : usual)
        if (from == *SCREEN_TO_REDIRECT)
            if (const Ref<AbstractScreen> found = getScreen(screen))
                currentScreen = found; // otherwise the hub, which the scene names
}

void KWYScreenManager::OnStart() {
    startTransition &= bool(currentScreen); // the hub appears without a transition after loading
    ScreenManager::OnStart();
    updateUI();
    InitializePopups();
    PlayerProfile::Instance().LevelUpCallback =
        Bind([this](int level, const ItemsCollection& rewards, Callback<> done, int stamina) {
            Log::Info("LEVEL UP");
            const Ref<LevelUpModalController> popup = LevelUpModal();
            popup->PrepareToShow(level, rewards, done, stamina);
            InTurn(popup->Bind([popup] {
                if (popup->IsPrepared()) // else it has opened for an earlier level and told of both
                    popup->Open();
            }),
                   Turn::LEVEL_UP);
        });
    if (const std::string news = Neighbours::GiveBackStamina(); !news.empty())
        TellOfStageCutOff(news);
    if (std::exchange(*Player::HAS_PLAYED_ELSEWHERE, false)) {
        const auto tell = [this] {
            InfoModal()->Setup(Localized("ID_OTHER_PHONE"), Localized("ID_OTHER_PHONE_DESC"),
                               Localized("ID_OK"), {});
        };
        InTurn(Bind(tell), Turn::NEW_PARTS); // the result of the race comes first
    }
    Player::PayOwed(); // what did not arrive before the last scene or run ended
    CheckOrbituneMaintenance();
    OfferTurns();
}

// He has missed the result, so this opens in its place.
void KWYScreenManager::TellOfStageCutOff(std::string news) {
    InTurn(Bind([this, news] {
               InfoModal()->Setup(Localized("ID_STAGE_CUT_OFF"), Localized(news),
                                  Localized("ID_OK"), {});
           }),
           Turn::RESULTS);
}

void KWYScreenManager::OnUpdate() {
    WarnOfFullPhone();
    TakeTurns();
    // Behind a screen that covers it the world is switched off, also until the next such screen is
    // active.
    const bool isCovered =
        currentScreen && !IsCurrent(MainScreen) &&
        (currentScreen->object->IsActive() || (background && background->IsSwitchedOn()));
    if (background && background->IsSwitchedOn() != isCovered) {
        background->SetActive(isCovered);
        Stage::ShowNextWhole();
    }
    for (const Ref<Object>& outside : {world, camp})
        if (outside)
            outside->SetActive(!isCovered);
    if (BackPressed() && !ModalManager::WasAnyShown() && !ElementEnabled &&
        !RunningLesson::IsMandatoryTutorialInProgress())
        GoBack();
}

void KWYScreenManager::GoBack() {
    if (const Ref<SideDrawer> drawer = SideDrawer::Open())
        drawer->HandleBackButton();
    else
        CustomPrevScreen();
}

void KWYScreenManager::Fade(const char* trigger) {
    if (AnimatorFade)
        AnimatorFade->SetTrigger(trigger);
}

// --- Changes

void KWYScreenManager::Change(Ref<AbstractScreen> screen, const Callbacks& callbacks) {
    if (!screen)
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ChangeWithoutSound(screen, callbacks);
}

void KWYScreenManager::ChangeWithoutSound(Ref<AbstractScreen> screen, const Callbacks& callbacks) {
    for (const Ref<SideDrawer>& drawer : SideDrawer::InScene())
        drawer->ScreenChanges(screen->object->name);
    ScreenManager::Change(screen, callbacks);
    Fade("TransitionIn");
}

void KWYScreenManager::Change(Ref<AbstractScreen> screen, ScreenModelPtr parameters) {
    if (!screen)
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ScreenManager::Change(screen, std::move(parameters));
    Fade("TransitionIn");
}

void KWYScreenManager::startTransitionIn() {
    updateUI();
    Fade("TransitionOut");
}

void KWYScreenManager::refreshUI() {
    if (topUI)
        topUI->refresh();
}

void KWYScreenManager::updateUI() {
    if (topUI)
        topUI->updateHUD(currentScreen);
}

void KWYScreenManager::ToTeam(int tab) {
    *CURRENT_PAGE = TeamPage(tab);
    GoTo(TeamManagment);
}

void KWYScreenManager::GoToLeaguesOrMainHub(bool toHubWithoutLeagues) {
    if (HasScreen(LeaguesScreen) && PlayerInventory::Instance().IsOneOneOneAvailable())
        GoTo(LeaguesScreen);
    else if (toHubWithoutLeagues)
        ToMainHub();
}

void KWYScreenManager::GoToTeamNameChangeScreen() {
    Helpers::ShowWaitingPopup(true);
    SceneRedirector::LoadScene(Globals::LOGIN_SCENE_NAME, Globals::LOGIN_SCENE_BUNDLE_NAME);
}

bool Neighbours::IsOpen(const std::string& screenLabel) {
    return screenLabel != KWYScreenManager::ClanScreen || GameDataManager::Instance().ClubsEnabled;
}

} // namespace Kwy
