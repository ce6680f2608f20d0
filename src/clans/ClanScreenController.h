#pragma once

#include "clans/ClanSystem.h"
#include "ui/AbstractScreen.h"

#include <map>
#include <vector>

namespace Kwy {

class ClanLoadSceneButton;

// A view with a part of its own that the back key closes first.
class ClanBackTaker {
public:
    virtual ~ClanBackTaker() = default;
    virtual bool TakeBack() = 0; // false: nothing was open
};

// The menu's screen for clans. Its views are created when they are first shown: some fill the
// screen, others open above one of those.
class ClanScreenController : public AbstractScreen {
public:
    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;
    Ref<AbstractScreen> CustomPrevScreen() override;

    bool HandleBackButton(); // false: nothing was open, so the caller leaves the screen
    void SetClanScreen(ClanView view);
    void CloseClanScreen(); // closes only the views above others

protected:
    void Wire(Wiring& w) override;

private:
    static ClanView ClanViewToFocusOnEnter(); // used if no other view was asked for
    Object& View(ClanView view);
    void ShowTabs(ClanView view, bool isMember);

    Ref<Object> firstLevelRoom, secondLevelRoom, dimming, darkPanel, lightPanel;
    Ref<Object> OverlayLockedBecauseXPLevel, OverlayLockedBecauseNotInClan;
    Ref<Text> lockedBecauseXPLevelLabel;
    std::vector<Ref<ClanLoadSceneButton>> tabs;
    std::map<ClanView, Ref<Object>> views;
};

} // namespace Kwy
