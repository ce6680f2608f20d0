#include "career/StageWishView.h"

#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Widgets.h"

#include <utility>

namespace Kwy {

REGISTER_COMPONENT(StageWishView);

void StageWishView::Wire(Wiring& w) {
    WIRE(autofindButton, autofindLabel, helpButton, helpLabel, specialityButton, specialityImage,
         specialityLabel);
    w("specialityBG", speciality.background);
    w("specialityMet", speciality.met);
    w("specialityMissing", speciality.missing);
    WIRE(powerLabel);
    w("powerBG", power.background);
    w("powerMet", power.met);
    w("powerMissing", power.missing);
    WIRE(findColor, noneColor, correctColor, warningColor);
}

void StageWishView::Mark(const Plate& plate, bool isMet) {
    plate.background->color = isMet ? correctColor : warningColor;
    plate.met->SetActive(isMet);
    plate.missing->SetActive(!isMet);
}

void StageWishView::ShowSpeciality(CyclistType wanted, bool isMet) {
    Helpers::SetSpecialityImage(wanted, *specialityImage);
    specialityLabel->text = Helpers::GetSpecialityName(wanted);
    Mark(speciality, isMet);
}

void StageWishView::ShowSpecialityThatWinsNothing(CyclistType wanted) {
    ShowSpeciality(wanted, true);
    speciality.met->SetActive(false);
}

void StageWishView::ShowPower(int wanted, bool isMet) {
    powerLabel->text = std::to_string(wanted);
    Mark(power, isMet);
}

void StageWishView::ShowAutofind(bool isNeeded, bool hasFound) {
    autofindButton->object->SetActive(isNeeded);
    autofindButton->interactable = hasFound;
    autofindLabel->color = hasFound ? findColor : noneColor;
    autofindLabel->text = Localized(hasFound ? "ID_AUTOFIND" : "ID_BEST_OPTION");
}

void StageWishView::ShowHelp(const std::string& text, Callback<> way) {
    helpButton->object->SetActive(!text.empty());
    if (text.empty())
        return;
    autofindButton->object->SetActive(false);
    helpLabel->text = text;
    helpButton->clicked = std::move(way);
}

} // namespace Kwy
