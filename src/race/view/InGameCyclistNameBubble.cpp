#include "race/view/InGameCyclistNameBubble.h"

#include "base/Find.h"
#include "data/CyclistActions.h"
#include "data/NameHelpers.h"
#include "data/RankingRules.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionSelectionController.h"
#include "race/view/InGameCamera.h"
#include "runtime/Globals.h"
#include "ui/NameText.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(InGameCyclistNameBubble);

using enum CyclistActionType;

const Color& EnergyColor(float share, const Color& high, const Color& middle, const Color& low) {
    return share > 0.6f ? high : share > 0.4f ? middle : low;
}

void InGameCyclistNameBubble::Wire(Wiring& w) {
    WIRE(labelName, labelValue, plate, specialityIcon, actionIconImage, energyBar, warning,
         droppable, ongoingDraggedAction, cameraIndicator, boosterGlow, tutorialGlow, highColor,
         middleColor, lowColor, masterColor, leagueColors);
    w.Action("Tapped", &InGameCyclistNameBubble::Tapped);
}

void InGameCyclistNameBubble::Init(Kwy::Cyclist& newCyclist,
                                   InGameActionSelectionController& newPanel) {
    cyclist = &newCyclist;
    panel = &newPanel;
    const CyclistStaticData& rider = cyclist->StaticData();
    labelName->text = ShortSurname(rider.Name);
    if (rider.LeagueLevel == LeagueCategory::MASTER)
        labelName->color = masterColor;
    const int league = std::clamp(int(rider.LeagueLevel), 1, int(leagueColors.size()));
    plate->color = leagueColors[std::size_t(league - 1)];
    Helpers::SetSpecialityImage(rider.Type, *specialityIcon);
    // From the line on he keeps the place that the result will show.
    GameplayController::Instance()->gatePassed.Add(
        Bind([this](const GameplayController::GatePassing& passing) {
            if (passing.cyclist == cyclist && passing.gate->StaticData->IsFinishLine)
                labelValue->text = Helpers::GetRankText(passing.place);
        }));
    shownEnergy = std::clamp(cyclist->VirtualEnergy() / Globals::CYCLIST_MAX_ENERGY, 0.0f, 1.0f);
    ShowAsTarget(false);
    Refresh();
}

void InGameCyclistNameBubble::Refresh() {
    updateTimer = 1;
    if (cyclist->Finished)
        return;
    const auto& all = cyclist->Race.Cyclists;
    const auto place = std::ranges::find(all, cyclist) - all.begin();
    labelValue->text = Helpers::GetRankText(int(place) + 1);
    const CyclistActionType action = cyclist->StateHandler.GetMainActionType();
    actionIconImage->visible = IsActionAvailableForUpgrade(action);
    if (actionIconImage->visible)
        SpriteLoader::LoadSprite(actionIconImage, "generic-action-card-assets",
                                 std::string(GetActionIconName(action)));
}

void InGameCyclistNameBubble::OnUpdate() {
    if (!cyclist)
        return;
    updateTimer -= FrameSeconds();
    if (updateTimer <= 0)
        Refresh();
    UpdateEnergyBar();

    const GameplayController& race = *GameplayController::Instance();
    ongoingDraggedAction->SetActive(IsDoingSingularAction && IsSprinting());
    const int lesson = cyclist->Race.Setup.Tutorial; // only the third one speaks of it
    cameraIndicator->SetActive(race.GameCamera().CameraFollowedCyclistSpecial == cyclist &&
                               (lesson == 0 || (lesson == 3 && !cyclist->IsLeader())));
    const auto& boosters = cyclist->Race.Setup.Boosters;
    boosterGlow->SetActive(IsBoosterGlowNeeded(boosters[0]) || IsBoosterGlowNeeded(boosters[1]));

    sprintAnimationScale =
        IsSprinting() ? std::max(1.0f, sprintAnimationScale - 0.05f * RealFrameSeconds()) : 1;
    object->SetScale(isHovered ? 1.1f : sprintAnimationScale);
}

// The bar runs to its new value, so that one sees what an effort takes.
void InGameCyclistNameBubble::UpdateEnergyBar() {
    const float energy =
        std::clamp(cyclist->VirtualEnergy() / Globals::CYCLIST_MAX_ENERGY, 0.0f, 1.0f);
    shownEnergy += (energy - shownEnergy) * std::min(1.0f, RealFrameSeconds() * 4);
    energyBar->object->SetAnchors({0, 0}, {shownEnergy, 1});
    energyBar->color = EnergyColor(shownEnergy, highColor, middleColor, lowColor);
    warning->SetActive(shownEnergy <= 0.4f);
}

bool InGameCyclistNameBubble::IsSprinting() const {
    return !cyclist->Finished && ActionSets::SPRINTS.Has(cyclist->Action());
}

bool InGameCyclistNameBubble::IsBoosterGlowNeeded(BoosterType type) const {
    const Race& race = cyclist->Race;
    if (type == BoosterType::NONE || !race.Boosters.IsOngoing(type))
        return false;
    if (type != BoosterType::BOOSTER_TYPE_8_POLICEMAN) {
        const Kwy::Cyclist* target = race.Boosters.TargetCyclist(type);
        return !target || target == cyclist;
    }
    const auto slowsDown = [](const Kwy::Cyclist* rider) {
        return rider->Action() == OFFENSIVE_SLOW_DOWN_GROUP_AHEAD;
    };
    return FindWhere(race.PlayerCyclists, slowsDown) == cyclist;
}

void InGameCyclistNameBubble::ShowAsTarget(bool canTake, bool isHoveredOver) {
    isHovered = isHoveredOver && canTake;
    droppable->SetActive(canTake);
    droppable->opacity = isHovered ? 1 : 0.5f;
    if (isHovered)
        object->MoveToFront(); // its neighbours' glows reach over it
}

void InGameCyclistNameBubble::Tapped() {
    const GameplayController& race = *GameplayController::Instance();
    if (!race.EtapeFasterFinishTriggered() && !race.IsWinAnimationPlaying() &&
        !cyclist->Race.Setup.IsTutorial())
        panel->CyclistBoxTapped(cyclist);
}

void InGameCyclistNameBubble::ShowTutorialGlow(bool show) {
    tutorialGlow->SetActive(show);
}

} // namespace Kwy
