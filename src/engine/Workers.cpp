#include "engine/Workers.h"

#include <sys/resource.h>

#include <algorithm>
#include <chrono>

namespace Kwy {

constexpr unsigned MOST_THREADS = 4;
constexpr int NICENESS = 10;

Workers::Workers() {
    const unsigned cores = std::thread::hardware_concurrency();
    for (unsigned i = 0; i < std::clamp(cores, 2u, MOST_THREADS + 1) - 1; ++i)
        threads.emplace_back([this] { Run(); });
}

Workers::~Workers() {
    {
        const std::lock_guard guard(lock);
        ending = true;
        jobs.clear();
    }
    added.notify_all();
    for (std::thread& thread : threads)
        thread.join();
}

void Workers::Add(std::function<void()> job) {
    {
        const std::lock_guard guard(lock);
        jobs.push_back(std::move(job));
    }
    added.notify_one();
}

void Workers::Finish() {
    std::unique_lock guard(lock);
    std::function<void()> job;
    while (TakeJob(job)) {
        guard.unlock();
        job();
        guard.lock();
        EndJob();
    }
    finished.wait(guard, [this] { return jobs.empty() && running == 0; });
}

void Workers::WaitFor(double seconds) {
    std::unique_lock guard(lock);
    finished.wait_for(guard, std::chrono::duration<double>(seconds),
                      [this] { return jobs.empty() && running == 0; });
}

void Workers::Run() {
    // Zero means this thread, not the whole program.
    setpriority(PRIO_PROCESS, 0, NICENESS);
    std::unique_lock guard(lock);
    std::function<void()> job;
    while (!ending) {
        if (!TakeJob(job)) {
            added.wait(guard);
            continue;
        }
        guard.unlock();
        job();
        job = nullptr;
        guard.lock();
        EndJob();
    }
}

bool Workers::TakeJob(std::function<void()>& job) {
    if (jobs.empty())
        return false;
    job = std::move(jobs.front());
    jobs.pop_front();
    ++running;
    return true;
}

void Workers::EndJob() {
    if (--running == 0 && jobs.empty())
        finished.notify_all();
}

} // namespace Kwy
