#include "hub/OptionsScreen.h"

#include "app/startup/LoginScreen.h"
#include "base/Log.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/AccountFlowManager.h"
#include "online/ConsentPopups.h"
#include "online/CredentialSources.h"
#include "online/FacebookManager.h"
#include "online/LoginFlow.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/SoundManager.h"
#include "ui/GenericPopups.h"
#include "ui/widgets/SliderButton.h"

namespace Kwy {

REGISTER_COMPONENT(OptionsScreen);

constexpr const char* NEWS_LINK = "ID_OPTIONS_SCREEN_NEWS_LINK";
constexpr const char* FAQ_LINK = "ID_OPTIONS_SCREEN_FAQ_LINK";
constexpr const char* PRIVACY_POPUP = "GDPRProvidersPopupModal";

void OptionsScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(ButtonSFX, ButtonMusic, ButtonNotifications, teamName, LabelProfileId,
         changeTeamNameButtonParent, changeTeamNameDisabledState, contactUs, buttonNews, buttonFAQ,
         buttonTerms, messageBox, privacyButton, FBLogInContainer, FBLoggedContainer, AvatarImage,
         LabelName, appleRow, AppleButtonLogin, AppleButtonLogout, riders);
    w.Action("ToggleSFX", &OptionsScreen::ToggleSFX);
    w.Action("ToggleMusic", &OptionsScreen::ToggleMusic);
    w.Action("ToggleNotifications", &OptionsScreen::ToggleNotifications);
    w.Action("ChangeTeamNameTapped", &OptionsScreen::ChangeTeamNameTapped);
    w.Action("ContactUsButtonTapped", &OptionsScreen::ContactUsButtonTapped);
    w.Action("ButtonNewsTapped", &OptionsScreen::ButtonNewsTapped);
    w.Action("ButtonFAQTapped", &OptionsScreen::ButtonFAQTapped);
    w.Action("ButtonPrivacyPolicyTapped", &OptionsScreen::ButtonPrivacyPolicyTapped);
    w.Action("ShowPrivacy", &OptionsScreen::ShowPrivacy);
    w.Action("OnFacebookLogin", &OptionsScreen::OnFacebookLogin);
    w.Action("AppleLoginButtonTapped", &OptionsScreen::AppleLoginButtonTapped);
}

static void Select() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
}

static void Show(SliderButton& button, bool on) {
    if (on)
        button.Enable();
    else
        button.Disable();
}

void OptionsScreen::OnCreate() {
    contactUs->SetActive(!Globals::LARKVANE_CONTACT_MAIL().empty());
    buttonNews->SetActive(IsSet(NEWS_LINK));
    buttonFAQ->SetActive(IsSet(FAQ_LINK));
    buttonTerms->SetActive(IsSet(TERMS_LINK));
    messageBox->SetActive(IsSet("ID_OPTIONS_SCREEN_MESSAGE_BOX"));
    privacyButton->SetActive(Template::Exists(PRIVACY_POPUP));
}

void OptionsScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    const PlayerProfile& profile = PlayerProfile::Instance();
    for (SliderButton* button : {ButtonSFX.Get(), ButtonMusic.Get(), ButtonNotifications.Get()})
        button->Reset();
    Show(*ButtonSFX, SoundManager::Instance().SoundOn());
    Show(*ButtonMusic, SoundManager::Instance().MusicOn());
    if (!profile.IsLoaded())
        return;
    Show(*ButtonNotifications, PlayerState().PushNotificationsOn());
    changeTeamNameDisabledState->SetActive(profile.WasNameChanged());
    changeTeamNameButtonParent->SetActive(!profile.WasNameChanged());
    teamName->text = profile.UniqueTeamName();
    RefreshLoggedState();
}

// Switches. Each takes effect at once, so the tap that turns the sounds off makes none.

void OptionsScreen::ToggleSFX() {
    SoundManager& sounds = SoundManager::Instance();
    Show(*ButtonSFX, !sounds.SoundOn());
    sounds.SetSoundOn(!sounds.SoundOn());
    Select();
}

void OptionsScreen::ToggleMusic() {
    SoundManager& sounds = SoundManager::Instance();
    Select();
    Show(*ButtonMusic, !sounds.MusicOn());
    sounds.SetMusicOn(!sounds.MusicOn());
}

void OptionsScreen::ToggleNotifications() {
    Player::PlayerStateData& player = PlayerState();
    Show(*ButtonNotifications, !player.PushNotificationsOn());
    player.SetPushNotificationsOn(!player.PushNotificationsOn());
    PlayerProfile::Instance().SavePlayerStateData();
    Select();
}

// --- Name and messages

void OptionsScreen::ChangeTeamNameTapped() {
    if (const auto menu = KWYScreenManager::Instance();
        menu && !PlayerProfile::Instance().WasNameChanged())
        menu->GoToTeamNameChangeScreen();
}

void OptionsScreen::ContactUsButtonTapped() {
    const std::string team = PlayerProfile::Instance().UniqueTeamName();
    screenManager->InfoModal()->Setup(
        Localized("ID_CONTACT_US"),
        Localized("ID_CONTACT_US_DESCRIPTION",
                  {"\n<color=asphalt-6>" + EscapeMarkup(team) + "</color>"}),
        Localized("ID_LOGIN_OK_BTN"), Bind([team] {
            Phone::Current().device->WriteMail(Globals::LARKVANE_CONTACT_MAIL(),
                                               "KWY - " + Localized("ID_CONTACT_US") + " - " + team,
                                               "");
        }));
}

void OptionsScreen::ButtonNewsTapped() {
    Phone::Current().device->OpenAddress(Localized(NEWS_LINK));
}

