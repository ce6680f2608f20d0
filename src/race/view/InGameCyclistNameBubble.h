#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class Cyclist;
class InGameActionSelectionController;

// One rider of the player: who he is, what he has left, what he does and how he is placed. A card
// dropped here is for him alone, and a tap makes the camera ride along with him.
class InGameCyclistNameBubble : public Component {
public:
    static constexpr float BUBBLE_WIDTH = 310; // with the gap to the next one

    void Init(Kwy::Cyclist& newCyclist, InGameActionSelectionController& newPanel);
    Kwy::Cyclist& GetCyclist() const { return *cyclist; }
    void Refresh(); // at once, not at the next second

    // While a card is carried: whether he can take it, and whether it hangs above him.
    void ShowAsTarget(bool canTake, bool isHoveredOver = false);
    void ShowTutorialGlow(bool show);
    void StartActionReceivedAnimation() { sprintAnimationScale = 1.2f; }
    bool IsDoingSingularAction = false;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void Tapped();
    void UpdateEnergyBar();
    bool IsSprinting() const;
    bool IsBoosterGlowNeeded(BoosterType type) const;

    Ref<Text> labelName, labelValue;
    Ref<Image> plate, specialityIcon, actionIconImage;
    Ref<Image> energyBar;
    Ref<Object> warning, droppable, ongoingDraggedAction, cameraIndicator, boosterGlow,
        tutorialGlow;
    Color highColor, middleColor, lowColor, masterColor;
    std::vector<Color> leagueColors; // bronze first

    Kwy::Cyclist* cyclist = nullptr;
    Ref<InGameActionSelectionController> panel;
    float updateTimer = 0, sprintAnimationScale = 1, shownEnergy = 0;
    bool isHovered = false;
};

// The energy of riders and groups has three colours everywhere.
const Color& EnergyColor(float share, const Color& high, const Color& middle, const Color& low);

} // namespace Kwy
