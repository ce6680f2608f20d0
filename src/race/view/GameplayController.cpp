#include "race/view/GameplayController.h"

#include "base/Log.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/OpenResults.h"
#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/World.h"
#include "menu/FeatureLessons.h"
#include "menu/KWYScreenManager.h"
#include "online/BundleDownloaders.h"
#include "online/OrbituneManager.h"
#include "online/SceneRedirector.h"
#include "player/DailyTasks.h"
#include "player/PlayerProfile.h"
#include "race/engine/Race.h"
#include "race/setup/CareerRace.h"
#include "race/view/Environments.h"
#include "race/view/GameLoaderScreen.h"
#include "race/view/GameplayUI.h"
#include "race/view/GateArch.h"
#include "race/view/InGameCamera.h"
#include "race/view/InGameOverlayUIController.h"
#include "race/view/RaceAgainstOthers.h"
#include "race/view/ResultScreen.h"
#include "race/view/Scenery.h"
#include "race/view/StageEnd.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "shop/boosters/BoostersManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <optional>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(GameplayController);

namespace {

constexpr int MOST_STEPS = 250;               // in one frame
constexpr float SECONDS_BETWEEN_POSES = 0.5f; // of the race
constexpr float FINISHING_TIME_SCALE = 60;
constexpr float LONGEST_SILENCE = 30;                // seconds until the first byte of a land
constexpr float PAUSED_TIME_SCALE = 0.0000001f;      // nothing moves, yet nothing divides by 0
constexpr float CROWD_BEFORE = 16, CROWD_BEHIND = 5; // units around an arch

PerRun<Ref<GameplayController>> instance;
PerRun<std::optional<RaceSetup>> nextRace;
PerRun<bool> startsNextRaceAtOnce;

} // namespace

GameplayController::~GameplayController() = default;

GameplayController* GameplayController::Instance() {
    return instance->Get();
}

void GameplayController::Enter(RaceSetup setup, bool startsAtOnce) {
    *startsNextRaceAtOnce = startsAtOnce;
    *nextRace = std::move(setup);
    SceneRedirector::LoadScene(Globals::GAMEPLAY_SCENE_NAME, Globals::GAMEPLAY_SCENE_BUNDLE_NAME);
}

void GameplayController::Wire(Wiring& w) {
    WIRE(scenery, weather, camera, field, gates, fade, loader, ui, opponentsLoader);
}

void GameplayController::OnStart() {
    *instance = this;
    *KWYScreenManager::SHOW_STAMINA_OFFER = true;
    Start(PrepareScene(std::exchange(*nextRace, {})));
}

Task GameplayController::PrepareScene(std::optional<RaceSetup> setup) {
    const bool isAgainstOthers = !setup && RaceAgainstOthers::IsLaunched();
    if (isAgainstOthers) {
        RaceAgainstOthers::ShowLoader(*opponentsLoader);
        co_await Until([] { return RaceAgainstOthers::IsReady(); });
        co_await NextFrame(); // the list of teams appears before the race is built
    }
    try {
        if (!setup)
            setup = isAgainstOthers ? RaceAgainstOthers::Setup() : SelectedCareerRace();
        EtapeStaticData& stage = *setup->Etape;
        if (setup->IsPlayingShortGameplayMode())
            stage.SetEnvironmentTypeName(
                Environments::SelectEnvironment(stage.EnvironmentTypeName()));
        SoundManager::Instance().LoadSounds("Gameplay");
        const std::string environment = stage.EnvironmentTypeName();
        if (!Environments::AreEnvironmentsBundlesDownloaded(environment)) {
            ShowLoader(*setup);
            co_await DownloadEnvironment(environment);
        }
        Prepare(std::move(*setup));
        DownloadAnotherEnvironment(environment);
    } catch (const Error& error) {
        GiveUp("GameplayController::PrepareScene - " + error.FullText());
    }
}

