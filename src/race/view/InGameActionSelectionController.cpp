#include "race/view/InGameActionSelectionController.h"

#include "base/Find.h"
#include "base/Sorting.h"
#include "data/CyclistActions.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/FeatureLessons.h"
#include "online/SpriteLoader.h"
#include "race/ai/PossibleActions.h"
#include "race/engine/Race.h"
#include "race/view/InGameActionButton.h"
#include "race/view/InGameBoosterButton.h"
#include "race/view/InGameCamera.h"
#include "race/view/InGameCyclistNameBubble.h"
#include "race/view/InGameNotifications.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(InGameActionSelectionController);

using enum CyclistActionType;

constexpr float DRAG_AREA_THRESHOLD = 1.5f;   // in half diagonals of a name
constexpr float CYCLIST_BUBBLE_MAX_POS = 620; // of the foremost rider's name
constexpr float SECONDS_BETWEEN_ORDERS = 15; // of the race, from one order of the names to the next
constexpr float SECONDS_TO_SETTLE_ACTION = 6;

void InGameActionSelectionController::Wire(Wiring& w) {
    WIRE(cardTemplate, outlineTemplate, bubbleTemplate, boosterTemplate, markerTemplate, cardArea,
         cards, bubbles, boosters, markers, draggedCard, draggedIcon, autoplayBar, autoplayButton,
         autoplayButtonLabel, autoplayMark, autoplayButtonBackgroundWhenLockedShortStage,
         autoplayTutorialGlow, ActionAutoPlayNotification, BoosterNotification,
         GateApproachingNotification, WinNotification, SuccessNotification);
    w.Action("ToogleAutoplay", &InGameActionSelectionController::ToogleAutoplay);
    w.Action("TappedOutside", &InGameActionSelectionController::TappedOutside);
}

void InGameActionSelectionController::OnCreate() {
    MakeCards();
    MakeCyclistNamesBubbles();
    MakeBoosterButtons();
    SetAutoplayLabel();
    draggedCard->SetActive(false);
    GameplayController& race = *GameplayController::Instance();
    race.actionStarted.Add(
        Bind([this](GameplayController::StartedAction started) { ShowStartedAction(started); }));
    race.autoplayChanged.Add(Bind([this](bool) { SetAutoplayLabel(); }));
    race.boosterStarted.Add(
        Bind([this](BoosterType type) { BoosterNotification->ShowBooster(type); }));
    race.gateAhead.Add(Bind([this](const Cyclist* cyclist, const EtapeGateData* gate) {
        GateApproachingNotification->ShowGate(*gate, cyclist->Race.Setup.CompetitionType);
    }));
    race.paused.Add(Bind([this] { DisableDraggingVisuals(); }));
    const bool isLocked = race.TheRace()->Setup.IsPlayingShortGameplayMode();
    autoplayButtonBackgroundWhenLockedShortStage->SetActive(isLocked);
    autoplayBar->object->SetActive(!isLocked);
    autoplayButton->SetActive(!FeatureLessons::IsFirstDuelRunning());
}

void InGameActionSelectionController::MakeCards() {
    constexpr CyclistActionType CARDS[] = {RECOVER_BRING_SUPPLIES,
                                           RECOVER_AWAIT_NEXT_GROUP,
                                           GROUP_SLIPSTREAM,
                                           GROUP_MAKE_A_PACELINE,
                                           OFFENSIVE_ESCAPE_FROM_PELOTON,
                                           SPRINTING_ATTACK_WITH_TRAIN,
                                           SPRINTING_SPRINT_BEHIND_SOMEONE,
                                           OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
                                           OFFENSIVE_GIVE_ALL_YOU_HAVE};
    for (std::size_t slot = 0; slot < AMOUNT_OF_ACTION_BUTTONS; ++slot) {
        Object& outline = outlineTemplate.Make(*cards);
        outline.SetPosition({InGameActionButton::GetPosX(float(slot), AMOUNT_OF_ACTION_BUTTONS),
                             InGameActionButton::BUTTON_Y_POS});
        ListActionButtonsOutlines.push_back(&outline);
    }
    for (CyclistActionType action : CARDS)
        if (IsActionAvailableForUpgrade(action)) {
            auto* card = cardTemplate.Make(*cards).Find<InGameActionButton>();
            card->Setup(*this, action);
            ListActionButtons.push_back(card);
        }
}

