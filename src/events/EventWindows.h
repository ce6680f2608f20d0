#pragma once

#include "base/PerRun.h"
#include "data/Kinds.h"
#include "engine/Ref.h"

#include <string>
#include <vector>

namespace Kwy {

class Object;

// A kind of event that has a window on the events screen. It is defined in a source of its own
// feature:
//
//     EVENT_WINDOW(PackEventWindow) {
//         .order = 80, .icon = "icons/flag", .file = "PackEventWindow",
//         .event = [] { return ...; }, .isClaimable = [] { return ...; },
//         .goThere = &EventsScreens::ScrollToPackEventWindow,
//     };
//
// The file is in content/templates/menu-scene and begins with the frame that all windows share,
// <EventWindow icon="flag" kind="ID_...">.
struct EventWindow {
    int order = 0; // from left to right
    const char* icon = "";
    const char* file = "";
    // The id of the event that the window would show now; empty: there is none. It may begin the
    // player's record, and is asked each time the screen is entered.
    std::string (*event)() = nullptr;
    bool (*isClaimable)() = nullptr;         // none: never
    bool mayHaveWonNothing = false;          // only its board will tell
    void (*setup)(Object& window) = nullptr; // once it is made; none: it knows all it needs
    const PerRun<bool>* goThere = nullptr;   // asks for this window at the next entry
};

bool AddEventWindow(const EventWindow& window);
std::vector<const EventWindow*> AllEventWindows(); // from left to right

#define EVENT_WINDOW(Name)                                                                         \
    extern const ::Kwy::EventWindow Name;                                                          \
    static const bool added##Name = ::Kwy::AddEventWindow(Name);                                   \
    const ::Kwy::EventWindow Name =

} // namespace Kwy
