#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <array>

namespace Kwy {

// The bar below an event's three rewards. It ends at a fixed point for each reward that is reached,
// whatever the numbers of races are.
class ParticipationBarManager : public Component {
public:
    void SetObjectives(int first, int second, int third); // numbers of races, in rising order
    void SetParticipationCount(int newParticipationCount);

    float FirstFillAmount = 0.334f, SecondFillAmount = 0.667f; // shares of the bar
    bool UseAnchors = false; // the image grows instead of being filled

protected:
    void Wire(Wiring& w) override;

private:
    float Fill() const;

    std::array<int, 3> objectives{};
    int participationCount = 0;
};

} // namespace Kwy
