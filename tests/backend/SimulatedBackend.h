#pragma once

#include "base/Dates.h"
#include "base/Random.h"
#include "localbackend/TestBackend.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

// The surroundings of simulated players: a backend that dies and comes back, a network that loses,
// delays and repeats what they send, one clock for all, and a log. The same seed gives the same
// troubles.
class SimulatedBackend {
public:
    SimulatedBackend(const std::string& name, std::uint64_t seed);
    ~SimulatedBackend();

    LocalBackend::Response Answer(const LocalBackend::Request& request);
    LocalBackend::Player NewPlayer(const std::string& properties = "{}");

    void AddTrouble();        // now and then, in the network
    void DieInTheNextOrder(); // at any of its steps
    void Mend();

    std::string Sign(const std::string& identity); // works while the backend is dead, too

    // The names of all orders of this player that have taken effect. Restarts the backend.
    std::vector<std::string> OrdersOf(const std::string& profile);

    void Note(std::string line) { log.push_back("  " + std::move(line)); }
    std::string Steps() const;

    static inline const DateTime START = DateTime::From({2026, 3, 2, 12}, DateKind::UTC);
    DateTime now = START;
    Random random;
    std::unique_ptr<LocalBackend::Backend> backend; // none while it is dead
    std::vector<std::string> log;
    bool areAnyLate = false; // requests of today may arrive after their repetition

private:
    void Open();
    void DeleteDatabase() const;

    DateTime downUntil = START;
    std::shared_ptr<Random> ids;
    std::string database;
};

} // namespace Kwy
