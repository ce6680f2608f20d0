#pragma once

#include "events/EventWindows.h"
#include "ui/AbstractScreen.h"

#include <array>
#include <string>
#include <vector>

namespace Kwy {

class DraggedPanel;

// All running events, one on each page: what they are about, the player's progress, and the start
// button.
class EventsScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    // Called when one of its events has gone while the player looked at it.
    void EventIsGone();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    struct Page {
        const EventWindow* kind;
        std::string event;
        Ref<Object> page, window; // the window is created a little later
        Ref<Object> badge;        // on the page's button; shows that a reward waits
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
    float badgeTimer = 0; // seconds until the badges are updated
};

} // namespace Kwy
