#include "career/OpenResults.h"
#include "engine/App.h"
#include "menu/KWYScreenManager.h"
#include "rewards/DailyTasksScreen.h"
#include "tutorial/OutgameTutorialScenario.h"

namespace Kwy {

// After the first race of his own: it has brought the player more than its prize.
class FourthOutgameTutorialScenario : public AbstractOutgameTutorialScenario {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_IV; }

protected:
    // It begins under the race's result, which comes a moment after the screen.
    bool IsCovered() const override {
        return OpenResults::Next() || AbstractOutgameTutorialScenario::IsCovered();
    }

    void UpdatePart() override {
        if (CurrentStep() == 0 && !IsCovered())
            ChangeTo(KWYScreenManager::MainScreen);
        if (!isNew || CurrentStep() < 1)
            return;
        const auto tasks =
            screenManager()->Screen<DailyTasksScreen>(KWYScreenManager::DailyTasksScreen);
        if (CurrentStep() == 1) {
            tasks->SetTutorialTaskAsDone(true); // before the screen makes its list
            ChangeTo(KWYScreenManager::DailyTasksScreen);
        } else {
            tasks->ClaimIfThereIsAnythingToClaim();
            screenManager()->Start(BackToHub());
        }
    }

private:
    static Task BackToHub() {
        constexpr double SECONDS = 2; // to see what comes in
        co_await Seconds(SECONDS);
        ChangeTo(KWYScreenManager::MainScreen);
    }
};
REGISTER_COMPONENT(FourthOutgameTutorialScenario);

} // namespace Kwy
