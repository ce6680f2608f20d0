#include "tutorial/RaceLessons.h"

#include "StartedGame.h"
#include "data/CyclistActions.h"
#include "engine/SceneFile.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionButton.h"
#include "team/TeamData.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/TutorialController.h"

#include <map>
#include <set>

namespace Kwy {
namespace {

// Rides a lesson without a window. Sentences that wait for a tap get it at once, or only after a
// while.
class Pupil : public RaceLessonView {
public:
    Pupil(int lesson, bool isQuick)
        : lesson(lesson), isQuick(isQuick),
          file(FindTemplateFile("TutorialUI")->ById("TutorialIngame" + std::to_string(lesson))) {}

    std::optional<std::string> SetUIForStep(int step) override {
        steps.push_back(step);
        secondsInStep = 0;
        const auto& lines = file->children.front()->children;
        if (step > int(lines.size()))
            return std::nullopt;
        const std::string* does = lines[std::size_t(step - 1)]->Own("does");
        return does ? *does : "";
    }
    void Show(const Layout&) override {}
    void ShowSuccess(float) override {}
    void SetSpeed(float fastForwardingSpeed, float timeScale) override {
        speed = fastForwardingSpeed;
        scale = timeScale;
    }
    float Speed() const override { return speed; }
    void Follow(Cyclist*) override {}
    void Leave() override { hasLeft = true; }

    // Rides until the lesson or the race is over.
    void Ride(Race& race) {
        GameplayControllerHandlerTutorial::SetView(this);
        constexpr double FRAME = 1.0 / 30;
        double unspent = 0;
        GameplayControllerHandlerTutorial::Current()->StartGame();
        while (!hasLeft && !race.Finished) {
            secondsInStep += FRAME;
            seconds += FRAME;
            if (TapsNow())
                Tap(race);
            GameplayControllerHandlerTutorial::Current()->UpdateFrame();
            for (unspent += FRAME * speed * scale; unspent >= Race::STEP_SECONDS && !hasLeft;
                 unspent -= Race::STEP_SECONDS)
                race.Step();
        }
        GameplayControllerHandlerTutorial::SetView(nullptr);
    }

    std::vector<int> steps; // in the order in which they came
    bool hasLeft = false;
    double seconds = 0;

private:
    // True when a sentence has had its time, or has waited long enough for a tap. All others wait
    // for the race.
    bool TapsNow() {
        const std::map<int, double> timed[] = {
            {{1, 4}, {2, 3}, {4, 3}, {10, 5}},
            {{1, 2}, {5, 3}, {17, 4}},
            {{9, 2}, {12, 1}, {17, 2}, {20, 3}, {21, 1}, {25, 4}, {26, 0.5}}};
        const std::map<int, double> tapped[] = {
            {{5, 0}, {8, 0}},
            {{2, 0}, {3, 0}, {4, 0}, {7, 1}, {10, 1}, {13, 1}, {15, 1}},
            {{1, 0},
             {2, 0},
             {3, 0},
             {4, 0},
             {6, 0},
             {7, 0},
             {10, 0},
             {13, 1},
             {15, 0},
             {16, 0},
             {18, 0},
             {22, 0},
             {23, 0}}};
        const int step = steps.back();
        if (const auto time = timed[lesson - 1].find(step); time != timed[lesson - 1].end())
            return secondsInStep >= time->second;
        const auto wait = tapped[lesson - 1].find(step);
        if (wait == tapped[lesson - 1].end() || secondsInStep < wait->second)
            return false;
        speed = 0; // the race is paused for the tap
        return secondsInStep >= wait->second + (isQuick ? 0.1 : 10);
    }

    void Tap(Race& race) const {
        if (lesson == 3 && steps.back() == 4) // the player drags the card onto the leader
            race.PlayerLeader->Team.ActionChosenByPlayer(
                CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE, *race.PlayerLeader,
                {.isForSingleCyclistOnly = true});
        else
            GameplayControllerHandlerTutorial::Current()->TutorialActionDone();
    }

