#include "app/startup/LoginScreen.h"

#include "app/startup/StartPopups.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "online/BundleLoaders.h"
#include "online/OrbituneManager.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/SoundManager.h"

namespace Kwy {

REGISTER_COMPONENT(LoginScreen);

void LoginScreen::Wire(Wiring& w) {
    WIRE(TeamNameScreen, Loading, TypeNameLabel, NameTakenLabel);
    WIRE_OPTIONAL(CanBeChangedNameLabel, BackButton, Loader);
    WIRE(ConfirmButton, GreenTick, RedTick);
    w("InputField", field);
    WIRE(ConfirmButtonGreen, ConfirmButtonGrey, InputFieldRed, InputFieldGreen, InputFieldWhite,
         ConfirmColor, ConfirmGreyColor, TeamNameCorrectColor, TeamNameWrongColor,
         TeamNameInitialColor);
    w.Action("ContinueWithoutFacebookScreen", &LoginScreen::ContinueWithoutFacebookScreen);
    w.Action("CancelNameChangeTapped", &LoginScreen::CancelNameChangeTapped);
    w.Action("GoToTeamNameScreen", &LoginScreen::GoToTeamNameScreen);
    w.Action("OnContinueClick", &LoginScreen::OnContinueClick);
}

void LoginScreen::OnCreate() {
    const PlayerProfile& player = PlayerProfile::Instance();
    const std::string name = player.UniqueTeamName();
    const bool isFirstChoice = name.empty();
    RedTick->SetActive(false);
    NameTakenLabel->SetActive(false);
    TypeNameLabel->SetActive(true);
    if (CanBeChangedNameLabel)
        CanBeChangedNameLabel->SetActive(isFirstChoice);
    if (BackButton)
        BackButton->SetActive(!isFirstChoice);
    Loading->SetActive(false);
    TakeOverBackendNews();
    SoundManager::Instance().LoadSounds(Globals::OUTGAME_SCENE_NAME);
    field->changed.Add(Bind([this] { ValidateTeamName(); }));
    if (isFirstChoice) {
        ConfirmButton->interactable = false;
        GreenTick->SetActive(false);
        field->text = player.GetDefaultTeamName();
        ValidateTeamName();
    } else {
        lastName = field->text = name;
        OnTeamNameValidated(true);
    }
}

// An invented name is cleared to make room for his own.
void LoginScreen::OnUpdate() {
    if (!field->HasFocus() || std::exchange(hasBegun, true) ||
        field->text != PlayerProfile::Instance().GetDefaultTeamName())
        return;
    field->hint = std::exchange(field->text, "");
    ValidateTeamName();
}

void LoginScreen::TakeOverBackendNews() {
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.OnServerErrorException =
        Bind([this](std::optional<std::string> text) { OnServerError(text); });
    backend.OnInternetConnectionLost = Bind([] { StartPopups::ShowConnectionLost(true); });
    backend.OnInternetConnectionRestored = Bind([this] {
        StartPopups::ShowConnectionLost(false);
        ValidateTeamName();
    });
}

void LoginScreen::OnServerError(const std::optional<std::string>& text) {
    StartPopups::ShowError(text ? "error: " + *text : "", Bind([this] { ValidateTeamName(); }));
}

// An answer counts only for the name that is still in the field.
void LoginScreen::ValidateTeamName() {
    field->text = UpperCase(field->text);
    const std::string name = Trim(field->text);
    if (name == lastName)
        return;
    lastName = name;
    ConfirmButton->interactable = false;
    if (lastName.empty()) {
        ShowNeutral();
        return;
    }
    Loading->SetActive(true);
    const auto ifAsked = [this, name = lastName](auto then) {
        return [this, name, then](auto answer) {
            if (name == lastName)
                then(answer);
        };
    };
    OrbituneManager::Instance().IsProfileTeamNameUnique(
        lastName, Bind(ifAsked([this](bool isUnique) { OnTeamNameValidated(isUnique); })),
        Bind(ifAsked([this](const ErrorPtr& error) {
            Loading->SetActive(false);
            lastName.clear(); // so that he can try the same name again after he has read the error
            Log::Error("[LoginScreen] Can't validate username: " + error->Message());
        })));
}

void LoginScreen::ShowField(const PicturePtr& sprite, const Color& color) {
    field->sprite = field->focusSprite = sprite;
    field->textColor = color;
}

void LoginScreen::ShowConfirm(bool isPossible) {
    ConfirmButton->interactable = isPossible;
    ConfirmButton->sprite = isPossible ? ConfirmButtonGreen : ConfirmButtonGrey;
    ConfirmButton->object->Find<Text>()->color = isPossible ? ConfirmColor : ConfirmGreyColor;
}

void LoginScreen::ShowNeutral() {
    ShowConfirm(false);
    Loading->SetActive(false);
    TypeNameLabel->SetActive(true);
    NameTakenLabel->SetActive(false);
    GreenTick->SetActive(false);
    RedTick->SetActive(false);
    ShowField(InputFieldWhite, TeamNameInitialColor);
}

void LoginScreen::OnTeamNameValidated(bool isAvailable) {
    Loading->SetActive(false);
    ShowConfirm(isAvailable);
    GreenTick->SetActive(isAvailable);
    TypeNameLabel->SetActive(isAvailable);
    RedTick->SetActive(!isAvailable);
    NameTakenLabel->SetActive(!isAvailable);
    if (isAvailable)
        ShowField(InputFieldGreen, TeamNameCorrectColor);
    else
        ShowField(InputFieldRed, TeamNameWrongColor);
}

void LoginScreen::ContinueWithoutFacebookScreen() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    Loading->SetActive(true);
    const auto answered = Bind([this](bool isAccepted) {
        if (isAccepted)
            ReloadGame();
        else // another team has taken the name in between
            OnTeamNameValidated(false);
    });
    PlayerProfile::Instance().SetUniqueTeamName(
        false, lastName, answered, Bind([this](ErrorPtr) { Loading->SetActive(false); }));
}

void LoginScreen::CancelNameChangeTapped() {
    if (!PlayerProfile::Instance().UniqueTeamName().empty())
        ReloadGame();
}

void LoginScreen::GoToTeamNameScreen() {
    TeamNameScreen->SetActive(true);
}

void LoginScreen::OnContinueClick() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    RunLoader();
}

void LoginScreen::RunLoader() {
    if (Loader)
        Loader->StartLoading();
}

void LoginScreen::ReloadGame() {
    *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::MAIN;
    App::Current().LoadScene(Globals::START_SCENE_NAME);
}

} // namespace Kwy
