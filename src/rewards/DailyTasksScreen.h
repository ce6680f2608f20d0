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

// One goal in the list. The chosen one steps forward, towards what it pays.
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
    std::vector<std::shared_ptr<const Picture>> iconsList; // by the number of the type
    std::vector<Color> platesList, iconColorsList;         // the same
    DailyTaskData data;
    Callback<void(Ref<DailyTasksListRow>)> clickCallback;
    bool isSelected = false;
};

// The goals of today with what they pay, and a button that leads to where the chosen one can be
// reached, or claims it.
class DailyTasksScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void RefreshDailyTasks();

    // For the lesson that introduces the tasks.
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
    Ref<Object> claimButton; // the orange one; the other leads on
    std::vector<Ref<Object>> rewardsAchievedBackgroundsList;
    std::vector<Ref<Object>> rewards; // the first one is the large one
    std::vector<std::shared_ptr<const Picture>> rewardIcons;
    std::vector<Ref<GenericParticleFillEffect>> effects; // coins, cash, parts, experience
    std::vector<Ref<Object>> effectTargets;
    Template rowTemplate;

    std::vector<Ref<DailyTasksListRow>> rows;
    std::optional<DailyTaskData> selectedTask;
    float timer = 0; // seconds until the title is written again
    bool tutorialTaskShouldBeDone = false;
};

} // namespace Kwy
