#pragma once

#include "clans/ClanSystem.h"
#include "ui/AbstractScreen.h"

#include <map>
#include <vector>

namespace Kwy {

class ClanLoadSceneButton;

// A view that has something open of its own, which "back" closes first.
class ClanBackTaker {
public:
    virtual ~ClanBackTaker() = default;
    virtual bool TakeBack() = 0; // false: there was nothing
};

// The screen of the clans in the menu. Its views are made when they are first shown: some fill it,
// others lie over one of those.
class ClanScreenController : public AbstractScreen {
public:
    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    Ref<AbstractScreen> CustomPrevScreen() override;

    bool HandleBackButton(); // false: nothing was open, so it leads out of the screen
    void SetClanScreen(ClanView view);
    void CloseClanScreen(); // whatever lies over a view

protected:
    void Wire(Wiring& w) override;

private:
    static ClanView ClanViewToFocusOnEnter(); // where nobody has chosen another one
    Object& View(ClanView view);
    void ShowTabs(ClanView view, bool isMember);

    Ref<Object> firstLevelRoom, secondLevelRoom, dimming, darkPanel, lightPanel;
    Ref<Object> OverlayLockedBecauseXPLevel, OverlayLockedBecauseNotInClan;
    Ref<Text> lockedBecauseXPLevelLabel;
    std::vector<Ref<ClanLoadSceneButton>> tabs;
    std::map<ClanView, Ref<Object>> views;
};

} // namespace Kwy