// If the race cannot be loaded, the player gets back what he has paid and returns to the menu,
// which tells him so.
void GameplayController::GiveUp(const std::string& reason) {
    Log::Error(reason);
    *KWYScreenManager::MISSED_RACE = !isOver;
    Quit();
}

// Ends only once the land is there. The downloader itself would try for ever.
Task GameplayController::DownloadEnvironment(std::string name) {
    OrbituneManager::Instance().OnNoFreeSpaceOnDevice =
        Bind([this](std::uint64_t needed, std::uint64_t available) {
            *KWYScreenManager::NoSpaceAvailableState = {available, needed}; // the menu will say so
            Quit();
        });
    auto& downloader =
        object->AddChild("EnvironmentDownloader-NoDownload").Add<OrbituneBundleDownloader>();
    downloader.SetFilesToDownload({Environments::GetEnvironmentBundleName(name)});
    downloader.RunDownloadingProcess(
        Bind([this] { environmentAssetsLoaded = true; }), Bind([this](ErrorPtr error) {
            GiveUp("MapBuilder::EnvironmentDownloadFailed: " + FullText(error));
        }));
    AfterReal(LONGEST_SILENCE, downloader.Bind([&downloader] {
        if (downloader.DownloadProgress() == 0)
            downloader.Abort();
    }));
    co_await Until([this] { return environmentAssetsLoaded; });
    downloader.object->Destroy();
    OrbituneManager::Instance().OnNoFreeSpaceOnDevice = {}; // the race is safe from now on
}

// While he rides in one land, the next new one is downloaded. If that fails, its own race will do
// it.
void GameplayController::DownloadAnotherEnvironment(const std::string& shown) {
    const std::string name = Environments::GetNotDownloadedEnvironmentBundleName(shown);
    if (name.empty())
        return;
    auto& downloader = object->AddChild("EnvironmentDownloader-AdditionalDownload")
                           .Add<OrbituneBundleDownloader>();
    downloader.SetFilesToDownload({Environments::GetEnvironmentBundleName(name)});
    downloader.RunDownloadingProcess();
}

void GameplayController::Prepare(RaceSetup setup) {
    Log::Info(fmt::format("GameplayController::Prepare - stage {}, season {}, seed {}",
                          setup.Etape ? setup.Etape->EtapeId : 0, setup.Season, setup.Seed));
    race = std::make_unique<Race>(std::move(setup));
    race->TellTo(*this);
    const EtapeObjectivesPtr& objectives = race->Setup.Objectives;
    if (objectives && !objectives->EtapeDataReference->CompetitionStateDataReference.expired())
        stageEnd = std::make_unique<CareerStageEnd>(*race, objectives);
    else if (race->Setup.IsMultiplayer())
        stageEnd = RaceAgainstOthers::MakeStageEnd(*race);
    else // for looking on
        stageEnd = std::make_unique<StageEnd>(*race);
    scenery->ShowStage(*race);
    PutUpGates();

    Random looks(race->Setup.Seed); // of its own, so that pictures never change a race
    std::vector<const Cyclist*> byId(race->Cyclists.begin(), race->Cyclists.end());
    std::ranges::sort(
        byId, [](const Cyclist* a, const Cyclist* b) { return a->AssignedId < b->AssignedId; });
    for (const Cyclist* cyclist : byId)
        cyclists.try_emplace(cyclist->AssignedId, *cyclist, *field, looks);
    camera->object->Add<InGameCamera>().Watch(*this, scenery->DescreasedCameraZoom);
    Template::Named("GameplayUI").Make(*ui);
    if (race->Setup.IsTutorial())
        Template::Named("TutorialUI").Make(*ui);
    startingProgress = 1;
    SetRaceIsRunning(true);
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        PlayerProfile::Instance().DisableTutorialGlowing();
    if (std::exchange(*startsNextRaceAtOnce, false)) {
        loader->object->SetActive(false);
        StartGame();
        return;
    }
    GameplayUI::Instance()->ShowGameplayUI(false);
    ShowLoader(race->Setup);
}

