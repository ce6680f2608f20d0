#include "ui/ScreenManager.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/Object.h"
#include "engine/Taps.h"
#include "engine/Wiring.h"
#include "ui/Neighbours.h"
#include "ui/TransitionScreen.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ScreenManager);

static const PerRun<Ref<ScreenManager>> screensOfScene;

namespace {

template <typename T>
Ref<T> Named(const std::vector<Ref<T>>& list, const std::string& label) {
    return FindWhere(list, [&](const Ref<T>& one) { return one && one->object->name == label; });
}

template <typename T>
bool Holds(const std::vector<Ref<T>>& list, const T* one) {
    return std::find(list.begin(), list.end(), one) != list.end();
}

// Makes what the template file of this name holds; none if there is no such file.
template <typename T>
T* MakeNamed(const std::string& label, Object& parent) {
    if (!Template::Exists(label))
        return nullptr;
    Object& made = Template::Named(label).Make(parent);
    made.name = label;
    T* found = made.Get<T>();
    if (!found) {
        Log::Error("ScreenManager - the file " + label + " is of another kind");
        made.DestroyNow();
    }
    return found;
}

} // namespace

Ref<ScreenManager> ScreenManager::Instance() {
    return *screensOfScene;
}

void ScreenManager::Wire(Wiring& w) {
    w.Optional("currentScreen", firstScreen);
    WIRE_OPTIONAL(startTransition, screensContainer, elementsContainer, LoadingScreen);
    w.Action("Change", &ScreenManager::GoTo);
    w.Action("Open", &ScreenManager::OpenPopup);
    w.Action("Back", &ScreenManager::CustomPrevScreen);
}

void ScreenManager::OnCreate() {
    *screensOfScene = this;
    for (AbstractScreen* screen : object->FindAll<AbstractScreen>(false))
        screenList.push_back(screen); // those that are in the scene
}

void ScreenManager::OnDestroy() {
    if (*screensOfScene == this) // the next scene may have begun
        *screensOfScene = nullptr;
}

void ScreenManager::OnStart() {
    if (!currentScreen && !firstScreen.empty())
        currentScreen = getScreen(firstScreen);
    if (currentScreen)
        currentScreen->Enable();
    if (elementsContainer)
        elementsContainer->SetPosition({});
    for (const Ref<AbstractScreen>& screen : std::vector(screenList))
        Adopt(*screen);
    if (currentScreen && startTransition)
        currentScreen->TransitionIn();
    prevScreen = currentScreen;
    for (InteractiveElement* element : object->FindAll<InteractiveElement>())
        if (!Holds(interactiveElementsList, element))
            Adopt(*element);
}

void ScreenManager::Adopt(AbstractScreen& screen) {
    screen.object->opacity = 1; // its animator has left it at the beginning of its entry
    screen.setScreenManager(this);
    if (currentScreen == &screen) {
        screen.Build();
        screen.Enable();
    } else {
        screen.Disable();
    }
}

void ScreenManager::Adopt(InteractiveElement& element) {
    interactiveElementsList.push_back(&element);
    element.Build();
    element.Disable();
}

bool ScreenManager::HasScreen(const std::string& label) const {
    return Neighbours::IsOpen(label) && (Named(screenList, label) || Template::Exists(label));
}

bool ScreenManager::IsCurrent(const std::string& label) const {
    return currentScreen && currentScreen->object->name == label;
}

Ref<AbstractScreen> ScreenManager::getScreen(const std::string& label) {
    if (!Neighbours::IsOpen(label))
        return nullptr;
    if (const Ref<AbstractScreen> known = Named(screenList, label))
        return known;
    AbstractScreen* made =
        MakeNamed<AbstractScreen>(label, screensContainer ? *screensContainer : *object);
    if (!made)
        return nullptr;
    screenList.push_back(made);
    for (InteractiveElement* element : made->object->FindAll<InteractiveElement>())
        Adopt(*element);
    Adopt(*made);
    return made;
}

