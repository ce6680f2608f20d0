#pragma once

#include "runtime/Singleton.h"

#include <memory>

namespace Kwy {

class ICampHandlerService;
class IClubIAPRewardInfoService;
class IDailyRewardService;
class IGDPRService;
class IInfoService;
class ILoggingService;
class IMarketDataHandler;
class IPlayerBehaviourDataService;
class IRewardsService;
class ISponsorsHandlerService;
class IUpgradeSlotsService;

// The services of the game behind their interfaces, so that features reach each other without
// knowing their classes. A service may be missing, so callers must test it.
class ServiceLocator : public Singleton<ServiceLocator> {
public:
    ServiceLocator(); // in app/Services.cpp, since app knows all features

    std::shared_ptr<IDailyRewardService> DailyReward;
    std::shared_ptr<ILoggingService> Logging;
    std::shared_ptr<IInfoService> Info;
    std::shared_ptr<IPlayerBehaviourDataService> PlayerBehaviour;
    std::shared_ptr<IClubIAPRewardInfoService> ClubIAPInfo;
    std::shared_ptr<IRewardsService> Rewards;
    std::shared_ptr<IGDPRService> GDPR;
    std::shared_ptr<ISponsorsHandlerService> Sponsors; // set when the menu begins
    std::shared_ptr<ICampHandlerService> Camp;         // set when the player's data has loaded
    std::shared_ptr<IUpgradeSlotsService> UpgradeSlots;
    std::shared_ptr<IMarketDataHandler> MarketData;

    void AssignSponsorHandlerService(std::shared_ptr<ISponsorsHandlerService> sponsors) {
        Sponsors = std::move(sponsors);
    }
    void AssignCampHandlerService(std::shared_ptr<ICampHandlerService> camp) {
        Camp = std::move(camp);
    }
};

} // namespace Kwy