void OptionsScreen::ButtonFAQTapped() {
    Phone::Current().device->OpenAddress(Localized(FAQ_LINK));
}

void OptionsScreen::ButtonPrivacyPolicyTapped() {
    Phone::Current().device->OpenAddress(Localized(TERMS_LINK));
}

void OptionsScreen::ShowPrivacy() {
    Select();
    screenManager->OpenInteractiveElement(screenManager->getElement(PRIVACY_POPUP));
}

// --- The social network. The connection can only be ended on the network's own pages

void OptionsScreen::RefreshLoggedState() {
    const PlayerProfile& profile = PlayerProfile::Instance();
    const FacebookManager& network = FacebookManager::Instance();
    if (screenManager->LoadingScreen)
        screenManager->LoadingScreen->SetActive(false);
    const bool isLinked = network.IsLoggedIn() || profile.WasFacebookLinked();
    FBLogInContainer->SetActive(!isLinked);
    FBLoggedContainer->SetActive(isLinked);
    LabelName->text = network.GetUserName();
    if (const PicturePtr picture = network.GetProfilePicture())
        AvatarImage->sprite = picture;
    LabelProfileId->text = "ID: " + profile.GetProfile()->Id.value_or("");
    SetAppleButton();
    CheckCredentialStatus();
}

void OptionsScreen::OnFacebookLogin() {
    Select();
    const Ref<Kwy::ConsentPopup> consent = screenManager->ConsentPopup();
    if (consent && !FacebookManager::Instance().IsLoggedIn())
        consent->Setup(Bind([this] { ConnectFacebook(); }), {});
}

void OptionsScreen::ConnectFacebook() {
    Select();
    if (screenManager->LoadingScreen)
        screenManager->LoadingScreen->SetActive(true);
    Account::AccountFlowManager::Instance().AttachFacebook(
        screenManager->LoadingScreen, Bind([] { LoginScreen::ReloadGame(); }),
        Bind([this](ErrorPtr error) {
            if (IsA<Larkvane::Authentication::AuthenticationCanceled>(error)) {
                RefreshLoggedState();
                return; // no error: the player has changed his mind
            }
            if (const auto menu = KWYScreenManager::Instance())
                menu->ShowServerErrorPopup();
            RefreshLoggedState();
            Log::Error("[OptionScreen] Can't check if FB account created: " +
                       (error ? error->Message() : ""));
        }),
        false);
}

// --- Sign in with Apple, on phones that support it

void OptionsScreen::SetAppleButton() {
    const bool isSupported = Phone::Current().appleSignIn->IsSupported();
    const bool isLinked = PlayerProfile::Instance().WasAppleLinked();
    appleRow->SetActive(isSupported);
    riders->SetActive(!isSupported);
    AppleButtonLogin->SetActive(!isLinked);
    AppleButtonLogout->SetActive(isLinked);
}

// A sign-in that was revoked in the phone's settings can be done again here.
void OptionsScreen::CheckCredentialStatus() {
    using UserState = AppleSignIn::UserState;
    const auto user = Larkvane::Authentication::AppleCredentialsProvider::User();
    if (user && Phone::Current().appleSignIn->IsSupported())
        Phone::Current().appleSignIn->StateOf(*user, Bind([this](UserState state) {
            if (state == UserState::AUTHORISED)
                return;
            AppleButtonLogin->SetActive(true);
            AppleButtonLogout->SetActive(false);
        }));
}

void OptionsScreen::AppleLoginButtonTapped() {
    Select();
    Helpers::ShowWaitingPopup(true);
    Account::AccountFlowManager::Instance().AttachApple(
        Bind([this] {
            Helpers::ShowWaitingPopup(false);
            PlayerProfile::Instance().SetAppleLinked();
            SetAppleButton();
        }),
        Bind([this](ErrorPtr error) { AppleLoginFailed(error); }));
}

void OptionsScreen::AppleLoginFailed(const ErrorPtr& error) {
    Helpers::ShowWaitingPopup(false);
    if (IsA<Larkvane::Orbitune::Services::ManualMergeRequired>(error)) {
        OfferOtherTeam();
    } else if (!IsA<Larkvane::Authentication::AuthenticationCanceled>(error)) {
        Log::Warning("Sign in with Apple failed " + error->Message());
        if (const auto menu = KWYScreenManager::Instance())
            menu->ShowServerErrorPopup();
    }
}

void OptionsScreen::OfferOtherTeam() {
    screenManager->ConfirmModal()->Setup(
        Localized("ID_SIGN_IN_WITH_APPLE_OTHER_ACCOUNT_LINKED_TITLE"),
        Localized("ID_SIGN_IN_WITH_APPLE_OTHER_ACCOUNT_LINKED_DESC") + "\n\n" +
            Localized("ID_SIGN_IN_WITH_APPLE_OTHER_ACCOUNT_LINKED_QUESTION"),
        Localized("ID_SIGN_IN_WITH_APPLE_OTHER_ACCOUNT_LINKED_CONFIRM"),
        Localized("ID_SIGN_IN_WITH_APPLE_OTHER_ACCOUNT_LINKED_CANCEL"),
        Bind([this](bool confirmed) {
            Select();
            if (!confirmed)
                return;
            Helpers::ShowWaitingPopup(true);
            Account::AccountFlowManager::Instance().SwitchToApple(
                Bind([] { LoginScreen::ReloadGame(); }),
                Bind([this](ErrorPtr error) { AppleLoginFailed(error); }));
        }),
        {.showCloseButton = true});
}

} // namespace Kwy
