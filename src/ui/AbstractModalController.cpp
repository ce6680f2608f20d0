#include "ui/AbstractModalController.h"

#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(AbstractModalController);

namespace {

constexpr float SECONDS_UNTIL_SEEN = 0.4f,
                LONGEST_FRAME = 0.1f; // a popup's first one may take long

// Lies over a popup that has just come, and takes the taps that meant what was there before.
class ArrivalCover : public Component {
protected:
    void OnUpdate() override {
        left -= std::min(RealFrameSeconds(), LONGEST_FRAME);
        if (left <= 0)
            object->Destroy();
    }

private:
    float left = SECONDS_UNTIL_SEEN;
};

} // namespace

void AbstractModalController::Wire(Wiring& w) {
    InteractiveElement::Wire(w);
    WIRE_OPTIONAL(buttonClose, confirmButton, bodyTextMesh, bodyText);
    w.Action("Close", &AbstractModalController::CloseByTap);
    w.Action("onConfirm", &AbstractModalController::onConfirm);
    w.Action("onCancel", &AbstractModalController::onCancel);
}

// A button whose scene file names an action does only that.
void AbstractModalController::OnStart() {
    if (buttonClose && buttonClose->clicked.IsEmpty())
        buttonClose->clicked = Bind([this] { CloseByTap(); });
    if (confirmButton && confirmButton->clicked.IsEmpty())
        confirmButton->clicked = Bind([this] { onConfirm(); });
}

void AbstractModalController::OnEnable() {
    shownIn = App::Current().FrameNumber();
}

void AbstractModalController::OnDisable() {
    hiddenIn = App::Current().FrameNumber();
}

bool AbstractModalController::WasShown() const {
    const std::int64_t now = App::Current().FrameNumber();
    return shownIn < now && (IsActive() || hiddenIn == now);
}

bool AbstractModalController::HeardBack() const {
    if (!BackPressed() || !WasShown())
        return false;
    const auto all = App::Current().FindAll<AbstractModalController>(true);
    return std::ranges::none_of(all, [this](const AbstractModalController* other) {
        return other->HoldsBack() && other->WasShown() && other->shownIn > shownIn;
    });
}

void AbstractModalController::OnUpdate() {
    if (HeardBack() && IsStillOpen() && buttonClose &&
        !RunningLesson::IsMandatoryTutorialInProgress())
        Close();
}

void AbstractModalController::Open() {
    if (bodyTextMesh && !bodyText.empty())
        bodyTextMesh->text = bodyText;
    InteractiveElement::Open();
}

void AbstractModalController::TransitionIn() {
    object->MoveToFront(); // the newest popup lies on top
    InteractiveElement::TransitionIn();
    if (!HoldsBack())
        return;
    Object& cover = object->AddChild("ArrivalCover");
    cover.FillParent();
    cover.Add<Image>().color.a = 0;
    cover.Add<ArrivalCover>();
}

void AbstractModalController::CloseByTap() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    Close();
}

// Both call copies, since a callback may fill and open this very popup again.

void AbstractModalController::onConfirm() {
    const Callback<> callback = confirmCallback;
    CloseByTap();
    callback();
}

void AbstractModalController::onCancel() {
    const Callback<> callback = cancelCallback;
    CloseByTap();
    callback();
}

} // namespace Kwy
