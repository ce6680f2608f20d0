#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Input.h"
#include "engine/Names.h"

#include <memory>

namespace Kwy {

class InGameActionSelectionController;
class Picture;

// A card of the action panel. Tapped it gives its action to the whole team, dragged onto a name to
// that rider alone.
class InGameActionButton : public Component, public TouchTarget {
public:
    static constexpr const char* CARD_PICTURES = "generic-action-card-assets";
    static constexpr float BUTTON_WIDTH = 240, BUTTON_Y_POS = 40;
    static float GetPosX(float positionIndex, int count) {
        return (positionIndex - float(count - 1) / 2) * BUTTON_WIDTH;
    }

    void Setup(InGameActionSelectionController& newPanel, CyclistActionType newAction);
    void Build(bool aloneInGroup, bool canActionBeImpossibleSoon);
    // Up into its slot, or down out of the picture.
    void AssignPositionAndShow(float index, int count, bool show, bool immediate = false);
    CyclistActionType Action() const { return action; }
    bool IsVisible() const { return shown; }

    bool TakesDrags(Vector2) const override { return IsDragEnabled(); }
    void OnPointerDown(const Touch& touch) override;
    void OnPointerUp(const Touch& touch) override;
    void OnTap(const Touch& touch) override;
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

protected:
    void Wire(Wiring& w) override;
    void OnLateUpdate() override;

private:
    bool IsDragEnabled() const;
    void Move(float seconds);
    void ShowWarning(float seconds);

    Ref<Text> Label;
    Ref<Image> ActionIcon, BackgroundLeft, BackgroundRight;
    Ref<Object> BackgroundPartForIndividualActions, pressable;
    Color defaultTextColor, warningTextColor;

    Ref<InGameActionSelectionController> panel;
    CyclistActionType action = CyclistActionType::RECOVER_TRY_TO_FINISH_THE_STAGE;
    bool shown = false, canActionBeImpossibleSoon = false, isPressedLong = false;
    float positionIndex = 0;
    Vector2 nameSize;
    int currentButtonsCount = 6;
    float clickedTimer = 0;         // it stays up for a moment after a tap
    float showDragObjectTimer = -1; // until a long press becomes a drag
    float linesColorTimer = 0;
    float hiddenTimer = 0;
};

} // namespace Kwy
