#include "race/view/InGameBoosterButton.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "integration/SpriteLoader.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "runtime/SoundManager.h"

#include <fmt/format.h>

#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(InGameBoosterButton);

void InGameBoosterButton::Wire(Wiring& w) {
    w("background", background);
    w("icon", icon);
    w("label", label);
    w("emptySlot", emptySlot);
    w("contents", contents);
    w("runningColor", runningColor);
    w.Action("OnClick", &InGameBoosterButton::OnClick);
}

void InGameBoosterButton::Setup(BoosterType type) {
    boosterType = type;
    const bool empty = type == BoosterType::NONE;
    emptySlot->SetActive(empty);
    background->object->SetActive(!empty);
    if (!empty)
        SpriteLoader::LoadSprite(icon, "generic-booster-card-assets", std::to_string(int(type)));
}

void InGameBoosterButton::OnClick() {
    Race& race = *GameplayController::Instance()->TheRace();
    if (ongoingTimer > 0 || !race.Boosters.IsAvailable(boosterType))
        return;
    ongoingTimer = race.Boosters.Start(boosterType);
    if (ongoingTimer > 0)
        SoundManager::Instance().PlaySound("MORALE");
    label->color = runningColor;
}

void InGameBoosterButton::OnUpdate() {
    if (ongoingTimer <= 0)
        return;
    ongoingTimer -= FrameSeconds() * GameplayController::Instance()->GetFastForwardingSpeed();
    const int seconds = int(std::ceil(std::max(0.0f, ongoingTimer)));
    label->text = fmt::format("{}:{:02}", seconds / 60, seconds % 60);
    if (ongoingTimer <= 0) {
        background->object->SetActive(false);
        emptySlot->SetActive(true);
    }
}

} // namespace Kwy