void InGameActionSelectionController::MakeCyclistNamesBubbles() {
    for (Cyclist* cyclist : GameplayController::Instance()->TheRace()->PlayerCyclists) {
        auto* bubble = bubbleTemplate.Make(*bubbles).Find<InGameCyclistNameBubble>();
        bubble->Init(*cyclist, *this);
        cyclistNamesBubblesList.push_back(bubble);
        markersList.push_back(markerTemplate.Make(*markers).Find<InGameActionSelectedUI>());
    }
}

void InGameActionSelectionController::MakeBoosterButtons() {
    const auto& selected = GameplayController::Instance()->TheRace()->Setup.Boosters;
    for (std::size_t slot = 0; slot < 2; ++slot)
        boosterTemplate.Make(*boosters).Find<InGameBoosterButton>()->Setup(selected[slot]);
}

// Once the leader is in, the cards move those who still ride.
Cyclist* InGameActionSelectionController::SelectedCyclist() const {
    const Race& race = *GameplayController::Instance()->TheRace();
    if (race.PlayerLeader && !race.PlayerLeader->Finished)
        return race.PlayerLeader;
    for (Cyclist* cyclist : race.PlayerCyclists)
        if (!cyclist->Finished)
            return cyclist;
    return race.PlayerLeader;
}

// A lesson offers what it teaches, and nothing else.
static bool OffersOneAction() {
    return RunningLesson::IsMandatoryTutorialInProgress() && !*RunningLesson::INGAME_TUTORIAL_V &&
           !GameplayController::Instance()->TheRace()->Setup.IsPlayingShortGameplayMode();
}

void InGameActionSelectionController::UpdatePossibleActions() {
    if (isDragging) {
        updateTimer = 0.001f; // after the drop
        return;
    }
    updateTimer = 1;
    if (OffersOneAction()) {
        UpdateActionButtons({actionToShow});
        return;
    }
    std::vector<CyclistActionType> possible;
    for (Cyclist* cyclist : SelectedCyclist()->Team.Cyclists)
        if (!cyclist->Finished)
            for (CyclistActionType action : GetPossibleActions(*cyclist))
                possible.push_back(action);
    if (FeatureLessons::IsFirstDuelRunning())
        std::erase_if(possible, [isSprintToCome = FeatureLessons::IsFirstSprintToCome()](
                                    CyclistActionType action) {
            return !isSprintToCome || !ActionSets::SPRINTS.Has(action);
        });
    UpdateActionButtons(possible);
}

// A card keeps its slot for as long as it is up; a new one takes the free slot furthest left.
void InGameActionSelectionController::UpdateActionButtons(
    const std::vector<CyclistActionType>& possibleActions) {
    const Cyclist& selected = *SelectedCyclist();
    auto& slots = occupiedActionButtonSlots;
    std::vector<InGameActionButton*> shown;
    for (const Ref<InGameActionButton>& card : ListActionButtons) {
        const auto slot = std::ranges::find(slots, card.Get());
        if (Contains(possibleActions, card->Action()))
            shown.push_back(card.Get());
        else if (slot != slots.end())
            *slot = nullptr;
    }
    const int places = int(std::max(shown.size(), slots.size()));
    int beyond = int(slots.size());
    for (const Ref<InGameActionButton>& card : ListActionButtons) {
        if (!Contains(shown, card.Get())) {
            card->AssignPositionAndShow(0, places, false);
            continue;
        }
        auto slot = std::ranges::find(slots, card.Get());
        if (slot == slots.end())
            slot = std::ranges::find(slots, nullptr);
        if (slot != slots.end())
            *slot = card.Get();
        const int index = slot != slots.end() ? int(slot - slots.begin()) : beyond++;
        card->AssignPositionAndShow(float(index), places, true, !card->IsVisible());
        card->Build(selected.Group()->CyclistsCount() < 2,
                    CanActionBeImpossibleSoon(selected, card->Action()));
    }
    // With more cards than slots all move together, so that none covers the boosters.
    cards->SetScale(float(slots.size()) / float(places));
}

