#pragma once

#include "player/EventRecord.h"
#include "player/MultiplayerStateData.h"

namespace Kwy {

// The part of an event's record that is the same for all tables: it belongs to a row, which it
// finds by its id.
template <typename Row, typename Base = EventRecord>
class EventRecordOf : public Base {
public:
    // The event; none once it has left the tables. Ask again after each wait.
    const Row* StaticData() const { return FindEvent(Rows(), eventId); }

    // All progress goes back to nothing. No row is a mistake of the caller, which is logged.
    virtual void Init(const Row* row) = 0;

    const std::string& EventId() const override { return eventId; }
    std::optional<EventRecord::Dates> EventDates() const override {
        if (const Row* row = StaticData())
            return EventRecord::Dates{row->StartTime, row->EndTime};
        return {};
    }
    bool InitForRunningEvent(MultiplayerStateData& state) override {
        const Row* running = state.FindRunning(Rows());
        if (running)
            Init(running);
        return running;
    }

protected:
    virtual const std::vector<Row>& Rows() const = 0; // that it may belong to

    std::string eventId;
};

} // namespace Kwy
