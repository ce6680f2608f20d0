#pragma once

#include "tutorial/OutgameTutorialPart.h"
#include "tutorial/TutorialController.h"

#include <memory>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace Kwy {

class KWYScreenManager;
class MainScreen;
class TeamSelectionWidget;

// A lesson of the menu: a file with one line for each part, and a class that drives the screens
// behind them. The line names the method that its part calls in each frame:
//
//     <MenuPause does="OpenStadium"/>
//
//     DOES(OpenStadium) { ... }
//
// Parts go on by taps, or by themselves once their work is done. Their numbers are for reports.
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

    virtual void UpdatePart(); // what the present part does
    bool isNew = false;        // it has just begun
    // Parts have names where a lesson asks for them: the ids in its file.
    void GoTo(const Ref<OutgameTutorialPart>& named) { GoToStep(StepOf(named)); }
    bool HasReached(const Ref<OutgameTutorialPart>& named) const {
        return currentStep >= StepOf(named);
    }
    // Popups that the lesson does not speak of, such as a new level, come first.
    virtual bool IsCovered() const;

    static Ref<KWYScreenManager> screenManager();
    static Ref<MainScreen> Hub();
    static Ref<TeamSelectionWidget> Team();
    // To the screen, unless it is shown or on its way.
    static void ChangeTo(const char* screen);
    // Shows the career's first stage, whose place the lesson's race takes.
    static void MoveToStage();

    // Bound to the present part: silent once another one is shown.
    template <typename Function>
    auto WhilePartLasts(Function&& function) {
        return part->Bind(std::forward<Function>(function));
    }

    // One that a part may name. DOES makes it together with its method.
    struct Deed {
        template <typename Lesson>
        Deed(Lesson& lesson, const char* name, void (Lesson::*method)()) {
            lesson.deeds.emplace_back(name, static_cast<Method>(method));
        }
    };

private:
    using Method = void (AbstractOutgameTutorialScenario::*)();

    int StepOf(const Ref<OutgameTutorialPart>& named) const;
    void Show(int step);
    void End();

    std::vector<std::pair<const char*, Method>> deeds;
    std::vector<Ref<OutgameTutorialPart>> ListTutorialSteps;
    std::vector<std::string> objectsToDisable; // by their ids in the menu
    std::vector<Ref<Object>> disabled;         // what comes back after the lesson
    std::unique_ptr<PartLife> part = std::make_unique<PartLife>();
    int currentStep = -1, updatedStep = -1;
    bool tutorialActive = false, finished = false;
};

#define DOES(method)                                                                               \
    const Deed does##method{*this, #method, &std::remove_reference_t<decltype(*this)>::method};    \
    void method()

} // namespace Kwy
