#include "app/hub/HubFeatures.h"
#include "engine/Component.h"
#include "integration/OrbituneManager.h"
#include "multiplayer/Unsent.h"
#include "player/PlayerInventory.h"

#include <utility>

// What the hub does for leagues and duels: it loads them as soon as the player has come far enough,
// counts the duels that wait for him, and sees the end of a season.
namespace Kwy {

class LeaguesOnHub : public Component {
protected:
    void OnStart() override { Unsent::Send(); }
    void OnUpdate() override;

private:
    bool isSetUp = false;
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
}

HUB_BADGE(LeaguesScreen) {
    return OrbituneManager::Instance().GetHeadToHeadMatchesAwaiting();
}

} // namespace Kwy
