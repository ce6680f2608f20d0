#include "ui/GenericPopups.h"

#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "runtime/Helpers.h"

namespace Kwy {

REGISTER_COMPONENT(GenericConfirmationPopup);
REGISTER_COMPONENT(GenericInformationPopup);
REGISTER_COMPONENT(DisappearingMessageModal);
REGISTER_COMPONENT(NoSpaceAvailableModalController);

static void Write(const Ref<Text>& label, const std::string& text) {
    if (label)
        label->text = text;
}

// --- The question

void GenericConfirmationPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE_OPTIONAL(Title, Description, ConfirmButtonLabel, CancelButtonLabel,
                  confirmButtonInWholePopup, closeButtonInCorner, image);
    w.Action("CustomConfirm", &GenericConfirmationPopup::CustomConfirm);
    w.Action("CustomCancel", &GenericConfirmationPopup::CustomCancel);
}

void GenericConfirmationPopup::Setup(const std::string& title, const std::string& description,
                                     const std::string& confirmText, const std::string& cancelText,
                                     Callback<void(bool)> confirmation, const Looks& looks) {
    Write(Title, title);
    Write(Description, description);
    Write(ConfirmButtonLabel, confirmText);
    Write(CancelButtonLabel, cancelText);
    customConfirmationCallback = std::move(confirmation);
    if (buttonClose)
        buttonClose->object->SetActive(looks.showCancelButton);
    if (closeButtonInCorner)
        closeButtonInCorner->SetActive(looks.showCloseButton);
    for (const Ref<Object>& area : confirmButtonInWholePopup)
        if (area)
            area->SetActive(looks.confirmationOnWholePopup);
    if (image)
        image->SetActive(looks.showPersonImage);
    Open();
}

void GenericConfirmationPopup::CustomConfirm() {
    const Callback<void(bool)> answer = customConfirmationCallback;
    onConfirm();
    answer(true);
}

void GenericConfirmationPopup::CustomCancel() {
    const Callback<void(bool)> answer = customConfirmationCallback;
    onCancel();
    answer(false);
}

void GenericConfirmationPopup::TransitionOut(UIManager::IInteractiveElement*, const Callbacks&) {
    Disable();
}

// --- The message with a button

void GenericInformationPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(Title, Description, ConfirmButtonLabel);
    WIRE_OPTIONAL(additionalTextLabel);
}

void GenericInformationPopup::Setup(const std::string& title, const std::string& description,
                                    const std::string& confirmText, Callback<> whenClosed) {
    Write(Title, title);
    Write(Description, description);
    Write(ConfirmButtonLabel, confirmText);
    callback = std::move(whenClosed);
    Open();
}

void GenericInformationPopup::SetAdditionalTextLabel(const std::string& text) {
    Write(additionalTextLabel, EscapeMarkup(text));
}

void GenericInformationPopup::TransitionOut(UIManager::IInteractiveElement*, const Callbacks&) {
    opened = false;
    const Callback<> whenClosed = callback;
    whenClosed();
    if (!opened) // it may show the next message already
        Disable();
}

// --- The message that goes by itself

void DisappearingMessageModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(Message, Container);
    WIRE_OPTIONAL(timeOfVisibility, animationTime);
}

void DisappearingMessageModal::Setup(const std::string& message) {
    Message->text = message;
    Open();
    Restart(); // also when the message before it was still there
}

void DisappearingMessageModal::OnEnable() {
    AbstractModalController::OnEnable();
    Restart();
}

void DisappearingMessageModal::Restart() {
    hiding.Stop();
    Tween::StopAll(*Container);
    Container->SetScale(1);
    Container->opacity = 1;
    hiding = After(timeOfVisibility, Bind([this] { HideModal(); }));
}

void DisappearingMessageModal::HideModal() {
    Tween::Opacity(*Container, 0, animationTime).OnEnd(Bind([this] { Close(); }));
}

// --- The full device

void NoSpaceAvailableModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(NeedSpaceLabel);
}

void NoSpaceAvailableModalController::Init(std::uint64_t bytesNeeded,
                                           std::uint64_t bytesAvailable) {
    const auto marked = [](std::uint64_t bytes) {
        return "<color=sun>" + Helpers::FormatFileSize(bytes) + "</color>";
    };
    NeedSpaceLabel->text = Format(App::Current().TextOf("ID_NO_SPACE_POPUP_DESC_2"),
                                  {marked(bytesNeeded), marked(bytesAvailable)});
}

void NoSpaceAvailableModalController::Open(std::uint64_t bytesNeeded,
                                           std::uint64_t bytesAvailable) {
    Init(bytesNeeded, bytesAvailable);
    Open();
}

} // namespace Kwy
