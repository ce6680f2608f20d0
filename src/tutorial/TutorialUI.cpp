#include "tutorial/TutorialUI.h"

#include "base/Find.h"
#include "base/PerRun.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameActionButton.h"
#include "race/view/InGameActionSelectionController.h"
#include "race/view/InGameCamera.h"
#include "race/view/InGameCyclistNameBubble.h"
#include "race/view/InGameOverlayUIController.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/IngameTutorialStepUI.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(TutorialUI);

namespace {

PerRun<Ref<TutorialUI>> instance;

// Connects the script with the screen of the race.
class RaceScreen : public RaceLessonView {
public:
    std::optional<std::string> SetUIForStep(int step) override {
        TutorialUI* lessons = TutorialUI::Instance();
        return lessons && lessons->SetUIForStep(step) ? std::optional(lessons->WhatDoes(step))
                                                      : std::nullopt;
    }

    void Show(const Layout& layout) override {
        GameplayUI& screen = *GameplayUI::Instance();
        screen.ShowGameplayUI(layout.shows != Layout::Shows::NOTHING);
        if (layout.shows == Layout::Shows::CARD)
            screen.TutorialOnly_ShowActionSelection(layout.action);
        else if (layout.shows == Layout::Shows::GOAL)
            screen.TutorialOnly_ShowActionSelectionWithGoal(layout.action);
        else if (layout.shows == Layout::Shows::ROAD)
            screen.TutorialOnly_ShowActionSelectionWithMinimap(
                layout.action,
                {.gates = layout.gates, .names = layout.names, .fastForward = layout.fastForward});
        if (layout.autoplay)
            screen.TutorialOnly_ShowAlsoAutoplay();
    }

    void ShowSuccess(float delay) override {
        GameplayUI::Instance()->ActionSelection->ShowSuccessNotification(delay);
    }

    // Only the slow motion at the finish needs a time scale other than 1.
    void SetSpeed(float fastForwardingSpeed, float timeScale) override {
        GameplayController& race = *GameplayController::Instance();
        if (race.GetFastForwardingSpeed() != fastForwardingSpeed) {
            race.SetFastForwardingSpeed(fastForwardingSpeed);
            GameplayUI::Instance()->OverlayUI->RefreshFastForward();
        }
        if (TimeScale() != timeScale)
            SetTimeScale(timeScale);
    }
    float Speed() const override {
        return GameplayController::Instance()->GetFastForwardingSpeed();
    }

    void Follow(Cyclist* cyclist) override {
        GameplayController::Instance()->GameCamera().CameraFollowedCyclistSpecial = cyclist;
    }
    void Leave() override { GameplayController::Instance()->Quit(); }
};

} // namespace

TutorialUI::TutorialUI() = default;
TutorialUI::~TutorialUI() = default;

TutorialUI* TutorialUI::Instance() {
    return instance->Get();
}

void TutorialUI::Wire(Wiring& w) {
    WIRE(TutorialIngame1, TutorialIngame2, TutorialIngame3, blocker);
}

void TutorialUI::OnCreate() {
    *instance = this;
    const Template* lessons[] = {&TutorialIngame1, &TutorialIngame2, &TutorialIngame3};
    const GameplayController* race = GameplayController::Instance();
    const int lesson = race && race->TheRace() ? race->TheRace()->Setup.Tutorial : 0;
    if (lesson >= 1 && lesson <= 3)
        for (IngameTutorialStepUI* step :
             lessons[lesson - 1]->Make(*object).FindAll<IngameTutorialStepUI>())
            steps.push_back(step);
    view = std::make_unique<RaceScreen>();
    GameplayControllerHandlerTutorial::SetView(view.get());
}

// The coach covers the place where the race announces its gates, so the announcement moves up.
void TutorialUI::OnStart() {
    constexpr float ABOVE_COACH = 290; // units from the upper edge
    if (const GameplayUI* screen = GameplayUI::Instance())
        screen->ActionSelection->object->ById("GateApproachingNotification")
            ->SetPosition({0, -ABOVE_COACH});
}

void TutorialUI::OnDestroy() {
    GameplayControllerHandlerTutorial::SetView(nullptr);
}

void TutorialUI::DisableTutorialSteps() {
    for (const Ref<IngameTutorialStepUI>& step : steps)
        step->object->SetActive(false);
}

bool TutorialUI::SetUIForTutorial(int stepNumber) {
    DisableTutorialSteps();
    if (stepNumber < 1 || stepNumber > int(steps.size()))
        return false;
    Object& shown = *steps[std::size_t(stepNumber - 1)]->object;
    shown.SetActive(true);
    // For a drag the player needs the real buttons of the race.
    blocker->SetActive(!shown.Get<IngameTutorialStepUIWithFinger>());
    return true;
}

const std::string& TutorialUI::WhatDoes(int step) const {
    return steps[std::size_t(step - 1)]->does;
}

void TutorialUI::Tapped() {
    if (auto* lesson = GameplayControllerHandlerTutorial::Current())
        lesson->TutorialActionDone();
}

void TutorialUI::OnUpdate() {
    auto* lesson = GameplayControllerHandlerTutorial::Current();
    if (!lesson || !GameplayController::Instance()->IsStarted())
        return;
    lesson->StartGame();
    lesson->UpdateFrame();
}

Object* TutorialUI::FindObject(int tutorialStep) {
    using enum CyclistActionType;
    const GameplayController* controller = GameplayController::Instance();
    const Race* race = controller ? controller->TheRace() : nullptr;
    if (!race)
        return nullptr;
    const InGameActionSelectionController& panel = *GameplayUI::Instance()->ActionSelection;
    const auto card = [&](CyclistActionType action) -> Object* {
        InGameActionButton* found = panel.FindActionButton(action);
        return found && found->Action() == action && found->IsVisible() ? found->object : nullptr;
    };
    const int lesson = race->Setup.Tutorial;
    switch (lesson * 1000 + tutorialStep) {
    case 1005:
    case 2006:
    case 3101:
        return card(OFFENSIVE_ESCAPE_FROM_PELOTON);
    case 1008:
    case 2011:
    case 3012:
    case 3013:
        return card(SPRINTING_SPRINT_BEHIND_SOMEONE);
    case 2003:
        return card(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD);
    case 2009:
    case 3100:
        return card(RECOVER_AWAIT_NEXT_GROUP);
    case 3002:
        return card(RECOVER_BRING_SUPPLIES);
    case 3004:
    case 3006: {
        const auto& riders = race->PlayerCyclists;
        const auto carrier = FindWhere(
            riders, [](const Cyclist* rider) { return rider->Action() == RECOVER_BRING_SUPPLIES; });
        const auto* bubble = carrier ? panel.FindCyclistNameBubble(*carrier) : nullptr;
        return bubble ? bubble->object : nullptr;
    }
    case 3009:
        return GameplayUI::Instance()->OverlayUI->object->ById("fastForwardButton");
    case 3022:
        return panel.object->ById("autoplayBar");
    default:
        return nullptr;
    }
}

} // namespace Kwy
