#pragma once

#include <string>

namespace Kwy {

// When the next thing in a feature ends, and what the phone says then.
struct Announcement {
    int seconds = 0; // until then; 0: nothing
    std::string message;
};

} // namespace Kwy

namespace Kwy::NotificationScheduler {

// Tells the phone again what to remind the player of: the next training, bike, building or contract
// that ends. Cheap, so call it whenever one starts or ends. Defined in app/startup.
void RescheduleLocalNotification();
// Later folders register a function each, which gives the next thing to remind of.
bool Announce(Announcement (*next)());

} // namespace Kwy::NotificationScheduler
