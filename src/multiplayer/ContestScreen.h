#pragma once

#include "multiplayer/EventBoard.h"
#include "ui/AbstractScreen.h"

#include <memory>

namespace Kwy {

class BoardList;
class EventRecord;
class RankingDetailContainer;

// What the challenge of the day and the race of the week have in common: the player's places are
// read until he has one, and a ranking shows the first fifty teams and his neighbours.
class ContestScreen : public AbstractScreen {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

    void Read();
    // Of the record, which stays alive meanwhile. The board that was asked for last stays.
    void ShowBoard(std::shared_ptr<EventRecord> record, const EventBoard& board);

    virtual bool LacksPlace() const = 0; // in a contest that runs
    virtual void FetchPlaces(Callback<> read) = 0;
    virtual void PlacesRead() = 0;

private:
    Ref<BoardList> ranking;
    Ref<RankingDetailContainer> playerRank;
    Ref<Object> loadingIndicator;
    bool isReading = false, lackedPlace = false;
    float readAgainIn = 0; // seconds
    int boardsAskedFor = 0;
};

} // namespace Kwy
