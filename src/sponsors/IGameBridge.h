#pragma once

#include "modules/GameBridge.h"
#include "modules/ModuleRegistry.h"
#include "sponsors/ISponsorsHandlerService.h"

#include <string>

namespace Kwy::Sponsors {

// All that the sponsors know of the game. They find the one bridge in a registry of their own, and
// with it their dispatcher and their queue.
class IGameBridge : public Modules::GameBridge {
public:
    // The contract, as the player's profile remembers it.
    virtual std::string GetSignedSponsor() = 0; // "" for none, or one that is over
    virtual std::string GetLastSponsor() = 0;   // also after his contract, until CancelSponsor()
    virtual DateTime GetSignedSponsorshipEndDate() = 0;
    virtual std::string GetLastEndDate() = 0; // as it is stored; "" before the first contract
    virtual void SignSponsor(const std::string& label, DateTime end) = 0;
    virtual void CancelSponsor() = 0;
    virtual int GetSponsorActiveDayOfYear() = 0; // on which the contract was last counted
    virtual int GetSponsorActiveDayOfYear_Count() = 0;
    virtual void SetSponsorActiveDay(int dayOfYear, int count) = 0;

    // True, or a popup says what he lacks.
    virtual bool CanPay(const ItemsCollection& price) = 0;
    virtual void ShowReward(const std::string& sponsor, const ItemsCollection& rewards,
                            SponsoredAction action) = 0;
    virtual void TellOfCost(const ItemsCollection& cost) = 0;

    virtual bool
    DoesPlayerHaveBuildingOrHigher(const std::string& label) = 0; // also where the camp knows none
    virtual Modules::BundledDataConfig GetBuildingVisual(const std::string& label) = 0;
    virtual std::string GetBuildingRequirementText(const std::string& label) = 0;
    virtual void SponsorRequirementTapped(const std::string& label) = 0;
};

struct SponsorsModule; // never made: it names the module's registry
using Gr = Modules::Gr<SponsorsModule>;

void AddServices(); // all that the registry holds
inline IGameBridge& Bridge() {
    return *Gr::Get<IGameBridge>();
}

} // namespace Kwy::Sponsors
