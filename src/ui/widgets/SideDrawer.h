#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// A panel that slides in from the side over the menu's screens. It is empty in its scene: the
// derived class fills it before it first opens.
class SideDrawer : public Component {
public:
    static const std::vector<Ref<SideDrawer>>& InScene(); // the lowest one first
    static Ref<SideDrawer> Open();                        // the topmost one; none: all are closed

    bool IsVisible() const { return isVisible; }
    bool IsOpened() const { return isOpened; }

    virtual void Show(bool show) = 0; // closing what is closed does nothing
    void CloseClicked() { Show(false); }
    void DisableWidget(bool disable, bool force);
    virtual void HandleBackButton() { CloseClicked(); }
    virtual void ScreenChanges(const std::string& next) { CloseClicked(); }

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;
    void Slide(bool open);

    Ref<Object> drawer;

private:
    bool isVisible = true, forced = false, isOpened = false;
    std::optional<Vector2> place; // of the open drawer
    float animationTimer = 0;     // seconds
};

} // namespace Kwy
