#include "ui/widgets/SliderButton.h"

#include "base/Log.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/widgets/DraggedPanel.h"

namespace Kwy {

REGISTER_COMPONENT(SliderButton);
REGISTER_COMPONENT(SubScrollBar);

namespace {

constexpr float COLOR_SECONDS = 0.5f, HANDLE_SECONDS = 0.2f;
constexpr Color CHOSEN{1, 1, 1, 1}, OTHER{0.5f, 0.5f, 0.5f, 1};

} // namespace

void SliderButton::Wire(Wiring& w) {
    TwoStatesButton::Wire(w);
    WIRE_OPTIONAL(applyTweenColor, imgActive, imgUnactive, imgEnable, icoWhite, icoBlack, label,
                  activeColor, deactiveColor);
}

void SliderButton::OnStart() {
    currentState = SliderState::NONE;
    FindParts();
    if (button)
        button->clicked.Add(Bind([this] { Slide(); }));
}

void SliderButton::FindParts() {
    if (!button)
        button = object->Get<Button>();
    if (!animator)
        animator = object->Get<Animator>();
}

void SliderButton::Build(int page, DraggedPanel& panel) {
    id = page;
    draggedPanel = &panel;
    FindParts();
}

void SliderButton::Slide() {
    if (draggedPanel)
        draggedPanel->GoTo(id);
}

void SliderButton::Highlight(bool highlighted) {
    if (!animator || !animator->IsInitialised())
        return;
    animator->SetBool("Highlighted", highlighted);
    animator->SetBool("Normal", !highlighted);
}

void SliderButton::FadeTo(const Color& color) {
    if (applyTweenColor && button)
        Tween::Field(*button, button->color, color, COLOR_SECONDS).InRealTime();
}

void SliderButton::ShowLook(const Ref<Object>& ground, const Ref<Object>& icon,
                            const Color& caption) {
    for (const Ref<Object>& one : {imgActive, imgUnactive, imgEnable})
        if (one)
            one->SetActive(one == ground);
    for (const Ref<Object>& one : {icoWhite, icoBlack})
        if (one)
            one->SetActive(one == icon);
    if (label)
        label->color = caption;
}

// Icons and caption stay as they are.
void SliderButton::ShowUnchosen() {
    imgActive->SetActive(false);
    if (imgUnactive)
        imgUnactive->SetActive(true);
}

void SliderButton::Enable() {
    TwoStatesButton::Enable();
    Highlight(true);
    if (currentState == SliderState::ENABLED)
        return;
    currentState = SliderState::ENABLED;
    if (!imgActive)
        return FadeTo(CHOSEN);
    ShowLook(imgActive, icoBlack, deactiveColor);
}

void SliderButton::Disable() {
    TwoStatesButton::Disable();
    Highlight(false);
    if (currentState == SliderState::DISABLED)
        return;
    currentState = SliderState::DISABLED;
    if (!imgActive)
        return FadeTo(OTHER);
    ShowUnchosen();
}

void SliderButton::Reset() {
    TwoStatesButton::Reset();
    currentState = SliderState::NONE;
    if (imgActive)
        ShowUnchosen();
    if (animator && animator->IsInitialised()) {
        animator->SetBool("Normal", true);
        animator->CrossFade("Normal", 0);
    }
}

void SliderButton::ActiveTab() {
    TwoStatesButton::ActiveTab();
    currentState = SliderState::NONE;
    ShowLook(imgEnable, icoWhite, activeColor);
}

void SliderButton::InactiveTab() {
    currentState = SliderState::NONE;
    ShowLook(imgUnactive, icoWhite, activeColor);
}

void SliderButton::DeactiveTab() {
    TwoStatesButton::DeactiveTab();
    Log::Info("DeactiveTab");
    ShowLook(imgUnactive, icoBlack, deactiveColor);
}

void SubScrollBar::Wire(Wiring& w) {
    SliderButton::Wire(w);
    WIRE(scrollbar, handle);
}

void SubScrollBar::OnStart() {
    moving = false;
    scrollable = true;
    if (handle)
        handle->object->opacity = 0;
    currentState = SliderState::DISABLED;
    active = false;
    if (!scrollbar)
        return;
    scrollbar->pointerDown.Add(Bind([this] { OnPointerDown(); }));
    scrollbar->pointerExit.Add(Bind([this] { OnPointerExit(); }));
    // A finger that is lifted has left the bar too.
    scrollbar->selected.Add(Bind([this] { OnPointerExit(); }));
}

void SubScrollBar::FadeHandle(float opacity) {
    if (handle)
        Tween::Opacity(*handle->object, opacity, HANDLE_SECONDS).InRealTime();
}

void SubScrollBar::Enable() {
    active = true;
    if (currentState == SliderState::ENABLED)
        return;
    currentState = SliderState::ENABLED;
    FadeHandle(1);
}

void SubScrollBar::Disable() {
    active = false;
    if (currentState == SliderState::DISABLED)
        return;
    currentState = SliderState::DISABLED;
    FadeHandle(0);
}

void SubScrollBar::UpdateContentValue(float value) {
    contentPercent = value;
    if (value > 0 && scrollbar)
        scrollbar->value = value;
}

void SubScrollBar::OnUpdate() {
    if (!moving || !scrollbar)
        return;
    if (!draggedPanel) {
        Log::Warning("draggerPanel or ID not setted");
        return;
    }
    draggedPanel->GoTo(id, scrollbar->value);
    Enable();
}

} // namespace Kwy
