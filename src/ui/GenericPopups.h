#pragma once

#include "ui/AbstractModalController.h"

#include <cstdint>
#include <string>
#include <vector>

// The popups that any feature fills with its own words.
namespace Kwy {

// A question with one answer or two:
//
//     ScreenManager::Instance()->ConfirmModal()->Setup(
//         title, question, yes, no, Bind([this](bool confirmed) { ... }));
//
// Closing it with "back" is no answer, so the callback is not called.
class GenericConfirmationPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "GenericConfirmModal";

    struct Looks {
        bool showCancelButton = true;
        bool showCloseButton = false;
        bool confirmationOnWholePopup = false; // a tap anywhere confirms
        bool showPersonImage = false;
    };
    void Setup(const std::string& title, const std::string& description,
               const std::string& confirmText, const std::string& cancelText,
               Callback<void(bool)> confirmation, const Looks& looks);
    void Setup(const std::string& title, const std::string& description,
               const std::string& confirmText, const std::string& cancelText,
               Callback<void(bool)> confirmation, bool showCancelButton = true,
               bool showCloseButton = false, bool confirmationOnWholePopup = false,
               bool showPersonImage = false) {
        Setup(title, description, confirmText, cancelText, std::move(confirmation),
              Looks{showCancelButton, showCloseButton, confirmationOnWholePopup, showPersonImage});
    }
    void CustomConfirm();
    void CustomCancel();
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> Title, Description, ConfirmButtonLabel, CancelButtonLabel;
    std::vector<Ref<Object>> confirmButtonInWholePopup;
    Ref<Object> closeButtonInCorner, image;
    Callback<void(bool)> customConfirmationCallback;
};

// Something to know, with one button. The callback runs however it is closed.
class GenericInformationPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "GenericInformationPopupModal";
    void Setup(const std::string& title, const std::string& description,
               const std::string& confirmText, Callback<> callback);
    void SetAdditionalTextLabel(const std::string& text); // small print, such as a server's error
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> Title, Description, ConfirmButtonLabel, additionalTextLabel;
    Callback<> callback;
};

// A message that goes by itself.
class DisappearingMessageModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "DisappearingMessageModal";
    void Setup(const std::string& message);
    bool HoldsBack() const override { return false; }

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;

private:
    void Restart();
    void HideModal();

    Ref<Text> Message;
    Ref<Object> Container;
    float timeOfVisibility = 2.5f, animationTime = 0.3f; // seconds
    TaskHandle hiding;
};

// Too little room on the device for what must be downloaded.
class NoSpaceAvailableModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "NoSpaceAvailableModal";

    using AbstractModalController::Open;
    void Init(std::uint64_t bytesNeeded, std::uint64_t bytesAvailable);
    void Open(std::uint64_t bytesNeeded, std::uint64_t bytesAvailable);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> NeedSpaceLabel;
};

} // namespace Kwy
