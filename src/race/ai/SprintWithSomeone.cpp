#include "race/ai/SprintWithSomeone.h"

#include "race/ai/OffensiveStates.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

using enum CyclistActionType;

constexpr float LEAD_OUT_SPACING = 1.3f; // tiles
constexpr int ALONE_BEFORE_GATE_TILES = 22;

CyclistStateSprintingSprintWithSomeone::CyclistStateSprintingSprintWithSomeone(Cyclist& sprinter)
    : ActionState(sprinter, SPRINTING_SPRINT_BEHIND_SOMEONE), targetGate(FindGateAhead(sprinter)) {}

// The teammate who is nearest to the place right behind the sprinter.
Cyclist* CyclistStateSprintingSprintWithSomeone::FindPossibleHelpingCyclist() const {
    const float place = X() - LEAD_OUT_SPACING * TileWidth();
    const auto distance = [place](const Cyclist* c) { return std::abs(c->Position().x - place); };
    Cyclist* nearest = nullptr;
    for (Cyclist* other : cyclist->Team.Cyclists)
        if (other != cyclist && other->Group() == cyclist->Group() &&
            other->EnoughEnergyForAction(SPRINTING_SPRINT_FOR_SOMEONE) &&
            (!nearest || distance(other) < distance(nearest)))
            nearest = other;
    return nearest;
}

void CyclistStateSprintingSprintWithSomeone::OnEnterState() {
    helpingCyclist = FindPossibleHelpingCyclist();
    if (helpingCyclist) {
        ShowActionNotification(*helpingCyclist, SPRINTING_SPRINT_FOR_SOMEONE, true);
        helpingCyclist->SetState(std::make_shared<CyclistStateSprintingSprintWithSomeoneHelper>(
            *helpingCyclist, *cyclist));
    }
    cyclist->SetTargetLane(ChooseTargetRoadLane());
}

void CyclistStateSprintingSprintWithSomeone::UpdateState(float seconds) {
    if (helpingCyclist) {
        KeepPlace(helpingCyclist->Position().x - SPACING * TileWidth(),
                  helpingCyclist->ForwardVelocity(), seconds,
                  {.gain = 5, .slowest = 0.3f, .fastest = 1.8f});
        cyclist->SetTargetLane(helpingCyclist->RoadLane());
    }
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState> CyclistStateSprintingSprintWithSomeone::GetFallbackState() {
    return MakeState(*cyclist, OFFENSIVE_GIVE_ALL_YOU_HAVE);
}

bool CyclistStateSprintingSprintWithSomeone::IsFailed() {
    return !helpingCyclist || helpingCyclist->Action() != SPRINTING_SPRINT_FOR_SOMEONE ||
           helpingCyclist->Group() != cyclist->Group() || !EnoughEnergy();
}

// The first scripted race shows the lead-out for as long as it explains it.
bool CyclistStateSprintingSprintWithSomeone::IsCompleted() {
    return targetGate && cyclist->Race.Setup.Tutorial != 1 &&
           X() > targetGate->Position.x - ALONE_BEFORE_GATE_TILES * TileWidth();
}

void CyclistStateSprintingSprintWithSomeone::OnExitState() {
    if (helpingCyclist && helpingCyclist->Action() == SPRINTING_SPRINT_FOR_SOMEONE)
        static_cast<CyclistStateSprintingSprintWithSomeoneHelper&>(*helpingCyclist->State())
            .End(*cyclist);
    cyclist->SetTargetLane(-1);
}

CyclistStateSprintingSprintWithSomeoneHelper::CyclistStateSprintingSprintWithSomeoneHelper(
    Cyclist& cyclist, Cyclist& sprinter)
    : ActionState(cyclist, SPRINTING_SPRINT_FOR_SOMEONE), sprinter(&sprinter) {}

// He must not ride away from the one he works for.
void CyclistStateSprintingSprintWithSomeoneHelper::UpdateState(float seconds) {
    if (sprinter) {
        const float ahead = (X() - sprinter->Position().x) / (TileWidth() * LEAD_OUT_SPACING);
        SetForceFactor(ahead > 2 ? std::max(0.9f - ahead / 5, 0.3f) : 0.9f);
    }
    ActionState::UpdateState(seconds);
}

std::shared_ptr<CyclistState> CyclistStateSprintingSprintWithSomeoneHelper::GetFallbackState() {
    return MakeState(*cyclist, GROUP_SHARE_EFFORT);
}

bool CyclistStateSprintingSprintWithSomeoneHelper::IsFailed() {
    return !IsPossible() || sprinter->Action() != SPRINTING_SPRINT_BEHIND_SOMEONE ||
           sprinter->Group() != cyclist->Group();
}

void CyclistStateSprintingSprintWithSomeoneHelper::End(const Cyclist& endingSprinter) {
    if (sprinter == &endingSprinter)
        sprinter = nullptr;
    cyclist->SetTargetLane(-1);
}

} // namespace Kwy
