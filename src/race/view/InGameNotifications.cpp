#include "race/view/InGameNotifications.h"

#include "base/PerRun.h"
#include "data/CyclistActions.h"
#include "data/LocalizationManager.h"
#include "data/RankingRules.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "race/engine/Cyclist.h"
#include "race/view/GameplayController.h"
#include "race/view/GateArch.h"
#include "race/view/InGameActionButton.h"
#include "shop/boosters/BoostersManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(InGameActionSelectedUI);
REGISTER_COMPONENT(InGameNotification);

static PerRun<Ref<InGameNotification>> shownNotice; // there is one place for all
constexpr float MOVEMENT_TIME = 0.6f, BIG_PARTICLE_TIME = 1;

void InGameActionSelectedUI::Wire(Wiring& w) {
    WIRE(icon);
}

void InGameActionSelectedUI::Show(CyclistActionType action, Object& card, Object& bubble,
                                  bool fromAutoplay) {
    if (fromAutoplay && (action == lastActionShown || movementTimer > 0))
        return;
    lastActionShown = action;
    target = &bubble;
    startPosition = card.ScreenPosition();
    movementTimer = MOVEMENT_TIME;
    bigParticleTimer = BIG_PARTICLE_TIME;
    SpriteLoader::LoadSprite(icon, InGameActionButton::CARD_PICTURES,
                             std::string(GetActionIconName(action)));
    object->SetActive(true);
    object->SetScreenPosition(startPosition);
    object->SetScale(1);
    object->opacity = 1;
}

void InGameActionSelectedUI::OnUpdate() {
    if (!target || bigParticleTimer <= 0) {
        object->SetActive(false);
        return;
    }
    if (movementTimer > 0) {
        movementTimer -= RealFrameSeconds();
    } else {
        bigParticleTimer -= RealFrameSeconds();
        object->opacity = std::clamp(bigParticleTimer, 0.0f, 1.0f);
        object->SetScale(object->opacity);
    }
    const float share = std::clamp(1 - movementTimer / MOVEMENT_TIME, 0.0f, 1.0f);
    object->SetScreenPosition(Mix(startPosition, target->ScreenPosition(), share));
}

void InGameNotification::Wire(Wiring& w) {
    WIRE_OPTIONAL(label);
    WIRE(icon);
}

bool InGameNotification::IsShown() const {
    return IsActive() && hiding.IsRunning();
}

// What the riders begin by themselves leaves a gate or a booster its time.
void InGameNotification::ShowAction(CyclistActionType action, bool isAlone, bool fromAutoplay) {
    const Ref<InGameNotification> shown = *shownNotice;
    const bool isPlaceTaken = shown && shown != this && shown->IsShown();
    if (fromAutoplay && (action == lastActionShown || isPlaceTaken))
        return;
    lastActionShown = action;
    SpriteLoader::LoadSprite(icon, InGameActionButton::CARD_PICTURES,
                             std::string(GetActionIconName(action)));
    Show(Localized(GetActionNameId(action, isAlone)));
}

void InGameNotification::ShowBooster(BoosterType type) {
    LoadCorrectIcon(icon, type);
    if (const BoosterStaticData* booster = FindBoosterStaticData(type))
        Show(DescriptionOf(*booster));
}

// Several riders report the same gate, and late ones an earlier one: each is shown once, in order.
void InGameNotification::ShowGate(const EtapeGateData& gate, CompetitionType competitionType) {
    const EtapeGateStaticData& data = *gate.StaticData;
    if (data.TilePosition <= gatesHandledForTile ||
        (!data.IsSprintGate() && !data.IsMountainGate()))
        return;
    gatesHandledForTile = data.TilePosition;
    const bool isBrenzia = competitionType == CompetitionType::BRENZIA_RULES_COMPETITION;
    const int category = int(data.Type) - int(EtapeGateType::GATE_TYPE_MOUNTAIN_HC);
    icon->sprite = Picture::Named(data.IsFinishLine ? "pins/finish"
                                  : !data.IsMountainGate()
                                      ? (isBrenzia ? "pins/sprint-brenzia" : "pins/sprint")
                                  : category == 0 ? "pins/summit-hc"
                                                  : "pins/summit-" + std::to_string(category));
    Show(data.IsFinishLine ? Localized("ID_RACE_FINISH_AHEAD") : SignOf(data));
}

void InGameNotification::ShowWinner(const Cyclist& cyclist) {
    icon->sprite = Picture::Named("icons/trophy");
    Show("#1 " + cyclist.StaticData().Name);
}

void InGameNotification::SetWanted(bool wanted) {
    isWanted = wanted;
    if (!wanted)
        object->SetActive(false);
}

void InGameNotification::HideShown() {
    if (*shownNotice)
        (*shownNotice)->object->SetActive(false);
}

void InGameNotification::Show(const std::string& text) {
    constexpr float SECONDS = 2.5f;
    const bool isScreenHidden = !object->Parent()->IsActive();
    if (!isWanted || isScreenHidden || GameplayController::Instance()->IsPaused())
        return;
    // In the place of another one it is there at once, and does not blink.
    const Ref<InGameNotification> last = *shownNotice;
    const float opacity = last && last->IsActive() ? last->object->opacity : 0;
    HideShown();
    *shownNotice = this;
    if (label)
        label->text = text;
    object->SetActive(true);
    object->opacity = opacity;
    Tween::Opacity(*object, 1, 0.2f).InRealTime();
    hiding.Stop();
    hiding = AfterReal(SECONDS, Bind([this] { Tween::Opacity(*object, 0, 0.3f).InRealTime(); }));
}

} // namespace Kwy
