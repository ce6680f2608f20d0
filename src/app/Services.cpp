#include "clans/ClubPurchases.h"
#include "online/GDPRService.h"
#include "player/LoggingService.h"
#include "rewards/RewardsService.h"
#include "runtime/ServiceLocator.h"
#include "shop/market/MarketDataHandler.h"
#include "shop/packs/PlayerBehaviourDataService.h"

namespace Kwy {

// The services of all features are created here.
ServiceLocator::ServiceLocator() {
    ClubIAPInfo = MakeClubPurchases();
    GDPR = std::make_shared<GDPRService>();
    Logging = std::make_shared<LoggingService>();
    Rewards = MakeRewardsService();
    Info = std::make_shared<InfoService>();
    PlayerBehaviour = std::make_shared<PlayerBehaviourDataService>();
    MarketData = std::make_shared<MarketDataHandler>();
}

} // namespace Kwy
