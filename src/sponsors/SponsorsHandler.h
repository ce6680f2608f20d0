#pragma once

#include "engine/Task.h"
#include "sponsors/SponsorsData.h"

#include <string>
#include <vector>

namespace Kwy::Sponsors {

// One contract at a time, and its rewards: for signing, for each day, for days in a row, and for
// finished tasks. Each reward is owed in the frame that counts it, and has a name of its own, so
// that a second phone can't get it again.
class SponsorsHandler : public ISponsorsHandlerService {
public:
    SponsorsHandler();

    void GrantSponsorReward(SponsoredAction action) override;
    void SetNewDayOfYearForSponsorContract() override;
    bool IsItNewDayOfYearForSponsorContract() const override;
    int GetAmountOfSponsorContractsThatCanBeSigned() const override;
    std::vector<SponsorConfigPtr> GetSponsorsConfigs() const override { return sponsors; }

    SponsorConfigPtr GetSigned() const; // none without a running contract
    // Pays the last days of a contract that ended while the player was away.
    void PayLastDays();
    void Sign(const SponsorConfig& sponsor);
    void Cancel(); // takes the price for it

private:
    Task SignSurely(SponsorConfig sponsor);
    SponsorConfigPtr Find(const std::string& label) const;
    int DaysPassed(const SponsorConfig& sponsor) const; // since the last day that was paid
    ItemsCollection GetRewardsFor(SponsoredAction action) const;
    void Grant(SponsoredAction action, const std::string& occasion);

    std::vector<SponsorConfigPtr> sponsors;
};

std::shared_ptr<SponsorsHandler> TheSponsors(); // none before the menu has opened once

} // namespace Kwy::Sponsors
