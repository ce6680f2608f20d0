#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "race/engine/RaceEvents.h"
#include "race/engine/RaceOrders.h"
#include "race/engine/RaceSetup.h"
#include "race/view/CyclistAnimationHandler.h"
#include "race/view/RaceAnalytics.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class Cyclist;
class GameLoaderScreen;
class InGameCamera;
class Race;
class Scenery;
class StageEnd;
class WeatherFall;

// Shows a race and moves it on with the frames: as many of its fixed steps as the time holds, so
// that it is the same race at every speed. It decides nothing about the race itself.
class GameplayController : public Component, public RaceEvents {
public:
    ~GameplayController() override;
    static GameplayController* Instance(); // none outside the race's scene

    // Leaves the scene for this race, which mostly begins when the player says so. If the race's
    // scene is opened without this call, it takes the race against others that was launched, else
    // the career's selected stage.
    static void Enter(RaceSetup setup, bool startsAtOnce = false);

    Race* TheRace() const { return race.get(); } // none until it is prepared
    InGameCamera& GameCamera() const;
    float ShownX(const Cyclist& cyclist) const; // where he is drawn between two steps

    float GetStartingProgress() const { return startingProgress; } // 1 once it is prepared
    bool IsStarted() const { return isStarted; }
    void StartGame();
    void Quit(); // to the hub, without a result; before the start it costs nothing
    // Whether the race shows its result itself. Then the player goes on to the menu from there.
    bool IngameResultsNeeded() const;
    void StageFinishedChangeScene();

    // All orders of the player go through these functions. An action is for one rider, or for his
    // whole team.
    void Order(CyclistActionType action, Cyclist& cyclist, bool forSingleCyclistOnly);
    void ToggleAutoplay();
    void StartBooster(BoosterType type);
    void Follow(const Cyclist& cyclist);
    const std::vector<RaceOrder>& Orders() const { return orders; }

    bool IsPaused() const { return isPaused; }
    void Pause(bool pause);
    float GetFastForwardingSpeed() const { return fastForwardingSpeed; }
    void SetFastForwardingSpeed(float factor);
    bool EtapeFasterFinishTriggered() const { return isFinishing; }
    bool IsWinAnimationPlaying() const { return isWinning; }

    // What the race tells, for all that show it.
    Event<const Cyclist*, const EtapeGateData*> gateAhead;
    struct GatePassing {
        const Cyclist* cyclist;
        const EtapeGateData* gate;
        int place, mountainPoints, sprintPoints;
    };
    Event<GatePassing> gatePassed;
    struct StartedAction {
        CyclistActionType mainAction;
        const Cyclist* cyclist;
        bool alone;
    };
    Event<StartedAction> actionStarted;
    Event<BoosterType> boosterStarted;
    Event<bool> autoplayChanged;
    Event<> paused; // or resumed

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;
    void OnDestroy() override;

    void GateAhead(const Cyclist& cyclist, const EtapeGateData& gate) override;
    void GatePassed(const Cyclist& cyclist, const EtapeGateData& gate, int place,
                    int mountainPoints, int sprintPoints) override;
    void FirstOverTheLine(const Cyclist& cyclist) override;
    void ActionStarted(CyclistActionType mainAction, const Cyclist& cyclist, bool alone) override;
    void BoosterStarted(BoosterType type) override;
    void AutoplayChanged(bool on) override;

private:
    void TurnBack();
    Task PrepareScene(std::optional<RaceSetup> setup);
    void GiveUp(const std::string& reason);
    Task DownloadEnvironment(std::string name);
    void DownloadAnotherEnvironment(const std::string& shown);
    void Prepare(RaceSetup setup);
    void ShowLoader(const RaceSetup& setup);
    void PutUpGates();
    void MoveRace();
    void ShowRace();
    void FinishEarly();
    Task WinAnimation(Cyclist& first);
    void Give(RaceOrder order);
    Task StageFinished();
    void RecordStage();
    void LeaveRoad();
    bool ShowResults();
    void LookAtNeighbours();

    Ref<Scenery> scenery;
    Ref<WeatherFall> weather;
    Ref<Camera> camera;
    Ref<Object> field, gates, ui, opponentsLoader;
    Ref<Image> fade;
    Ref<GameLoaderScreen> loader;

    std::unique_ptr<Race> race;
    std::unique_ptr<StageEnd> stageEnd;
    std::map<int, CyclistAnimationHandler> cyclists; // by the riders' ids
    std::vector<RaceOrder> orders;
    RaceTimes times;
    const Cyclist* winner = nullptr; // the player's rider who has won in this frame
    float startingProgress = 0.08f;
    bool environmentAssetsLoaded = false;
    bool isStarted = false, isPaused = false, isFinishing = false, isWinning = false,
         isOver = false;
    float fastForwardingSpeed = 1;
    float unspentSeconds = 0;         // a step at most
    float etapeFasterFinishTimer = 3; // real seconds in which the picture fades
    float cyclistsAnimationsOptimizationTimer = 0;
};

} // namespace Kwy
