#pragma once

#include "multiplayer/EventBoard.h"
#include "runtime/TryAgain.h"
#include "ui/AbstractScreen.h"

#include <memory>
#include <string_view>

namespace Kwy {

class BoardList;
class ContestRecord;
class EventRecord;
class EventSteps;
class RankingDetailContainer;

// The common part of the screens for the challenge of the day and the race of the week. It reads
// the player's places until he has one, shows the first fifty teams and his neighbours, and pays
// rewards for numbers of races.
class ContestScreen : public AbstractScreen {
public:
    void TransitionIn() override;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

    void Read();
    // Reads and shows a ranking. `record` owns the board and stays alive meanwhile. If another
    // ranking is asked for, only the last one is shown. After a failure all is read again.
    void ShowBoard(std::shared_ptr<EventRecord> record, const EventBoard& board);

    virtual std::string_view Section() const = 0;
    std::shared_ptr<ContestRecord> Contest() const;
    virtual void ShowContest() = 0;      // also counts as taking part
    virtual bool LacksPlace() const = 0; // in a running contest
    virtual void PlacesRead() = 0;
    virtual void ShowRaces() = 0; // how many he has ridden and may still ride, and their rewards

    Ref<EventSteps> steps;

private:
    void OnRewardClaim();
    void ReadLater();
    Task ReadBoard(std::shared_ptr<EventRecord> record, const EventBoard& board);

    Ref<BoardList> ranking;
    Ref<RankingDetailContainer> playerRank; // shown while his row in the list is out of view
    Ref<Object> loadingIndicator;
    bool isReading = false, lackedPlace = false, hasAskedForBoard = false;
    bool arePlacesOld = false; // results were sent since they were read, or reading has failed
    TryAgain again{3};
    TaskHandle reading;
};

} // namespace Kwy
