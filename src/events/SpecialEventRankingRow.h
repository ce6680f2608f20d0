#pragma once

#include "data/RaceTables.h"
#include "data/RiderTables.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "multiplayer/EventBoard.h"

#include <optional>

namespace Kwy {

// A team in a cup's ranking, and the reward that the player would get for its place.
class SpecialEventRankingRow : public Component {
public:
    struct Reward {
        std::optional<PrizeReward> prize;
        CyclistPtr rider;
    };
    void Setup(const EventBoard::Score* score, const Reward& reward); // none hides the row

protected:
    void Wire(Wiring& w) override;

private:
    void ClickedRewards(); // opens a popup with the rider

    Ref<Object> container, ownBackground, otherBackground;
    Ref<Text> rankLabel, teamNameLabel, pointsLabel, hardLabel, softLabel, partsLabel;
    Ref<Image> flagImage, riderEmblem;
    CyclistPtr rider;
};

} // namespace Kwy
