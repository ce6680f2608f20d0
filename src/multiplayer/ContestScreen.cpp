#include "multiplayer/ContestScreen.h"

#include "base/Numbers.h"
#include "career/RankingDetailContainer.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "multiplayer/BoardList.h"
#include "multiplayer/ContestRecord.h"
#include "multiplayer/EventPanels.h"
#include "multiplayer/TeamView.h"
#include "multiplayer/Unsent.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <utility>

namespace Kwy {

constexpr int NEIGHBOURS = 20;

void ContestScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(ranking, playerRank, loadingIndicator, steps);
}

void ContestScreen::OnStart() {
    AbstractScreen::OnStart();
    Unsent::AllSent().Add(Bind([this] { arePlacesOld = true; }));
}

std::shared_ptr<ContestRecord> ContestScreen::Contest() const {
    return MultiplayerState().Record<ContestRecord>(Section());
}

void ContestScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    steps->claimed = Bind([this] { OnRewardClaim(); });
    again.HasWorked(); // the pauses of his last visit are over
    Unsent::Send();
    MultiplayerState().UpdateRecord(Section());
    ShowContest();
    Read();
}

void ContestScreen::OnUpdate() {
    // If he has not ridden in the contest that has just ended, he sees the next one.
    if (MultiplayerState().UpdateRecord(Section())) {
        ShowContest();
        Read();
    }
    playerRank->object->SetActive(hasAskedForBoard && !ranking->ShowsOwn());
    if (arePlacesOld)
        Read();
    if (isReading)
        return;
    const bool hadNone = std::exchange(lackedPlace, LacksPlace());
    if (lackedPlace) {
        ReadLater();
    } else if (hadNone) { // he has just got a place by his first entry
        again.HasWorked();
        PlacesRead();
    }
}

void ContestScreen::Read() {
    if (std::exchange(isReading, true))
        return;
    arePlacesOld = false;
    loadingIndicator->SetActive(true);
    const Callback<> read = Bind([this] {
        isReading = false;
        loadingIndicator->SetActive(false);
        lackedPlace = LacksPlace();
        PlacesRead();
    });
    if (const auto contest = Contest())
        contest->FetchCurrentLeaderboardsAndRanks(read);
    else
        read();
}

void ContestScreen::ReadLater() {
    again.Later(Bind([this] { arePlacesOld = true; }));
}

void ContestScreen::OnRewardClaim() {
    if (const auto contest = Contest())
        contest->ClaimParticipationReward();
    ShowRaces();
}

void ContestScreen::ShowBoard(std::shared_ptr<EventRecord> record, const EventBoard& board) {
    const TeamView::Team team = TeamView::PlayerTeam();
    hasAskedForBoard = true;
    playerRank->Build({.place = board.Rank(),
                       .team = PlayerProfile::Instance().UniqueTeamName(),
                       .value = GroupedText(std::max(0, board.Value())),
                       .jersey = team.jersey,
                       .nationality = team.nationality,
                       .isOwn = true},
                      0);
    ranking->Wait();
    reading.Stop();
    if (IsActive()) // otherwise all is read again when he comes back
        Start(reading, ReadBoard(std::move(record), board));
}

Task ContestScreen::ReadBoard(std::shared_ptr<EventRecord> record, const EventBoard& board) {
    const int aroundHim = std::max(0, board.Rank() - NEIGHBOURS / 2);
    Answer<std::vector<EventBoard::Score>> first, neighbours;
    try {
        board.GetScores(Globals::SCORES_TO_SHOW, 0, first, first);
        const std::vector<EventBoard::Score> best = co_await first;
        board.GetScores(NEIGHBOURS, aroundHim, neighbours, neighbours);
        ranking->Show(FirstAndNeighbours(best, co_await neighbours));
        if (!LacksPlace())
            again.HasWorked();
    } catch (const FailedAnswer&) {
        ReadLater();
    }
}

} // namespace Kwy
