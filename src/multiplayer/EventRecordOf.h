#pragma once

#include "player/EventRecord.h"
#include "player/MultiplayerStateData.h"

namespace Kwy {

// The part of an event's record that is the same for all tables: it finds the event's row by its
// id.
template <typename Row, typename Base = EventRecord>
class EventRecordOf : public Base {
public:
    // The event's row; none if the tables no longer have it. Don't keep the pointer across a wait.
    const Row* StaticData() const { return FindEvent(Rows(), eventId); }

    // Resets all progress. Calling it without a row is an error, which is logged.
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
    virtual const std::vector<Row>& Rows() const = 0; // all events of its kind

    std::string eventId;
};

} // namespace Kwy
