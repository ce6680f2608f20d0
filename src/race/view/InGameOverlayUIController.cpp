#include "race/view/InGameOverlayUIController.h"

#include "base/Find.h"
#include "career/MiniMap.h"
#include "data/DecimalText.h"
#include "engine/Input.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/World.h"
#include "menu/FeatureLessons.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameCamera.h"
#include "race/view/InGameGroupUIController.h"
#include "race/view/InGameNotifications.h"
#include "race/view/InGameObjectives.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(InGameOverlayUIController);

constexpr int LINES = 16; // for groups without a marker of their own
constexpr float OBJECTIVES_SECONDS = 0.4f, LABELS_SECONDS = 1;

void InGameOverlayUIController::Wire(Wiring& w) {
    WIRE(MiniMap, RectElementsContainer, CameraMarker, playerCyclistDoingBringSuppliesMarker,
         PinTemplate, GroupMarkerTemplate, LineTemplate, ObjectiveTemplate, pins, lines,
         InGameObjectivesContainer, gapBehind, gapAhead, LabelDistanceGroupBehind,
         LabelDistanceGroupAhead, distanceLeft, fastForwardingImages, pauseContentParent, dimming,
         pauseButtonPauseIcon, pauseButtonResumeIcon, ButtonSFX, ButtonMusic, weatherImage, strip,
         RectPauseButton, fastForwardButton, OneOnOneDistanceParent, OneOnOneDistanceLabel,
         litColor, unlitColor);
    w.Action("FastForwardTapped", &InGameOverlayUIController::FastForwardTapped);
    w.Action("TogglePause", &InGameOverlayUIController::TogglePause);
    w.Action("OnLeave", &InGameOverlayUIController::OnLeave);
    w.Action("SetSound", &InGameOverlayUIController::SetSound);
    w.Action("SetMusic", &InGameOverlayUIController::SetMusic);
}

void InGameOverlayUIController::OnCreate() {
    GameplayController& controller = *GameplayController::Instance();
    const Race& race = *controller.TheRace();
    MiniMap->GenerateTopology(race.Map.StaticData->RawData);
    GenerateGates(race);
    for (int i = 0; i < LINES; ++i)
        otherGroupsMarkersList.push_back(&LineTemplate.Make(*lines));
    for (Ref<InGameGroupUIController>* marker : {&pelotonGroupView, &otherBiggestGroupView}) {
        *marker = GroupMarkerTemplate.Make(*RectElementsContainer).Find<InGameGroupUIController>();
        (*marker)->Hide();
    }
    AddInGameObjectives(race);
    // Only in the career: a duel shows its length in other kilometres when it starts.
    distanceLeft->object->SetActive(!race.Setup.IsMultiplayer() && !race.Setup.IsTutorial());
    constexpr const char* WEATHERS[] = {"icons/weather-sun", "icons/weather-fog",
                                        "icons/weather-rain", "icons/weather-snow"};
    const WeatherType weather =
        race.Setup.Weather ? race.Setup.Weather->WeatherType : WeatherType::SUN;
    weatherImage->sprite = Picture::Named(WEATHERS[int(weather)]);
    ButtonSFX->on = SoundManager::Instance().SoundOn();
    ButtonMusic->on = SoundManager::Instance().MusicOn();
    RefreshFastForward();
    HandlePauseUI();
    controller.paused.Add(Bind([this] { HandlePauseUI(); }));
    RectPauseButton->SetActive(!RunningLesson::IsMandatoryTutorialInProgress() &&
                               !FeatureLessons::IsFirstDuelRunning());
}

// The race begins: here it can be stopped.
void InGameOverlayUIController::OnStart() {
    Tween::Scale(*RectPauseButton, 1, 1).From(0.5f).With(Ease::OUT_ELASTIC).InRealTime();
}

void InGameOverlayUIController::GenerateGates(const Race& race) {
    for (const EtapeGateData& gate : race.Map.EtapeGatesData) {
        const EtapeGateStaticData& data = *gate.StaticData;
        if (!data.IsFinishLine && !data.IsSprintGate() && !data.IsMountainGate())
            continue;
        Object& pin = PinTemplate.Make(*pins);
        const float share = float(data.TilePosition) / float(race.Map.LengthInTiles);
        const float height = MiniMap->HeightAt(share);
        pin.SetAnchors({share, 0}, {share, 0});
        pin.SetPosition({0, height});
        // All heads stand in one row; the stems reach down to the road.
        pin.SetSize({pin.Size().x, std::max(pin.Size().x, pins->Area().height - height)});
        if (data.IsFinishLine)
            pin.SetScale(Vector2{-1, 1}); // or its flag would leave the strip
        pin.Find<TopologyPinController>()->setIcon(
            data.IsFinishLine ? EtapeGateType::GATE_TYPE_FINISH_LINE : data.Type,
            race.Setup.CompetitionType);
    }
}

