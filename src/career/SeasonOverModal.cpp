#include "career/SeasonOverModal.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"

namespace Kwy {

REGISTER_COMPONENT(SeasonOverModal);

void SeasonOverModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    w("DescriptionLabel", DescriptionLabel);
}

void SeasonOverModal::OnEnable() {
    AbstractModalController::OnEnable();
    DescriptionLabel->text =
        ReplaceAll(Localized("ID_CAREER_END_POPUP_DESCRIPTION"), "{1}", Localized("ID_GAME_YEAR"));
}

void SeasonOverModal::Setup(Callback<> callback) {
    confirmCallback = std::move(callback);
    Open();
    Phone::Current().analytics->Design("CareerEnded");
}

} // namespace Kwy
