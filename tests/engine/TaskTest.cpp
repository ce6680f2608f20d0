#include "HeadlessGame.h"

namespace Kwy {
namespace {

// Writes down what happens to its tasks.
class Worker : public Component {
public:
    std::vector<std::string> notes;
    TaskHandle handle;

    Task Wait(double seconds) {
        notes.push_back("begins");
        co_await Seconds(seconds);
        notes.push_back("ends");
    }
    Task Fail() {
        co_await NextFrame();
        throw FormatError("no legs");
    }
    TaskOf<int> Climb(int levels) {
        if (levels > 0)
            co_return 1 + co_await Climb(levels - 1);
        co_await NextFrame();
        co_return 0;
    }
    Task NoteClimb(int levels) { notes.push_back(std::to_string(co_await Climb(levels))); }
    // Something that a task holds until it ends.
    struct Tool {
        std::vector<std::string>& notes;
        std::string name;
        ~Tool() { notes.push_back(name + " is free"); }
    };
    TaskOf<std::unique_ptr<std::string>> Mend(std::string part) {
        const Tool tool{notes, part + " key"};
        co_await NextFrame();
        co_return std::make_unique<std::string>(part + " mended");
    }
    Task Service(bool hasPuncture) {
        const Tool stand{notes, "stand"};
        const auto done = hasPuncture ? co_await Mend("wheel") : co_await Mend("chain");
        notes.push_back(*done);
    }
    Task CatchUp() {
        try {
            co_await Fail();
        } catch (const FormatError& error) {
            notes.push_back(error.Message());
        }
        const TaskHandle other = Start(Fail());
        co_await other; // however it ended
        notes.push_back("went on");
    }
    Task StopItself() {
        handle.Stop();
        notes.push_back("still here");
        co_await NextFrame();
        notes.push_back("never");
    }
};

class TaskTest : public testing::Test {
protected:
    HeadlessGame game;
    Worker& worker = game.Build("<Panel name=\"worker\"/>").Add<Worker>();
};

TEST_F(TaskTest, RunsToItsFirstWaitInsideTheCall) {
    worker.Start(worker.Wait(1));
    EXPECT_EQ(worker.notes.size(), 1u);
    game.Step(1 - 1.0 / 64);
    EXPECT_EQ(worker.notes.size(), 1u);
    game.Frame();
    EXPECT_EQ(worker.notes.size(), 2u);
    worker.Start(worker.Wait(0)); // does not even wait for a frame
    EXPECT_EQ(worker.notes.size(), 4u);
}

TEST_F(TaskTest, FollowsTheClockThatItNames) {
    bool game1 = false, real1 = false;
    worker.After(1, worker.Bind([&] { game1 = true; }));
    worker.AfterReal(1, worker.Bind([&] { real1 = true; }));
    SetTimeScale(0.5f);
    game.Step(1);
    EXPECT_TRUE(real1);
    EXPECT_FALSE(game1);
    game.Step(1);
    EXPECT_TRUE(game1);
}

TEST_F(TaskTest, EndsSilentlyWithItsObject) {
    const TaskHandle hosted = worker.Start(worker.Wait(1));
    worker.SetEnabled(false);
    EXPECT_TRUE(hosted.IsRunning()); // a disabled component keeps its tasks
    worker.object->SetActive(false);
    EXPECT_FALSE(hosted.IsRunning());
    game.Step(2);
    EXPECT_EQ(worker.notes, (std::vector<std::string>{"begins"}));
}

TEST_F(TaskTest, FreesWhatItHoldsFromTheInnermostTaskOutwards) {
    worker.Start(worker.Service(true)).Stop();
    EXPECT_EQ(worker.notes, (std::vector<std::string>{"wheel key is free", "stand is free"}));
    worker.notes.clear();
    worker.Start(worker.Service(false));
    game.Frame();
    EXPECT_EQ(worker.notes,
              (std::vector<std::string>{"chain key is free", "chain mended", "stand is free"}));
}

TEST_F(TaskTest, HandsErrorsToTheTaskThatAwaitsIt) {
    game.Expect("Worker on worker - task: no legs");
    worker.Start(worker.CatchUp());
    game.Step(0.1);
    EXPECT_EQ(worker.notes, (std::vector<std::string>{"no legs", "went on"}));
}

TEST_F(TaskTest, MayStopItselfAndRunsOnToItsNextWait) {
    worker.Start(worker.handle, worker.StopItself());
    game.Step(0.1);
    EXPECT_FALSE(worker.handle.IsRunning());
    EXPECT_EQ(worker.notes, (std::vector<std::string>{"still here"}));
}

TEST_F(TaskTest, NestsWithoutTheStack) {
    worker.Start(worker.NoteClimb(100'000));
    game.Frame();
    EXPECT_EQ(worker.notes, (std::vector<std::string>{"100000"}));
}

TEST(Event, LosesOneListenerAtATime) {
    struct Owner : Tracked {
    } owner;
    std::string heard;
    const Callback<> a = owner.Bind([&heard] { heard += 'a'; }),
                     b = owner.Bind([&heard] { heard += 'b'; });
    Event<> event;
    for (const Callback<>& listener : {a, b, a})
        event.Add(listener);
    event.Remove(a);
    event.Raise();
    EXPECT_EQ(heard, "ab");
    event.Remove(a);
    event.Remove(a); // no longer there
    event.Raise();
    EXPECT_EQ(heard, "abb");
}

TEST(Callback, IsSilentOnceItsOwnerIsGone) {
    struct Owner : Tracked {};
    int calls = 0;
    auto owner = std::make_unique<Owner>();
    const Callback<void(int)> call = owner->Bind([&calls] { ++calls; });
    const Callback<void(int)> copy = call, other = owner->Bind([&calls] { ++calls; });
    EXPECT_EQ(call, copy);
    EXPECT_FALSE(call == other);
    Event<int> event;
    event.Add(call);
    event.Add(other);
    event.Remove(copy);
    event.Raise(5);
    EXPECT_EQ(calls, 1);
    owner.reset();
    event.Raise(5);
    call(5);
    EXPECT_EQ(calls, 1);
}

} // namespace
} // namespace Kwy
