#pragma once

#include "base/Dates.h"
#include "base/Value.h"
#include "runtime/ServerTime.h"

#include <memory>
#include <optional>
#include <string>

namespace Kwy {

class MultiplayerStateData;

// The player's part in one event. It names the event by its id, since each login reads the tables
// again. multiplayer/EventRecordOf.h does most of this for any row of a table.
class EventRecord : public std::enable_shared_from_this<EventRecord> {
public:
    struct Dates {
        DateTime begin, end;
    };

    virtual ~EventRecord() = default;
    virtual const std::string& EventId() const = 0;
    virtual std::optional<Dates> EventDates() const = 0; // none: it has left the tables
    bool IsOver() const {
        const auto dates = EventDates();
        return dates && dates->end < ServerTime::Now();
    }
    bool IsComing() const {
        const auto dates = EventDates();
        return dates && ServerTime::Now() < dates->begin;
    }
    // Whether the event has begun by the backend's clock. That stays true if the phone's clock is
    // set back while the player is in the game.
    bool hasBegun = false;
    // Starts a new record for the event that runs now. Without one it changes nothing and gives
    // false.
    virtual bool InitForRunningEvent(MultiplayerStateData& state) = 0;

    // As a section of the player's record; `nested` decides the form of the records inside it.
    virtual Value Save(bool nested) const = 0;
    virtual void Load(const Value& object) = 0;
    // Whether the player may have a reward to claim once the event is over. Otherwise the next one
    // takes its place then.
    virtual bool MayHaveWon() const = 0;
    virtual void ReportLoss() const {} // the last analytics of an event that ends without a reward
};

} // namespace Kwy
