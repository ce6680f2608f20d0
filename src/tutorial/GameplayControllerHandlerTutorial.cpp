#include "tutorial/GameplayControllerHandlerTutorial.h"

#include "base/Find.h"
#include "base/PerRun.h"
#include "base/Sorting.h"
#include "career/CareerStateData.h"
#include "engine/Phone.h"
#include "player/PlayerProfile.h"
#include "race/engine/Race.h"
#include "race/engine/RaceHandlers.h"
#include "runtime/Globals.h"
#include "tutorial/TutorialController.h"

#include <algorithm>
#include <limits>
#include <map>

namespace Kwy {

RACE_HANDLER(GameplayControllerHandlerTutorial, setup.IsTutorial());

static const PerRun<RaceLessonView*> view;
static const PerRun<GameplayControllerHandlerTutorial*> current;

GameplayControllerHandlerTutorial::GameplayControllerHandlerTutorial(Race& race)
    : GameplayControllerHandlerNormal(race) {
    *current = this;
}

GameplayControllerHandlerTutorial::~GameplayControllerHandlerTutorial() {
    if (*current == this)
        *current = nullptr;
}

GameplayControllerHandlerTutorial* GameplayControllerHandlerTutorial::Current() {
    return *current;
}

void GameplayControllerHandlerTutorial::SetView(RaceLessonView* newView) {
    *view = newView;
}

// The player's team begins at the front, and the rider of the lesson in front of his team.
void GameplayControllerHandlerTutorial::SetStartPositionOfCyclists() {
    const int lesson = race.Setup.Tutorial;
    if (lesson != 2 && lesson != 3)
        return GameplayControllerHandlerNormal::SetStartPositionOfCyclists();
    const CyclistType hero = lesson == 2 ? CyclistType::CLIMBER : CyclistType::SPRINTER;
    SortBy(race.Cyclists, [&](const Cyclist* rider) {
        const int places = !rider->IsPlayerCyclist ? 0 : rider->Type() == hero ? 6000 : 2000;
        return race.Rankings.GetMainRankingIndex(*rider) - places - int(rider->Team.Start.Value);
    });
    float x = 17;
    for (Cyclist* rider : race.Cyclists) {
        Put(*rider, x, RandomLane());
        x -= TileWidth() / 5;
    }
}

// --- The steps

static std::map<std::string, GameplayControllerHandlerTutorial::Deed>& Deeds() {
    static std::map<std::string, GameplayControllerHandlerTutorial::Deed> deeds;
    return deeds;
}

bool GameplayControllerHandlerTutorial::AddDeed(const std::string& name, Deed deed) {
    return Deeds().emplace(name, deed).second;
}

bool GameplayControllerHandlerTutorial::HasDeed(const std::string& name) {
    return Deeds().contains(name);
}

void GameplayControllerHandlerTutorial::StartGame() {
    if (tutorialStep == 0)
        SetNextTutorialStep();
}

void GameplayControllerHandlerTutorial::TutorialActionDone() {
    if (!isOver)
        SetNextTutorialStep();
}

void GameplayControllerHandlerTutorial::SetNextTutorialStep() {
    successShown = false;
    ++tutorialStep;
    const int lesson = race.Setup.Tutorial;
    Phone::Current().analytics->Design("Tut:IngameTutorial_" + std::to_string(lesson) + ":" +
                                       std::to_string(tutorialStep));
    TutorialController::SendTutorialAnalytics(false, lesson, tutorialStep);
    rides = nullptr;
    always = nullptr;
    const auto does = *view ? (*view)->SetUIForStep(tutorialStep) : std::nullopt;
    if (!does)
        return EndLesson();
    if (lesson == 1)
        SetNextTutorialStepForIngame1();
    else if (lesson == 2)
        SetNextTutorialStepForIngame2();
    else if (lesson == 3)
        SetNextTutorialStepForIngame3();
    if (const auto deed = Deeds().find(*does); deed != Deeds().end())
        (this->*deed->second)();
    Show();
}

// The lessons have used the career's first race, so it is reset.
void GameplayControllerHandlerTutorial::EndLesson() {
    isOver = true;
    Run();
    Player::PlayerProfile& profile = Player::PlayerProfile::Instance();
    profile.SetTutorialStep(profile.GetTutorialStep() + 1, false);
    const CareerStateData& career = Career();
    for (const CompetitionStatePtr& competition :
         {career.GetCurrentCompetition(),
          career.GetCompetition(1, Globals::TUTORIAL_COMPETITION_ID)})
        if (competition)
            competition->Reset(1);
    if (*view)
        (*view)->Leave();
}

void GameplayControllerHandlerTutorial::Update(float seconds) {
    GameplayControllerHandlerNormal::Update(seconds);
    if (isOver)
        return;
    if (race.Setup.Tutorial == 1)
        UpdateIngameTutorial1(seconds);
    else if (race.Setup.Tutorial == 2)
        UpdateIngameTutorial2(seconds);
    else if (race.Setup.Tutorial == 3)
        UpdateIngameTutorial3(seconds);
    if (const auto now = rides) // a copy, since the next step replaces `rides`
        now(seconds);
}

void GameplayControllerHandlerTutorial::UpdateFrame() {
    if (isOver)
        return;
    FollowLeader();
    if (const auto now = always)
        now();
}

// --- The screen

void GameplayControllerHandlerTutorial::Show() {
    if (*view && layout != shown)
        (*view)->Show(layout);
    shown = layout;
}

void GameplayControllerHandlerTutorial::SetSpeed(float newSpeed, float newTimeScale) {
    if (*view)
        (*view)->SetSpeed(newSpeed, newTimeScale);
}

float GameplayControllerHandlerTutorial::Speed() const {
    return *view ? (*view)->Speed() : 1;
}

void GameplayControllerHandlerTutorial::Follow(Cyclist* rider) {
    if (*view)
        (*view)->Follow(rider);
}

void GameplayControllerHandlerTutorial::FollowLeader() {
    Follow(race.PlayerLeader);
}

void GameplayControllerHandlerTutorial::Success(float delay) {
    successShown = true;
    if (*view)
        (*view)->ShowSuccess(delay);
}

void GameplayControllerHandlerTutorial::SuccessOnce(float delay) {
    if (!successShown)
        Success(delay);
}

void GameplayControllerHandlerTutorial::SetAutoplay(bool on) {
    if (race.AutoplayOn() != on)
        race.ToggleAutoplay();
}

// --- Orders

void GameplayControllerHandlerTutorial::Order(Cyclist& rider, CyclistActionType action, Who who,
                                              Notice notice) {
    CyclistState::MakeAction(rider, action,
                             {.checkIfWholeTeamShouldDo = who == Who::WHOLE_TEAM,
                              .showNotifications = notice == Notice::SHOWN});
}

void GameplayControllerHandlerTutorial::Keep(Cyclist& rider, CyclistActionType action, Who who) {
    if (rider.Action() != action)
        Order(rider, action, who, Notice::QUIET);
}

void GameplayControllerHandlerTutorial::ChooseForPlayer(CyclistActionType action) {
    Leader().Team.ActionChosenByPlayer(action, Leader(), {.showNotifications = true});
}

void GameplayControllerHandlerTutorial::PickSelectedTeam() {
    for (Cyclist* rider : race.Cyclists)
        if (!rider->IsPlayerCyclist) {
            selectedTeam = &rider->Team;
            return;
        }
}

// --- Riders and stage

void GameplayControllerHandlerTutorial::Shift(Cyclist& rider, float way) {
    rider.SetPosition({rider.Position().x + way, rider.Position().y});
}

void GameplayControllerHandlerTutorial::Put(Cyclist& rider, float x, int lane) {
    rider.SetPosition({x, 0});
    rider.SetRoadLane(lane);
}

float GameplayControllerHandlerTutorial::MaxX(const Cyclists& riders) {
    float x = std::numeric_limits<float>::lowest();
    for (const Cyclist* rider : riders)
        x = std::max(x, rider->Position().x);
    return x;
}

Cyclist& GameplayControllerHandlerTutorial::Leader() const {
    return *race.PlayerLeader;
}

float GameplayControllerHandlerTutorial::Front() const {
    return race.Peloton->GroupBegining();
}

const GameplayControllerHandlerTutorial::Cyclists&
GameplayControllerHandlerTutorial::SelectedRiders() const {
    static const Cyclists nobody;
    return selectedTeam ? selectedTeam->Cyclists : nobody;
}

Cyclist* GameplayControllerHandlerTutorial::BottleCarrier() const {
    return FindWhere(race.PlayerCyclists, [](const Cyclist* rider) {
        return rider->Action() == RECOVER_BRING_SUPPLIES;
    });
}

bool GameplayControllerHandlerTutorial::HasPlayerFinished() const {
    return std::ranges::any_of(race.PlayerCyclists,
                               [](const Cyclist* rider) { return rider->Finished; });
}

int GameplayControllerHandlerTutorial::RandomLane() {
    return race.Random.Between(0, Globals::ROAD_LANES_NUMBER - 1);
}

float GameplayControllerHandlerTutorial::TileWidth() const {
    return race.Map.RoadElementWidthInSceneValues;
}

} // namespace Kwy
