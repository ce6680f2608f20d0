#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Stands in for a rider whom a stage wants and the team does not have.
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
