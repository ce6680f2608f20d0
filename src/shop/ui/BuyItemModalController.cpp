#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

// One thing for sale. So far only the gallery opens it.
class BuyItemModalController : public AbstractModalController {
public:
    Ref<Text> titleLabel, buttonLabel, contentLabel;
    Ref<Image> buttonImage;

protected:
    void Wire(Wiring& w) override {
        AbstractModalController::Wire(w);
        WIRE(titleLabel, buttonLabel, contentLabel, buttonImage);
    }
};
REGISTER_COMPONENT(BuyItemModalController);

} // namespace Kwy
