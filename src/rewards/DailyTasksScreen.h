#pragma once

#include "engine/Geometry.h"
#include "rewards/PlayerDailyTasks.h"
#include "ui/AbstractScreen.h"

#include <memory>
#include <optional>
#include <vector>

namespace Kwy {

class GenericParticleFillEffect;
class Picture;

// One task in the list. The chosen one moves towards its rewards.
class DailyTasksListRow : public Component {
public:
    void Setup(const DailyTaskData& data, Callback<void(Ref<DailyTasksListRow>)> clicked);
    void Select(bool selected) { isSelected = selected; }
    const DailyTaskData& Data() const { return data; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void Clicked() { clickCallback(this); }

    Ref<Object> container, openBG, achievedBG, achievedIcon, progressBarParent;
    Ref<Text> titleLabel, descriptionLabel, stateLabel;
    Ref<Image> progressBarImage, icon, plate, tip;
    Color openTipColor, labelDefaultColor, labelAchievedColor, labelDescDefaultColor,
        labelDescAchievedColor;
    std::vector<std::shared_ptr<const Picture>> iconsList; // by task type
    std::vector<Color> platesList, iconColorsList;         // by task type
    DailyTaskData data;
    Callback<void(Ref<DailyTasksListRow>)> clickCallback;
    bool isSelected = false;
};

// Today's tasks with their rewards, and a button that opens the screen where the chosen task can be
// done, or claims it.
class DailyTasksScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void RefreshDailyTasks();

    // Called by the lesson that introduces the tasks.
    void ShowTutorialGlow(bool show);
    void ClaimIfThereIsAnythingToClaim();
    void SetTutorialTaskAsDone(bool done) { tutorialTaskShouldBeDone = done; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    std::vector<DailyTaskData> ShownTasks() const;
    void ShowTitle();
    void TaskRowClicked(Ref<DailyTasksListRow> clicked);
    void SetupSideContent(const DailyTaskData* task);
    void ButtonTapped();
    void Go(DailyTaskType type);
    void Claim(const DailyTaskData& task);
    void AnimateRewards(const DailyTaskData& task);
    void ToCareer();

    Ref<Text> titleLabel, buttonLabel;
    Ref<Object> rowsParent, noTasksLabel, rightSideParent, buttonObject, tutorialGlow;
    Ref<Object> claimButton; // the orange button; the other one opens a screen
    std::vector<Ref<Object>> rewardsAchievedBackgroundsList;
    std::vector<Ref<Object>> rewards; // the first one is the largest
    std::vector<std::shared_ptr<const Picture>> rewardIcons;
    std::vector<Ref<GenericParticleFillEffect>> effects; // for coins, cash, parts and experience
    std::vector<Ref<Object>> effectTargets;
    Template rowTemplate;

    std::vector<Ref<DailyTasksListRow>> rows;
    std::optional<DailyTaskData> selectedTask;
    float timer = 0;  // seconds until the title is updated
    int dayShown = 0; // day of the year of the shown tasks
    bool tutorialTaskShouldBeDone = false;
};

} // namespace Kwy
