#pragma once

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

namespace Kwy {

// Rides many races at once, one on each core, and gives what `ride` makes of each in their order.
template <typename ToRide, typename Ride>
auto RideAll(const std::vector<ToRide>& races, Ride ride) {
    std::vector<decltype(ride(races.front()))> results(races.size());
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        threads.emplace_back([&] {
            for (std::size_t race = next++; race < races.size(); race = next++)
                results[race] = ride(races[race]);
        });
    threads.clear(); // waits for them
    return results;
}

} // namespace Kwy