// A card is up as soon as one of the team can play it, and it moves the leader. If he cannot do it,
// the first one who can does: a card without effect would look broken. Who runs an errand is the
// team's choice.
static Cyclist& WhoPlays(CyclistActionType action, Cyclist& leader) {
    constexpr ActionSet ERRANDS = {OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, RECOVER_BRING_SUPPLIES};
    if (ERRANDS.Has(action) || leader.Action() == action ||
        CyclistState::IsPossible(leader, action))
        return leader;
    for (Cyclist* other : leader.Race.PlayerCyclists) {
        const auto possible =
            other->Finished ? std::vector<CyclistActionType>() : GetPossibleActions(*other);
        if (Contains(possible, action))
            return *other;
    }
    return leader;
}

// The lesson about sprints points at its leader, who must not run away from the finger.
static bool IsPointedAt(const Cyclist& cyclist) {
    return cyclist.Race.Setup.Tutorial == 3 && cyclist.IsLeader() &&
           cyclist.Standings.VirtualSprintPoints < 1;
}

// A player who taps the card that he is asked to drag means the same rider.
void InGameActionSelectionController::CardTapped(CyclistActionType action) {
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList)
        if (ActionSets::SPRINTS.Has(action) && IsPointedAt(bubble->GetCyclist()))
            return GiveTo(*bubble, action);
    ActionTriggered(action, nullptr);
}

void InGameActionSelectionController::ActionTriggered(CyclistActionType action,
                                                      Cyclist* onlyCyclist) {
    const std::string name(CyclistActionHelpers::GetShortDebugName(action));
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("Gameplay:Actions:" + name);
    if (onlyCyclist)
        analytics.Design("Gameplay:ActionsDragDrop:" + name);
    GameplayController::Instance()->Order(
        action, onlyCyclist ? *onlyCyclist : WhoPlays(action, *SelectedCyclist()),
        onlyCyclist != nullptr);
    UpdatePossibleActions();
    DisableDraggingVisuals();
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList) {
        const bool sprintsOn = ActionSets::SPRINTS.Has(action) &&
                               ActionSets::SPRINTS.Has(bubble->GetCyclist().Action());
        if (!onlyCyclist && !sprintsOn)
            bubble->IsDoingSingularAction = false;
        bubble->Refresh();
    }
}

// --- Dragging

static bool CanTake(const Cyclist& cyclist, CyclistActionType action) {
    if (cyclist.Finished || !cyclist.EnoughEnergyForAction(action) ||
        !IsIndividualyRegardedAction(action))
        return false;
    if (ActionSets::SPRINTS.Has(action))
        return CanCyclistSprint(cyclist);
    if (action == OFFENSIVE_ESCAPE_FROM_PELOTON)
        return CanCyclistEscape(cyclist);
    return action != RECOVER_AWAIT_NEXT_GROUP || CanCyclistAwait(cyclist);
}

InGameCyclistNameBubble*
InGameActionSelectionController::GetClosestCyclistBox(const Touch& touch) const {
    InGameCyclistNameBubble* closest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList) {
        const auto at = bubble->object->FromScreen(touch.position);
        if (!at)
            continue;
        const Rect area = bubble->object->Area();
        const Vector2 way = *at - area.Middle();
        const float distance = std::hypot(way.x, way.y);
        const float reach = std::hypot(area.width, area.height) / 2 * DRAG_AREA_THRESHOLD;
        if (distance <= reach && distance < least) {
            closest = bubble.Get();
            least = distance;
        }
    }
    return closest;
}

void InGameActionSelectionController::OnActionBeginDrag(InGameActionButton& card,
                                                        const Touch& touch) {
    isDragging = true;
    draggedCard->SetActive(true);
    SpriteLoader::LoadSprite(draggedIcon, "generic-action-card-assets",
                             std::string(GetActionIconName(card.Action())));
    App::Current().Input().SetCarried(draggedCard);
    OnActionDrag(card, touch);
}

