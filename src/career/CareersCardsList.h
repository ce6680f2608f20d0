#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class CompetitionStepCardView;

// The races of the selected season as a row of cards. As many are in view as the screen has room
// for.
class CareersCardsList : public Component {
public:
    void Build();     // makes the cards, once
    void ResetData(); // fills them for the selected season
    void Refresh();
    void CareerStepTapped(int competitionId);

    int CardsInView() const;
    float StepWidth() const; // from card to card, in units

protected:
    void Wire(Wiring& w) override;

private:
    Template cardPrefab;
    std::vector<Ref<CompetitionStepCardView>> CareerStepsCards;
};

} // namespace Kwy
