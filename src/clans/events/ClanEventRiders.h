#pragma once

#include "team/RiderSelectionFilters.h"

namespace Kwy {

// All riders whom the player can lend to his clan.
class ClanEventRidersList : public RiderSelectionFilters {
public:
    int GetTotalPower() const;
    void BeginAnew(); // shows all rarities, since riders are lent only once

protected:
    void OnCreate() override;
};

// The riders whom he has lent. He picks five of them for a race.
class ClanEventSelectRidersForGameplay : public RiderSelectionFilters {
public:
    Callback<> Changed; // called when he picks or removes a rider
    void ResetData() override;
    bool buildCard(int cardID, int dataID) override;
    static void Pick(int cyclistId); // a second call removes the rider

private:
    void Tapped(int cyclistId);
};

// One place of the team, with its rider. A tap calls back with the rider's id.
class ClanEventSelectedCyclistView : public Component {
public:
    void Setup(const CyclistPtr& rider, Callback<void(int)> tapped); // none: the place is free

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> filled, masterOutline;
    Ref<Image> ground, portrait, speciality;
    Ref<Text> value;
    std::vector<Color> grounds; // by rarity
};

} // namespace Kwy
