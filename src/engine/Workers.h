#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Kwy {

// From now on this thread only uses time that the frames leave. Only for a thread of its own: it
// stays so.
void GiveWayToFrames();

// Threads for work that the next frames can do without, such as painting drawings or reading music.
// On a machine with one core they give way to the frames.
class Workers {
public:
    explicit Workers(int most); // threads
    ~Workers();                 // drops what has not begun
    Workers(const Workers&) = delete;
    Workers& operator=(const Workers&) = delete;

    void Add(std::function<void()> job); // which must not throw
    void Finish();                       // helps until nothing is left to do
    void WaitFor(double seconds);        // until nothing is left to do, or until the time is over

private:
    void Run();
    bool TakeJob(std::function<void()>& job); // with the lock held
    void EndJob();

    std::mutex lock;
    std::condition_variable added, finished;
    std::deque<std::function<void()>> jobs;
    int running = 0;
    bool ending = false;
    std::vector<std::thread> threads;
};

} // namespace Kwy