Ref<InteractiveElement> ScreenManager::getElement(const std::string& label) {
    if (const Ref<InteractiveElement> known = Named(interactiveElementsList, label))
        return known;
    InteractiveElement* made =
        MakeNamed<InteractiveElement>(label, elementsContainer ? *elementsContainer : *object);
    if (made)
        Adopt(*made);
    return made;
}

void ScreenManager::OpenInteractiveElement(Ref<InteractiveElement> element) {
    if (!element)
        return;
    element->ScreenManager = this;
    element->Enable();
    element->Open();
    ElementEnabled = true;
    CurrentElement = element;
}

void ScreenManager::OpenInteractiveElement(const std::string& label) {
    if (const Ref<InteractiveElement> element = getElement(label)) {
        element->Enable();
        element->Open();
    }
}

// All kinds of change set `nextScreen` before anything moves. So of two quick changes the latest
// counts, whichever exit ends last.

void ScreenManager::Change(Ref<AbstractScreen> screen) {
    Change(screen, Callbacks());
}

void ScreenManager::Change(Ref<AbstractScreen> screen, const Callbacks& callbacks) {
    if (!screen)
        return;
    screen->Build();
    nextScreen = screen;
    if (currentScreen && currentScreen->transitionScreen) {
        currentScreen->TransitionOut(nullptr, {});
        currentScreen->Change(screen);
        return;
    }
    LeaveFor(screen, callbacks);
}

void ScreenManager::Change(Ref<AbstractScreen> screen, ScreenModelPtr parameters) {
    if (!screen)
        return;
    screen->Build();
    nextScreen = screen;
    if (currentScreen && currentScreen->transitionScreen) {
        currentScreen->transitionScreen->setParams(parameters);
        currentScreen->Change(screen);
        return;
    }
    screen->setParams(parameters);
    LeaveFor(screen, {});
}

void ScreenManager::Change(const std::string& label) {
    if (const Ref<AbstractScreen> screen = getScreen(label)) {
        nextScreen = screen;
        LeaveFor(screen, {});
        screen->Build();
    }
}

void ScreenManager::LeaveFor(Ref<AbstractScreen> screen, const Callbacks& callbacks) {
    TapLeadsOn(); // the top bar's button means something else there
    prevScreen = currentScreen;
    if (currentScreen)
        currentScreen->TransitionOut(screen.Get(), callbacks);
    else
        screen->TransitionIn();
    ChangeScreenDetected(currentScreen, screen);
    currentScreen = screen;
}

void ScreenManager::PrevScreen() {
    Change(prevScreen);
}

void ScreenManager::CustomPrevScreen() {
    if (!currentScreen)
        return;
    const Ref<AbstractScreen> target = currentScreen->CustomPrevScreen();
    if (target && target != currentScreen && !TakesDetour(*target))
        Change(target);
}

void ScreenManager::ChangeScreenDetected(Ref<AbstractScreen> left, Ref<AbstractScreen> entered) {
    screenLeaveObservers.Raise(left);
    screenEnterObservers.Raise(entered);
    if (left)
        Neighbours::CheckForPromotionsAtExit(left->screenLabel);
}

void ScreenManager::GoToUILevel(int currentLevel, int targetLevel, const Callback<>& refresh) {
    // The third level has no place of its own on the way back.
    const int steps = currentLevel - targetLevel - (currentLevel == 3 ? 1 : 0);
    for (int i = 0; i < steps; ++i)
        CustomPrevScreen();
    if (steps <= 0)
        refresh();
}

void ScreenManager::SubscribeToScreenLeave(const ScreenChangedDelegate& observer,
                                           bool unsubscribe) {
    if (unsubscribe)
        screenLeaveObservers.Remove(observer);
    else
        screenLeaveObservers.Add(observer);
}

void ScreenManager::SubscribeToScreenEnter(const ScreenChangedDelegate& observer,
                                           bool unsubscribe) {
    if (unsubscribe)
        screenEnterObservers.Remove(observer);
    else
        screenEnterObservers.Add(observer);
}

} // namespace Kwy
