#pragma once

#include "data/Kinds.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "tutorial/OutgameTutorialScenario.h"

#include <string>

namespace Kwy {

class TeamManagmentScreen;
class UpgradePopup;
struct BoosterStaticData;

// What the lessons about a better team share: a sprint that is practised, boosters as a present,
// and the screens that show what has become of both.
class ImprovementLesson : public AbstractOutgameTutorialScenario {
protected:
    static constexpr BoosterType BOOSTER = BoosterType::BOOSTER_TYPE_1_CANNONBALL;

    void LightSprint();                     // its card
    static Ref<UpgradePopup> ActionPopup(); // none unless it is open
    static void PretendToImproveSprint();
    static Task ImproveSprint(); // at once. Whatever fails, the lesson goes on.

    static const BoosterStaticData* Booster(); // none while the game does not have it
    static void GiveBooster(const std::string& debt);

    void ShowTeam(void (TeamManagmentScreen::*toTab)()); // there once, and then wherever he likes
    static void RefreshTeam();
    // Refills all views that a request may have changed, however it ended.
    static void ShowProgress();
    static void Spend(int coins); // only for the eye

    template <typename Card, typename Condition>
    void Light(Condition isWanted) {
        for (const Card* card : App::Current().FindAll<Card>())
            if (card->object->IsActive() && isWanted(*card))
                return CurrentPart()->Light(DrawnPart(*card->object));
        CurrentPart()->Light(nullptr);
    }

private:
    // A card's place in its list is wider than the card.
    static const Object* DrawnPart(const Object& card) {
        const Object* art = card.ById("art");
        return art ? art : &card;
    }
};

} // namespace Kwy
