#pragma once

#include <cstddef>
#include <memory>
#include <utility>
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

    // The innermost RunScope's, else one that lives as long as the thread.
    static Run& Current();

private:
    std::shared_ptr<void>& Slot(std::size_t index);

    std::vector<std::shared_ptr<void>> slots;
    std::vector<std::size_t> order;
    friend class RunScope;
    friend class RunSlot;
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

// The part of PerRun that does not depend on its type, so that it is compiled once.
class RunSlot {
protected:
    using Held = std::shared_ptr<void>;
    // `make` makes a run's value, as a copy of `first` if there is one.
    explicit RunSlot(Held (*make)(const void* first), Held first = nullptr);
    void* Get() const; // the current run's value, made at the first call

private:
    std::size_t index;
    Held (*make)(const void* first);
    Held first;
};

// A class-wide value that each run has afresh: `static PerRun<int> opened;` and then `++*opened`.
// A thread outside all runs has values of its own.
template <typename T>
class PerRun : RunSlot {
public:
    PerRun() : RunSlot([](const void*) -> Held { return std::make_shared<T>(); }) {}
    explicit PerRun(T value)
        : RunSlot(
              [](const void* first) -> Held {
                  return std::make_shared<T>(*static_cast<const T*>(first));
              },
              std::make_shared<T>(std::move(value))) {}

    T& operator*() const { return *static_cast<T*>(Get()); }
    T* operator->() const { return static_cast<T*>(Get()); }
};

} // namespace Kwy
