#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"
#include "race/view/GameplayController.h"
#include "race/view/LessonTarget.h"

#include <array>
#include <vector>

namespace Kwy {

class InGameActionButton;
class InGameActionSelectedUI;
class InGameBoosterButton;
class InGameCyclistNameBubble;
class InGameNotification;
struct Touch;

// What the player steers his team with: cards for all that it can do now, his riders by name,
// automatic riding and boosters.
class InGameActionSelectionController : public Component {
public:
    void CardTapped(CyclistActionType action); // it is for the team
    void OnActionBeginDrag(InGameActionButton& card, const Touch& touch);
    void OnActionDrag(InGameActionButton& card, const Touch& touch);
    // A drop counts only where the finger has left the card.
    void OnActionDragEnd(InGameActionButton& card, const Touch& touch, bool counts);
    void ShowWhoRides(); // the team does, by itself: no card helps before that ends
    void CyclistBoxTapped(Cyclist* cyclist); // the camera rides along with him, or no longer

    void UpdatePossibleActions();
    InGameActionButton* FindActionButton(CyclistActionType action) const;
    InGameCyclistNameBubble* FindCyclistNameBubble(const Cyclist& cyclist) const;
    void ShowWinner(const Cyclist& cyclist);

    // For lessons: see GameplayUI.
    void TutorialOnly_Reset();
    // Offers only this one action, until the next call or a reset.
    void TutorialOnly_ShowActionSelection(CyclistActionType newActionToShow,
                                          bool glowCyclistBubble = false,
                                          bool glowAutoplay = false);
    void TutorialOnly_ShowEmptyCyclistBubbles();
    void TutorialOnly_ShowOnlyCyclistBoxes(); // which run to their places
    void TutorialOnly_ShowAlsoActionSelection();
    void TutorialOnly_ShowAlsoAutoplay();
    void TutorialOnly_ShowEverythingExceptGoalAndFF();
    void ShowSuccessNotification(float additionalDelay);
    // Nowhere for what is not there.
    LessonTarget GetPositionOfAction(CyclistActionType action) const;
    LessonTarget GetBubblePosition(const Cyclist& cyclist) const;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    static constexpr std::size_t AMOUNT_OF_ACTION_BUTTONS = 6;
    // Real ones, so that the names can be read at any speed.
    static constexpr float LEAST_SECONDS_IN_ORDER = 3;

    // The one way by which the player's choice reaches the race. Without a rider it is for the
    // team.
    void ActionTriggered(CyclistActionType action, Cyclist* onlyCyclist);
    void GiveTo(InGameCyclistNameBubble& bubble, CyclistActionType action);
    void MakeCards();
    void MakeCyclistNamesBubbles();
    void MakeBoosterButtons();
    void UpdateActionButtons(const std::vector<CyclistActionType>& possibleActions);
    void UpdateCyclistNamesBubbles();
    void SortCyclistNamesBubbles();
    void ToogleAutoplay();
    void SetAutoplayLabel();
    void TappedOutside() { CyclistBoxTapped(nullptr); }
    void ShowStartedAction(GameplayController::StartedAction started);
    InGameCyclistNameBubble* GetClosestCyclistBox(const Touch& touch) const;
    void DisableDraggingVisuals();
    Cyclist* SelectedCyclist() const; // the leader, or else one who still rides

    // What a lesson leaves of the panel; the last two are notices.
    struct Layout {
        bool names = true, autoplay = false, cards = false, boosters = false, markers = false,
             winner = false, gates = false;
    };
    void SetLayout(const Layout& layout);
    void SetupTutorialGlows(bool glowCyclistBubbles);

    Template cardTemplate, outlineTemplate, bubbleTemplate, boosterTemplate, markerTemplate;
    Ref<Object> cardArea, cards, bubbles, boosters, markers, draggedCard;
    Ref<Image> draggedIcon, weatherTypeIcon, autoplayBar;
    Ref<Text> autoplayButtonLabel;
    Ref<Object> autoplayButton, autoplayMark, autoplayButtonBackgroundWhenLockedShortStage,
        autoplayTutorialGlow;
    Ref<InGameNotification> ActionAutoPlayNotification, BoosterNotification,
        GateApproachingNotification, WinNotification, SuccessNotification;

    std::vector<Ref<InGameActionButton>> ListActionButtons;
    std::vector<Ref<Object>> ListActionButtonsOutlines;
    std::array<Ref<InGameActionButton>, AMOUNT_OF_ACTION_BUTTONS> occupiedActionButtonSlots;
    std::vector<Ref<InGameCyclistNameBubble>> cyclistNamesBubblesList; // in order, right first
    std::vector<Ref<InGameActionSelectedUI>> markersList;
    bool isDragging = false;
    float updateTimer = 1.5f;
    float recalculateCyclistBubblesTimer = 1, secondsInOrder = LEAST_SECONDS_IN_ORDER;
    int playerGroupCountForCyclistBubblesReordering = 0;
    float targetAnchorMaxX = 1;
    CyclistActionType actionToShow = CyclistActionType::GROUP_MATCH_PACE;
};

} // namespace Kwy
