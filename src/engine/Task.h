#pragma once

#include "base/Errors.h"
#include "engine/Ref.h"

#include <coroutine>
#include <exception>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace Kwy {

class App;
class Component;

// Work that goes on over several frames, written as a coroutine:
//
//     Task Sponsors::Pay(int amount) {      // parameters by value: the caller moves on
//         co_await Seconds(0.5f);
//         co_await SendPayment(amount);     // another task; its error comes up here
//     }
//
// Making a task does nothing. Component::Start runs it to its first wait, inside the call. After a
// wait, look things up again: the world has moved on.
//
// A task that is awaited may take references to what the awaiting task holds, such as a place for
// the answer.
class [[nodiscard]] Task {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Task(Task&& other) noexcept : coroutine(std::exchange(other.coroutine, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(coroutine, other.coroutine);
        return *this;
    }
    ~Task() {
        if (coroutine)
            coroutine.destroy();
    }

    struct Awaiter {
        Handle inner;
        bool await_ready() const { return !inner; }
        void await_suspend(Handle outer) const;
        void await_resume() const;
    };
    Awaiter operator co_await() const { return {coroutine}; }

private:
    explicit Task(Handle handle) : coroutine(handle) {}
    friend class TaskRunner;
    Handle coroutine;
};

class RunningTask; // in Task.cpp

// Holds on to a started task; letting go of the handle does not stop it.
class TaskHandle {
public:
    bool IsRunning() const;
    // Ends it. Tasks that wait for it go on after this call. A task may stop itself and then runs
    // on to its next wait.
    void Stop();

    // `co_await handle` goes on once the task is over, however it ended.
    struct Awaiter {
        std::shared_ptr<RunningTask> task;
        bool await_ready() const;
        void await_suspend(Task::Handle waiting) const;
        void await_resume() const {}
    };
    Awaiter operator co_await() const { return {task}; }

private:
    friend class TaskRunner;
    std::shared_ptr<RunningTask> task;
};

// What a task can wait for. Zero seconds or less do not even wait for the next frame.
struct Wait {
    enum class Until { FRAME, END_OF_FRAME, GAME_TIME, REAL_TIME, CONDITION };

    Until until = Until::FRAME;
    double seconds = 0;
    std::function<bool()> condition = {};

    bool await_ready() const;
    void await_suspend(Task::Handle waiting);
    void await_resume() const {}
};
inline Wait NextFrame() {
    return {Wait::Until::FRAME};
}
inline Wait EndOfFrame() {
    return {Wait::Until::END_OF_FRAME};
}
inline Wait Seconds(double seconds) {
    return {Wait::Until::GAME_TIME, seconds};
}
inline Wait RealSeconds(double seconds) {
    return {Wait::Until::REAL_TIME, seconds};
}
// Asked at once, and then once a frame.
inline Wait Until(std::function<bool()> condition) {
    return {Wait::Until::CONDITION, 0, std::move(condition)};
}

// Runs work beside the frames and goes on once it is done; what it throws comes up here. The task
// may end before the work does, so the work must own all that it uses, and return what it makes:
//
//     co_await OnAnotherThread(rows, [bytes] { return ParseJson(bytes); });
Task OnAnotherThread(std::function<void()> work);
template <typename Result, typename Work>
Task OnAnotherThread(Result& result, Work work);

struct Task::promise_type {
    RunningTask* running = nullptr; // set before its first step
    Handle outer = nullptr;         // the task that awaits this one
    std::exception_ptr error;

    Task get_return_object() { return Task(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { error = std::current_exception(); }
};

// Runs all tasks of one App, frame by frame, in the order in which they were started. Nested
// tasks are resumed from its loop, so a chain of any length needs no deeper stack.
class TaskRunner {
public:
    ~TaskRunner();

    // The task ends when the host's object is switched off or destroyed; without a host it lives as
    // long as the App. The handle is written before the first step runs.
    void Start(TaskHandle& handle, Task task, const Component* host);
    void StopAllOf(const Component& host);

    void RunFrame();      // after the updates
    void RunEndOfFrame(); // after drawing

    // Work on another thread, for which only the end of the App waits.
    using Work = std::shared_ptr<std::future<void>>;
    Work Begin(std::function<void()> work);

private:
    void RunAll(bool endOfFrame);
    std::vector<std::shared_ptr<RunningTask>> tasks;
    std::vector<Work> works;
};

template <typename Result, typename Work>
Task OnAnotherThread(Result& result, Work work) {
    const auto made = std::make_shared<std::optional<Result>>();
    co_await OnAnotherThread([made, work = std::move(work)]() mutable { made->emplace(work()); });
    result = std::move(**made);
}

} // namespace Kwy
