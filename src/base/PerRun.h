#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <vector>

namespace Kwy {

// One run of the game, from its start to its end. Class-wide state lives in it, so a new run, and
// so each test, begins afresh, and several players can share a process.
class Run {
public:
    Run();
    ~Run(); // ends its values in the reverse order of their making, while it is the current run
    Run(const Run&) = delete;
    Run& operator=(const Run&) = delete;

    // The innermost RunScope's, else one that lives as long as the process.
    static Run& Current();

private:
    template <typename T>
    friend class PerRun;
    std::shared_ptr<void>& Slot(std::size_t index);
    static std::size_t NewIndex();

    std::vector<std::shared_ptr<void>> slots;
    std::vector<std::size_t> order;
    friend class RunScope;
};

// Makes a run the current one for a block.
class RunScope {
public:
    explicit RunScope(Run& run);
    ~RunScope();
    RunScope(const RunScope&) = delete;
    RunScope& operator=(const RunScope&) = delete;

private:
    Run* before;
};

// A class-wide value that each run has afresh: `static PerRun<int> opened;` and then `++*opened`.
// Main thread only.
template <typename T>
class PerRun {
public:
    PerRun() : index(Run::NewIndex()), make([] { return std::make_shared<T>(); }) {}
    explicit PerRun(T first)
        : index(Run::NewIndex()), make([first] { return std::make_shared<T>(first); }) {}

    T& operator*() const { return Get(); }
    T* operator->() const { return &Get(); }

private:
    T& Get() const {
        if (const auto& held = Run::Current().Slot(index))
            return *static_cast<T*>(held.get());
        std::shared_ptr<T> made = make(); // may itself ask for other slots
        T& value = *made;
        Run::Current().Slot(index) = std::move(made);
        Run::Current().order.push_back(index);
        return value;
    }

    std::size_t index;
    std::function<std::shared_ptr<T>()> make;
};

} // namespace Kwy
