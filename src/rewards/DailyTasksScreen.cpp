#include "rewards/DailyTasksScreen.h"

#include "base/Texts.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "data/RewardTables.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "sponsors/ISponsorsHandlerService.h"
#include "team/BikePartRewards.h"
#include "ui/GenericPopups.h"
#include "ui/widgets/GenericParticleFillEffect.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(DailyTasksListRow);
REGISTER_COMPONENT(DailyTasksScreen);

using enum DailyTaskType;

HUB_BADGE(DailyTasksScreen) {
    return PlayerDailyTasks::Current().AmountOfDailyTaskRewardToClaim();
}

namespace {

constexpr float STEP = 0.05f, STEP_SPEED = 5; // the chosen row moves by this share of its width
constexpr double PARTS_SHOWN_AFTER = 1.2;     // seconds, until the rewards have flown

// The rewards of a task, in the order in which they are shown.
std::array<int, 4> AmountsOf(const DailyTaskData& task) {
    const RewardsConfigStaticData* reward = task.Reward();
    return reward ? std::array{reward->SoftAmount, reward->HardAmount, reward->BikePartsAmount,
                               reward->XPAmount}
                  : std::array<int, 4>{};
}

// Cups have two slots, and one of them always has a running cup.
bool IsSecondCupRunning() {
    return MultiplayerState().CompetitionEventIsOngoing(true);
}

// Sorts achieved tasks first. "Finish all" comes last among the achieved and among the others.
int Rank(const DailyTaskData& task) {
    return (task.IsAchieved() ? 1000 : 0) + int(task.DailyTaskType) -
           (task.DailyTaskType == FINISH_ALL_ABOVE ? 100 : 0);
}

} // namespace

// --- A row

void DailyTasksListRow::Wire(Wiring& w) {
    WIRE(container, openBG, achievedBG, achievedIcon, progressBarParent, tip, titleLabel,
         descriptionLabel, stateLabel, progressBarImage, icon, plate, openTipColor,
         labelDefaultColor, labelAchievedColor, labelDescDefaultColor, labelDescAchievedColor,
         iconsList, platesList, iconColorsList);
    w.Action("Click", &DailyTasksListRow::Clicked);
}

void DailyTasksListRow::Setup(const DailyTaskData& newData,
                              Callback<void(Ref<DailyTasksListRow>)> clicked) {
    data = newData;
    clickCallback = std::move(clicked);
    const bool isOpen = !data.IsAchieved();
    titleLabel->text = data.GetTitle();
    descriptionLabel->text = data.GetDescription(data.Goal < 2);
    titleLabel->color = isOpen ? labelDefaultColor : labelAchievedColor;
    descriptionLabel->color = isOpen ? labelDescDefaultColor : labelDescAchievedColor;
    openBG->SetActive(isOpen);
    tip->color = isOpen ? openTipColor : Color{1, 1, 1, 1};
    achievedBG->SetActive(!isOpen);
    achievedIcon->SetActive(!isOpen);
    progressBarParent->SetActive(isOpen);
    const int reached = std::clamp(data.CurrentAmount, 0, data.Goal);
    stateLabel->text = fmt::format("{}/{}", reached, data.Goal);
    const float share = data.Goal > 0 ? float(reached) / float(data.Goal) : 1;
    progressBarImage->object->SetActive(share > 0);
    progressBarImage->object->SetAnchors({0, 0}, {share, 1});
    const auto type = std::size_t(data.DailyTaskType);
    if (type < iconsList.size())
        icon->sprite = iconsList[type];
    if (type < platesList.size())
        plate->color = platesList[type];
    if (type < iconColorsList.size())
        icon->color = iconColorsList[type];
}

void DailyTasksListRow::OnUpdate() {
    const float left = container->GetPlace().anchorMin.x, target = isSelected ? STEP : 0;
    const float next = left + (target - left) * std::min(1.0f, STEP_SPEED * RealFrameSeconds());
    container->SetAnchors({next, 0}, {next + 1 - STEP, 1});
    tip->object->SetActive(isSelected);
}

