#include "career/CareerStageRecommendationsCard.h"

#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(CareerStageRecommendationsCard);

void CareerStageRecommendationsCard::Wire(Wiring& w) {
    WIRE(valueLabel, explanationLabel);
    w.Action("Tapped", &CareerStageRecommendationsCard::Tapped);
}

void CareerStageRecommendationsCard::Setup(CyclistType speciality, Callback<> tapped) {
    callback = std::move(tapped);
    valueLabel->text = "-";
    explanationLabel->text =
        Localized("ID_STAGE_RECOMMENDATION_NO_RIDER", {Helpers::GetSpecialityName(speciality)});
}

void CareerStageRecommendationsCard::Tapped() {
    callback();
}

} // namespace Kwy
