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

// The common part of the lessons about a better team: a sprint is upgraded, boosters are given, and
// screens show the results.
class ImprovementLesson : public AbstractOutgameTutorialScenario {
protected:
    static constexpr BoosterType BOOSTER = BoosterType::BOOSTER_TYPE_1_CANNONBALL;

    void LightSprint();                     // highlights the card of the sprint
    static Ref<UpgradePopup> ActionPopup(); // none if it is closed
    static void PretendToImproveSprint();
    static Task ImproveSprint(); // upgrades it at once; if that fails, the lesson goes on

    static const BoosterStaticData* Booster(); // none if it is not for sale
    static void GiveBooster(const std::string& debt);

    void ShowTeam(void (TeamManagmentScreen::*toTab)()); // opens the tab once; he may change it
    static void RefreshTeam();
    // Refills all views that a request may have changed, however it ended.
    static void ShowProgress();
    static void Spend(int coins); // only changes the number on the screen

    template <typename Card, typename Condition>
    void Light(Condition isWanted) {
        for (const Card* card : App::Current().FindAll<Card>())
            if (card->object->IsActive() && isWanted(*card))
                return CurrentPart()->Light(DrawnPart(*card->object));
        CurrentPart()->Light(nullptr);
    }

private:
    // The element of a card in a list is wider than the card that is drawn.
    static const Object* DrawnPart(const Object& card) {
        const Object* art = card.ById("art");
        return art ? art : &card;
    }
};

} // namespace Kwy
