#include "race/view/GateArch.h"

#include "data/CareerTables.h"
#include "data/LocalizationManager.h"
#include "engine/SceneFile.h"

namespace Kwy {

REGISTER_COMPONENT(GateArch);

namespace {

constexpr float SCALE = 0.75f;
constexpr float FEET = 7.30f; // above the road's height
constexpr Vector2 ARCH{420, 560}, BOARD{420, 150};
constexpr Vector2 NAME{360, 100}; // on the board
constexpr float NAME_SIZE = 62;

Color BoardColor(const EtapeGateStaticData& gate) {
    return Theme::ColorNamed(gate.IsFinishLine       ? "ember"
                             : gate.IsMountainGate() ? "violet"
                                                     : "teal-plate");
}

} // namespace

std::string SignOf(const EtapeGateStaticData& gate) {
    return !gate.Name.empty() ? gate.Name
                              : Localized(gate.IsSprintGate()     ? "ID_PARAM_NAME_SPRINT"
                                          : gate.IsMountainGate() ? "ID_RACE_SUMMIT"
                                                                  : "");
}

void GateArch::SetGate(const EtapeGateStaticData& gate) {
    arch = Picture::Named("scene/arch");
    board = Picture::Named("scene/arch-board");
    color = BoardColor(gate);
    order = 1; // in front of the land
    TextStyle style;
    style.font = Font::TITLE;
    style.size = NAME_SIZE;
    style.wraps = false;
    name.Set(SignOf(gate), style, NAME);
}

Rect GateArch::Bounds() const {
    const Vector2 size = ARCH * SCALE / 100;
    return {-size.x / 2, FEET, size.x, size.y};
}

// Measured in pixels of the arch, from the middle between its feet.
void GateArch::Draw(Painter& painter, const Transform& toScreen, float opacity) {
    const Transform pixels = toScreen * Transform::Of({0, FEET}, 0, {SCALE / 100, SCALE / 100});
    if (arch)
        painter.DrawPicture(*arch, pixels, {-ARCH.x / 2, 0, ARCH.x, ARCH.y}, {});
    if (!board)
        return;
    const float bottom = ARCH.y - BOARD.y;
    painter.DrawPicture(*board, pixels, {-BOARD.x / 2, bottom, BOARD.x, BOARD.y}, {color});
    const Color white = Theme::ColorNamed("chalk").WithOpacity(opacity);
    painter.DrawText(name, pixels, {-NAME.x / 2, bottom + (BOARD.y - NAME.y) / 2 + 4},
                     {white, white, white, white});
}

} // namespace Kwy
