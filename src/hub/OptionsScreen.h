#pragma once

#include "ui/AbstractScreen.h"

namespace Kwy {

class SliderButton;

// The options: sound, notifications, the team's name, logins, and the ways to news and help.
class OptionsScreen : public AbstractScreen {
public:
    void TransitionIn() override;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    void ToggleSFX();
    void ToggleMusic();
    void ToggleNotifications();
    void ChangeTeamNameTapped();
    void ContactUsButtonTapped();
    void ButtonNewsTapped();
    void ButtonFAQTapped();
    void ButtonPrivacyPolicyTapped();
    void ShowPrivacy();
    void OnFacebookLogin();
    void ConnectFacebook();
    void RefreshLoggedState();
    void AppleLoginButtonTapped();
    void AppleLoginFailed(const ErrorPtr& error);
    void OfferOtherTeam();
    void SetAppleButton();
    void CheckCredentialStatus();

    Ref<SliderButton> ButtonSFX, ButtonMusic, ButtonNotifications;
    Ref<Text> teamName, LabelProfileId;
    Ref<Object> changeTeamNameButtonParent, changeTeamNameDisabledState;
    Ref<Object> FBLogInContainer, FBLoggedContainer;
    Ref<Image> AvatarImage;
    Ref<Text> LabelName;
    Ref<Object> appleRow, AppleButtonLogin, AppleButtonLogout, riders;
    Ref<Object> contactUs, buttonNews, buttonFAQ, buttonTerms, messageBox, privacyButton;
};

} // namespace Kwy
