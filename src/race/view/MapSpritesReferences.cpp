#include "race/view/MapSpritesReferences.h"

#include "engine/Object.h"

namespace Kwy {

REGISTER_COMPONENT(LandLayerSetting);
REGISTER_COMPONENT(LandDecoration);
REGISTER_COMPONENT(MapSpritesReferences);

void LandLayerSetting::Wire(Wiring& w) {
    w("picture", layer.picture);
    w("top", layer.top);
    w("along", layer.along);
    w("height", layer.height);
    w.Optional("tint", layer.tint);
    w.Optional("veil", layer.veil);
    w.Optional("x", layer.x);
    w.Optional("length", layer.length);
    w.Optional("scale", layer.scale);
    w.Optional("IsBackgroundSeparatedFromCamera", layer.IsBackgroundSeparatedFromCamera);
    w.Optional("LayersToDropForOptimization", layer.LayersToDropForOptimization);
}

void LandDecoration::Wire(Wiring& w) {
    WIRE(picture, probability);
    WIRE_OPTIONAL(scale, tint);
}

void MapSpritesReferences::Wire(Wiring& w) {
    WIRE_OPTIONAL(sky, road, grass, DescreasedCameraZoom, Barriers, BarriersBegining);
}

std::vector<LandLayer> MapSpritesReferences::Layers() const {
    std::vector<LandLayer> layers;
    for (const LandLayerSetting* setting : object->FindAll<LandLayerSetting>())
        layers.push_back(setting->layer);
    return layers;
}

std::vector<const LandDecoration*> MapSpritesReferences::Decorations() const {
    const std::vector<LandDecoration*> found = object->FindAll<LandDecoration>();
    return {found.begin(), found.end()};
}

} // namespace Kwy