// Races against others have a loader of their own.
void GameplayController::ShowLoader(const RaceSetup& setup) {
    if (!opponentsLoader->Children().empty() || loader->object->IsSwitchedOn())
        return;
    loader->object->SetActive(true);
    loader->Build(setup);
}

void GameplayController::PutUpGates() {
    for (const Gate& gate : race->Map.Gates) {
        Object& object = gates->AddChild(gate.Data->StaticData->Name);
        object.SetPosition({gate.Position.x, race->Map.GetRoadHeight(gate.Position.x)});
        object.SetAngle(race->Map.GetRoadTilt(gate.Position.x));
        object.Add<GateArch>().SetGate(*gate.Data->StaticData);
        if (!race->Setup.FewerRiders)
            scenery->crowds.push_back(
                {gate.Position.x - CROWD_BEFORE, gate.Position.x + CROWD_BEHIND});
    }
}

InGameCamera& GameplayController::GameCamera() const {
    return *camera->object->Get<InGameCamera>();
}

float GameplayController::ShownX(const Cyclist& cyclist) const {
    return cyclists.at(cyclist.AssignedId).ShownX(unspentSeconds / Race::STEP_SECONDS);
}

void GameplayController::StartGame() {
    if (!race || isStarted)
        return;
    isStarted = true;
    GameplayUI::Instance()->ShowGameplayUI(true);
    OpenResults::RaceBegan();
    App::Current().Phone().device->SetNeverSleep(true);
    GameCamera().SetDefaultCameraZoom();
    SoundManager& sounds = SoundManager::Instance();
    sounds.StopAllMusics(0, Bind([] { SoundManager::Instance().PlayMusic("INGAME_MUSIC", true); }));
    SendRaceAnalytics(*race, "Start", false);
    if (!race->Setup.IsMultiplayer() && race->Setup.Etape)
        CareerResultsPopup::SendCareerStageAnalytics(race->Setup.Etape->EtapeId, true, false, 0,
                                                     false);
    stageEnd->Began();
    constexpr float TILES_PER_KILOMETRE = 40, SECONDS_OF_DISTANCE = 2;
    if (race->Setup.Mode == RaceMode::HEAD_TO_HEAD)
        GameplayUI::Instance()->OverlayUI->ShowOneOnOneDistanceFade(
            float(race->Map.LengthInTiles) / TILES_PER_KILOMETRE, SECONDS_OF_DISTANCE);
}

void GameplayController::OnUpdate() {
    if (BackPressed() && !isStarted && !isOver && !RunningLesson::IsMandatoryTutorialInProgress())
        TurnBack();
    if (!race || isOver)
        return;
    LookAtNeighbours();
    if (isStarted && !isPaused) {
        times.Count(RealFrameSeconds(), fastForwardingSpeed, race->AutoplayOn());
        MoveRace();
        stageEnd->playingTimeCounter += FrameSeconds();
    }
    ShowRace();
    if (race->Finished)
        Start(StageFinished());
    else if (isFinishing || (race->EnoughCyclistsFinished() && !isWinning &&
                             !FeatureLessons::IsFirstDuelRunning()))
        FinishEarly();
}

