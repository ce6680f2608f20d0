#pragma once

#include "race/engine/CyclistState.h"
#include "race/engine/GameplayControllerHandlerNormal.h"
#include "tutorial/RaceLessonView.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class Cyclist;
class Team;

// A scripted race: each step shows a sentence, offers one action, and moves riders so that what the
// sentence says really happens. A step ends by a tap, by its time, or once its aim is reached. A
// line in the lesson's file names the function of the step:
//
//     <RaceRide does="CatchTheAttack"/>
//
//     RACE_STEP(CatchTheAttack) { ... }
//
// Riders are moved with the steps of the race, so that one seed gives one lesson at every frame
// rate. What is shown is updated in each frame, also while the race is paused.
class GameplayControllerHandlerTutorial : public GameplayControllerHandlerNormal {
public:
    explicit GameplayControllerHandlerTutorial(Race& race);
    ~GameplayControllerHandlerTutorial() override;

    static GameplayControllerHandlerTutorial* Current(); // none unless a scripted race runs
    static void SetView(RaceLessonView* view);           // for the present race and later ones

    void StartGame(); // begins the first step
    void Update(float seconds) override;
    void UpdateFrame();        // called in each frame, also while the race is paused
    void TutorialActionDone(); // ends the present step

    int TutorialStep() const { return tutorialStep; }

    // Used by RACE_STEP.
    using Deed = void (GameplayControllerHandlerTutorial::*)();
    template <typename Name>
    void Do();
    static bool AddDeed(const std::string& name, Deed deed);
    static bool HasDeed(const std::string& name);

protected:
    void SetStartPositionOfCyclists() override;

private:
    using Layout = RaceLessonView::Layout;
    using Cyclists = std::vector<Cyclist*>;
    using enum CyclistActionType;

    void SetNextTutorialStep();
    void EndLesson();

    // The three races, each with a source of its own: the action that a step offers if it names
    // none, and what happens during all steps.
    void SetNextTutorialStepForIngame1();
    void UpdateIngameTutorial1(float seconds);
    void SetNextTutorialStepForIngame2();
    void UpdateIngameTutorial2(float seconds);
    void SetNextTutorialStepForIngame3();
    void UpdateIngameTutorial3(float seconds);
    bool HasPassedSprint(std::size_t gate) const;
    void HoldTheFieldTogether(float seconds, CyclistActionType alsoAllowed);
    void LeadOut(float seconds);

    // What a step does after its function has run.
    std::function<void(float seconds)> rides; // called with each step of the simulation
    std::function<void()> always;             // called in each frame, also while the race is paused

    // Functions for the scripts.
    void HideUI() { layout = {}; }
    void Panel(CyclistActionType action) { layout = {Layout::Shows::CARD, action}; }
    void Goal(CyclistActionType action) { layout = {Layout::Shows::GOAL, action}; }
    void Minimap(CyclistActionType action) { layout = {Layout::Shows::ROAD, action}; }
    void Show();
    void SetSpeed(float fastForwardingSpeed, float timeScale);
    void Run() { SetSpeed(1, 1); }
    void KeepRunning() {
        always = [this] { Run(); };
    }
    void Hold() { SetSpeed(0, 1); }
    void Slow() { SetSpeed(0.5f, 0.2f); }
    void Success(float delay);
    void SuccessOnce(float delay);
    void SetAutoplay(bool on);
    float Speed() const;
    void Follow(Cyclist* rider);
    void FollowLeader();

    enum class Who { WHOLE_TEAM, ALONE };
    enum class Notice { SHOWN, QUIET };
    void Order(Cyclist& rider, CyclistActionType action, Who who, Notice notice);
    // Gives the order only if the rider is doing something else.
    void Keep(Cyclist& rider, CyclistActionType action, Who who = Who::WHOLE_TEAM);
    void ChooseForPlayer(CyclistActionType action); // as if the player had tapped its card
    void PickSelectedTeam();                        // picks the foremost one of the other teams

    static void Shift(Cyclist& rider, float way); // along the road
    void ShiftAll(float way);
    static void Put(Cyclist& rider, float x, int lane);
    static float MaxX(const Cyclists& riders);
    float Front() const;
    Cyclist& Leader() const;
    const Cyclists& SelectedRiders() const; // empty before a team is picked
    Cyclist* BottleCarrier() const;
    bool HasPlayerFinished() const;
    bool CollectedMountainPoints();
    int RandomLane();
    float TileWidth() const;

    int tutorialStep = 0;
    Team* selectedTeam = nullptr;
    int mountainPointsSum = 0;
    bool successShown = false, isOver = false;
    Layout layout;
    std::optional<Layout> shown;
};

#define RACE_STEP(name)                                                                            \
    struct name##Step;                                                                             \
    template <>                                                                                    \
    void GameplayControllerHandlerTutorial::Do<name##Step>();                                      \
    static const bool does##name = GameplayControllerHandlerTutorial::AddDeed(                     \
        #name, &GameplayControllerHandlerTutorial::Do<name##Step>);                                \
    template <>                                                                                    \
    void GameplayControllerHandlerTutorial::Do<name##Step>()

} // namespace Kwy
