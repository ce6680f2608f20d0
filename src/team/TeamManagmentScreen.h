#pragma once

#include "menu/TeamPage.h"
#include "team/CyclistData.h"
#include "team/UpgradeSlot.h"
#include "ui/AbstractScreen.h"

namespace Kwy {

class ActionsLevelingController;
class PageView;
class RiderSelectionFilters;
class TrainingController;
class WaitingCover;
struct ActionLevelingData;

// Team management: riders in training, bikes, race actions and technologies on a page each. The
// slots below them show the running upgrades of the chosen kind.
class TeamManagmentScreen : public AbstractScreen {
public:
    void Build() override;
    void TransitionIn() override;
    void startLoad(Callback<> whenLoaded) override;
    void Refresh();
    void RefreshUpgradeSlots();

    void GoToCorrectTab();
    void GoToTrainingTab() { GoToTab(TeamPage::TRAINING); }
    void GoToBikeTab() { GoToTab(TeamPage::BIKE); }
    void GoToActionsTab() { GoToTab(TeamPage::ACTIONS); }
    void GoToTechnologyTab() { GoToTab(TeamPage::TECH); }
    int GetCurrentPage() const;
    bool IsOnActionsTab() const { return GetCurrentPage() == int(TeamPage::ACTIONS); }
    UpgradeSlotType GetSlotTypeToDisplay() const;

    // The position of a tab, for pointing at it; a width of 0 if it is not there.
    Vector2 GetPositionOfTab(const std::string& label, float& widthOfRectangle) const;

    // The screen if it was created already; otherwise none.
    static Ref<TeamManagmentScreen> Made();
    static void ShowCyclistDetailScreen(const CyclistDataPtr& rider, const BikeDataPtr& bike);
    static void ShowCyclistDetailScreenByCyclistId(int cyclistId);

    // While the upgrade of an action waits for the backend, taps do nothing.
    static bool IsWaitingForServer();
    static void ShowWaitingForServer(bool show);

    // Starts, ends or claims the upgrade of a race action, depending on its state.
    static void TryToUpgradeAction(CyclistActionType action);
    // Shows the popups of finished upgrades, one after the other.
    static void CheckIfAnyPopupsToShow();

protected:
    void Wire(Wiring& w) override;
    void OnLateUpdate() override;

private:
    void GoToTab(TeamPage page);
    void UpgradeSlotSelected(int index);

    Ref<PageView> TeamPageView;
    std::vector<Ref<UpgradeSlot>> slots;
    Ref<Text> upgradeSlotsTitleLabel;
    Ref<ActionsLevelingController> actionsLevelingController;
    Ref<TrainingController> trainingController;
    Ref<RiderSelectionFilters> bikeList;
    Ref<WaitingCover> waitingForServer;
    int previousLoadedPage = -1;
    std::vector<RunningUpgrade> shownInSlots;
    float timer = 0; // seconds until the next look at what runs
};

} // namespace Kwy
