#pragma once

#include "ui/InteractiveElement.h"

#include <cstdint>
#include <string>

namespace Kwy {

// The base of all popups that the player answers or closes. Back closes those that have a close
// button.
class AbstractModalController : public InteractiveElement {
public:
    void Open() override;
    void TransitionIn() override;
    virtual void onConfirm();
    virtual void onCancel();
    void SetBodyText(std::string text) { bodyText = std::move(text); } // seen from the next Open on

    // Whether it was there when this frame began.
    bool WasShown() const;
    // Whether "back" was pressed, and meant this popup: the newest of those that were there.
    bool HeardBack() const;
    virtual bool HoldsBack() const { return true; } // off for messages that go by themselves

    // Both run right after Close(), while the popup still disappears. The close button alone runs
    // neither.
    Callback<> confirmCallback, cancelCallback;
    Ref<Button> buttonClose, confirmButton;
    Ref<Text> bodyTextMesh;

protected:
    void Wire(Wiring& w) override; // the actions "Close", "onConfirm" and "onCancel"
    void OnStart() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void CloseByTap();

    std::string bodyText;
    std::int64_t shownIn = 0, hiddenIn = 0; // numbers of frames
};

} // namespace Kwy
