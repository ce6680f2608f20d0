#include "online/ConsentPopups.h"

#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/GDPRService.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(GDPRPopup);
REGISTER_COMPONENT(DownloadInfoPopup);
REGISTER_COMPONENT(GDPRProvidersPopup);
REGISTER_COMPONENT(ConsentPopup);

namespace {

IGDPRService& Consent() {
    return *ServiceLocator::Instance().GDPR;
}

Analytics& Statistics() {
    return *Phone::Current().analytics;
}

std::string TextOf(const std::string& id) {
    return App::Current().TextOf(id);
}

} // namespace

bool IsSet(const char* textId) {
    return Length(TextOf(textId)) > 3;
}

void TermsPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE_OPTIONAL(termsButton);
    w.Action("TermsOfServiceTapped", &TermsPopup::TermsOfServiceTapped);
}

void TermsPopup::OnCreate() {
    if (termsButton)
        termsButton->SetActive(IsSet(TERMS_LINK));
}

void TermsPopup::TermsOfServiceTapped() {
    Phone::Current().device->OpenAddress(TextOf(TERMS_LINK));
}

void TermsPopup::TransitionOut(UIManager::IInteractiveElement*, const Callbacks&) {
    Disable();
}

// --- The first start

void GDPRPopup::Wire(Wiring& w) {
    TermsPopup::Wire(w);
    w.Action("AcceptTapped", &GDPRPopup::AcceptTapped);
    w.Action("DeclineTapped", &GDPRPopup::DeclineTapped);
}

void GDPRPopup::OnStart() {
    AbstractModalController::OnStart();
    if (Consent().IsGDPRQuestionAsked())
        Finish();
}

void GDPRPopup::AcceptTapped() {
    Consent().SetAllAccepted();
    Statistics().Design("FTUE:OT1:app_start");
    Statistics().Design("FTUE:OT1:cgu_accepted");
    Finish();
}

void GDPRPopup::DeclineTapped() {
    Consent().SetAllDeclined();
    Finish();
}

void GDPRPopup::Finish() {
    answered();
    Close();
}

// --- The notice of a download

static constexpr const char* DOWNLOAD_ACCEPTED_KEY = "DOWNLOAD_INFO_AGREE";

void DownloadInfoPopup::Wire(Wiring& w) {
    TermsPopup::Wire(w);
    w.Action("AcceptTapped", &DownloadInfoPopup::AcceptTapped);
    w.Action("DeclineTapped", &DownloadInfoPopup::DeclineTapped);
}

void DownloadInfoPopup::OnStart() {
    AbstractModalController::OnStart();
    if (!Globals::SHOW_DOWNLOAD_INFO_POPUP_ON_FIST_LAUNCH ||
        Phone::Current().preferences->Has(DOWNLOAD_ACCEPTED_KEY))
        Finish();
}

void DownloadInfoPopup::AcceptTapped() {
    Phone::Current().preferences->SetNumber(DOWNLOAD_ACCEPTED_KEY, 1);
    Finish();
}

void DownloadInfoPopup::DeclineTapped() {
    App::Current().Quit();
}

void DownloadInfoPopup::Finish() {
    answered();
    Close();
}

// --- The switches

void GDPRProvidersPopup::Wire(Wiring& w) {
    TermsPopup::Wire(w);
    WIRE(checkboxesAccepted, checkboxesDeclined, checkboxesLabels);
    w.Action("CheckboxTapped", &GDPRProvidersPopup::CheckboxTapped);
}

void GDPRProvidersPopup::OnEnable() {
    AbstractModalController::OnEnable();
    Refresh();
}

void GDPRProvidersPopup::CheckboxTapped(std::string row) {
    const auto service = GDPRDependantServices(ParseInt(row));
    if (Consent().IsAccepted(service))
        Consent().SetDeclined(service);
    else
        Consent().SetAccepted(service);
    Refresh();
}

void GDPRProvidersPopup::Refresh() {
    const std::size_t rows =
        std::min({checkboxesAccepted.size(), checkboxesDeclined.size(), checkboxesLabels.size()});
    for (std::size_t i = 0; i < rows; ++i) {
        const auto service = GDPRDependantServices(i);
        checkboxesAccepted[i]->SetActive(Consent().IsAccepted(service));
        checkboxesDeclined[i]->SetActive(!Consent().IsAccepted(service));
        checkboxesLabels[i]->text =
            i < GDPR_SERVICES ? TextOf(std::string("ID_GDPR_POPUP_") + NameOf(service)) : "";
    }
}

// --- Before the social network

void ConsentPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(title, description1, description2, description3, acceptLabel, declineLabel);
    w.Action("AgreeTapped", &ConsentPopup::AgreeTapped);
    w.Action("DeclineTapped", &ConsentPopup::DeclineTapped);
}

void ConsentPopup::Setup(Callback<> callbackAgree, Callback<> callbackDecline) {
    agreed = std::move(callbackAgree);
    declined = std::move(callbackDecline);
    const auto write = [](Text& label, const char* ending) {
        label.text = TextOf(std::string("ID_GDPR_CONSENT_BEFORE_FACEBOOK_") + ending);
    };
    write(*title, "TITLE");
    write(*acceptLabel, "AGREE");
    write(*declineLabel, "DECLINE");
    write(*description1, "DESCRIPTION_1");
    write(*description3, "DESCRIPTION_6");
    description2->text = TextOf("ID_GDPR_CONSENT_BEFORE_FACEBOOK_DESCRIPTION_2") + "\n\n" +
                         TextOf("ID_GDPR_CONSENT_BEFORE_FACEBOOK_DESCRIPTION_3") + "\n\n" +
                         TextOf("ID_GDPR_CONSENT_BEFORE_FACEBOOK_DESCRIPTION_4") + "\n" +
                         TextOf("ID_GDPR_CONSENT_BEFORE_FACEBOOK_DESCRIPTION_5") + "\n\n" +
                         TextOf("ID_LOGIN_FB_CONNECT_DESC");
    Open();
    Statistics().Design("GDPR:BeforeFBConnect:PopupOpen");
}

void ConsentPopup::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        DeclineTapped();
}

void ConsentPopup::AgreeTapped() {
    Close();
    Consent().SetAccepted(GDPRDependantServices::FACEBOOK);
    Statistics().Design("GDPR:BeforeFBConnect:Agreed");
    agreed();
}

void ConsentPopup::DeclineTapped() {
    Close();
    Statistics().Design("GDPR:BeforeFBConnect:Declined");
    declined();
}

} // namespace Kwy
