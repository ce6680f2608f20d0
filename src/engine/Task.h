#pragma once

#include "engine/Ref.h"

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

namespace Kwy {

class Component;
class RunningTask; // both in Task.cpp
class RunningWork;

// Lets the task that runs now go on with a coroutine that it awaits.
void ContinueWith(std::coroutine_handle<> awaited);

// Work that goes on over several frames, written as a coroutine:
//
//     Task Sponsors::Pay(int amount) {      // parameters by value: the caller moves on
//         co_await Seconds(0.5f);
//         if (co_await SendPayment(amount)) // a TaskOf<bool>; its error comes up here
//             ShowThanks();
//     }
//
// Making a task does nothing. Component::Start runs it to its first wait, inside the call. After a
// wait, look things up again: the world has moved on.
//
// A task that is awaited may take references to what the awaiting task holds.
template <typename T>
class [[nodiscard]] TaskOf {
public:
    struct promise_type;

    TaskOf(TaskOf&& other) noexcept : coroutine(std::exchange(other.coroutine, nullptr)) {}
    TaskOf& operator=(TaskOf&& other) noexcept {
        std::swap(coroutine, other.coroutine);
        return *this;
    }
    ~TaskOf() {
        if (coroutine)
            coroutine.destroy();
    }

    // What `co_await` calls. A task can be awaited once.
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>) const { ContinueWith(coroutine); }
    T await_resume() const { return coroutine.promise().Result(); }

private:
    using Handle = std::coroutine_handle<promise_type>;
    explicit TaskOf(Handle handle) : coroutine(handle) {}
    friend class RunningTask;
    Handle coroutine;
};
using Task = TaskOf<void>; // returns nothing

// What a task can wait for. Zero seconds or less do not even wait for the next frame.
struct Wait {
    enum class Until { FRAME, END_OF_FRAME, GAME_TIME, REAL_TIME, CONDITION };

    Until until = Until::FRAME;
    double seconds = 0;
    std::function<bool()> condition = {};

    bool await_ready() const;
    void await_suspend(std::coroutine_handle<>);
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

// Holds on to a started task; letting go of the handle does not stop it.
class TaskHandle {
public:
    bool IsRunning() const;
    // Ends it. Tasks that wait for it go on after this call. A task may stop itself and then runs
    // on to its next wait.
    void Stop();
    // `co_await handle` goes on once the task is over, however it ended.
    Wait operator co_await() const;

private:
    friend class TaskRunner;
    std::shared_ptr<RunningTask> task;
};

// Runs work beside the frames and goes on once it is done, with what it returns; what it throws
// comes up here. The task may end before the work does, so the work must own all that it uses:
//
//     const Value rows = co_await OnAnotherThread([bytes] { return ParseJson(bytes); });
Task OnAnotherThread(std::function<void()> work);
template <typename Work, typename Result = std::invoke_result_t<Work>>
    requires(!std::is_void_v<Result>)
TaskOf<Result> OnAnotherThread(Work work) {
    const auto made = std::make_shared<std::optional<Result>>();
    co_await OnAnotherThread([made, work = std::move(work)]() mutable { made->emplace(work()); });
    co_return std::move(**made);
}

// What a task keeps of its `co_return` for the one that awaits it.
template <typename T>
struct Returned {
    std::optional<T> value;
    void return_value(T result) { value.emplace(std::move(result)); }
    T Take() { return std::move(*value); }
};
template <>
struct Returned<void> {
    void return_void() const {}
    void Take() const {}
};

template <typename T>
struct TaskOf<T>::promise_type : Returned<T> {
    std::exception_ptr error;

    TaskOf get_return_object() { return TaskOf(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }
    T Result() {
        if (error)
            std::rethrow_exception(error);
        return this->Take();
    }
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
    std::shared_ptr<RunningWork> Begin(std::function<void()> work);

private:
    void RunAll(bool endOfFrame);
    std::vector<std::shared_ptr<RunningTask>> tasks;
    std::vector<std::shared_ptr<RunningWork>> works;
};

} // namespace Kwy
