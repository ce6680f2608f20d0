#include "tutorial/OutgameTutorialScenario.h"

#include "career/CareerStateData.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Wiring.h"
#include "hub/MainScreen.h"
#include "menu/KWYScreenManager.h"
#include "runtime/Globals.h"
#include "team/TeamData.h"
#include "team/TeamSelectionWidget.h"
#include "ui/AbstractModalController.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

void AbstractOutgameTutorialScenario::Wire(Wiring& w) {
    WIRE_OPTIONAL(objectsToDisable);
    for (OutgameTutorialPart* each : object->FindAll<OutgameTutorialPart>())
        ListTutorialSteps.push_back(each);
    w.Action("Next", &AbstractOutgameTutorialScenario::Next);
    for (const auto& [name, method] : deeds)
        w.Action(name, method);
}

void AbstractOutgameTutorialScenario::OnStart() {
    object->SetActive(tutorialActive);
}

OutgameTutorialPart* AbstractOutgameTutorialScenario::CurrentPart() const {
    const bool isThere = currentStep >= 0 && currentStep < int(ListTutorialSteps.size());
    return isThere ? ListTutorialSteps[std::size_t(currentStep)].Get() : nullptr;
}

void AbstractOutgameTutorialScenario::ActiveTutorial() {
    if (finished)
        return;
    currentStep = -1;
    tutorialActive = true;
    for (const Ref<OutgameTutorialPart>& each : ListTutorialSteps)
        each->object->SetActive(false);
    object->SetActive(true);
}

void AbstractOutgameTutorialScenario::DeactiveTutorial() {
    tutorialActive = false;
    object->SetActive(false);
    for (const Ref<Object>& each : std::exchange(disabled, {}))
        if (each)
            each->SetActive(true);
}

// --- Steps

void AbstractOutgameTutorialScenario::Next() {
    if (finished)
        return;
    if (currentStep < int(ListTutorialSteps.size()) - 1)
        Show(currentStep + 1);
    else
        End();
}

void AbstractOutgameTutorialScenario::GoToStep(int step) {
    if (finished || step < 0)
        return;
    if (step < int(ListTutorialSteps.size()) - 1)
        Show(step);
    else
        End();
}

int AbstractOutgameTutorialScenario::StepOf(const Ref<OutgameTutorialPart>& named) const {
    return int(std::ranges::find(ListTutorialSteps, named) - ListTutorialSteps.begin());
}

void AbstractOutgameTutorialScenario::Show(int step) {
    if (const OutgameTutorialPart* before = CurrentPart())
        before->object->SetActive(false);
    part = std::make_unique<PartLife>();
    currentStep = step;
    CurrentPart()->done = WhilePartLasts([this] { Next(); });
    CurrentPart()->object->SetActive(true);
    SendAnalyticsEvent(false);
}

void AbstractOutgameTutorialScenario::End() {
    finished = true;
    SendAnalyticsEvent(true);
    if (const Ref<TutorialController> road = TutorialController::InMenu())
        road->Remove(*this);
}

void AbstractOutgameTutorialScenario::SendAnalyticsEvent(bool isFinished) {
    using enum GlobalTutorialStep;
    constexpr GlobalTutorialStep STEPS[] = {OUTGAME_I,  OUTGAME_II, OUTGAME_III,
                                            OUTGAME_IV, OUTGAME_V,  OUTGAME_VI};
    const int number =
        int(std::find(std::begin(STEPS), std::end(STEPS), tutorialStep()) - std::begin(STEPS)) + 1;
    if (!isFinished)
        Phone::Current().analytics->Design(
            fmt::format("Tut:OutgameTut_{}:Step{:02}", number, currentStep + 1));
    TutorialController::SendTutorialAnalytics(true, number, currentStep + (isFinished ? 2 : 1));
}

// --- Frames

bool AbstractOutgameTutorialScenario::IsCovered() const {
    const auto popups = App::Current().FindAll<AbstractModalController>();
    const OutgameTutorialPart* shown = CurrentPart();
    const Object* lit = shown ? shown->Lit() : nullptr;
    return std::ranges::any_of(popups, [lit](const AbstractModalController* popup) {
        if (!popup->HoldsBack() || !popup->IsStillOpen())
            return false;
        for (const Object* at = lit; at; at = at->Parent())
            if (at == popup->object)
                return false;
        return true;
    });
}

void AbstractOutgameTutorialScenario::OnUpdate() {
    if (!tutorialActive || finished)
        return;
    for (const std::string& id : objectsToDisable)
        if (Object* shown = App::Current().ById(id); shown && shown->IsSwitchedOn()) {
            shown->SetActive(false);
            disabled.push_back(shown);
        }
    isNew = std::exchange(updatedStep, currentStep) != currentStep;
    UpdatePart();
    const bool isCovered = IsCovered();
    // The popup fades as long, so the picture stays dark while one takes the other's place.
    constexpr float SECONDS_TO_FADE = 0.2f;
    const float step = RealFrameSeconds() / SECONDS_TO_FADE;
    object->opacity = std::clamp(object->opacity + (isCovered ? -step : step), 0.0f, 1.0f);
    object->takesTouches = !isCovered;
}

void AbstractOutgameTutorialScenario::UpdatePart() {
    if (OutgameTutorialPart* shown = CurrentPart())
        shown->does.Raise();
}

// --- Screens

Ref<KWYScreenManager> AbstractOutgameTutorialScenario::screenManager() {
    return KWYScreenManager::Instance();
}

Ref<MainScreen> AbstractOutgameTutorialScenario::Hub() {
    return screenManager()->Screen<MainScreen>(KWYScreenManager::MainScreen);
}

Ref<TeamSelectionWidget> AbstractOutgameTutorialScenario::Team() {
    return TeamSelectionWidget::InScene();
}

void AbstractOutgameTutorialScenario::ChangeTo(const char* screen) {
    const Ref<KWYScreenManager> menu = screenManager();
    if (!menu->IsCurrent(screen))
        menu->GoTo(screen);
}

// The team is created before the screen opens, since the screen replaces its riders by those of the
// player's own team.
void AbstractOutgameTutorialScenario::MoveToStage() {
    CareerStateData& career = Career();
    career.InitInside();
    career.SelectedSeason = 1;
    career.SelectedCompetition = Globals::TUTORIAL_COMPETITION_ID;
    career.GetCurrentCompetition()->InitializeWithTeam(TeamData::OfPlayer(), true);
    career.SelectedEtapeId = Globals::TUTORIAL_ETAPE_ID;
    ChangeTo(KWYScreenManager::StageScreen);
}

} // namespace Kwy
