#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Wiring.h"

namespace Kwy {

// Places a side menu by the shape of the screen, from wide to narrow.
class SideMenuPositionFix : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE_OPTIONAL(sideMenuDraggablePositionFixAnchors, doOnUpdate, over177MinX, over177MaxY,
                      lessThan177MinX, lessThan177MinY);
    }
    void OnStart() override { Adjust(); }
    void OnUpdate() override {
        if (doOnUpdate)
            Adjust();
    }

private:
    void Adjust() {
        if (!sideMenuDraggablePositionFixAnchors)
            return;
        Object& menu = *sideMenuDraggablePositionFixAnchors;
        const Vector2 screen = App::Current().PictureSize();
        if (screen.x / screen.y > 1.77f)
            menu.SetAnchors({over177MinX, 0}, {over177MaxY, 1});
        else if (doOnUpdate)
            menu.SetAnchors({lessThan177MinX, lessThan177MinY}, {1, 1});
        menu.SetPosition({});
    }

    Ref<Object> sideMenuDraggablePositionFixAnchors;
    bool doOnUpdate = false;
    float over177MinX = 0.1f, over177MaxY = 1.1f; // left and right edge, as shares of the width
    float lessThan177MinX = 0.14f, lessThan177MinY = 0.1f;
};
REGISTER_COMPONENT(SideMenuPositionFix);

} // namespace Kwy