// A pause ends the drag while the finger is still down.
void InGameActionSelectionController::OnActionDrag(InGameActionButton& card, const Touch& touch) {
    if (!isDragging)
        return;
    draggedCard->SetScreenPosition(touch.position);
    const InGameCyclistNameBubble* closest = GetClosestCyclistBox(touch);
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList)
        bubble->ShowAsTarget(CanTake(bubble->GetCyclist(), card.Action()), bubble.Get() == closest);
}

void InGameActionSelectionController::OnActionDragEnd(InGameActionButton& card, const Touch& touch,
                                                      bool counts) {
    InGameCyclistNameBubble* bubble = isDragging && counts ? GetClosestCyclistBox(touch) : nullptr;
    DisableDraggingVisuals();
    if (!bubble)
        return;
    Cyclist& cyclist = bubble->GetCyclist();
    const bool needsCheck =
        ActionSets::SPRINTS.Has(card.Action()) || card.Action() == OFFENSIVE_ESCAPE_FROM_PELOTON;
    if (cyclist.Finished || (needsCheck && !CanTake(cyclist, card.Action())))
        return;
    GiveTo(*bubble, card.Action());
}

void InGameActionSelectionController::GiveTo(InGameCyclistNameBubble& bubble,
                                             CyclistActionType action) {
    Cyclist& cyclist = bubble.GetCyclist();
    ActionTriggered(action, &cyclist);
    bubble.IsDoingSingularAction = true;
    bubble.StartActionReceivedAnimation();
    if (ActionSets::SPRINTS.Has(action)) {
        InGameCamera& camera = GameplayController::Instance()->GameCamera();
        camera.CameraFollowedCyclistSpecial = &cyclist;
        camera.PlayerSprintZoomAnimation();
    }
}

void InGameActionSelectionController::DisableDraggingVisuals() {
    isDragging = false;
    draggedCard->SetActive(false);
    App::Current().Input().SetCarried(nullptr);
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList)
        bubble->ShowAsTarget(false);
}

// --- Names

void InGameActionSelectionController::OnLateUpdate() {
    if (GameplayController::Instance()->TheRace()->Finished)
        return;
    updateTimer -= RealFrameSeconds();
    if (updateTimer <= 0)
        UpdatePossibleActions();
    UpdateCyclistNamesBubbles();
    const Vector2 bar = autoplayBar->object->GetPlace().anchorMax;
    const float share = std::min(1.0f, RealFrameSeconds() * 5);
    autoplayBar->object->SetAnchors({0, 0}, {Mix(bar.x, targetAnchorMaxX, share), 1});
}

void InGameActionSelectionController::SortCyclistNamesBubbles() {
    SortBy(
        cyclistNamesBubblesList,
        [](const Ref<InGameCyclistNameBubble>& bubble) {
            const Cyclist& cyclist = bubble->GetCyclist();
            // Behind the line they roll out, and the second may well pass the first.
            return std::pair(cyclist.Finished,
                             cyclist.Finished
                                 ? -cyclist.VirtualTime()
                                 : cyclist.Position().x - (IsPointedAt(cyclist) ? 100000 : 0));
        },
        true);
}

