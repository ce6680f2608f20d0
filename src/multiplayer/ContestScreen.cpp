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
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <utility>

namespace Kwy {

constexpr int NEIGHBOURS = 20;
constexpr float SECONDS_BETWEEN_READS = 3;

void ContestScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(ranking, playerRank, loadingIndicator, steps);
}

void ContestScreen::OnStart() {
    AbstractScreen::OnStart();
    Unsent::AllSent().Add(Bind([this] { arePlacesOld = true; }));
}

void ContestScreen::TransitionIn() {
    AbstractScreen::TransitionIn();
    steps->claimed = Bind([this] { OnRewardClaim(); });
    Unsent::Send();
}

void ContestScreen::OnUpdate() {
    playerRank->object->SetActive(boardsAskedFor > 0 && !ranking->ShowsOwn());
    readAgainIn -= FrameSeconds();
    const bool lacksPlace = LacksPlace(), hadNone = std::exchange(lackedPlace, lacksPlace);
    if ((lacksPlace || arePlacesOld) && readAgainIn <= 0)
        Read();
    else if (!lacksPlace && hadNone && !isReading) // he has just got a place by his first entry
        PlacesRead();
}

void ContestScreen::Read() {
    if (std::exchange(isReading, true))
        return;
    arePlacesOld = false;
    loadingIndicator->SetActive(true);
    const Callback<> read = Bind([this] {
        isReading = false;
        readAgainIn = SECONDS_BETWEEN_READS;
        loadingIndicator->SetActive(false);
        PlacesRead();
    });
    if (const auto contest = Contest())
        contest->FetchCurrentLeaderboardsAndRanks(read);
    else
        read();
}

void ContestScreen::OnRewardClaim() {
    if (const auto contest = Contest())
        contest->ClaimParticipationReward();
    ShowRaces();
}

void ContestScreen::ShowBoard(std::shared_ptr<EventRecord> record, const EventBoard& board) {
    const TeamView::Team team = TeamView::PlayerTeam();
    const int rank = board.Rank(), asked = ++boardsAskedFor;
    playerRank->Build({.place = rank,
                       .team = PlayerProfile::Instance().UniqueTeamName(),
                       .value = GroupedText(std::max(0, board.Value())),
                       .jersey = team.jersey,
                       .nationality = team.nationality,
                       .isOwn = true},
                      0);
    ranking->Wait();
    using Scores = std::vector<EventBoard::Score>;
    const ErrorCallback failed = Bind([this](ErrorPtr) { arePlacesOld = true; }); // reads all again
    board.GetScores(
        Globals::SCORES_TO_SHOW, 0, Bind([this, record, &board, rank, asked, failed](Scores first) {
            board.GetScores(NEIGHBOURS, std::max(0, rank - NEIGHBOURS / 2),
                            Bind([this, first, asked](Scores neighbours) {
                                if (asked == boardsAskedFor)
                                    ranking->Show(FirstAndNeighbours(first, neighbours));
                            }),
                            failed);
        }),
        failed);
}

} // namespace Kwy
