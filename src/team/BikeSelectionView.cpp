#include "team/BikeSelectionView.h"

#include "base/Sorting.h"
#include "engine/Widgets.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/CyclistDetailScreen.h"

namespace Kwy {

REGISTER_COMPONENT(BikeSelectionView);

constexpr int VALUE_OF_A_MATCH = 100000, VALUE_OF_A_RARITY = 10000; // for the order of the list

static bool Matches(const BikeDataPtr& bike, const CyclistDataPtr& rider) {
    return bike && bike->StaticData && rider && rider->StaticData &&
           bike->StaticData->Speciality == rider->StaticData->Type;
}

void BikeSelectionView::Wire(Wiring& w) {
    RiderSelectionFilters::Wire(w);
    WIRE(detailsScreen);
    showBikeCards = true;
}

void BikeSelectionView::ResetData() {
    RiderSelectionFilters::ResetData();
    const CyclistDataPtr rider = detailsScreen->GetSelectedCyclistData();
    if (!rider)
        return;
    SortBy(
        currentBikesData,
        [&rider](const BikeDataPtr& bike) {
            return (Matches(bike, rider) ? VALUE_OF_A_MATCH : 0) +
                   VALUE_OF_A_RARITY * int(bike->StaticData->Rarity) +
                   bike->GetOverallValueFor(rider->CyclistId()); // as the bike's card shows it
        },
        true);
}

bool BikeSelectionView::buildCard(int cardID, int dataID) {
    CyclistCardView& card = *cardList[cardID];
    const CyclistDataPtr rider = detailsScreen->GetSelectedCyclistData();
    const bool isBike = dataID >= 0 && dataID < int(currentBikesData.size());
    const BikeDataPtr bike = isBike ? currentBikesData[dataID] : nullptr;
    card.BikeCardState = BikeManager::Instance().GetProperCardStateFor(bike, rider.get());
    card.bikeIsFor = rider ? rider->CyclistId() : 0;
    card.ShowMatchingSpeciality(false);
    if (!RiderSelectionFilters::buildCard(cardID, dataID))
        return false;
    card.tapButton->clicked =
        Bind([this, id = bike->GetGeneratedId()] { detailsScreen->ChangeBike_SelectedBikeId(id); });
    const bool isBlocked =
        card.BikeCardState == BikeCardState::ASSIGNED_BLOCKED ||
        card.BikeCardState == BikeCardState::CURRENTLY_USED_BY_SELECTED_RIDER_BLOCKED;
    card.ShowMatchingSpeciality(!isBlocked && Matches(bike, rider));
    return true;
}

} // namespace Kwy
