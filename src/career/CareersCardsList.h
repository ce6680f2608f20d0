#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class CompetitionStepCardView;

// The races of the selected season as a row of cards, as many at a time as fit on the screen.
class CareersCardsList : public Component {
public:
    void Build();     // creates the cards, once
    void ResetData(); // fills them for the selected season
    void Refresh();
    void CareerStepTapped(int competitionId);

    int CardsInView() const;
    float StepWidth() const; // the distance from card to card, in units

protected:
    void Wire(Wiring& w) override;

private:
    Template cardPrefab;
    std::vector<Ref<CompetitionStepCardView>> CareerStepsCards;
};

} // namespace Kwy
