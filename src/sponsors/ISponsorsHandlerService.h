#pragma once // open to all folders

#include <memory>
#include <vector>

namespace Kwy::Sponsors {
struct SponsorConfig;
using SponsorConfigPtr = std::shared_ptr<const SponsorConfig>;
} // namespace Kwy::Sponsors

namespace Kwy {

enum class SponsoredAction { SIGNING = 0, LOGIN = 1, DAILY_TASKS_DONE = 2, CONTRACT_OVER = 3 };

// What the rest of the game asks of the sponsors: ServiceLocator::Instance().Sponsors, which is
// none until the menu has opened once.
class ISponsorsHandlerService {
public:
    virtual ~ISponsorsHandlerService() = default;

    // Pays the signed sponsor's reward for this action. Does nothing without a contract. A day's
    // tasks are paid only once, even if it is called again.
    virtual void GrantSponsorReward(SponsoredAction action) = 0;
    virtual void SetNewDayOfYearForSponsorContract() = 0;
    virtual bool IsItNewDayOfYearForSponsorContract() const = 0;
    virtual int GetAmountOfSponsorContractsThatCanBeSigned() const = 0;
    virtual std::vector<Sponsors::SponsorConfigPtr> GetSponsorsConfigs() const = 0;
};

} // namespace Kwy
