#pragma once

#include "team/RiderSelectionFilters.h"

namespace Kwy {

// All riders whom the player can lend his clan.
class ClanEventRidersList : public RiderSelectionFilters {
public:
    int GetTotalPower() const;
    void BeginAnew(); // with all rarities: there is no second time

protected:
    void OnCreate() override;
};

// Those whom he has lent, to pick five for a race.
class ClanEventSelectRidersForGameplay : public RiderSelectionFilters {
public:
    Callback<> Changed; // who rides
    void ResetData() override;
    bool buildCard(int cardID, int dataID) override;
    static void Pick(int cyclistId); // or leaves him at home again

private:
    void Tapped(int cyclistId);
};

} // namespace Kwy
