#include "shop/boosters/BoosterCardView.h"

#include "data/LocalizationManager.h"
#include "data/RiderTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/RunningLesson.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "ui/ScreenManager.h"
#include "ui/widgets/ImageDrag.h"

namespace Kwy {

REGISTER_COMPONENT(BoosterCardView);

void BoosterCardView::Wire(Wiring& w) {
    WIRE(icon, nameLabel, descriptionLabel, quantityLabel, selectedIndicator, lockIcon,
         lockedColorIcon);
    w.Action("BuyTapped", &BoosterCardView::BuyTapped);
}

void BoosterCardView::OnCreate() {
    BoostersManager::Instance().AddListener(Bind([this] { Refresh(); }));
}

void BoosterCardView::BuildCard(const BoosterStaticData& booster) {
    data = &booster;
    LoadCorrectIcon(icon, booster.Type);
    nameLabel->text = Localized(booster.TitleId);
    descriptionLabel->text = DescriptionOf(booster);
    lockIcon->SetActive(!booster.Active);
    Refresh();
}

void BoosterCardView::Refresh() {
    if (!data)
        return;
    const BoostersManager& boosters = BoostersManager::Instance();
    const int quantity = boosters.HowMany(data->Type);
    quantityLabel->text = "x" + std::to_string(quantity);
    selectedIndicator->object->SetActive(quantity > 0 && boosters.IsSelected(data->Type));
    icon->color = quantityLabel->color = quantity > 0 ? defaultColorIcon : lockedColorIcon;
    icon->object->takesTouches = quantity > 0;
}

void BoosterCardView::BuyTapped() {
    if (!data || !data->Active || RunningLesson::IsMandatoryTutorialInProgress())
        return;
    if (const auto popup = ScreenManager::Instance()->BuyBoosterPopup())
        popup->Setup(*data);
}

} // namespace Kwy
