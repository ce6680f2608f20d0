#pragma once // open to all folders

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class BoostersController;

// The panel on which the player chooses the boosters of his next race. It slides in over the menu's
// screens, as the team drawer does; what is in it is made when it opens for the first time.
class BoosterSelectionWidget : public Component {
public:
    static Ref<BoosterSelectionWidget> InScene(); // none where there is no such panel

    bool IsVisible() const { return isVisible; }
    bool IsOpened() const { return isOpened; }

    void Show(bool open);
    void OpenClicked() { Show(!isOpened); }
    void CloseClicked() { Show(false); }
    void HandleBackButton() { Show(false); }
    void DisableWidget(bool disable, bool force);
    void Build(); // shows what the player has by now

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Template content;
    Ref<Object> parent;
    Ref<BoostersController> boostersController;
    bool isVisible = true, forced = false, isOpened = false;
    Vector2 place, targetPosParent;
    float animationTimer = 0; // seconds
};

} // namespace Kwy
