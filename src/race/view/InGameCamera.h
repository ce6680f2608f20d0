#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class Cyclist;
class Group;
class GameplayController;

// Watches the race from the side: rides along with the team of the followed rider, shows a group
// while its marker is held, and comes closer for a sprint and for the winner. It moves by real
// time, and faster only while the race runs at its highest speed.
class InGameCamera : public Component {
public:
    Group* TemporaryFollowedGroup = nullptr;         // chosen by its marker or the arrow keys
    Cyclist* CameraFollowedCyclistSpecial = nullptr; // chosen by a tap, a sprint or a lesson

    void Watch(GameplayController& controller, bool DescreasedCameraZoom);
    void SetCameraFollowedCyclist(Cyclist& cyclist); // not while somebody wins
    void UpdatePosition();                           // after the riders have been placed
    void Stop();

    void SetDefaultCameraZoom();
    void SetResultScreenZoom(); // closer, before the start and behind the result
    void PlayerSprintZoomAnimation();
    void PlayerWinZoomAnimation(Cyclist& winner);

private:
    float Target(); // below 0: before the road, where the view stands still
    float Hurry() const;
    void GoTo(float x);
    void SetZoom(float size);
    Task SprintZoom();
    Task WinZoom();

    Ref<Camera> camera;
    Ref<GameplayController> controller;
    float x = 0;
    const Cyclist* lastFollowed = nullptr;
    float besideFollowed = 0;           // units from him to the middle of the picture
    float raceZoom = 0, resultZoom = 0; // half the view's height in units, as the land wants it
    bool isInWinAnimation = false, isStopped = false, sprintCameraAnimationOngoing = false;
};

} // namespace Kwy