void InGameOverlayUIController::AddInGameObjectives(const Race& race) {
    const auto& tiers = race.Map.StaticData->ObjectivesStaticData.Objectives;
    if (race.Setup.IsMultiplayer() || race.Setup.Tutorial == 1)
        return;
    const int shown = race.Setup.IsTutorial() ? 2 : int(tiers.size()); // a lesson has one goal
    for (int tier = 1; tier < shown; ++tier) {
        auto* entry = ObjectiveTemplate.Make(*InGameObjectivesContainer).Find<InGameObjectives>();
        entry->Build(race, tier);
        listInGameObjectives.push_back(entry);
    }
}

void InGameOverlayUIController::OnUpdate() {
    if (BackPressed() && !RunningLesson::IsMandatoryTutorialInProgress())
        TogglePause();
    const Race& race = *GameplayController::Instance()->TheRace();
    if (race.Finished)
        return;
    UpdateMap(race);
    UpdateGroups(race);
    UpdateDistances(race);
    UpdateInGameObjectives(race);
}

// The window on the profile is what the camera sees of the road.
void InGameOverlayUIController::UpdateMap(const Race& race) {
    const float ratio = MiniMap->GetRatioWidth();
    const Rect view = Camera::Main()->View();
    const float target = ratio * float(race.Map.GetRoadTile(view.Middle().x));
    cameraMarkerX = Mix(cameraMarkerX, target, std::min(1.0f, RealFrameSeconds() * 5));
    const float width = ratio * view.width / race.Map.RoadElementWidthInSceneValues;
    const float last = RectElementsContainer->Area().width - width / 2; // it sees past the finish
    CameraMarker->SetPosition({std::min(cameraMarkerX, last), 0});
    CameraMarker->SetSize({width, 0});

    const auto& riders = race.PlayerCyclists;
    const auto carrier = FindWhere(riders, [](const Cyclist* rider) {
        return rider->Action() == CyclistActionType::RECOVER_BRING_SUPPLIES;
    });
    playerCyclistDoingBringSuppliesMarker->SetActive(carrier);
    if (carrier)
        playerCyclistDoingBringSuppliesMarker->SetPosition(
            {ratio * float(carrier->GetCurrentTile()), 0});
}

void InGameOverlayUIController::UpdateGroups(const Race& race) {
    const float length = race.Map.LengthInSceneValue;
    Group* biggest = nullptr;
    for (const auto& group : race.GroupManager.Groups)
        if (group.get() != race.Peloton && group->GroupEnding() < length &&
            group->GroupBegining() > race.Peloton->GroupBegining() &&
            (!biggest || group->CyclistsCount() > biggest->CyclistsCount()))
            biggest = group.get();
    if (race.Peloton->GroupEnding() < length) {
        pelotonGroupView->SetGroup(*race.Peloton);
        SetPositionOfGroup(*pelotonGroupView, *race.Peloton);
    }
    if (biggest) {
        otherBiggestGroupView->SetGroup(*biggest);
        SetPositionOfGroup(*otherBiggestGroupView, *biggest);
    } else {
        otherBiggestGroupView->Hide();
    }

    const float share = std::min(1.0f, RealFrameSeconds() * 5);
    std::size_t line = 0;
    for (const auto& group : race.GroupManager.Groups) {
        if (line == otherGroupsMarkersList.size())
            break;
        Object& marker = *otherGroupsMarkersList[line++];
        const float glide = marker.IsSwitchedOn() ? share : 1;
        marker.SetActive(group->GroupEnding() < length && group.get() != biggest &&
                         group.get() != race.Peloton);
        const float x = Mix(marker.GetPlace().anchorMin.x, group->GroupBegining() / length, glide);
        marker.SetAnchors({x, 0}, {x, 1});
    }
    for (; line < otherGroupsMarkersList.size(); ++line)
        otherGroupsMarkersList[line]->SetActive(false);
}

void InGameOverlayUIController::SetPositionOfGroup(InGameGroupUIController& marker,
                                                   const Group& group) const {
    const Race& race = *GameplayController::Instance()->TheRace();
    const float place = std::clamp(group.GroupBegining() / race.Map.LengthInSceneValue, 0.0f, 1.0f);
    marker.SetPosition(place, MiniMap->HeightAt(place) / RectElementsContainer->Area().height,
                       &group == race.Peloton);
}

static void SetupGapTimeLabel(Object& holder, Text& label, float gap) {
    constexpr float SECONDS_PER_UNIT = 3.5f;
    const int seconds = int(gap * SECONDS_PER_UNIT);
    holder.SetActive(gap > 0);
    label.text = fmt::format("{}'{:02}''", seconds / 60, seconds % 60);
}

void InGameOverlayUIController::UpdateDistances(const Race& race) {
    if (!race.PlayerLeader || !TimeIsUp(updateLabelsTimer, LABELS_SECONDS))
        return;
    // Riders roll on after the finish, but the gap was made at the line.
    const auto place = [finish = race.Map.FinishingLine->Position.x](const Group& group) {
        return std::min(group.GroupBegining(), finish);
    };
    const float own = place(*race.PlayerLeader->Group());
    const float left = race.Map.SceneDistanceInKm(race.Map.FinishingLine->Position.x - own);
    distanceLeft->text = left < 1 ? "" : DistanceText(left, 0); // then the finish is in sight
    SetupGapTimeLabel(*gapBehind, *LabelDistanceGroupBehind, own - place(*race.Peloton));
    SetupGapTimeLabel(*gapAhead, *LabelDistanceGroupAhead,
                      place(*race.GroupManager.Groups.front()) - own);
}

