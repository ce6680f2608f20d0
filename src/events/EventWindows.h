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
    // The id of the event that the window would show now; empty if there is none. Called each time
    // the screen opens. It may create the player's record.
    std::string (*event)() = nullptr;
    bool (*isClaimable)() = nullptr;         // none: there is never anything to claim
    bool mayHaveWonNothing = false;          // only the final ranking tells
    void (*setup)(Object& window) = nullptr; // called once it exists; may be none
    const PerRun<bool>* goThere = nullptr;   // a flag: the screen opens next with this window
};

bool AddEventWindow(const EventWindow& window);
std::vector<const EventWindow*> AllEventWindows(); // from left to right

#define EVENT_WINDOW(Name)                                                                         \
    extern const ::Kwy::EventWindow Name;                                                          \
    static const bool added##Name = ::Kwy::AddEventWindow(Name);                                   \
    const ::Kwy::EventWindow Name =

} // namespace Kwy