    const int lesson;
    const bool isQuick;
    const std::shared_ptr<const SceneElement> file;
    float speed = 1, scale = 1;
    double secondsInStep = 0;
};

void ChooseLeader(int lesson) {
    if (lesson == 3)
        for (const CyclistDataPtr& rider : PlayerState().TeamDataList.front()->Cyclists)
            rider->IsPlayerSelectedLeader = rider->StaticData->Type == CyclistType::SPRINTER;
}

TEST(RaceLessons, LeadThroughAllTheirStepsToAVictory) {
    StartedGame game;
    struct Case {
        bool isQuick, isWeakPhone;
    };
    for (const int lesson : {1, 2, 3}) {
        ChooseLeader(lesson);
        std::set<double> lengths;
        for (const Case& c : {Case{true, false}, Case{false, false}, Case{true, true}})
            for (std::uint64_t seed = 1; seed <= 4; ++seed) {
                SCOPED_TRACE(testing::Message() << "lesson " << lesson << ", seed " << seed
                                                << (c.isQuick ? ", quick" : ", slow")
                                                << (c.isWeakPhone ? ", weak phone" : ""));
                *NEXT_RACE_SEED = seed;
                RaceSetup setup = RaceLessonSetup(lesson);
                setup.FewerRiders = c.isWeakPhone;
                Race race(std::move(setup));
                Pupil pupil(lesson, c.isQuick);
                pupil.Ride(race);
                ASSERT_TRUE(pupil.hasLeft) << "it ended in step " << pupil.steps.back();
                for (std::size_t i = 0; i < pupil.steps.size(); ++i)
                    ASSERT_EQ(pupil.steps[i], int(i) + 1);
                const auto& ranking = race.Map.LastGateData().Ranking;
                ASSERT_FALSE(ranking.empty());
                EXPECT_TRUE(race.GetCyclistById(ranking.front()).IsPlayerCyclist);
                lengths.insert(pupil.seconds);
            }
        RecordProperty("lesson" + std::to_string(lesson), std::to_string(*lengths.begin()));
        EXPECT_GT(lengths.size(), 4u) << "never the same race twice";
    }
}

// "Drag the Sprint card onto your sprinter": if the player only taps the card, it goes to the
// sprinter, too.
TEST(RaceLessons, SendOnlyTheSprinterForATappedCard) {
    StartedGame game;
    BeginRaceLesson(3);
    game.WaitUntil([] {
        GameplayControllerHandlerTutorial* lesson = GameplayControllerHandlerTutorial::Current();
        if (lesson && lesson->TutorialStep() > 0 && lesson->TutorialStep() < 4)
            lesson->TutorialActionDone();
        return lesson && lesson->TutorialStep() == 4;
    });
    game.Step(1);
    using enum CyclistActionType;
    constexpr ActionSet SPRINTS = {SPRINTING_SPRINT_FOR_SOMEONE, SPRINTING_SPRINT_BEHIND_SOMEONE,
                                   OFFENSIVE_GIVE_ALL_YOU_HAVE};
    for (InGameActionButton* card : game.TheApp().FindAll<InGameActionButton>())
        if (card->IsVisible() && card->Action() == SPRINTING_SPRINT_BEHIND_SOMEONE)
            card->OnTap({});
    for (const Cyclist* rider : GameplayController::Instance()->TheRace()->PlayerCyclists)
        EXPECT_EQ(SPRINTS.Has(rider->Action()), rider->IsLeader());
}

TEST(RaceLessons, IgnoreALateTapAfterTheirEnd) {
    StartedGame game;
    Player::PlayerProfile& profile = Player::PlayerProfile::Instance();
    profile.SetTutorialStep(int(GlobalTutorialStep::INGAME_I), false);
    Race race(RaceLessonSetup(1));
    Pupil pupil(1, true);
    pupil.Ride(race);
    EXPECT_EQ(profile.GetTutorialStep(), int(GlobalTutorialStep::OUTGAME_I_RESULT_SCREEN));
    pupil.steps.clear();
    GameplayControllerHandlerTutorial::Current()->TutorialActionDone(); // a late tap
    EXPECT_TRUE(pupil.steps.empty());
    EXPECT_EQ(profile.GetTutorialStep(), int(GlobalTutorialStep::OUTGAME_I_RESULT_SCREEN));
}

} // namespace
} // namespace Kwy
