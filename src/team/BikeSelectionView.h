#pragma once

#include "team/RiderSelectionFilters.h"

namespace Kwy {

class CyclistDetailScreen;

// All bikes of the player, the best for the shown rider first, to pick his next one.
class BikeSelectionView : public RiderSelectionFilters {
public:
    Ref<CyclistDetailScreen> detailsScreen;

    void ResetData() override;
    bool buildCard(int cardID, int dataID) override;

protected:
    void Wire(Wiring& w) override;
};

} // namespace Kwy
