#pragma once

#include "tutorial/OutgameTutorialPart.h"
#include "tutorial/TutorialController.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class KWYScreenManager;
class MainScreen;
class TeamSelectionWidget;

// A lesson of the menu: a file with one line for each part, and a class that drives the screens
// behind them. Parts go on by taps, or by themselves once their work is done.
class AbstractOutgameTutorialScenario : public Component {
public:
    virtual GlobalTutorialStep tutorialStep() const { return GlobalTutorialStep::END; }

    virtual void ActiveTutorial();
    virtual void DeactiveTutorial();
    virtual void Next();
    virtual void GoToStep(int step); // the last part and beyond end the lesson
    virtual void SendAnalyticsEvent(bool finished);

    int CurrentStep() const { return currentStep; }
    bool TutorialActive() const { return tutorialActive; }
    OutgameTutorialPart* CurrentPart() const; // none before the first

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() final;

    virtual void UpdatePart() {} // the present part's work, in each frame
    bool isNew = false;          // it has just begun
    // Popups that the lesson does not speak of, such as a new level, come first.
    virtual bool IsCovered() const;

    static Ref<KWYScreenManager> screenManager();
    static Ref<MainScreen> Hub();
    static Ref<TeamSelectionWidget> Team();
    // To the screen, unless it is shown or on its way.
    static void ChangeTo(const char* screen);
    // The career's first stage stands for the lesson's road.
    static void MoveToStage();

    // Bound to the present part: silent once another one is shown.
    template <typename Function>
    auto WhilePartLasts(Function&& function) {
        return part->Bind(std::forward<Function>(function));
    }

private:
    void Show(int step);
    void End();

    std::vector<Ref<OutgameTutorialPart>> ListTutorialSteps;
    std::vector<std::string> objectsToDisable; // by their ids in the menu
    std::vector<Ref<Object>> disabled;         // what comes back after the lesson
    std::unique_ptr<PartLife> part = std::make_unique<PartLife>();
    int currentStep = -1, updatedStep = -1;
    bool tutorialActive = false, finished = false;
};

} // namespace Kwy
