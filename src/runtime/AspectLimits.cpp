#include "engine/App.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"

#include <algorithm>

// Keep what a scene shows from growing as wide as the widest screens.
namespace Kwy {

static float ScreenRatio() {
    const Vector2 screen = App::Current().PictureSize();
    return screen.x / screen.y;
}

class SafeAreaAspectLimiter : public Component {
protected:
    void Wire(Wiring& w) override { w.Optional("maxAspectRatio", maxAspectRatio); }
    void OnStart() override {
        if (AspectFit* keeper = object->Get<AspectFit>()) {
            keeper->mode = AspectFit::Mode::HEIGHT_CONTROLS_WIDTH;
            keeper->ratio = std::min(maxAspectRatio, ScreenRatio());
        }
    }

private:
    float maxAspectRatio = 1.95f;
};

class AspectLimitAdjuster : public Component {
protected:
    void Wire(Wiring& w) override { WIRE_OPTIONAL(keeper, modifier, max); }
    void OnEnable() override {
        if (keeper)
            keeper->ratio = std::min(max, ScreenRatio() + modifier);
    }

private:
    Ref<AspectFit> keeper;
    float modifier = 0.21f, max = 2.24f;
};

REGISTER_COMPONENT(SafeAreaAspectLimiter);
REGISTER_COMPONENT(AspectLimitAdjuster);

} // namespace Kwy
