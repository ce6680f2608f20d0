#pragma once

#include "career/CompetitionStateData.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// The card of a past race that is sold separately: not for sale yet, for sale, or bought and ready
// to ride. The owner of the card sets its state.
class HistoryIAPCardView : public Component {
public:
    using TapCallback = Callback<void(int competitionId, bool isLocked)>;

    void BuildCard(const CompetitionStatePtr& competition, TapCallback tapped, bool bought,
                   const std::string& priceText);
    void RefreshState(bool bought, const std::string& priceText); // `priceText`: from the store

protected:
    void Wire(Wiring& w) override;

private:
    void Tapped();

    CompetitionStatePtr stateData;
    TapCallback tapCallback;
    bool isLocked = false, comingSoon = false;

    Ref<Image> imageCompetition, logo;
    Ref<Text> nameLabel, priceLabel;
    Ref<Object> comingSoonParent, lockedParent, playButton, buyButton;
};

} // namespace Kwy
