#include "engine/RiderPicture.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(RiderPicture);

namespace {
// What a rider takes up in the world, with arms raised.
constexpr float WIDTH = 3.92f, HEIGHT = 4;
constexpr float WAY_OF_A_FRAME = 0.2f; // units that the wheels roll while he pedals on
} // namespace

void RiderPicture::Wire(Wiring& w) {
    w.Optional("clip", pose.clip);
    w.Optional("frame", pose.frame);
    WIRE_OPTIONAL(frameRate);
    w.Optional("jersey", pose.colors.jersey);
    w.Optional("second", pose.colors.second);
    w.Optional("helmet", pose.colors.helmet);
    w.Optional("bike", pose.colors.bike);
    w.Optional("skin", pose.colors.skin);
    w.Optional("pattern", pose.colors.pattern);
}

void RiderPicture::OnUpdate() {
    const float frames = frameRate * RealFrameSeconds();
    pose.frame += frames;
    pose.wheelTurn += frames * WAY_OF_A_FRAME;
}

void RiderPicture::Draw(Painter& painter, const Transform& toScreen, const Rect& area,
                        float opacity) {
    const float scale = std::min(area.width / WIDTH, area.height / HEIGHT);
    pose.Draw(painter, toScreen * Transform::Of({area.Middle().x, area.y}, 0, {scale, scale}),
              opacity);
}

} // namespace Kwy
