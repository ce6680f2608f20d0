#include "engine/App.h"
#include "engine/Wiring.h"
#include "runtime/Helpers.h"
#include "ui/AbstractScreen.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

#include <string>

namespace Kwy {

constexpr const char* QUESTION =
    "The peloton is two minutes behind. Do you want to send your climber up the road alone?";

// Opens the popups that all features can use, with each of their options.
class GalleryPopups : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        w.Action("Ask", &GalleryPopups::Ask);
        w.Action("AskTwice", &GalleryPopups::AskTwice);
        w.Action("Inform", &GalleryPopups::Inform);
        w.Action("Report", &GalleryPopups::Report);
        w.Action("ReportFullDevice", &GalleryPopups::ReportFullDevice);
        w.Action("Wait", &GalleryPopups::Wait);
    }

private:
    // The options of the question beside its main button: "cancel close anywhere person".
    void Ask(std::string options) {
        const auto has = [&](const char* option) {
            return options.find(option) != std::string::npos;
        };
        screenManager->ConfirmModal()->Setup(
            "ATTACK NOW?", QUESTION, "ATTACK", "WAIT",
            Bind([this](bool confirmed) { Say(confirmed ? "He attacks!" : "He waits."); }),
            has("cancel"), has("close"), has("anywhere"), has("person"));
    }

    void AskTwice() {
        screenManager->ConfirmModal()->Setup(
            "FIRST QUESTION", "The answer leads to a second question in the same popup.", "GO ON",
            "STOP", Bind([this](bool confirmed) {
                if (confirmed)
                    Ask("cancel");
            }));
    }

    void Inform() {
        const Ref<GenericInformationPopup> popup = screenManager->InfoModal();
        popup->SetAdditionalTextLabel("Code 42 <from a server>");
        popup->Setup("RAIN AHEAD", "The descent will be slippery. Your team takes it easy.", "OK",
                     Bind([this] { Say("Closed, however it was."); }));
    }

    void Report() {
        Say("One rider has a flat tire.");
        After(1, Bind([this] { Say("The team car is there: he is back on the road."); }));
    }

    void ReportFullDevice() {
        if (const auto popup = ModalManager::Find<NoSpaceAvailableModalController>())
            popup->Open(734'003'200, 12'582'912);
    }

    void Wait() {
        if (const auto popup = ModalManager::Find<AbstractModalController>("WaitingModal")) {
            popup->TransitionIn();
            App::Current().Runner().After(
                2, popup->Bind([popup] { popup->TransitionOut(nullptr, {}); }));
        }
    }

    void Say(const std::string& message) {
        if (const auto popup = ModalManager::Find<DisappearingMessageModal>())
            popup->Setup(message);
    }
};

REGISTER_COMPONENT(GalleryPopups);

} // namespace Kwy
