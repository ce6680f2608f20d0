#pragma once

#include "race/engine/CyclistState.h"
#include "race/engine/GameplayControllerHandlerNormal.h"
#include "tutorial/RaceLessonView.h"

#include <optional>
#include <vector>

namespace Kwy {

class Cyclist;
class Team;

// A scripted race: each step shows a sentence, offers one action, and moves riders so that what it
// speaks of really happens. A step ends by a tap, by its time, or once its aim is reached.
//
// Riders are moved with the steps of the race, so that one seed gives one lesson at every frame
// rate. What is shown is looked after in each frame, also while the race is held.
class GameplayControllerHandlerTutorial : public GameplayControllerHandlerNormal {
public:
    explicit GameplayControllerHandlerTutorial(Race& race);
    ~GameplayControllerHandlerTutorial() override;

    static GameplayControllerHandlerTutorial* Current(); // of the race that runs; mostly none
    static void SetView(RaceLessonView* view); // for the races to come and for the present one

    void StartGame(); // the first step
    void Update(float seconds) override;
    void UpdateFrame();        // also while the race is held
    void TutorialActionDone(); // the present step is over

    int TutorialStep() const { return tutorialStep; }

protected:
    void SetStartPositionOfCyclists() override;

private:
    using Layout = RaceLessonView::Layout;
    using Cyclists = std::vector<Cyclist*>;
    using enum CyclistActionType;

    void SetNextTutorialStep();
    void EndLesson();

    // The three races, each in a source of its own: what a step begins with, what it does with each
    // step of the race, and what it shows.
    void SetNextTutorialStepForIngame1();
    void UpdateIngameTutorial1(float seconds);
    void ShowIngameTutorial1();
    void SetNextTutorialStepForIngame2();
    void UpdateIngameTutorial2(float seconds);
    void ShowIngameTutorial2();
    void ChaseTheBreakaway(float seconds);
    void SetNextTutorialStepForIngame3();
    void UpdateIngameTutorial3(float seconds);
    void ShowIngameTutorial3();
    void HoldTheFieldTogether(float seconds, CyclistActionType alsoAllowed);
    void RideTheFinale();
    void LeadOut(float seconds);

    // What the scripts are written with.
    void HideUI() { Show({}); }
    void Panel(CyclistActionType action) { Show({Layout::Shows::CARD, action}); }
    void Goal(CyclistActionType action) { Show({Layout::Shows::GOAL, action}); }
    void Minimap(CyclistActionType action) { Show({Layout::Shows::ROAD, action}); }
    void Show(const Layout& layout);
    void SetSpeed(float fastForwardingSpeed, float timeScale);
    void Run() { SetSpeed(1, 1); }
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
    void Keep(Cyclist& rider, CyclistActionType action, Who who = Who::WHOLE_TEAM); // on it
    void ChooseForPlayer(CyclistActionType action); // as if he had tapped its card
    void PickSelectedTeam();                        // the foremost one of the others

    static void Shift(Cyclist& rider, float way); // along the road
    static void Put(Cyclist& rider, float x, int lane);
    static float MaxX(const Cyclists& riders);
    float Front() const;
    Cyclist& Leader() const;
    const Cyclists& SelectedRiders() const; // nobody before a team is picked
    Cyclist* BottleCarrier() const;
    bool HasPlayerFinished() const;
    bool CollectedMountainPoints();
    int RandomLane();
    float TileWidth() const;

    int tutorialStep = 0;
    Team* selectedTeam = nullptr;
    int mountainPointsSum = 0;
    bool successShown = false, isOver = false;
    std::optional<Layout> shown;
};

} // namespace Kwy