void InGameOverlayUIController::UpdateInGameObjectives(const Race& race) {
    if (*RunningLesson::INGAME_TUTORIAL_I || !TimeIsUp(objectivesUpdateTimer, OBJECTIVES_SECONDS))
        return;
    int sprint = 0, mountain = 0;
    for (const Cyclist* rider : race.PlayerCyclists) {
        sprint += rider->Standings.VirtualSprintPoints;
        mountain += rider->Standings.VirtualMountainPoints;
    }
    for (const Ref<InGameObjectives>& entry : listInGameObjectives)
        entry->UpdateValues(race, sprint, mountain);
}

// --- Time

static bool IsTimeHeld(const GameplayController& controller) {
    return (controller.EtapeFasterFinishTriggered() || controller.IsWinAnimationPlaying()) &&
           !RunningLesson::IsMandatoryTutorialInProgress();
}

void InGameOverlayUIController::FastForwardTapped() {
    GameplayController& controller = *GameplayController::Instance();
    if (IsTimeHeld(controller) || FeatureLessons::IsSpeedToCome())
        return;
    const float now = controller.GetFastForwardingSpeed();
    controller.SetFastForwardingSpeed(now < 1.9f ? 2 : now < 3.9f ? 4 : now < 5.9f ? 12 : 1);
    RefreshFastForward();
}

void InGameOverlayUIController::RefreshFastForward() {
    constexpr float LIT_ABOVE[] = {1.1f, 2.1f, 4.1f};
    const float now = GameplayController::Instance()->GetFastForwardingSpeed();
    for (std::size_t i = 0; i < fastForwardingImages.size(); ++i)
        fastForwardingImages[i]->color = now > LIT_ABOVE[i] ? litColor : unlitColor;
}

void InGameOverlayUIController::TogglePause() {
    GameplayController& controller = *GameplayController::Instance();
    if (IsTimeHeld(controller))
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    controller.Pause(!controller.IsPaused());
}

void InGameOverlayUIController::HandlePauseUI() {
    const bool paused = GameplayController::Instance()->IsPaused();
    if (paused)
        InGameNotification::HideShown(); // the panel takes its place
    pauseContentParent->SetActive(paused);
    dimming->SetActive(paused);
    pauseButtonPauseIcon->SetActive(!paused);
    pauseButtonResumeIcon->SetActive(paused);
}

void InGameOverlayUIController::OnLeave() {
    GameplayUI::Instance()->OnQuitClick();
}

void InGameOverlayUIController::SetSound(bool on) {
    SoundManager::Instance().SetSoundOn(on);
    SoundManager::Instance().PlaySound("MENU_SELECT");
}

void InGameOverlayUIController::SetMusic(bool on) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    SoundManager::Instance().SetMusicOn(on);
}

void InGameOverlayUIController::ShowOneOnOneDistanceFade(float distance, float seconds) {
    OneOnOneDistanceLabel->text = DistanceText(distance, 1);
    OneOnOneDistanceParent->SetActive(true);
    Tween::Opacity(*OneOnOneDistanceParent, 0, seconds)
        .From(1)
        .With(Ease::LINEAR)
        .InRealTime()
        .OnEnd(Bind([this] { OneOnOneDistanceParent->SetActive(false); }));
}

// --- Lessons

void InGameOverlayUIController::SetupTutorialGlows(bool glowObjectives, bool glowGates) {
    for (const Ref<InGameObjectives>& entry : listInGameObjectives)
        entry->ShowTutorialGlow(glowObjectives);
    for (TopologyPinController* pin : pins->FindAll<TopologyPinController>())
        pin->ShowTutorialGlow(glowGates);
}

void InGameOverlayUIController::TutorialOnly_Reset() {
    InGameObjectivesContainer->SetActive(true);
    fastForwardButton->SetActive(true);
    strip->SetActive(true);
    pins->SetActive(true);
    SetupTutorialGlows();
}

void InGameOverlayUIController::TutorialOnly_ShowEverythingExceptGoalAndFF() {
    InGameObjectivesContainer->SetActive(false);
    fastForwardButton->SetActive(false);
    SetupTutorialGlows();
}

void InGameOverlayUIController::TutorialOnly_ShowGoal() {
    InGameObjectivesContainer->SetActive(true);
    fastForwardButton->SetActive(false);
    strip->SetActive(false);
    SetupTutorialGlows(true);
}

void InGameOverlayUIController::TutorialOnly_ShowMinimap(bool showFastForward, bool glowGates) {
    InGameObjectivesContainer->SetActive(true);
    fastForwardButton->SetActive(showFastForward);
    strip->SetActive(true);
    SetupTutorialGlows(false, glowGates);
}

void InGameOverlayUIController::HideGatePins() {
    pins->SetActive(false);
}

LessonTarget InGameOverlayUIController::GetFFButtonPosition() const {
    return LessonTarget::At(*fastForwardButton);
}

} // namespace Kwy
