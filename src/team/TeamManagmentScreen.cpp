#include "team/TeamManagmentScreen.h"

#include "base/Log.h"
#include "data/LocalizationManager.h"
#include "engine/Taps.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "online/SocialManager.h"
#include "player/PlayerInventory.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "team/ActionCards.h"
#include "team/CyclistDetailScreen.h"
#include "team/TrainingController.h"
#include "team/UpgradePopup.h"
#include "team/WaitingCover.h"
#include "ui/widgets/PageView.h"
#include "ui/widgets/TwoStatesButton.h"

#include <algorithm>
#include <utility>

namespace Kwy {

REGISTER_COMPONENT(TeamManagmentScreen);

void TeamManagmentScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(TeamPageView, slots, upgradeSlotsTitleLabel, actionsLevelingController, trainingController,
         bikeList, waitingForServer);
}

Ref<TeamManagmentScreen> TeamManagmentScreen::Made() {
    if (const auto manager = Kwy::ScreenManager::Instance())
        for (const Ref<AbstractScreen>& screen : manager->screenList)
            if (auto* found = dynamic_cast<TeamManagmentScreen*>(screen.Get()))
                return found;
    return nullptr;
}

// --- Pages

void TeamManagmentScreen::Build() {
    if (built)
        return;
    AbstractScreen::Build();
    GoToCorrectTab();
}

void TeamManagmentScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    GoToCorrectTab();
    Refresh();
}

void TeamManagmentScreen::startLoad(Callback<> whenLoaded) {
    object->SetActive(true);
    whenLoaded();
}

void TeamManagmentScreen::GoToCorrectTab() {
    TeamPageView->GoTo(int(*CURRENT_PAGE));
}

void TeamManagmentScreen::GoToTab(TeamPage page) {
    *CURRENT_PAGE = page;
    GoToCorrectTab();
}

int TeamManagmentScreen::GetCurrentPage() const {
    return TeamPageView->GetCurrentContentId();
}

UpgradeSlotType TeamManagmentScreen::GetSlotTypeToDisplay() const {
    const int page = GetCurrentPage();
    return page > 0 ? UpgradeSlotType(page) : UpgradeSlotType::TRAINING;
}

void TeamManagmentScreen::Refresh() {
    actionsLevelingController->Refresh();
    trainingController->Refresh();
    bikeList->Refresh();
    RefreshUpgradeSlots();
}

static bool IsSame(const RunningUpgrade& a, const RunningUpgrade& b) {
    return a.title == b.title && a.secondsLeft() == b.secondsLeft();
}

void TeamManagmentScreen::OnLateUpdate() {
    CheckIfAnyPopupsToShow();
    // An upgrade that waited for the network starts by itself, and may be ended on another phone.
    if (TimeIsUp(timer, 1) &&
        !std::ranges::equal(shownInSlots, RunningUpgrades(GetSlotTypeToDisplay()), IsSame))
        RefreshUpgradeSlots();
    if (previousLoadedPage != GetCurrentPage()) {
        previousLoadedPage = GetCurrentPage();
        *CURRENT_PAGE = TeamPage(std::max(0, previousLoadedPage)); // the back button leads here
        RefreshUpgradeSlots();
    }
    bool isNextStep = true;
    for (const Ref<UpgradeSlot>& slot : slots)
        if (slot->IsDone())
            slot->ShowClaim(std::exchange(isNextStep, false));
}

// --- Slots

void TeamManagmentScreen::RefreshUpgradeSlots() {
    constexpr const char* TITLES[] = {"ID_YOUR_TRAINING_SLOTS", "ID_YOUR_BIKE_SLOTS",
                                      "ID_YOUR_ACTION_SLOTS", "ID_YOUR_TECH_SLOTS"};
    const UpgradeSlotType kind = GetSlotTypeToDisplay();
    upgradeSlotsTitleLabel->text = Localized(TITLES[int(kind)]);
    const std::vector<RunningUpgrade> running = shownInSlots = RunningUpgrades(kind);
    for (std::size_t i = 0; i < slots.size(); ++i) {
        slots[i]->Setup(Bind([this](int index) { UpgradeSlotSelected(index); }), kind, int(i) + 1);
        slots[i]->Refresh(i < running.size() ? std::optional(running[i]) : std::nullopt);
    }
}

