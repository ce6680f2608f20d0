#pragma once

#include "ui/InteractiveElement.h"
#include "ui/ScreenModel.h"

#include <string>
#include <utility>

namespace Kwy {

// The base of all full screens. The screen manager shows one at a time: the old one plays its
// "transitionOut", and when that has ended the new one plays its "transitionIn". Most screens only
// override TransitionIn, to refresh what they show. A screen works without a manager too.
class AbstractScreen : public Component, public UIManager::IInteractiveElement {
public:
    virtual void setParams(ScreenModelPtr parameters) { screenModel = std::move(parameters); }
    // Loads what it shows, then calls back. Only used by transition screens that wait for it.
    virtual void startLoad(Callback<> whenLoaded);
    virtual void onLoadComplete() {}
    // Called before each entry, as leaving undoes it. So overrides must make sure themselves that
    // some things happen only once.
    virtual void Build();
    virtual void Change(Ref<AbstractScreen> next);
    virtual void Destroy() { built = false; }
    void Enable() override;
    // Where "back" leads from here; this screen itself means nowhere.
    virtual Ref<AbstractScreen> CustomPrevScreen();
    void Disable() override;
    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    virtual void endTransitionIn() {} // not at its very first entry
    virtual void endTransitionOut();
    void Open() override { TransitionIn(); }
    void Close() override { TransitionOut(nullptr, {}); }
    Ref<Canvas> getContainer() override { return container; }

    void setParentScreen(Ref<AbstractScreen> parent) { parentScreen = parent; }
    void setScreenManager(Ref<ScreenManager> manager) { screenManager = manager; }

    std::string label;       // the name of its object
    std::string screenLabel; // by which promotions know it
    Ref<ScreenManager> screenManager;
    Ref<AbstractScreen> customPrevScreen; // where "back" leads; scene files name it
    Ref<AbstractScreen> nextScreen;       // that it leaves for, or none
    Ref<AbstractScreen> transitionScreen; // leads over to the next one; mostly none
    Ref<AbstractScreen> parentScreen;     // of a transition screen: the one that owns it
    ScreenModelPtr screenModel;

protected:
    void Wire(Wiring& w) override; // the actions "Back", "Change SCREEN" and "Open POPUP"

    void UpTransition(); // in front of all others
    void toNext();
    void EnterNext(); // if the player still wants to go there
    // Ends an entry or exit that is still under way: it must not hide what is shown again. Its
    // callbacks still run.
    virtual void DropExit();
    void EndExit();

    Ref<Canvas> container;
    Ref<Animator> animator;
    TaskHandle moving;      // waits for the end of the present clip
    Callbacks afterLeaving; // called once it has left
    LeavingCover cover;
    bool built = false;

private:
    void GoBack();
    void ChangeTo(std::string screen);
    void OpenPopup(std::string popup);

    Template transitionTemplate;
    std::string prevScreenName;
};

} // namespace Kwy
