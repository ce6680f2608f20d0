#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class InGameActionSelectionController;
class InGameOverlayUIController;
class InGameNotification;
class Cyclist;
class ResultScreen;

// All that lies over a running race: above what tells the player how it stands, below what he
// steers it with.
class GameplayUI : public Component {
public:
    static GameplayUI* Instance(); // none outside a race

    Ref<InGameActionSelectionController> ActionSelection;
    Ref<InGameOverlayUIController> OverlayUI;

    Ref<Kwy::ResultScreen> ResultScreen; // none until the race's result is shown, if it ever is

    void ShowGameplayUI(bool show);
    void ShowResults();
    // For the player's rider who wins the stage.
    void PlayWinAnimation();
    void EndWinAnimation(const Cyclist& winner);
    void OnQuitClick();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    // While somebody wins in slow motion, only he is looked at.
    std::vector<Ref<Object>> fadedGroups;
    Ref<Object> winParticles;
    Ref<InGameNotification> WinNotification;
};

} // namespace Kwy
