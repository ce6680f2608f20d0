#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "race/view/LessonTarget.h"

#include <vector>

namespace Kwy {

class Group;
class InGameGroupUIController;
class InGameObjectives;
class MiniMap;
class Race;

// What the player reads while he races: the whole stage with all groups on it, the gaps around his
// leader, the stars still to win. And the two buttons that stop time and hurry it on.
class InGameOverlayUIController : public Component {
public:
    void RefreshFastForward();
    // How long a duel will be, on a dark cover that fades away.
    void ShowOneOnOneDistanceFade(float distance, float seconds);

    // For lessons: see GameplayUI.
    void TutorialOnly_Reset();
    void TutorialOnly_ShowEverythingExceptGoalAndFF();
    void TutorialOnly_ShowGoal();
    void TutorialOnly_ShowMinimap(bool showFastForward, bool glowGates);
    void HideGatePins();
    LessonTarget GetFFButtonPosition() const;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void GenerateGates(const Race& race);
    void AddInGameObjectives(const Race& race);
    void UpdateMap(const Race& race);
    void UpdateGroups(const Race& race);
    void SetPositionOfGroup(InGameGroupUIController& marker, const Group& group) const;
    void UpdateDistances(const Race& race);
    void UpdateInGameObjectives(const Race& race);

    void SetupTutorialGlows(bool glowObjectives = false, bool glowGates = false);

    void FastForwardTapped();
    void TogglePause();
    void HandlePauseUI();
    void OnLeave();
    void SetSound(bool on);
    void SetMusic(bool on);

    Ref<Kwy::MiniMap> MiniMap;
    Ref<Object> RectElementsContainer, CameraMarker, playerCyclistDoingBringSuppliesMarker;
    Template PinTemplate, GroupMarkerTemplate, LineTemplate, ObjectiveTemplate;
    Ref<Object> pins, lines, InGameObjectivesContainer;
    Ref<Object> gapBehind, gapAhead;
    Ref<Text> LabelDistanceGroupBehind, LabelDistanceGroupAhead, distanceLeft;
    std::vector<Ref<Image>> fastForwardingImages;
    Ref<Object> pauseContentParent, dimming, pauseButtonPauseIcon, pauseButtonResumeIcon;
    Ref<Toggle> ButtonSFX, ButtonMusic;
    Ref<Image> weatherImage;
    Ref<Object> strip, RectPauseButton, fastForwardButton, OneOnOneDistanceParent;
    Ref<Text> OneOnOneDistanceLabel;
    Color litColor, unlitColor;

    Ref<InGameGroupUIController> pelotonGroupView, otherBiggestGroupView;
    std::vector<Ref<Object>> otherGroupsMarkersList;
    std::vector<Ref<InGameObjectives>> listInGameObjectives;
    float objectivesUpdateTimer = 0, updateLabelsTimer = 0;
    float cameraMarkerX = 0;
};

} // namespace Kwy
