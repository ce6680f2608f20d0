#include "engine/Task.h"

#include "base/Log.h"
#include "engine/App.h"
#include "engine/Component.h"
#include "engine/OtherThreads.h"

#include <algorithm>
#include <chrono>
#include <future>

namespace Kwy {

// One started task with all that it awaits: a chain of coroutines, of which the innermost runs.
class RunningTask {
public:
    RunningTask(Task task, const Component* host)
        : root(std::move(task)), host(host), hosted(host != nullptr) {
        Await(root.coroutine);
    }

    // Runs it to its next wait.
    void Resume();
    void End();
    void Await(std::coroutine_handle<> next) {
        ASSERT(next && !next.done(), "a task runs only once");
        chain.push_back(next);
    }

    Task root;
    std::vector<std::coroutine_handle<>> chain; // the root's, that of the task it awaits, and so on
    Ref<const Component> host;
    bool hosted;
    bool over = false;
    bool executing = false;
    bool waiting = false;
    Wait wait;
    double due = 0;            // game or real time
    std::int64_t asleepIn = 0; // the frame in which the wait began
};

// In no header, since <future> takes long to compile.
class RunningWork : public std::future<void> {};

namespace {

// The task whose coroutine runs right now, so that a wait knows which one it stops.
thread_local RunningTask* currentTask = nullptr;

bool IsOver(const RunningTask& task, bool endOfFrame) {
    const App& app = App::Current();
    if ((task.wait.until == Wait::Until::END_OF_FRAME) != endOfFrame)
        return false;
    switch (task.wait.until) {
    case Wait::Until::FRAME:
    case Wait::Until::END_OF_FRAME:
        return app.FrameNumber() > task.asleepIn;
    case Wait::Until::GAME_TIME:
        return app.GameTime() >= task.due;
    case Wait::Until::REAL_TIME:
        return app.RealTime() >= task.due;
    case Wait::Until::CONDITION:
        return task.wait.condition();
    }
    return true;
}

} // namespace

void RunningTask::Resume() {
    RunningTask* const before = std::exchange(currentTask, this); // which has started it
    executing = true;
    waiting = false;
    std::exception_ptr error;
    while (!over && !waiting) {
        const std::coroutine_handle<> innermost = chain.back();
        innermost.resume();
        if (over || !innermost.done())
            continue;
        chain.pop_back(); // the one that awaits it goes on
        if (chain.empty()) {
            error = root.coroutine.promise().error;
            over = true;
        }
    }
    currentTask = before;
    executing = false;
    if (over)
        End();
    if (error)
        try {
            std::rethrow_exception(error);
        } catch (...) {
            App::LogCaught("task", host.Get());
        }
}

void RunningTask::End() {
    over = true;
    if (executing) // it stopped itself: freed when it comes to its next wait
        return;
    wait = {};
    Task ended = std::move(root); // destructors of its locals may use this very task
}

void ContinueWith(std::coroutine_handle<> awaited) {
    currentTask->Await(awaited);
}

bool Wait::await_ready() const {
    switch (until) {
    case Until::GAME_TIME:
    case Until::REAL_TIME:
        return seconds <= 0;
    case Until::CONDITION:
        return condition();
    default:
        return false;
    }
}

void Wait::await_suspend(std::coroutine_handle<>) {
    RunningTask& running = *currentTask;
    const App& app = App::Current();
    running.waiting = true;
    running.asleepIn = app.FrameNumber();
    // The end of this frame counts too, unless the wait begins in it.
    if (until == Until::END_OF_FRAME && !app.IsEndingFrame())
        --running.asleepIn;
    running.due = seconds + (until == Until::GAME_TIME ? app.GameTime() : app.RealTime());
    running.wait = std::move(*this);
}

bool TaskHandle::IsRunning() const {
    return task && !task->over;
}

void TaskHandle::Stop() {
    if (const auto held = task; held && !held->over)
        held->End();
}

Wait TaskHandle::operator co_await() const {
    return Until([task = task] { return !task || task->over; });
}

TaskRunner::~TaskRunner() {
    for (std::size_t i = 0; i < tasks.size(); ++i)
        if (!tasks[i]->over)
            tasks[i]->End();
}

void TaskRunner::Start(TaskHandle& handle, Task task, const Component* host) {
    const auto running = std::make_shared<RunningTask>(std::move(task), host);
    handle.task = running;
    tasks.push_back(running);
    running->Resume();
}

void TaskRunner::StopAllOf(const Component& host) {
    for (std::size_t i = 0; i < tasks.size(); ++i)
        if (const auto task = tasks[i]; !task->over && task->host == &host)
            task->End();
}

void TaskRunner::RunFrame() {
    RunAll(false);
}

static bool IsDone(const std::future<void>& work) {
    return work.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

void TaskRunner::RunEndOfFrame() {
    RunAll(true);
    std::erase_if(tasks, [](const auto& task) { return task->over && !task->executing; });
    std::erase_if(works, [](const auto& work) { return !work->valid() || IsDone(*work); });
}

void TaskRunner::RunAll(bool endOfFrame) {
    // Tasks may start others meanwhile; these have just run to their first wait.
    const std::size_t count = tasks.size();
    for (std::size_t i = 0; i < count; ++i) {
        const auto task = tasks[i];
        if (task->over)
            continue;
        if (task->hosted && !task->host) {
            task->End();
            continue;
        }
        try {
            if (IsOver(*task, endOfFrame))
                task->Resume();
        } catch (...) { // from a condition
            App::LogCaught("wait", task->host.Get());
            task->End();
        }
    }
}

std::shared_ptr<RunningWork> TaskRunner::Begin(std::function<void()> work) {
    works.push_back(std::make_shared<RunningWork>(std::async(std::launch::async, std::move(work))));
    return works.back();
}

Task OnAnotherThread(std::function<void()> work) {
    if (*HAS_NO_OTHER_THREADS) {
        co_await NextFrame();
        work();
        co_return;
    }
    const auto running = App::Current().Tasks().Begin(std::move(work));
    co_await Until([running] { return IsDone(*running); });
    running->get();
}

} // namespace Kwy