void GameplayController::MoveRace() {
    unspentSeconds += FrameSeconds() * fastForwardingSpeed;
    const int steps = std::min(int(unspentSeconds / Race::STEP_SECONDS), MOST_STEPS);
    for (int step = 1; step <= steps; ++step) {
        if (step == steps)
            for (auto& [id, cyclist] : cyclists)
                cyclist.KeepPlace();
        race->Step();
    }
    unspentSeconds = std::min(unspentSeconds - float(steps) * Race::STEP_SECONDS,
                              Race::STEP_SECONDS); // the rest is skipped
    if (steps > 0)
        for (auto& [id, cyclist] : cyclists)
            cyclist.Place();
    const Cyclist* first = std::exchange(winner, nullptr);
    if (first && !FeatureLessons::IsFirstDuelRunning())
        Start(WinAnimation(race->GetCyclistById(first->AssignedId)));

    cyclistsAnimationsOptimizationTimer -= FrameSeconds() * fastForwardingSpeed;
    if (cyclistsAnimationsOptimizationTimer > 0)
        return;
    cyclistsAnimationsOptimizationTimer =
        race->Setup.IsPlayingShortGameplayMode() ? 0 : SECONDS_BETWEEN_POSES;
    for (auto& [id, cyclist] : cyclists)
        cyclist.UpdateAnimation(fastForwardingSpeed);
}

void GameplayController::ShowRace() {
    const float share = unspentSeconds / Race::STEP_SECONDS;
    WorldWidget::SetStepShare(share);
    for (auto& [id, cyclist] : cyclists)
        cyclist.Show(share);
    GameCamera().UpdatePosition();
}

// The picture fades to black; behind it the rest of the field comes in within moments.
void GameplayController::FinishEarly() {
    if (isPaused)
        Pause(false);
    isFinishing = true;
    if (etapeFasterFinishTimer <= 0)
        return;
    etapeFasterFinishTimer -= RealFrameSeconds();
    fade->object->opacity = 1 - std::max(0.0f, etapeFasterFinishTimer) / 3;
    if (etapeFasterFinishTimer <= 0)
        SetTimeScale(FINISHING_TIME_SCALE);
}

// What the player has won is his before he sees it. While the picture is dark, his race is ridden
// again for some advice.
Task GameplayController::StageFinished() {
    RecordStage();
    // At high speed, and in the first duel, all are in before it is dark.
    if (etapeFasterFinishTimer > 0 && !IngameResultsNeeded()) {
        constexpr float SECONDS_TO_DARK = 0.3f;
        Tween::Opacity(*fade->object, 1, SECONDS_TO_DARK).InRealTime();
        co_await RealSeconds(SECONDS_TO_DARK);
    }
    TaskHandle advising;
    Start(advising, stageEnd->Advise(orders));
    co_await advising;
    LeaveRoad();
}

void GameplayController::LeaveRoad() {
    if (!ShowResults())
        StageFinishedChangeScene();
}

// Whatever goes wrong here, the player reaches the menu.
void GameplayController::RecordStage() {
    isOver = true;
    SetTimeScale(1);
    App::Current().Phone().device->SetNeverSleep(false); // the result may stay for hours
    App::Guard("recording the stage", *this, [this] {
        stageEnd->Record();
        times.Send();
    });
    Phone::Current().saves->Finish(); // while the picture is dark, and the game may be killed
    const Cyclist& winner = race->GetCyclistById(race->Map.LastGateData().Ranking.front());
    Log::Info(fmt::format("GameplayController::RecordStage - {} of {} wins",
                          winner.StaticData().Name, winner.Team.Start.Name));
    stageEnd->SetSceneToLoadAfterStageFinished();
}

bool GameplayController::IngameResultsNeeded() const {
    return race->Setup.IsMultiplayer() && race->Setup.Mode != RaceMode::HEAD_TO_HEAD &&
           race->Setup.ShowsResult;
}

bool GameplayController::ShowResults() {
    constexpr float SECONDS_OF_FADE = 0.3f, SECONDS_TO_LOOK = 0.5f;
    bool isShown = false;
    App::Guard("showing the result", *this, [&] {
        GameplayUI& screen = *GameplayUI::Instance();
        screen.ShowGameplayUI(false);
        if (!IngameResultsNeeded())
            return;
        GameCamera().SetResultScreenZoom();
        screen.ShowResults();
        isShown = true;
    });
    if (!isShown)
        return false;
    // First the page covers the road.
    Tween::Opacity(*fade->object, 0, SECONDS_OF_FADE).Delay(SECONDS_OF_FADE).InRealTime();
    AfterReal(SECONDS_TO_LOOK,
              Bind([] { GameplayUI::Instance()->ResultScreen->ShowContinueButton(); }));
    return true;
}

