#pragma once

#include "data/Kinds.h"
#include "engine/World.h"

namespace Kwy {

// "+20" beside a jersey, which rises over one of the player's riders who has won points at a gate.
class PointsLabel : public WorldWidget {
public:
    void Show(EtapeGateType gate, int points, CompetitionType rules);
    Rect Bounds() const override;

protected:
    void OnUpdate() override;
    void Draw(Painter& painter, const Transform& toScreen, float opacity) override;

private:
    PicturePtr plate, jersey;
    TextLayout text;
    float secondsLeft = 0;
};

} // namespace Kwy
