#include "engine/Component.h"
#include "menu/HubFeatures.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/Unsent.h"
#include "online/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "ui/GenericPopups.h"

#include <utility>

// What the hub does for leagues and duels. It loads them as soon as the player has reached the
// level for them, counts the duels in which it is his turn, tells which rivals have ridden, and
// notices the end of a season.
namespace Kwy {

constexpr float SECONDS_BETWEEN_ANSWERS = 4; // so that messages don't overlap

class LeaguesOnHub : public Component {
protected:
    void OnStart() override { Unsent::Send(); }
    void OnUpdate() override;

private:
    void TellOfAnswer();

    bool isSetUp = false;
    float answerTimer = SECONDS_BETWEEN_ANSWERS;
};

REGISTER_COMPONENT(LeaguesOnHub);
HUB_PART(STREET, HubLeagues);

void LeaguesOnHub::OnUpdate() {
    if (!PlayerInventory::Instance().IsOneOneOneAvailable())
        return;
    OrbituneManager& backend = OrbituneManager::Instance();
    if (!std::exchange(isSetUp, true)) {
        backend.SetupLeagues();
        backend.SetupHeadToHead();
    }
    backend.CheckLeagueSeasonEnd();
    backend.UpdateHeadToHead();
    if (TimeIsUp(answerTimer, SECONDS_BETWEEN_ANSWERS))
        TellOfAnswer();
}

void LeaguesOnHub::TellOfAnswer() {
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (!menu || !KWYScreenManager::ArePopupsAllowed())
        return;
    const OrbituneHeadToHeadManager& duels = OrbituneHeadToHeadManager::Current();
    if (const RivalPtr rival = OrbituneHeadToHeadManager::Current().NextAnswer())
        menu->InTurn(menu->Bind([menu, text = duels.ResultsOf(rival).Description] {
            if (const auto message = menu->DisappearingMessageModal())
                message->Setup(text);
        }));
}

HUB_BADGE(LeaguesScreen) {
    return OrbituneManager::Instance().GetHeadToHeadMatchesAwaiting();
}

} // namespace Kwy
