#include "engine/Workers.h"

#include <sched.h>
#include <sys/resource.h>

#include <algorithm>
#include <chrono>

namespace Kwy {

constexpr int NICENESS = 10;

// That this program may use, which can be fewer than the machine has.
static int Cores() {
    cpu_set_t own;
    return sched_getaffinity(0, sizeof(own), &own) == 0 ? CPU_COUNT(&own) : 1;
}

// Zero means this thread, not the whole program. If there is only one core, the thread may work
// only while the frames wait for the screen: with just a lower priority it would still take some
// milliseconds at once.
void GiveWayToFrames() {
    const sched_param none{};
    if (Cores() > 1)
        setpriority(PRIO_PROCESS, 0, NICENESS);
    else
        sched_setscheduler(0, SCHED_IDLE, &none);
}

Workers::Workers(int most) {
    const int count = std::clamp(Cores() - 1, 1, most);
    for (int i = 0; i < count; ++i)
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
    if (Cores() == 1) // with more, giving way would leave them no time on a busy phone
        GiveWayToFrames();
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
