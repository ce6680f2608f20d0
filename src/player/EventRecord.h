#pragma once

#include "base/Dates.h"
#include "base/Value.h"

#include <memory>
#include <optional>
#include <string>

namespace Kwy {

class MultiplayerStateData;

// The player's part in one event. It names the event by its id, since each login reads the tables
// anew. multiplayer/EventRecordOf.h does most of this for any row of a table.
class EventRecord : public std::enable_shared_from_this<EventRecord> {
public:
    struct Dates {
        DateTime begin, end;
    };

    virtual ~EventRecord() = default;
    virtual const std::string& EventId() const = 0;
    virtual std::optional<Dates> EventDates() const = 0; // none: it has left the tables
    // Begins afresh for the event that runs now; without one nothing changes, and it gives false.
    virtual bool InitForRunningEvent(MultiplayerStateData& state) = 0;

    // As a section of the player's record; `nested` decides the form of the records inside it.
    virtual Value Save(bool nested) const = 0;
    virtual void Load(const Value& object) = 0;
    // Asked of an event that has ended before this load: true if it won nothing, has said so for
    // the last time and may give way to the next one.
    virtual bool EndsUnclaimed() { return false; }
    // The player has done nothing in it, so once it is over it gives way at once.
    virtual bool IsUntouched() const { return false; }
};

} // namespace Kwy
