#include "tutorial/WelcomeScreen.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "runtime/SoundManager.h"
#include "tutorial/IngameTutorialStepUI.h"
#include "tutorial/TutorialController.h"
#include "tutorial/TutorialUI.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(WelcomeScreen);

void WelcomeScreen::Wire(Wiring& w) {
    WIRE(elementToEnable, jerseyImage, teamLabel);
    WIRE_OPTIONAL(time);
}

void WelcomeScreen::OnCreate() {
    if (!*TutorialController::INGAME_TUTORIAL_I)
        return object->SetActive(false);
    teamLabel->text = Player::PlayerProfile::Instance().GetDefaultTeamName();
    if (const JerseyPtr jersey = PlayerState().PlayerDefinedTeamJersey())
        SpriteLoader::LoadSprite(jerseyImage, "teamjerseys-gfx",
                                 std::to_string(jersey->JerseyDataId));
}

void WelcomeScreen::OnStart() {
    SoundManager::Instance().PlayMusic("CHEERING", true, 1);
    timer = time;
}

void WelcomeScreen::OnUpdate() {
    const GameplayController* race = GameplayController::Instance();
    if (!elementToEnable->IsSwitchedOn()) {
        elementToEnable->SetActive(race && race->TheRace());
        return;
    }
    timer -= LessonSeconds(); // the frame that loads the race may last long, but hardly counts
    elementToEnable->opacity = std::clamp(timer, 0.0f, 1.0f);
    if (timer <= 0)
        TutorialUI::Instance()->Tapped();
}

void WelcomeScreen::OnDisable() {
    SoundManager::Instance().StopMusic("CHEERING", 1);
}

} // namespace Kwy
