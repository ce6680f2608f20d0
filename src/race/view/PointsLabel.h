#pragma once

#include "data/Kinds.h"
#include "engine/World.h"

namespace Kwy {

// "+20" beside a jersey, which rises over one of the player's riders who has won points at a gate.
// Those of riders who come together stand one above the other.
class PointsLabel : public WorldWidget {
public:
    void Show(EtapeGateType gate, int points, CompetitionType rules);
    Rect Bounds() const override;

protected:
    void OnUpdate() override;
    void Draw(Painter& painter, const Transform& toScreen, float opacity) override;

private:
    float Rise() const; // since it was shown
    float FreeHeight() const;
    Rect PlateArea() const; // in the rider's own units

    PicturePtr plate, jersey;
    TextLayout text;
    float secondsLeft = 0;
    float height = 0; // over the rider's head, at which it began
};

} // namespace Kwy
