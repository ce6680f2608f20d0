#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// A card in place of a rider whom the stage wants and the team lacks.
class CareerStageRecommendationsCard : public Component {
public:
    void Setup(CyclistType speciality, Callback<> tapped);
    void Tapped();

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> valueLabel, explanationLabel;
    Callback<> callback;
};

} // namespace Kwy