void TeamManagmentScreen::UpgradeSlotSelected(int index) {
    const UpgradeSlotType kind = GetSlotTypeToDisplay();
    if (!RunningLesson::IsMandatoryTutorialInProgress() &&
        index == UpgradeSlotsService::GetAmountOfUnlockedSlots(kind))
        ShowNotEnoughUpgradeSlotsPopup(kind);
}

// --- Riders in detail

static Ref<CyclistDetailScreen> DetailScreen() {
    const auto manager = Kwy::ScreenManager::Instance();
    return manager ? manager->Screen<CyclistDetailScreen>(KWYScreenManager::CyclistDetailScreen)
                   : nullptr;
}

// Creating the screen takes most of a frame, so it is filled in the next one.
static Task ShowDetails(CyclistDataPtr rider, BikeDataPtr bike) {
    DetailScreen();
    co_await EndOfFrame();
    co_await NextFrame();
    const Ref<CyclistDetailScreen> screen = DetailScreen();
    if (!screen)
        co_return;
    screen->Setup(rider, bike,
                  rider ? OrbituneManager::Instance().GetCyclistStatisticsData(rider->CyclistId())
                        : nullptr,
                  bike ? CyclistDetailScreen::Content::Bike : CyclistDetailScreen::Content::Rider);
    Kwy::ScreenManager::Instance()->Change(screen);
}

void TeamManagmentScreen::ShowCyclistDetailScreen(const CyclistDataPtr& rider,
                                                  const BikeDataPtr& bike) {
    const auto manager = Kwy::ScreenManager::Instance();
    if (manager && (rider || bike))
        manager->Start(ShowDetails(rider, bike));
}

void TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(int cyclistId) {
    if (const CyclistPtr row = FindCyclistStaticData(cyclistId))
        ShowCyclistDetailScreen(std::make_shared<CyclistData>(row), nullptr);
}

// --- Waiting

bool TeamManagmentScreen::IsWaitingForServer() {
    const auto screen = Made();
    return screen && screen->waitingForServer->object->IsSwitchedOn();
}

void TeamManagmentScreen::ShowWaitingForServer(bool show) {
    if (const auto screen = Made())
        screen->waitingForServer->Show(show);
}

// --- Actions

namespace {

const PerRun<double> actionRequestEnded; // seconds since the start

// Refills all views that the request may have changed, however it ended.
void EndActionRequest() {
    *actionRequestEnded = SecondsSinceStart();
    if (const auto menu = KWYScreenManager::Instance())
        menu->refreshUI();
    TeamManagmentScreen::ShowWaitingForServer(false);
    if (const auto screen = TeamManagmentScreen::Made())
        screen->Refresh();
}

void FailActionRequest(ErrorPtr error) {
    EndActionRequest();
    Log::Warning("TryToUpgradeAction - error: " +
                 (error ? error->FullText() : "(exception is null)"));
    if (const auto menu = KWYScreenManager::Instance())
        menu->ShowServerErrorPopup();
}

void ReportActionLevel(int level) {
    SocialManager& social = SocialManager::Instance();
    if (level == 2)
        social.ReportAchievement(ChallengeType::ACTION_UPGRADED_TO_LEVEL_2);
    else if (level == 3)
        social.ReportAchievement(ChallengeType::ACTION_UPGRADED_TO_LEVEL_3);
    else if (level == 5)
        social.ReportAchievement(ChallengeType::ACTION_UPGRADED_TO_LEVEL_5);
}

// As with a training, the second tap of a double tap does not count.
void EndUpgrade(const ActionLevelingData& data) {
    if (SecondsSinceStart() < *actionRequestEnded + SECOND_TAP)
        return;
    const int price = data.GetSpeedUpCost();
    if (PlayerInventory::Instance().HardCurrencyAmount() < price)
        return Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY);
    const CyclistActionType action = data.StaticData.ActionType;
    const int level = data.TargetLevel;
    Component& runner = App::Current().Runner();
    const auto done = runner.Bind([action, price, level] {
        SoundManager::Instance().PlaySound(price < 1 ? "MENU_SELECT" : "TRAINING_SPEEDUP");
        ActionsLevelingManager::Instance().UpgradePopupsQueue.push_back(action);
        EndActionRequest();
        ReportActionLevel(level);
    });
    TeamManagmentScreen::ShowWaitingForServer(true);
    ActionsLevelingManager::Instance().SpeedUpUpgrade(action, done, runner.Bind(FailActionRequest));
}

