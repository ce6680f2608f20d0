#include "base/PerRun.h"

#include <atomic>
#include <utility>

namespace Kwy {

namespace {

// One for each thread, so that a worker that reads the clock or makes an id does not touch the
// game's run.
thread_local Run* current = nullptr;

} // namespace

Run::Run() = default;

Run::~Run() {
    const RunScope scope(*this);
    // A value may use others while it is destroyed. One that is gone already is then made again.
    while (!order.empty()) {
        const std::size_t last = order.back();
        order.pop_back();
        const std::shared_ptr<void> ending = std::move(slots[last]);
    }
}

Run& Run::Current() {
    if (current)
        return *current;
    thread_local Run lasting;
    return lasting;
}

std::shared_ptr<void>& Run::Slot(std::size_t index) {
    if (index >= slots.size())
        slots.resize(index + 1);
    return slots[index];
}

static std::size_t NewIndex() {
    static std::atomic<std::size_t> count = 0;
    return count++;
}

RunSlot::RunSlot(Held (*make)(const void* first), Held first)
    : index(NewIndex()), make(make), first(std::move(first)) {}

void* RunSlot::Get() const {
    Run& run = Run::Current();
    if (const auto& held = run.Slot(index))
        return held.get();
    Held made = make(first.get()); // may itself ask for other slots
    void* const value = made.get();
    run.Slot(index) = std::move(made);
    run.order.push_back(index);
    return value;
}

RunScope::RunScope(Run& run) : before(std::exchange(current, &run)) {}

RunScope::~RunScope() {
    current = before;
}

} // namespace Kwy
