#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class BoosterCardView;
class BoosterSelectionWidgetButton;
struct Touch;

// The cards of all boosters above the two slots. A booster that is dropped on a slot can be used in
// the next race, and so can a tapped one if a slot is free. Dragging it out of its slot removes it.
class BoostersController : public Component {
public:
    void UpdateCards();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;

private:
    void Build();
    void CloseClicked();
    int GetClosesSelectedBossterSlotIndex(const Touch& touch) const; // 1 or 2; 0 if no slot is near
    void PutIntoFreeSlot(BoosterType type);
    void OnBossterEndDrag(BoosterType type, bool fromSelectedSlot, const Touch& touch);

    Template boosterCardTemplate;
    std::vector<Ref<Object>> cardsParents; // three rows of three
    Ref<BoosterSelectionWidgetButton> selectedBoosters;
    std::vector<Ref<BoosterCardView>> cardList;
};

} // namespace Kwy
