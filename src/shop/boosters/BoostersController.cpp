#include "shop/boosters/BoostersController.h"

#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "player/PlayerProfile.h"
#include "shop/boosters/BoosterCardView.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/boosters/BoosterSelectionWidgetButton.h"
#include "shop/boosters/BoostersManager.h"
#include "ui/widgets/ImageDrag.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Kwy {

REGISTER_COMPONENT(BoostersController);

constexpr std::size_t CARDS_IN_A_ROW = 3;
constexpr float DRAG_AREA_THRESHOLD = 1.5f; // halves of a slot's diagonal around its middle

void BoostersController::Wire(Wiring& w) {
    WIRE(boosterCardTemplate, cardsParents, selectedBoosters);
    w.Action("CloseClicked", &BoostersController::CloseClicked);
}

void BoostersController::OnCreate() {
    Build();
}

void BoostersController::Build() {
    for (const BoosterStaticData& booster : GameDataManager::Instance().BoostersDataList) {
        if (!booster.Active)
            continue;
        const std::size_t row = std::min(cardList.size() / CARDS_IN_A_ROW, cardsParents.size() - 1);
        BoosterCardView& card =
            *boosterCardTemplate.Make(*cardsParents[row]).Find<BoosterCardView>();
        card.BuildCard(booster);
        ImageDrag& picture = ImageDrag::Provide(*card.Icon());
        picture.EndDrag.Add(Bind([this, type = booster.Type](const Touch& touch) {
            OnBossterEndDrag(type, false, touch);
        }));
        picture.Tapped.Add(Bind([this, type = booster.Type] { PutIntoFreeSlot(type); }));
        cardList.push_back(&card);
    }
    int slot = 0;
    for (const Ref<Image>& icon : selectedBoosters->IconList())
        ImageDrag::Provide(*icon).EndDrag.Add(Bind([this, slot = ++slot](const Touch& touch) {
            OnBossterEndDrag(PlayerProfile::Instance().GetSelectedBooster(slot), true, touch);
        }));
}

void BoostersController::CloseClicked() {
    object->FindAbove<BoosterSelectionWidget>()->CloseClicked();
}

void BoostersController::UpdateCards() {
    for (const Ref<BoosterCardView>& card : cardList)
        card->Refresh();
}

int BoostersController::GetClosesSelectedBossterSlotIndex(const Touch& touch) const {
    int closest = 0, slot = 0;
    float bestDistance = std::numeric_limits<float>::max();
    for (const Ref<Object>& well : selectedBoosters->Slots()) {
        ++slot;
        const auto place = well->FromScreen(touch.position);
        if (!place)
            continue;
        const Rect area = well->Area();
        const float distance = std::hypot(place->x - area.Middle().x, place->y - area.Middle().y);
        const float reach = std::hypot(area.width, area.height) / 2 * DRAG_AREA_THRESHOLD;
        if (distance < bestDistance && distance <= reach) {
            closest = slot;
            bestDistance = distance;
        }
    }
    return closest;
}

void BoostersController::PutIntoFreeSlot(BoosterType type) {
    PlayerProfile& profile = PlayerProfile::Instance();
    BoostersManager& boosters = BoostersManager::Instance();
    if (boosters.IsSelected(type))
        return;
    for (int slot = 1; slot <= BoostersManager::SLOTS; ++slot)
        if (boosters.HowMany(profile.GetSelectedBooster(slot)) == 0) {
            profile.SetSelectedBooster(slot, type);
            return boosters.OnBoosterChanged();
        }
}

// A booster can be in one slot only, and replaces the one that was there.
void BoostersController::OnBossterEndDrag(BoosterType type, bool fromSelectedSlot,
                                          const Touch& touch) {
    if (type == BoosterType::NONE)
        return;
    PlayerProfile& profile = PlayerProfile::Instance();
    BoostersManager& boosters = BoostersManager::Instance();
    const int slot = GetClosesSelectedBossterSlotIndex(touch);
    if (slot == 0 ? !fromSelectedSlot : profile.GetSelectedBooster(slot) == type)
        return;
    boosters.UnsellectBooster(type);
    if (slot != 0)
        profile.SetSelectedBooster(slot, type);
    boosters.OnBoosterChanged();
}

} // namespace Kwy
