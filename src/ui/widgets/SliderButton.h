#pragma once

#include "ui/widgets/TwoStatesButton.h"

namespace Kwy {

class DraggedPanel;

enum class SliderState { ENABLED, DISABLED, NONE };

// A tab: it shows whether its page is the current one, and a tap leads there. Without a panel it is
// a plain switch with two looks.
class SliderButton : public TwoStatesButton {
public:
    int id = 0; // of its page
    Ref<DraggedPanel> draggedPanel;
    float contentPercent = 0; // how far its page is scrolled
    SliderState currentState = SliderState::NONE;
    bool scrollable = false, moving = false;

    // Each look is an object of its own. Without them the picture of the button turns grey and
    // white.
    bool applyTweenColor = true;
    Ref<Object> imgActive, imgUnactive, imgEnable, icoWhite, icoBlack;
    Ref<Text> label;
    Color activeColor, deactiveColor;

    virtual void Build(int id, DraggedPanel& panel);
    virtual void Slide();
    virtual void UpdateContentValue(float value) { contentPercent = value; }

    void Enable() override;
    void Disable() override;
    void Reset() override;
    void ActiveTab() override;
    void InactiveTab() override;
    void DeactiveTab() override;
    void ForceReset() { ActiveTab(); }

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

private:
    void FindParts();
    void Highlight(bool highlighted);
    void FadeTo(const Color& color);
    void ShowLook(const Ref<Object>& ground, const Ref<Object>& icon, const Color& caption);
    void ShowUnchosen();
    Ref<Animator> animator;
};

// The tab of a page that is wider than the screen: a bar whose handle shows how far it is scrolled,
// and scrolls it.
class SubScrollBar : public SliderButton {
public:
    Ref<ScrollBar> scrollbar;
    Ref<Image> handle;

    void Enable() override;
    void Disable() override;
    void UpdateContentValue(float value) override;
    void Slide() override {} // the bar itself leads there

    void OnSelect() { moving = true; }
    void OnPointerDown() { moving = true; }
    void OnPointerEnter() {}
    void OnPointerExit() { moving = false; }

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void FadeHandle(float opacity);
};

} // namespace Kwy
