#include "engine/Object.h"
#include "engine/Wiring.h"
#include "ui/AbstractScreen.h"
#include "ui/widgets/AnimatedButtons.h"
#include "ui/widgets/GenericParticleFillEffect.h"
#include "ui/widgets/ImageDrag.h"

namespace Kwy {

// Parts that move by themselves, or when they are touched.
class GalleryMotion : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(flight, booster, slot, fill, details);
        w.Action("Fly", &GalleryMotion::Fly);
        w.Action("Fill", &GalleryMotion::Fill);
        w.Action("ShowDetails", &GalleryMotion::ShowDetails);
    }

    void OnCreate() override {
        fill->active = details->active = true; // as in their file
        booster->EndDrag.Add(Bind([this](const Touch& touch) { Drop(touch); }));
    }

private:
    void Fly() { flight->StartAnimation({}, 50); }
    void Fill() { fill->Toggle(); }
    void ShowDetails() { details->Toggle(); }

    // A booster that is dropped into the slot stays there.
    void Drop(const Touch& touch) {
        const auto place = slot->FromScreen(touch.position);
        if (place && slot->Area().Contains(*place))
            booster->object->SetParent(*slot);
    }

    Ref<GenericParticleFillEffect> flight;
    Ref<ImageDrag> booster;
    Ref<Object> slot;
    Ref<FillButtonController> fill;
    Ref<ShowDetailsButtonController> details;
};

REGISTER_COMPONENT(GalleryMotion);

} // namespace Kwy
