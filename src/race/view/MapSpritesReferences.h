#pragma once

#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Painter.h"
#include "engine/Wiring.h"

#include <vector>

namespace Kwy {

// Which veil of the weather lies between a layer and what is farther away.
enum class Veil { NONE, FAR, NEAR };
template <>
struct EnumNames<Veil> {
    static constexpr std::pair<std::string_view, Veil> ALL[] = {
        {"none", Veil::NONE}, {"far", Veil::FAR}, {"near", Veil::NEAR}};
};

// Something in the land behind the road that comes again and again.
struct LandLayer {
    PicturePtr picture;
    float top = 0;               // in pixels below the top of a picture 1536 high
    float along = 0, height = 0; // how much of the camera's way and height shows on it
    Color tint;
    Veil veil = Veil::NONE;
    float x = 0, length = 0; // pixels from one to the next; 0: one touches the other
    float scale = 1;
    bool IsBackgroundSeparatedFromCamera = false; // drifts with the wind, not with the camera
    bool LayersToDropForOptimization = false;     // a weak phone leaves it out
};

class LandLayerSetting : public Component {
public:
    LandLayer layer;

protected:
    void Wire(Wiring& w) override;
};

// What stands at the far side of the road now and then.
class LandDecoration : public Component {
public:
    PicturePtr picture;
    float probability = 0; // for each flat tile of the road
    float scale = 1;
    Color tint;

protected:
    void Wire(Wiring& w) override;
};

// What one land of the races looks like: a template of that name for each.
class MapSpritesReferences : public Component {
public:
    Color sky, road, grass;
    bool DescreasedCameraZoom = false;     // the camera stands closer
    PicturePtr Barriers, BarriersBegining; // along flat roads; none: only where people wait
    std::vector<LandLayer> Layers() const; // the farthest first
    std::vector<const LandDecoration*> Decorations() const;

protected:
    void Wire(Wiring& w) override;
};

} // namespace Kwy
