#pragma once

#include "data/Kinds.h"
#include "engine/Names.h"
#include "engine/Ref.h"

#include <string>

namespace Kwy {

class Cyclist;
class Object;
class Race;
class Random;
class Rider;
struct RiderColors;

// In his team's jersey, or in that of a ranking which he leads.
RiderColors ColorsOf(const Cyclist& cyclist);

// Draws one rider of the race: where he is, what he wears, and how he sits on his bike.
class CyclistAnimationHandler {
public:
    CyclistAnimationHandler(const Cyclist& cyclist, Object& field, Random& random);

    void Place();     // where the race has him now
    void KeepPlace(); // before a step: he is drawn on his way from here
    float ShownX(float stepShare) const;
    // Chooses the pose. Twice a second of the race is enough; short races take each frame.
    void UpdateAnimation(float fastForwarding);
    void Show(float stepShare); // each frame
    void ShowPoints(EtapeGateType gate, int points);

private:
    std::string ChooseClip(int tile);
    bool IsFinishPose(int tile) const;

    const Cyclist& cyclist;
    Ref<Rider> rider;
    float xBefore = 0;
    int previousTile = -1;
    int currentTileType = 0;
};

} // namespace Kwy
