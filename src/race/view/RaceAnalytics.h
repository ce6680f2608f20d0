#pragma once

#include <string>

namespace Kwy {

class Race;

// Tells the statistics that a race of the career was started, left, finished or won. The lessons of
// the first start are not counted.
void SendRaceAnalytics(const Race& race, const std::string& eventName, bool progressInCareer);

// How long the player looks on at each speed, and how long his team rides by itself.
class RaceTimes {
public:
    void Count(float seconds, float speed, bool autoplay);
    void Send() const;

private:
    float atSpeed[4] = {}; // seconds at 1, 2, 4 and 12 times the speed
    float autoplayOn = 0, autoplayOff = 0;
};

} // namespace Kwy
