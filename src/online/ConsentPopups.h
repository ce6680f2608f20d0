#pragma once

#include "ui/AbstractModalController.h"

#include <string>
#include <vector>

// The questions that decide which services learn something about the player.
namespace Kwy {

// Whether the table has more for this id than a dash or the like. Buttons that lead to an address
// are hidden without one.
bool IsSet(const char* textId);
inline constexpr const char* TERMS_LINK = "ID_TERMS_OF_SERVICE_LINK";

// A popup that is there at once, and gone at once. The terms of the game are behind a button, where
// they have a page.
class TermsPopup : public AbstractModalController {
public:
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    void TermsOfServiceTapped();

    Ref<Object> termsButton;
};

// The question at the first start: it allows all services or none.
class GDPRPopup : public TermsPopup {
public:
    static constexpr const char* FILE = "GDPRPopupModal";
    Callback<> answered; // runs at once where the answer is known

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

private:
    void AcceptTapped();
    void DeclineTapped();
    void Finish();
};

// What the game is about to download, before it does.
class DownloadInfoPopup : public TermsPopup {
public:
    static constexpr const char* FILE = "DownloadInfoPopupModal";
    Callback<> answered;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

private:
    void AcceptTapped();
    void DeclineTapped();
    void Finish();
};

// One switch for each service, to look at and change at any time.
class GDPRProvidersPopup : public TermsPopup {
protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;

private:
    void CheckboxTapped(std::string row);
    void Refresh();

    std::vector<Ref<Object>> checkboxesAccepted, checkboxesDeclined;
    std::vector<Ref<Text>> checkboxesLabels;
};

// What connecting with the social network means, before it happens.
class ConsentPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "FacebookConsentPopupModal";
    void Setup(Callback<> callbackAgree, Callback<> callbackDecline);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void AgreeTapped();
    void DeclineTapped();

    Ref<Text> title, description1, description2, description3, acceptLabel, declineLabel;
    Callback<> agreed, declined;
};

} // namespace Kwy
