#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Larkvane::UI {

// Shows the player a short message that needs no answer.
class IPopup {
public:
    virtual ~IPopup() = default;
    virtual void Show(const std::string& message) = 0;
    virtual void ShowAndLogError(const std::string& message) = 0;
};

// A message whose box and background play the clip "show" each time.
class PopupFadingAnimation : public Kwy::Component, public IPopup {
public:
    void Show(const std::string& message) override;
    void ShowAndLogError(const std::string& message) override;

protected:
    void Wire(Kwy::Wiring& w) override;

private:
    Kwy::Ref<Kwy::Text> text;
    Kwy::Ref<Kwy::Animator> popupAnimation, popupBackgroundAnimation;
};

} // namespace Larkvane::UI
