#include "tutorial/TutorialController.h"

#include "backend/model/Resources.h"
#include "base/Sorting.h"
#include "career/OpenResults.h"
#include "data/GameDataManager.h"
#include "data/PromotionTables.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Template.h"
#include "engine/Wiring.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "online/FacebookManager.h"
#include "online/OrbituneManager.h"
#include "online/SocialManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/TrainingManager.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "tutorial/RaceLessons.h"
#include "tutorial/TutorialResultsPopup.h"
#include "ui/ModalManager.h"

namespace Kwy {

REGISTER_COMPONENT(TutorialController);

using RewardSetting = Larkvane::Orbitune::Entities::Setting;
using Player::PlayerProfile;
using enum GlobalTutorialStep;

namespace {

constexpr float SECONDS_TO_FIRST_OFFER = 2;

// The lessons of the menu with their files, which are loaded when the step begins.
constexpr std::pair<GlobalTutorialStep, const char*> SCENARIOS[] = {
    {OUTGAME_I, "FirstOutgameTutorialScenario"},   {OUTGAME_II, "SecondOutgameTutorialScenario"},
    {OUTGAME_III, "ThirdOutgameTutorialScenario"}, {OUTGAME_IV, "FourthOutgameTutorialScenario"},
    {OUTGAME_V, "FifthOutgameTutorialScenario"},   {OUTGAME_VI, "SixthOutgameTutorialScenario"}};

void ClearFlags() {
    using Road = TutorialController;
    for (const PerRun<bool>* flag :
         {&Road::INGAME_TUTORIAL_I, &Road::INGAME_TUTORIAL_II, &Road::INGAME_TUTORIAL_III,
          &Road::INGAME_TUTORIAL_IV, &Road::INGAME_TUTORIAL_V, &Road::OUTGAME_TUTORIAL_I,
          &Road::OUTGAME_TUTORIAL_II, &Road::OUTGAME_TUTORIAL_III, &Road::OUTGAME_TUTORIAL_IV,
          &Road::OUTGAME_TUTORIAL_V, &Road::OUTGAME_TUTORIAL_VI})
        **flag = false;
}

} // namespace

Ref<TutorialController> TutorialController::InMenu() {
    return dynamic_cast<TutorialController*>(MenuGuide::InMenu().Get());
}

void TutorialController::Wire(Wiring& w) {
    WIRE_OPTIONAL(EnabledTutorial);
    WIRE(cover, aboveMenu);
}

// --- Start of the menu

bool TutorialController::Begin(ScreenManager& menu) {
    DisableAll();
    PlayerProfile& profile = PlayerProfile::Instance();
    EnabledTutorial &= GameDataManager::Instance().isDynamicDataLoaded && !*Hub::IS_QUIET;
    if (!EnabledTutorial)
        return false;
    // A player from before there were lessons needs none. The lessons themselves give experience
    // only after their first race.
    if (profile.GetTutorialStep() == int(INGAME_I) && PlayerState().XP() > 0)
        profile.SetTutorialStep(int(END), true);
    const int step = profile.GetTutorialStep();
    return ShouldStartOnTutorial(step, menu) && RunProperTutorial(step, menu);
}

bool TutorialController::ShouldStartOnTutorial(int step, const ScreenManager& menu) {
    const PerRun<bool>* FLAGS[] = {
        &INGAME_TUTORIAL_I,    &OUTGAME_TUTORIAL_I,  &OUTGAME_TUTORIAL_I,  &INGAME_TUTORIAL_II,
        &OUTGAME_TUTORIAL_II,  &OUTGAME_TUTORIAL_II, &INGAME_TUTORIAL_III, &OUTGAME_TUTORIAL_III,
        &OUTGAME_TUTORIAL_III, &INGAME_TUTORIAL_IV,  &OUTGAME_TUTORIAL_IV, &OUTGAME_TUTORIAL_IV};
    if (step < int(INGAME_I) || step >= int(END)) {
        EnabledTutorial = false;
        return false;
    }
    // The last lesson is about the first race that the player has ridden on his own. So it waits
    // for that race's result.
    if (step == int(OUTGAME_IV) && !OpenResults::Next())
        return false;
    if (step == int(OUTGAME_IV) && !menu.HasScreen(KWYScreenManager::DailyTasksScreen)) {
        EndOfRoad();
        return false;
    }
    **FLAGS[step - 1] = true;
    return true;
}

bool TutorialController::RunProperTutorial(int step, ScreenManager& menu) {
    // Finishes the upgrades of earlier lessons. Not before the last one: by then the player has
    // started his own, and it would cost his cash.
    if (!*OUTGAME_TUTORIAL_IV) {
        TrainingManager::Instance().SpeedUpAllExistingTrainings();
        BikeManager::Instance().SpeedUpAllExistingUpgrades();
        ActionsLevelingManager::Instance().SpeedUpAllExistingUpgrades();
    }
    Analytics& analytics = *Phone::Current().analytics;
    if (*INGAME_TUTORIAL_I) {
        FacebookManager::Instance().LogFacebookEvent("TutorialStarted");
        analytics.Design("Tut:Started");
        analytics.Design("Tut:app_start");
    }
    FacebookManager::Instance().LogFacebookEvent("TutorialBigStepStarted", {}, step);

    const int race = *INGAME_TUTORIAL_I     ? 1
                     : *INGAME_TUTORIAL_II  ? 2
                     : *INGAME_TUTORIAL_III ? 3
                     : *INGAME_TUTORIAL_IV  ? 4
                                            : 0;
    if (race > 0) {
        object->SetActive(false);
        menu.object->SetActive(false);
        cover.Make(*aboveMenu);
        BeginRaceLesson(race);
        analytics.Design("Tut:BeforeIngame_" + std::to_string(race));
        return true;
    }
    const GlobalTutorialStep lesson = *OUTGAME_TUTORIAL_I     ? OUTGAME_I
                                      : *OUTGAME_TUTORIAL_II  ? OUTGAME_II
                                      : *OUTGAME_TUTORIAL_III ? OUTGAME_III
                                                              : OUTGAME_IV;
    menu.currentScreen = menu.getScreen(lesson == OUTGAME_IV ? KWYScreenManager::StageScreen
                                                             : KWYScreenManager::MainScreen);
    UpdateTutorial(int(lesson));
    ShowResultScreenIfNeeded(step);
    return false;
}

// --- Lessons of the menu

void TutorialController::DisableAll() {
    ClearFlags();
    for (AbstractOutgameTutorialScenario* scenario :
         object->FindAll<AbstractOutgameTutorialScenario>())
        scenario->DeactiveTutorial();
}

bool TutorialController::UpdateTutorial(int step) {
    if (!tutorialRewards)
        FetchRewards();
    if (!EnabledTutorial) {
        DisableAll();
        return false;
    }
    for (const auto& [known, file] : SCENARIOS) {
        if (int(known) != step)
            continue;
        if (!currentTutorialScenario || currentTutorialScenario->tutorialStep() != known)
            Active(*Template::Named(file).Make(*object).Find<AbstractOutgameTutorialScenario>());
        return true;
    }
    return false;
}

void TutorialController::Active(AbstractOutgameTutorialScenario& scenario) {
    if (currentTutorialScenario == &scenario)
        return;
    currentTutorialScenario = &scenario;
    scenario.ActiveTutorial();
    scenario.Next();
}

void TutorialController::FetchRewards() {
    OrbituneManager::Instance().GetTutorialRewardsSettings(
        Bind([this](std::vector<RewardSetting> settings) {
            if (settings.empty())
                return;
            SortBy(settings, [](const RewardSetting& each) { return each.Label.value_or(""); });
            auto rewards = std::make_shared<std::vector<Value>>();
            for (const RewardSetting& each : settings)
                rewards->push_back(each.Content ? each.Content->Data.value_or(Value()) : Value());
            tutorialRewards = std::move(rewards);
        }),
        {});
}

void TutorialController::ShowResultScreenIfNeeded(int step) {
    constexpr GlobalTutorialStep RESULTS[] = {OUTGAME_I_RESULT_SCREEN, OUTGAME_II_RESULT_SCREEN,
                                              OUTGAME_III_RESULT_SCREEN, OUTGAME_IV_RESULT_SCREEN,
                                              OUTGAME_VI_RESULT_SCREEN};
    for (const GlobalTutorialStep result : RESULTS)
        if (int(result) == step)
            if (const auto popup = ModalManager::Find<TutorialResultsPopup>())
                popup->Setup(step);
}

void TutorialController::Remove(AbstractOutgameTutorialScenario& scenario) {
    PlayerProfile& profile = PlayerProfile::Instance();
    switch (scenario.tutorialStep()) {
    case OUTGAME_I:
        *OUTGAME_TUTORIAL_I = false;
        return LeaveForRace(2, INGAME_II);
    case OUTGAME_II:
        *OUTGAME_TUTORIAL_II = false;
        return LeaveForRace(3, INGAME_III);
    case OUTGAME_III: // there is no fourth scripted race any more
        profile.SetTutorialStep(int(OUTGAME_IV), true);
        *OUTGAME_TUTORIAL_III = *INGAME_TUTORIAL_IV = false;
        profile.SetAutoplayEnabled(false); // he should ride his first own race himself
        scenario.DeactiveTutorial();
        break;
    case OUTGAME_IV:
        scenario.DeactiveTutorial();
        EndOfRoad();
        break;
    default:
        scenario.DeactiveTutorial();
    }
}

void TutorialController::LeaveForRace(int lesson, GlobalTutorialStep next) {
    PlayerProfile::Instance().SetTutorialStep(int(next), true);
    Phone::Current().analytics->Design("Tut:BeforeIngame_" + std::to_string(lesson));
    if (const auto waiting = ModalManager::Find<AbstractModalController>("OpaqueWaitingModal"))
        waiting->Open();
    BeginRaceLesson(lesson);
}

void TutorialController::EndOfRoad() {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetTutorialStep(int(END), true);
    *OUTGAME_TUTORIAL_IV = false;
    EnabledTutorial = false;
    profile.SetTutorialFinishTicks();
    FacebookManager::Instance().LogCompletedTutorialEvent();
    FacebookManager::Instance().LogFacebookEvent("TutorialComplete");
    Phone::Current().analytics->Design("Tut:MainComplete");
    SocialManager::Instance().Auth(false);
    Component& runner = App::Current().Runner();
    runner.AfterReal(SECONDS_TO_FIRST_OFFER, profile.Bind([] {
        PlayerState().CheckForPromotions("", PromotionWhenToStart::ON_TUTORIAL_END, false);
    }));
}

} // namespace Kwy
