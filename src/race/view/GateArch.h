#pragma once

#include "engine/World.h"

#include <string>

namespace Kwy {

struct EtapeGateStaticData;

// The text on its board. On a generated road sprints and summits have no names of their own.
std::string SignOf(const EtapeGateStaticData& gate);

// The arch at a finish, a sprint or a summit, with a board over it. It leans with the road.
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
