#pragma once

#include "events/EventWindows.h"
#include "ui/AbstractScreen.h"

#include <array>
#include <string>
#include <vector>

namespace Kwy {

class DraggedPanel;

// All events that run now, a page each: what they are about, how far the player has come, and the
// way to the start line.
class EventsScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    // Called when one of its events has gone while the player looked at it.
    void EventIsGone();

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    struct Page {
        const EventWindow* kind;
        std::string event;
        Ref<Object> page, window; // the window is filled in when its turn comes
        Ref<Object> badge;        // on the page's button: a reward waits
    };

    Task CreateMultiEventWindows();
    static std::vector<Page> FindPages();
    void ShowPages(std::vector<Page> present);
    Task FillPages();
    void Fill(Page& page);
    void Refresh();
    void GoToFirst();
    void ArrowTapped(std::string side);
    void ShowBadges();

    Ref<DraggedPanel> panelMiddle;
    Ref<Object> LeftArrow, RightArrow;
    Template pageTemplate;
    std::vector<Page> pages; // from left to right
    TaskHandle building, filling;
    float badgeTimer = 0; // seconds until the badges are looked at again
};

} // namespace Kwy
