#include "race/view/InGameCamera.h"

#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/World.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

namespace {

constexpr float FULL_VIEW = Globals::SCENE_ORTHOGRAPHIC_SIZE;
constexpr float SPEED = 65;        // units a second, at least
constexpr float SHARE_OF_WAY = 15; // parts, of which each frame covers at least one
constexpr float TILES_BEHIND_WIN = 50;
constexpr float GLIDE = 4; // units a second, at most, times Hurry()

// Fast at the end: 0 to 1 while the seconds pass.
float Approach(double seconds, float duration) {
    return std::pow(std::clamp(float(seconds) / duration, 0.0f, 1.0f), 5.0f);
}

bool IsSprinting(const Cyclist* cyclist) {
    if (!cyclist || cyclist->Finished)
        return false;
    const CyclistActionType action = cyclist->Action();
    return action == CyclistActionType::SPRINTING_SPRINT_FOR_SOMEONE ||
           action == CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE ||
           action == CyclistActionType::OFFENSIVE_GIVE_ALL_YOU_HAVE;
}

} // namespace

void InGameCamera::Watch(GameplayController& newController, bool DescreasedCameraZoom) {
    controller = &newController;
    camera = object->Get<Camera>();
    raceZoom = DescreasedCameraZoom ? 7 : FULL_VIEW;
    resultZoom = DescreasedCameraZoom ? 5 : 6;
    SetResultScreenZoom();
    GoTo(std::max(0.0f, Target()));
}

void InGameCamera::SetCameraFollowedCyclist(Cyclist& cyclist) {
    if (!isInWinAnimation)
        controller->Follow(cyclist);
}

void InGameCamera::Stop() {
    isStopped = true;
}

// Riders at twelve times their speed would leave the picture otherwise.
float InGameCamera::Hurry() const {
    return std::max(1.0f, controller->GetFastForwardingSpeed() / 4);
}

float InGameCamera::Target() {
    const Race& race = *controller->TheRace();
    if (CameraFollowedCyclistSpecial && (CameraFollowedCyclistSpecial->IsNotInMainPlayerGroup() ||
                                         sprintCameraAnimationOngoing || race.Setup.IsTutorial()))
        return controller->ShownX(*CameraFollowedCyclistSpecial);
    const Cyclist& followed = *race.CameraFollowedCyclist;
    const float place = controller->ShownX(followed);
    float first = place, last = place;
    for (const Cyclist* cyclist : followed.Team.Cyclists)
        if (race.IsInSightOfFollowed(*cyclist)) {
            first = std::max(first, controller->ShownX(*cyclist));
            last = std::min(last, controller->ShownX(*cyclist));
        }
    // The middle leaps when a rider gets out of sight or comes back, but the picture must not.
    const float way = (first + last) / 2 - place - besideFollowed;
    const bool isNew = std::exchange(lastFollowed, &followed) != &followed;
    const float step = isNew ? std::abs(way) : GLIDE * Hurry() * RealFrameSeconds();
    besideFollowed += std::clamp(way, -step, step);
    return place + besideFollowed;
}

void InGameCamera::UpdatePosition() {
    if (isStopped || !controller)
        return;
    if (TemporaryFollowedGroup && TemporaryFollowedGroup->CyclistsCount() > 0) {
        GoTo(TemporaryFollowedGroup->GroupBegining());
        return;
    }
    const float target = Target();
    if (target < 0)
        return;
    const float way = target - x;
    const float step = std::max(SPEED * Hurry() * RealFrameSeconds(), std::abs(way) / SHARE_OF_WAY);
    GoTo(std::abs(way) <= step ? target : x + std::copysign(step, way));
}

void InGameCamera::GoTo(float newX) {
    const Map& map = controller->TheRace()->Map;
    const float tile = map.RoadElementWidthInSceneValues;
    const float halfView = camera->View().width / 2 * FULL_VIEW / camera->size;
    const float end = float(map.LengthInTiles - 1) * tile + tile / 2 - halfView / 2 +
                      (FULL_VIEW / camera->size + (isInWinAnimation ? TILES_BEHIND_WIN : 0)) * tile;
    x = std::max(halfView, std::min(newX, end));
    camera->object->SetPosition({x, map.GetRoadHeight(x) + FULL_VIEW});
}

void InGameCamera::SetZoom(float size) {
    camera->size = size;
}

void InGameCamera::SetDefaultCameraZoom() {
    isInWinAnimation = false;
    SetZoom(raceZoom);
}

void InGameCamera::SetResultScreenZoom() {
    isInWinAnimation = false;
    SetZoom(resultZoom);
}

void InGameCamera::PlayerSprintZoomAnimation() {
    if (!isInWinAnimation && !sprintCameraAnimationOngoing)
        Start(SprintZoom());
}

Task InGameCamera::SprintZoom() {
    sprintCameraAnimationOngoing = true;
    const SimpleBalanceData& balance = SimpleBalanceData::Current();
    double seconds = 0;
    const auto zoom = [&](float share) {
        SetZoom(raceZoom * (1 - balance.CAMERA_ZOOM_PERCENT * share));
    };
    for (; seconds <= balance.CAMERA_ZOOM_IN_TIME && !isInWinAnimation;
         seconds += RealFrameSeconds()) {
        zoom(Approach(seconds, balance.CAMERA_ZOOM_IN_TIME));
        co_await NextFrame();
    }
    co_await Until(
        [this] { return isInWinAnimation || !IsSprinting(CameraFollowedCyclistSpecial); });
    for (seconds = 0; seconds <= balance.CAMERA_ZOOM_OUT_TIME && !isInWinAnimation;
         seconds += RealFrameSeconds()) {
        zoom(1 - Approach(seconds, balance.CAMERA_ZOOM_OUT_TIME));
        co_await NextFrame();
    }
    if (!isInWinAnimation) {
        zoom(0);
        co_await RealSeconds(balance.CAMERA_ZOOM_DELAY);
    }
    sprintCameraAnimationOngoing = false;
    CameraFollowedCyclistSpecial = nullptr;
}

void InGameCamera::PlayerWinZoomAnimation(Cyclist& winner) {
    SetCameraFollowedCyclist(winner);
    CameraFollowedCyclistSpecial = nullptr;
    isInWinAnimation = true;
    Start(WinZoom());
}

Task InGameCamera::WinZoom() {
    constexpr float SECONDS = 1.5f;
    for (float seconds = 0; seconds < SECONDS; seconds += RealFrameSeconds()) {
        SetZoom(raceZoom / (1 + seconds / SECONDS));
        co_await NextFrame();
    }
    if (isInWinAnimation)
        SetZoom(raceZoom / 2);
}

} // namespace Kwy
