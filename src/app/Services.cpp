#include "integration/GDPRService.h"
#include "player/LoggingService.h"
#include "rewards/RewardsService.h"
#include "runtime/ServiceLocator.h"

namespace Kwy {

// Each feature that has a service makes it here.
ServiceLocator::ServiceLocator() {
    GDPR = std::make_shared<GDPRService>();
    Logging = std::make_shared<LoggingService>();
    Rewards = MakeRewardsService();
}

} // namespace Kwy
