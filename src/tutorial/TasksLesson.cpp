#include "career/OpenResults.h"
#include "engine/App.h"
#include "menu/KWYScreenManager.h"
#include "rewards/DailyTasksScreen.h"
#include "tutorial/OutgameTutorialScenario.h"

namespace Kwy {

// After his first own race the player learns that it has also counted for a task.
class FourthOutgameTutorialScenario : public AbstractOutgameTutorialScenario {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_IV; }

protected:
    // The lesson begins when the race's result is closed, which opens a moment after the screen.
    bool IsCovered() const override {
        return OpenResults::Next() || AbstractOutgameTutorialScenario::IsCovered();
    }

private:
    DOES(ShowHub) {
        if (!IsCovered())
            ChangeTo(KWYScreenManager::MainScreen);
    }

    DOES(ShowTasks) {
        if (!isNew)
            return;
        Tasks()->SetTutorialTaskAsDone(true); // before the screen creates its list
        ChangeTo(KWYScreenManager::DailyTasksScreen);
    }

    DOES(TakeReward) {
        if (!isNew)
            return;
        Tasks()->ClaimIfThereIsAnythingToClaim();
        screenManager()->Start(BackToHub());
    }

    static Ref<DailyTasksScreen> Tasks() {
        return screenManager()->Screen<DailyTasksScreen>(KWYScreenManager::DailyTasksScreen);
    }

    static Task BackToHub() {
        constexpr double SECONDS = 2; // so that he sees the rewards arrive
        co_await Seconds(SECONDS);
        ChangeTo(KWYScreenManager::MainScreen);
    }
};
REGISTER_COMPONENT(FourthOutgameTutorialScenario);

} // namespace Kwy