void GameplayController::StageFinishedChangeScene() {
    SetTimeScale(1);
    scenery->LeaveStage();
    SceneRedirector::LoadScene(Globals::OUTGAME_SCENE_NAME, Globals::OUTGAME_SCENE_BUNDLE_NAME);
}

// From the card before the race the player goes back to the screen where he has tapped LET'S RIDE.
void GameplayController::TurnBack() {
    const auto from = RaceAgainstOthers::IsLaunched()
                          ? RaceAgainstOthers::WayBack()
                          : KWYScreenManager::ScreenToRedirectType::STAGE;
    StopTasks(); // the race may still be loading
    Quit();
    *KWYScreenManager::SCREEN_TO_REDIRECT = from;
    *KWYScreenManager::SHOW_STAMINA_OFFER = false;
}

void GameplayController::Quit() {
    if (isOver)
        return;
    isOver = true;
    *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::NONE;
    if (race && isStarted) {
        SendRaceAnalytics(*race, "Quit", false);
        CareerResultsPopup::SendCareerStageAnalytics(Career().SelectedEtapeId, false, false, 0,
                                                     true);
        times.Send();
        if (!race->Setup.IsMultiplayer())
            PlayerProfile::Instance().SetStepDone("CareerStageQuit");
        stageEnd->Left();
    }
    if (isStarted)
        OpenResults::StageLeft();
    else
        OpenResults::GiveBackStamina();
    RaceAgainstOthers::Forget();
    StageFinishedChangeScene();
}

void GameplayController::Pause(bool pause) {
    isPaused = pause;
    App::Current().Phone().device->SetNeverSleep(!pause);
    SetTimeScale(pause ? PAUSED_TIME_SCALE : 1);
    paused.Raise();
}

void GameplayController::SetFastForwardingSpeed(float factor) {
    fastForwardingSpeed = factor;
    weather->SetWeatherParticlesSimulationSpeed(factor);
    cyclistsAnimationsOptimizationTimer = 0;
}

void GameplayController::Order(CyclistActionType action, Cyclist& cyclist,
                               bool forSingleCyclistOnly) {
    Give({.kind = forSingleCyclistOnly ? RaceOrder::Kind::ACTION_ALONE : RaceOrder::Kind::ACTION,
          .cyclist = cyclist.AssignedId,
          .action = action});
}

void GameplayController::ToggleAutoplay() {
    Give({.kind = RaceOrder::Kind::AUTOPLAY});
}

void GameplayController::StartBooster(BoosterType type) {
    Give({.kind = RaceOrder::Kind::BOOSTER, .booster = type});
}

// This is an order, not only a matter of the view: a card for the team reaches those who ride
// around the followed rider.
void GameplayController::Follow(const Cyclist& cyclist) {
    Give({.kind = RaceOrder::Kind::FOLLOW, .cyclist = cyclist.AssignedId});
}

void GameplayController::Give(RaceOrder order) {
    order.step = race->StepsDone();
    Log::Info("GameplayController::Give - " + order.Text());
    orders.push_back(order);
    order.CarryOut(*race);
}

// A player who is called away finds the race paused. If he had seen the finish he finds its result,
// even if the phone ends the game meanwhile.
void GameplayController::OnPause(bool isAway) {
    if (!isAway || !race || !isStarted || isOver || race->Setup.IsTutorial())
        return;
    const bool isFirstDuel = FeatureLessons::IsFirstDuelRunning(); // which cannot be paused
    if (!isFinishing && !isWinning && !(isFirstDuel && race->EnoughCyclistsFinished())) {
        if (!isFirstDuel)
            Pause(true);
        return;
    }
    StopTasks(); // the winner's slow motion
    while (!race->Finished)
        race->Step();
    RecordStage(); // and no advice: the phone may end the game at any time
    LeaveRoad();
}