// In the order of the road, the foremost at the right; it changes seldom enough to hit a name.
void InGameActionSelectionController::UpdateCyclistNamesBubbles() {
    if (isDragging) // no name runs from the finger that brings it a card
        return;
    const GameplayController& controller = *GameplayController::Instance();
    const Race& race = *controller.TheRace();
    const float followed = race.CameraFollowedCyclist->Position().x;
    constexpr float NEAR_FOLLOWED = 5.12f;
    const int near =
        int(std::ranges::count_if(race.PlayerCyclists, [followed](const Cyclist* rider) {
            return std::abs(rider->Position().x - followed) < NEAR_FOLLOWED;
        }));
    recalculateCyclistBubblesTimer -= FrameSeconds() * controller.GetFastForwardingSpeed();
    secondsInOrder += RealFrameSeconds();
    if (race.PlayerLeader && IsPointedAt(*race.PlayerLeader))
        SortCyclistNamesBubbles();
    else if (secondsInOrder >= LEAST_SECONDS_IN_ORDER &&
             (near != playerGroupCountForCyclistBubblesReordering ||
              recalculateCyclistBubblesTimer <= 0)) {
        playerGroupCountForCyclistBubblesReordering = near;
        recalculateCyclistBubblesTimer = SECONDS_BETWEEN_ORDERS;
        secondsInOrder = 0;
        SortCyclistNamesBubbles();
    }

    constexpr float WIDTH = InGameCyclistNameBubble::BUBBLE_WIDTH;
    const float share = std::min(1.0f, RealFrameSeconds() * 5);
    float before = std::numeric_limits<float>::max();
    float place = 4;
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList) {
        const float ahead = (bubble->GetCyclist().Position().x - race.ViewCentre()) * 100;
        const float target =
            std::min(CYCLIST_BUBBLE_MAX_POS, std::max(WIDTH * place-- - CYCLIST_BUBBLE_MAX_POS,
                                                      std::min(ahead, before - WIDTH)));
        before = Mix(bubble->object->Position().x, target, share);
        bubble->object->SetPosition({before, 0});
    }
}

void InGameActionSelectionController::CyclistBoxTapped(Cyclist* cyclist) {
    Cyclist*& special = GameplayController::Instance()->GameCamera().CameraFollowedCyclistSpecial;
    special = cyclist == special ? nullptr : cyclist;
}

InGameActionButton*
InGameActionSelectionController::FindActionButton(CyclistActionType action) const {
    for (const Ref<InGameActionButton>& card : ListActionButtons)
        if (card->Action() == action)
            return card.Get();
    return ListActionButtons.empty() ? nullptr : ListActionButtons.front().Get();
}

InGameCyclistNameBubble*
InGameActionSelectionController::FindCyclistNameBubble(const Cyclist& cyclist) const {
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList)
        if (&bubble->GetCyclist() == &cyclist)
            return bubble.Get();
    return nullptr;
}

// A marker flies from the card to the one who obeys, who may be another one than expected.
void InGameActionSelectionController::ShowStartedAction(GameplayController::StartedAction started) {
    recalculateCyclistBubblesTimer =
        std::min(recalculateCyclistBubblesTimer, SECONDS_TO_SETTLE_ACTION);
    const auto& riders = started.cyclist->Team.Cyclists;
    const auto member = std::size_t(std::ranges::find(riders, started.cyclist) - riders.begin());
    const InGameActionButton* card = FindActionButton(started.mainAction);
    InGameCyclistNameBubble* bubble = FindCyclistNameBubble(*started.cyclist);
    if (!IsActionAvailableForUpgrade(started.mainAction) || !card || !bubble ||
        member >= markersList.size())
        return;
    const bool fromAutoplay = started.cyclist->Race.AutoplayOn();
    markersList[member]->Show(started.mainAction, *card->object, *bubble->object, fromAutoplay);
    ActionAutoPlayNotification->ShowAction(started.mainAction, started.alone, fromAutoplay);
}

// --- Automatic riding

void InGameActionSelectionController::ToogleAutoplay() {
    GameplayController& controller = *GameplayController::Instance();
    if (controller.TheRace()->Setup.IsPlayingShortGameplayMode())
        return;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    controller.ToggleAutoplay();
    SetAutoplayLabel();
}

void InGameActionSelectionController::ShowWhoRides() {
    constexpr float JUMP = 0.15f, SECONDS = 0.5f;
    constexpr double GLOW_SECONDS = 1.2;
    Tween::Punch(*autoplayButton, JUMP, SECONDS).InRealTime();
    autoplayTutorialGlow->SetActive(true);
    AfterReal(GLOW_SECONDS, Bind([this] { autoplayTutorialGlow->SetActive(false); }));
}

void InGameActionSelectionController::SetAutoplayLabel() {
    const bool on = GameplayController::Instance()->TheRace()->AutoplayOn();
    autoplayButtonLabel->text =
        Localized(on ? "ID_GAMEPLAY_AUTOPLAY_ON" : "ID_GAMEPLAY_AUTOPLAY_OFF");
    autoplayMark->SetActive(on);
    targetAnchorMaxX = on ? 5.75f : 1;
    for (const Ref<Object>& outline : ListActionButtonsOutlines)
        outline->SetScale(on ? 0.8f : 1.0f);
}

