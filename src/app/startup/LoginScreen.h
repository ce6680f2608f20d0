#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Painter.h"

#include <optional>
#include <string>

namespace Kwy::ResourcesManagement::Loading {
class OrbituneBundleBaseLoader;
}

namespace Kwy {

// Here the player names his team. While he types, the screen says whether the name is free. Once
// other players know the team by a name, it can be changed only once.
class LoginScreen : public Component {
public:
    void ValidateTeamName();
    void OnTeamNameValidated(bool isAvailable);
    void ContinueWithoutFacebookScreen(); // takes the name and restarts the game
    void CancelNameChangeTapped();
    void GoToTeamNameScreen();
    void OnContinueClick();
    void RunLoader(); // opens the scene that the file names, if there is one
    static void ReloadGame();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    void TakeOverBackendNews();
    void ShowNeutral();
    void ShowField(const PicturePtr& sprite, const Color& color);
    void ShowConfirm(bool isPossible);
    void OnServerError(const std::optional<std::string>& text);

    Ref<Object> TeamNameScreen, Loading, TypeNameLabel, CanBeChangedNameLabel, NameTakenLabel,
        BackButton, GreenTick, RedTick;
    Ref<ResourcesManagement::Loading::OrbituneBundleBaseLoader> Loader;
    Ref<Button> ConfirmButton;
    Ref<InputField> field;
    PicturePtr ConfirmButtonGreen, ConfirmButtonGrey; // can be confirmed, or not
    PicturePtr InputFieldRed, InputFieldGreen, InputFieldWhite;
    Color ConfirmColor, ConfirmGreyColor; // of the button's caption
    Color TeamNameCorrectColor, TeamNameWrongColor, TeamNameInitialColor;
    std::string lastName;  // last sent to the backend
    bool hasBegun = false; // typing
};

} // namespace Kwy
