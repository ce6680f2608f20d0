#pragma once

#include "modules/GameBridge.h"
#include "modules/ModuleRegistry.h"
#include "sponsors/ISponsorsHandlerService.h"

#include <string>

namespace Kwy::Sponsors {

// What the sponsors need from the rest of the game. The registry of the sponsors has the only
// bridge, and with it a dispatcher and a queue for messages.
class IGameBridge : public Modules::GameBridge {
public:
    // The contract, as the player's profile has it.
    virtual std::string GetSignedSponsor() = 0; // "" if there is none, or if it is over
    virtual std::string GetLastSponsor() = 0;   // also after his contract, until CancelSponsor()
    virtual DateTime GetSignedSponsorshipEndDate() = 0;
    virtual std::string GetLastEndDate() = 0; // as it is saved; "" before the first contract
    virtual void SignSponsor(const std::string& label, DateTime end) = 0;
    virtual void CancelSponsor() = 0;
    virtual int GetSponsorActiveDayOfYear() = 0; // the last day for which the contract has paid
    virtual int GetSponsorActiveDayOfYear_Count() = 0;
    virtual void SetSponsorActiveDay(int dayOfYear, int count) = 0;

    // If he can't pay, a popup says what he lacks.
    virtual bool CanPay(const ItemsCollection& price) = 0;
    virtual void ShowReward(const std::string& sponsor, const ItemsCollection& rewards,
                            SponsoredAction action) = 0;
    virtual void TellOfCost(const ItemsCollection& cost) = 0;

    virtual bool
    DoesPlayerHaveBuildingOrHigher(const std::string& label) = 0; // true for an unknown label
    virtual Modules::BundledDataConfig GetBuildingVisual(const std::string& label) = 0;
    virtual std::string GetBuildingRequirementText(const std::string& label) = 0;
    virtual void SponsorRequirementTapped(const std::string& label) = 0;
};

struct SponsorsModule; // never created: it only identifies the registry of the sponsors
using Gr = Modules::Gr<SponsorsModule>;

void AddServices(); // adds all services of the sponsors
inline IGameBridge& Bridge() {
    return *Gr::Get<IGameBridge>();
}

} // namespace Kwy::Sponsors
