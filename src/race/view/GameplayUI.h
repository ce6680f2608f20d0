#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class InGameActionSelectionController;
class InGameOverlayUIController;

// All that lies over a running race: above what tells the player how it stands, below what he
// steers it with.
class GameplayUI : public Component {
public:
    static GameplayUI* Instance(); // none outside a race

    Ref<InGameActionSelectionController> ActionSelection;
    Ref<InGameOverlayUIController> OverlayUI;

    void ShowGameplayUI(bool show);
    void OnQuitClick();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    // While somebody wins in slow motion, only he is looked at.
    std::vector<Ref<Object>> fadedGroups;
};

} // namespace Kwy
