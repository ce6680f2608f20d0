#include "race/view/InGameBoosterButton.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "runtime/SoundManager.h"

#include <fmt/format.h>

#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(InGameBoosterButton);

void InGameBoosterButton::Wire(Wiring& w) {
    WIRE(background, icon, label, emptySlot, contents, runningColor);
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
    GameplayController& controller = *GameplayController::Instance();
    if (!controller.TheRace()->Boosters.IsAvailable(boosterType))
        return;
    controller.StartBooster(boosterType);
    SoundManager::Instance().PlaySound("MORALE");
    label->color = runningColor;
    isRunning = true;
}

void InGameBoosterButton::OnUpdate() {
    if (!isRunning)
        return;
    const float left = GameplayController::Instance()->TheRace()->Boosters.SecondsLeft(boosterType);
    const int seconds = int(std::ceil(left));
    label->text = fmt::format("{}:{:02}", seconds / 60, seconds % 60);
    isRunning = left > 0;
    if (!isRunning) {
        background->object->SetActive(false);
        emptySlot->SetActive(true);
    }
}

} // namespace Kwy
