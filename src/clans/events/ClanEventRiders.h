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

// A place for one of the five. With him it tells what he is; a tap hands on his id.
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
