#pragma once

#include "multiplayer/EventBoard.h"
#include "ui/AbstractScreen.h"

#include <memory>

namespace Kwy {

class BoardList;
class ContestRecord;
class EventRecord;
class EventSteps;
class RankingDetailContainer;

// What the challenge of the day and the race of the week have in common: the player's places are
// read until he has one, a ranking shows the first fifty teams and his neighbours, and races ridden
// pay in steps.
class ContestScreen : public AbstractScreen {
public:
    void TransitionIn() override;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

    void Read();
    // Of the record, which stays alive meanwhile. The board that was asked for last stays.
    void ShowBoard(std::shared_ptr<EventRecord> record, const EventBoard& board);

    virtual std::shared_ptr<ContestRecord> Contest() const = 0;
    virtual bool LacksPlace() const = 0; // in a contest that runs
    virtual void PlacesRead() = 0;
    virtual void ShowRaces() = 0; // ridden and left, and what they pay

    Ref<EventSteps> steps;

private:
    void OnRewardClaim();

    Ref<BoardList> ranking;
    Ref<RankingDetailContainer> playerRank; // while his row in the list is out of view
    Ref<Object> loadingIndicator;
    bool isReading = false, lackedPlace = false;
    bool arePlacesOld = false; // results were sent since they were read
    float readAgainIn = 0;     // seconds
    int boardsAskedFor = 0;
};

} // namespace Kwy