// --- The screen

void DailyTasksScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(titleLabel, buttonLabel, rowsParent, noTasksLabel, rightSideParent, buttonObject,
         claimButton);
    WIRE_OPTIONAL(tutorialGlow);
    WIRE(rewardsAchievedBackgroundsList, rewards, rewardIcons, effects, effectTargets, rowTemplate);
    w.Action("TapButton", &DailyTasksScreen::ButtonTapped);
    w.Action("ToCareer", &DailyTasksScreen::ToCareer);
}

void DailyTasksScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    PlayerDailyTasks::Current().CheckIfDailyTasksShouldReset();
    RefreshDailyTasks();
    timer = 0;
}

void DailyTasksScreen::OnUpdate() {
    if (!TimeIsUp(timer, 1))
        return;
    ShowTitle();
    PlayerDailyTasks& tasks = PlayerDailyTasks::Current();
    if (tasks.CheckIfDailyTasksShouldReset() || tasks.TasksForDayHandled != dayShown)
        RefreshDailyTasks();
}

void DailyTasksScreen::ShowTitle() {
    titleLabel->text = fmt::format(
        "{} <color=mist>({} {})</color>", Localized("ID_DAILY_TASKS"),
        LowerCase(Localized("ID_DAILY_TASKS_NEW_IN")),
        Helpers::GetTimeLeftString(PlayerDailyTasks::GetDailyTasksResetDate() - ServerTime::Now()));
}

std::vector<DailyTaskData> DailyTasksScreen::ShownTasks() const {
    std::vector<DailyTaskData> tasks = PlayerDailyTasks::Current().CurrentDailyTasks;
    const auto& days = GameDataManager::Instance().DailyTasksStaticDataList;
    if (RunningLesson::IsMandatoryTutorialInProgress() && !days.empty()) {
        if (!tutorialTaskShouldBeDone)
            tasks.clear();
        DailyTaskData lesson{PLAY_X_CAREER, 0, 1, tutorialTaskShouldBeDone ? 1 : 0,
                             days.front().TrainXCyclistsRewardId};
        lesson.IsOfLesson = true;
        if (!PlayerState().Owed.Knows("Task_Lesson"))
            tasks.push_back(lesson);
    }
    std::ranges::stable_sort(
        tasks, [](const DailyTaskData& a, const DailyTaskData& b) { return Rank(a) > Rank(b); });
    return tasks;
}

void DailyTasksScreen::RefreshDailyTasks() {
    dayShown = PlayerDailyTasks::Current().TasksForDayHandled;
    const std::vector<DailyTaskData> tasks = ShownTasks();
    while (rows.size() < tasks.size())
        rows.push_back(rowTemplate.Make(*rowsParent).Get<DailyTasksListRow>());
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->object->SetActive(i < tasks.size());
        if (i < tasks.size())
            rows[i]->Setup(tasks[i],
                           Bind([this](Ref<DailyTasksListRow> row) { TaskRowClicked(row); }));
    }
    noTasksLabel->SetActive(tasks.empty());
    TaskRowClicked(tasks.empty() ? nullptr : rows.front());
}

void DailyTasksScreen::TaskRowClicked(Ref<DailyTasksListRow> clicked) {
    for (const Ref<DailyTasksListRow>& row : rows)
        row->Select(row == clicked);
    SetupSideContent(clicked ? &clicked->Data() : nullptr);
}

void DailyTasksScreen::SetupSideContent(const DailyTaskData* task) {
    selectedTask = task ? std::optional(*task) : std::nullopt;
    rightSideParent->SetActive(task);
    if (!task)
        return;
    const bool isOpen = !task->IsAchieved();
    buttonLabel->text = Localized("ID_GO");
    buttonObject->SetActive(isOpen && screenManager->HasScreen(ScreenFor(task->DailyTaskType)));
    claimButton->SetActive(!isOpen);
    for (const Ref<Object>& background : rewardsAchievedBackgroundsList)
        background->SetActive(!isOpen);

    std::size_t place = 0;
    const std::array<int, 4> amounts = AmountsOf(*task);
    for (std::size_t kind = 0; kind < amounts.size(); ++kind) {
        if (amounts[kind] < 1 || place >= rewards.size())
            continue;
        Object& reward = *rewards[place++];
        reward.SetActive(true);
        reward.Find<Image>()->sprite = rewardIcons[kind];
        reward.Find<Text>()->text = std::to_string(amounts[kind]);
    }
    for (; place < rewards.size(); ++place)
        rewards[place]->SetActive(false);
}