void InGameActionSelectionController::ShowWinner(const Cyclist& cyclist) {
    WinNotification->ShowWinner(cyclist);
}

// --- Lessons

void InGameActionSelectionController::SetLayout(const Layout& layout) {
    bubbles->SetActive(layout.names);
    autoplayButton->SetActive(layout.autoplay);
    cardArea->SetActive(layout.cards);
    boosters->SetActive(layout.boosters);
    markers->SetActive(layout.markers);
    WinNotification->SetWanted(layout.winner);
    GateApproachingNotification->SetWanted(layout.gates);
    SetupTutorialGlows(false);
}

void InGameActionSelectionController::SetupTutorialGlows(bool glowCyclistBubbles) {
    const bool climbs = *RunningLesson::INGAME_TUTORIAL_II || *RunningLesson::INGAME_TUTORIAL_V;
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList) {
        const CyclistStaticData& rider = bubble->GetCyclist().StaticData();
        if (climbs ? rider.Type == CyclistType::CLIMBER : rider.Type == CyclistType::SPRINTER)
            bubble->ShowTutorialGlow(glowCyclistBubbles);
    }
}

void InGameActionSelectionController::TutorialOnly_Reset() {
    SetLayout({.autoplay = true,
               .cards = true,
               .boosters = true,
               .markers = true,
               .winner = true,
               .gates = true});
    ActionAutoPlayNotification->SetWanted(true);
    actionToShow = GROUP_MATCH_PACE;
}

void InGameActionSelectionController::TutorialOnly_ShowActionSelection(
    CyclistActionType newActionToShow, bool glowCyclistBubble, bool glowAutoplay) {
    SetLayout({.names = !*RunningLesson::INGAME_TUTORIAL_I,
               .autoplay = *RunningLesson::INGAME_TUTORIAL_V,
               .cards = true,
               .markers = *RunningLesson::INGAME_TUTORIAL_II || *RunningLesson::INGAME_TUTORIAL_III,
               .gates = true});
    ActionAutoPlayNotification->SetWanted(false);
    autoplayTutorialGlow->SetActive(glowAutoplay);
    SetupTutorialGlows(glowCyclistBubble);
    actionToShow = newActionToShow;
    UpdatePossibleActions();
}

void InGameActionSelectionController::TutorialOnly_ShowEmptyCyclistBubbles() {
    SetLayout({});
}

void InGameActionSelectionController::TutorialOnly_ShowOnlyCyclistBoxes() {
    SetLayout({});
    for (const Ref<InGameCyclistNameBubble>& bubble : cyclistNamesBubblesList)
        bubble->object->SetPosition({});
}

void InGameActionSelectionController::TutorialOnly_ShowAlsoActionSelection() {
    SetLayout({.cards = true});
}

void InGameActionSelectionController::TutorialOnly_ShowAlsoAutoplay() {
    SetLayout({.autoplay = true, .cards = true});
}

void InGameActionSelectionController::TutorialOnly_ShowEverythingExceptGoalAndFF() {
    SetLayout({.autoplay = true, .cards = true, .boosters = true, .markers = true, .winner = true});
}

void InGameActionSelectionController::ShowSuccessNotification(float additionalDelay) {
    After(additionalDelay + 0.5f, Bind([this] { SuccessNotification->ShowSuccess(); }));
}

LessonTarget InGameActionSelectionController::GetPositionOfAction(CyclistActionType action) const {
    for (const Ref<InGameActionButton>& card : ListActionButtons)
        if (card->Action() == action)
            return LessonTarget::At(*card->object);
    return {};
}

LessonTarget InGameActionSelectionController::GetBubblePosition(const Cyclist& cyclist) const {
    const InGameCyclistNameBubble* bubble = FindCyclistNameBubble(cyclist);
    return bubble ? LessonTarget::At(*bubble->object) : LessonTarget{};
}

} // namespace Kwy
