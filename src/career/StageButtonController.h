#pragma once

#include "career/EtapeData.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class StarView;

// The button of a stage in the row above the cards. A tap scrolls to the stage's card.
class StageButtonController : public Component {
public:
    Ref<Button> button;

    void Build(const EtapeStaticData& stage);
    void Refresh(const EtapeObjectivesData& record, bool isLocked);
    void Active() { Show(true); } // when the list scrolls to its card
    void Deactive() { Show(false); }

protected:
    void Wire(Wiring& w) override;

private:
    void Show(bool isChosen);
    Ref<Object> activeFrame, starsParent, lockIcon;
    std::vector<Ref<Text>> number; // one for each state
    std::vector<Ref<Image>> icon;
    std::vector<Ref<StarView>> stars;
};

} // namespace Kwy
