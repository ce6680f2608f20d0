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
// that it needs. The line names the method that its part calls in each frame:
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
    virtual void GoToStep(int step); // the last part, or a later one, ends the lesson
    virtual void SendAnalyticsEvent(bool finished);

    int CurrentStep() const { return currentStep; }
    bool TutorialActive() const { return tutorialActive; }
    OutgameTutorialPart* CurrentPart() const; // none before the first part

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() final;

    virtual void UpdatePart(); // calls the method of the present part
    bool isNew = false;        // true in the first frame of a part
    // If a lesson needs a certain part, that part has an id in its file.
    void GoTo(const Ref<OutgameTutorialPart>& named) { GoToStep(StepOf(named)); }
    bool HasReached(const Ref<OutgameTutorialPart>& named) const {
        return currentStep >= StepOf(named);
    }
    // Whether a popup is open that does not belong to the lesson, such as a new level. The lesson
    // waits until it is closed.
    virtual bool IsCovered() const;

    static Ref<KWYScreenManager> screenManager();
    static Ref<MainScreen> Hub();
    static Ref<TeamSelectionWidget> Team();
    // Opens the screen, unless it is open or opening.
    static void ChangeTo(const char* screen);
    // Shows the career's first stage, whose place the lesson's race takes.
    static void MoveToStage();

    // Binds a callback to the present part: it does nothing once another part is shown.
    template <typename Function>
    auto WhilePartLasts(Function&& function) {
        return part->Bind(std::forward<Function>(function));
    }

    // A method that a part can name. DOES registers it.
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
    std::vector<std::string> objectsToDisable; // ids of elements that are hidden during the lesson
    std::vector<Ref<Object>> disabled;         // shown again after the lesson
    std::unique_ptr<PartLife> part = std::make_unique<PartLife>();
    int currentStep = -1, updatedStep = -1;
    bool tutorialActive = false, finished = false;
};

#define DOES(method)                                                                               \
    const Deed does##method{*this, #method, &std::remove_reference_t<decltype(*this)>::method};    \
    void method()

} // namespace Kwy
