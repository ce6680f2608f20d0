#pragma once

#include "engine/World.h"

#include <string>

namespace Kwy {

struct EtapeGateStaticData;

// The arch at a finish, a sprint or a summit, with its name on the board. It leans with the road.
class GateArch : public WorldWidget {
public:
    void SetGate(const EtapeGateStaticData& gate);
    Rect Bounds() const override;

protected:
    void Draw(Painter& painter, const Transform& toScreen, float opacity) override;

private:
    PicturePtr arch, board;
    Color color;
    TextLayout name;
};

} // namespace Kwy