void DailyTasksScreen::ButtonTapped() {
    if (!selectedTask)
        return;
    const DailyTaskData task = *selectedTask;
    task.IsAchieved() ? Claim(task) : Go(task.DailyTaskType);
}

void DailyTasksScreen::Go(DailyTaskType type) {
    const std::string screen = ScreenFor(type);
    if (screen.empty())
        return;
    if (type == TRAIN_X_CYCLISTS)
        *CURRENT_PAGE = TeamPage::TRAINING;
    if (screen == KWYScreenManager::StageScreen)
        ToCareer();
    else if (screen == KWYScreenManager::DailyChallengeScreen)
        EventsScreens::GoToDailyChallenge();
    else if (screen == KWYScreenManager::EventsScreen)
        EventsScreens::Show(EventsScreens::ScrollToCupWindow[IsSecondCupRunning()]);
    else
        screenManager->GoTo(screen);
}

// Opens the race that the player has reached.
void DailyTasksScreen::ToCareer() {
    CareerStateData& career = Career();
    career.InitInside();
    const CompetitionStatePtr race = career.GetLastUnlockedCompetition();
    career.SelectedSeason = race ? race->SeasonNumber : 1;
    career.SelectedCompetition =
        race ? race->StaticData->CompetitionId : Globals::FIRST_COMPETITION_ID;
    screenManager->GoTo(KWYScreenManager::StageScreen);
}

// The next task that can be claimed takes the claimed one's place, so the player can go on tapping
// there.
void DailyTasksScreen::Claim(const DailyTaskData& task) {
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    AnimateRewards(task);
    const auto parts = std::make_shared<std::vector<BikePartItemReward>>();
    Component& runner = App::Current().Runner(); // the player may be in a race by then
    const Callback<void(Player::Payment)> done =
        runner.Bind([&runner, parts](Player::Payment payment) {
            const auto menu = KWYScreenManager::Instance();
            if (payment == Player::Payment::ARRIVED && !parts->empty())
                runner.After(PARTS_SHOWN_AFTER, runner.Bind([parts] { ShowNewParts(*parts); }));
            else if (payment == Player::Payment::WAITS && menu)
                menu->DisappearingMessageModal()->Setup(Localized("ID_REWARD_WAITS"));
        });
    const bool isLast = PlayerDailyTasks::Current().CurrentDailyTasks.size() <= 1;
    *parts = PlayerDailyTasks::Current().Claim(task, done);
    if (const auto& sponsors = ServiceLocator::Instance().Sponsors; sponsors && isLast)
        sponsors->GrantSponsorReward(SponsoredAction::DAILY_TASKS_DONE);
    RefreshDailyTasks();
}

void DailyTasksScreen::AnimateRewards(const DailyTaskData& task) {
    const std::array<int, 4> amounts = AmountsOf(task);
    for (std::size_t kind = 0; kind < std::min(amounts.size(), effects.size()); ++kind)
        if (amounts[kind] > 0)
            effects[kind]->StartAnimation(effectTargets[kind], amounts[kind]);
}

// --- The lesson

void DailyTasksScreen::ShowTutorialGlow(bool show) {
    if (tutorialGlow)
        tutorialGlow->SetActive(show);
}

void DailyTasksScreen::ClaimIfThereIsAnythingToClaim() {
    for (const DailyTaskData& task : ShownTasks())
        if (task.IsAchieved() && !task.Claimed) {
            AnimateRewards(task);
            PlayerDailyTasks::Current().Claim(task, {});
        }
}

} // namespace Kwy
