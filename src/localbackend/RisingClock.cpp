#include "localbackend/RisingClock.h"
#include "localbackend/Tables.h"

#include <algorithm>

namespace Kwy::LocalBackend {

static const Tables RISING_CLOCK_TABLES(R"sql(
-- One row: the latest moment that was, and how far the backend goes ahead of the machine's clock.
CREATE TABLE IF NOT EXISTS clock (latest INTEGER NOT NULL, ahead INTEGER NOT NULL);
)sql");

constexpr TimeSpan KEPT_EVERY = TimeSpan{60 * TimeSpan::TICKS_PER_SECOND};

RisingClock::RisingClock(Database& db) {
    if (Rows row = db.Read("SELECT latest, ahead FROM clock"); row.Next()) {
        latest = kept = row.Number(0);
        ahead = keptAhead = row.Number(1);
    }
}

DateTime RisingClock::Read(DateTime machine) {
    ahead = std::max(ahead, latest - machine.ticks);
    latest = machine.ticks + ahead;
    return {latest, machine.kind};
}

void RisingClock::Keep(Database& db) {
    if (latest - kept < KEPT_EVERY.ticks && ahead == keptAhead)
        return;
    db.Change("DELETE FROM clock");
    db.Change("INSERT INTO clock (latest, ahead) VALUES (?, ?)", {latest, ahead});
    kept = latest;
    keptAhead = ahead;
}

} // namespace Kwy::LocalBackend
