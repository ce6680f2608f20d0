#pragma once

#include "engine/Task.h"
#include "sponsors/SponsorsData.h"

#include <string>
#include <vector>

namespace Kwy::Sponsors {

// One contract at a time, and what it pays: on signing, for each day, for days in a row, and for
// done tasks. Each reward is owed in the frame that counts it, under a name of its own, so a second
// phone or report pays nothing more.
class SponsorsHandler : public ISponsorsHandlerService {
public:
    SponsorsHandler();

    void GrantSponsorReward(SponsoredAction action) override;
    void SetNewDayOfYearForSponsorContract() override;
    bool IsItNewDayOfYearForSponsorContract() const override;
    int GetAmountOfSponsorContractsThatCanBeSigned() const override;
    std::vector<SponsorConfigPtr> GetSponsorsConfigs() const override { return sponsors; }

    SponsorConfigPtr GetSigned() const; // none while no contract runs
    // Pays the last days of a contract that ended while the player was away.
    void PayLastDays();
    void Sign(const SponsorConfig& sponsor);
    void Cancel(); // for its price

private:
    Task SignSurely(SponsorConfig sponsor);
    SponsorConfigPtr Find(const std::string& label) const;
    int DaysPassed(const SponsorConfig& sponsor) const; // since the contract was last counted
    ItemsCollection GetRewardsFor(SponsoredAction action) const;
    void Grant(SponsoredAction action, const std::string& occasion);

    std::vector<SponsorConfigPtr> sponsors;
};

std::shared_ptr<SponsorsHandler> TheSponsors(); // none before the menu has opened once

} // namespace Kwy::Sponsors
