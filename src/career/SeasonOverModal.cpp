#include "career/SeasonOverModal.h"

#include "career/CareerStateData.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(SeasonOverModal);

void SeasonOverModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(DescriptionLabel, raceImage);
}

void SeasonOverModal::OnEnable() {
    AbstractModalController::OnEnable();
    DescriptionLabel->text =
        Localized("ID_CAREER_END_POPUP_DESCRIPTION", {Localized("ID_GAME_YEAR")});
    const auto& races = Career().StaticData.Competitions;
    const auto last =
        std::ranges::max_element(races, [](const CompetitionPtr& a, const CompetitionPtr& b) {
            return a->Order < b->Order;
        });
    if (last != races.end())
        SpriteLoader::LoadSprite(raceImage, "careersteps-gfx", (*last)->BoxImageName);
}

void SeasonOverModal::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        onConfirm();
}

void SeasonOverModal::Setup(Callback<> callback) {
    confirmCallback = std::move(callback);
    Open();
    Phone::Current().analytics->Design("CareerEnded");
}

} // namespace Kwy