void StartUpgrade(CyclistActionType action) {
    ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
    const ActionLevelingData* data = actions.GetActionData_AllowNull(action);
    if (!data || !data->GetNextLevelStaticDataAllowNull())
        return;
    if (!actions.CanPayNextLevel(*data))
        return Helpers::ShowNotEnoughFundsPopup(Globals::SOFT_KEY);
    Component& runner = App::Current().Runner();
    const auto done = runner.Bind([] {
        SoundManager::Instance().PlaySound("MENU_SELECT");
        EndActionRequest();
    });
    TeamManagmentScreen::ShowWaitingForServer(true);
    actions.UpgradeAction(action, done, runner.Bind(FailActionRequest));
}

} // namespace

void TeamManagmentScreen::TryToUpgradeAction(CyclistActionType action) {
    if (const auto screen = Made(); screen && !ServerTime::IsUpdated())
        return screen->waitingForServer->TapAtKnownTime(
            screen->Bind([action] { TryToUpgradeAction(action); }));
    ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
    const ActionLevelingData* data = actions.GetActionData_AllowNull(action);
    if (!data)
        return;
    if (data->IsUpgrading())
        return EndUpgrade(*data);
    const bool isLesson = RunningLesson::IsMandatoryTutorialInProgress();
    if (isLesson && (actions.AnyUpgradeDone() || actions.AnyUpgradeInProgress()))
        return; // only one upgrade runs in the lesson
    const bool isAtMaximum = actions.DoesActionAtMaxLevel(*data);
    if (!isAtMaximum && !isLesson && !UpgradeSlotsService::HasFreeSlot(UpgradeSlotType::ACTION))
        return ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType::ACTION);
    const auto popup = ModalManager::Find<UpgradePopup>();
    if (!popup)
        return;
    popup->confirmCallback = isAtMaximum
                                 ? Callback<>{}
                                 : App::Current().Runner().Bind([action] { StartUpgrade(action); });
    popup->SetDataForAction(*data, isAtMaximum ? UpgradePopup::Kind::AT_MAXIMUM
                                               : UpgradePopup::Kind::OFFER);
    popup->Open();
}

void TeamManagmentScreen::CheckIfAnyPopupsToShow() {
    ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
    if (actions.UpgradePopupsQueue.empty())
        return;
    const auto popup = ModalManager::Find<UpgradePopup>();
    if (popup && popup->IsStillOpen())
        return;
    const ActionLevelingData* data =
        actions.GetActionData_AllowNull(actions.UpgradePopupsQueue.front());
    actions.UpgradePopupsQueue.pop_front();
    if (!popup || !data)
        return;
    popup->confirmCallback = {};
    popup->SetDataForAction(*data, UpgradePopup::Kind::DONE);
    popup->Open();
}

// --- Places

Vector2 TeamManagmentScreen::GetPositionOfTab(const std::string& label,
                                              float& widthOfRectangle) const {
    for (const auto& page : TeamPageView->contentList)
        if (page->label == label && page->twoStatesButton)
            return page->twoStatesButton->GetButtonPosition(widthOfRectangle);
    widthOfRectangle = 0;
    return {};
}

} // namespace Kwy
