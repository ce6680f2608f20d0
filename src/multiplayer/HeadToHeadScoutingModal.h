#pragma once

#include "multiplayer/HeadToHeadRivalData.h"
#include "team/CyclistData.h"
#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

class CyclistCardView;

// The player's team against another one, rider by rider: those of the same speciality are below
// each other.
class HeadToHeadScoutingModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "HeadToHeadScoutingModal";
    void Setup(const TeamDataPtr& playerTeam, const HeadToHeadRivalData& rival);

    // The riders of the first team. Those for whom the other team has a rider of the same
    // speciality come first.
    static std::vector<CyclistDataPtr> PairRiders(const TeamData& team, const TeamData& other);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> titleLabel, myTeamName, theirTeamName, myTeamValueLabel, theirTeamValueLabel;
    Ref<Object> myTeamCardsParent, theirTeamCardsParent;
    Template cardTemplate;
    std::vector<Ref<Object>> comparisonBetter, comparisonWorse;
    std::vector<Ref<CyclistCardView>> playerCards, rivalCards;
};

} // namespace Kwy