void GameplayController::OnDestroy() {
    SetTimeScale(1);
    SetRaceIsRunning(false);
}

// The arrow keys show the groups ahead and behind.
void GameplayController::LookAtNeighbours() {
    InGameCamera& view = GameCamera();
    const Input& input = App::Current().Input();
    const int way = int(input.WentDown(Input::RIGHT)) - int(input.WentDown(Input::LEFT));
    if (way == 0)
        return;
    const auto& groups = race->GroupManager.Groups;
    const Group* shown = view.TemporaryFollowedGroup ? view.TemporaryFollowedGroup
                                                     : race->CameraFollowedCyclist->Group();
    const auto at =
        std::ranges::find_if(groups, [&](const auto& group) { return group.get() == shown; });
    const int next = std::clamp(int(at - groups.begin()) - way, 0, int(groups.size()) - 1);
    Group* chosen = groups[std::size_t(next)].get();
    view.TemporaryFollowedGroup = chosen == race->CameraFollowedCyclist->Group() ? nullptr : chosen;
}

// --- The race's events

void GameplayController::GateAhead(const Cyclist& cyclist, const EtapeGateData& gate) {
    gateAhead.Raise(&cyclist, &gate);
}

void GameplayController::GatePassed(const Cyclist& cyclist, const EtapeGateData& gate, int place,
                                    int mountainPoints, int sprintPoints) {
    if (cyclist.IsPlayerCyclist) {
        const bool isMountain = gate.StaticData->IsMountainGate();
        const int points = isMountain ? mountainPoints : sprintPoints;
        const bool countsPoints = race->Setup.Tutorial != 1; // the first lesson knows none
        if (points > 0 && countsPoints && !race->Setup.IsPlayingShortGameplayMode())
            cyclists.at(cyclist.AssignedId).ShowPoints(gate.StaticData->Type, points);
        if (mountainPoints + sprintPoints > 0 && countsPoints)
            SoundManager::Instance().PlaySound("COLLECT_POINTS");
        if (gate.StaticData->IsFinishLine && race->Cyclists.front() == &cyclist)
            SoundManager::Instance().PlaySound("STAGE_VICTORY");
    }
    gatePassed.Raise({&cyclist, &gate, place, mountainPoints, sprintPoints});
}

void GameplayController::FirstOverTheLine(const Cyclist& cyclist) {
    winner = &cyclist;
}

Task GameplayController::WinAnimation(Cyclist& first) {
    const float speedBefore = fastForwardingSpeed;
    isWinning = true;
    GameCamera().PlayerWinZoomAnimation(first);
    SetFastForwardingSpeed(0.5f);
    SetTimeScale(0.2f);
    co_await RealSeconds(1);
    GameplayUI::Instance()->PlayWinAnimation();
    co_await RealSeconds(4);
    GameplayUI::Instance()->EndWinAnimation(first);
    isWinning = false;
    GameCamera().SetDefaultCameraZoom();
    SetTimeScale(1);
    SetFastForwardingSpeed(speedBefore);
}

void GameplayController::ActionStarted(CyclistActionType mainAction, const Cyclist& cyclist,
                                       bool alone) {
    actionStarted.Raise({mainAction, &cyclist, alone});
}

void GameplayController::BoosterStarted(BoosterType type) {
    BoostersManager::Instance().RemoveBoosterItem(type);
    DailyTasks::Count(DailyTaskType::USE_X_BOOSTERS);
    boosterStarted.Raise(type);
}

void GameplayController::AutoplayChanged(bool on) {
    PlayerProfile::Instance().SetAutoplayEnabled(on);
    autoplayChanged.Raise(on);
}

} // namespace Kwy
