#include "career/StageButtonController.h"

#include "career/CareerLook.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/widgets/StarView.h"

namespace Kwy {

REGISTER_COMPONENT(StageButtonController);

constexpr float FADE_SECONDS = 0.12f;

void StageButtonController::Wire(Wiring& w) {
    WIRE(button, activeFrame, starsParent, lockIcon, number, icon, stars);
}

void StageButtonController::Build(const EtapeStaticData& stage) {
    for (const Ref<Text>& label : number)
        label->text = std::to_string(stage.EtapeNumber);
    for (const Ref<Image>& image : icon)
        image->sprite = Picture::Named(CareerLook::KindIcon(stage.SubType));
}

void StageButtonController::Refresh(const EtapeObjectivesData& record, bool isLocked) {
    lockIcon->SetActive(isLocked);
    starsParent->SetActive(!isLocked);
    for (std::size_t i = 0; i < stars.size(); ++i)
        stars[i]->Show(record.HasStar(int(i) + 1));
}

void StageButtonController::Show(bool isChosen) {
    Tween::Opacity(*activeFrame, isChosen ? 1 : 0, FADE_SECONDS).InRealTime();
}

} // namespace Kwy
