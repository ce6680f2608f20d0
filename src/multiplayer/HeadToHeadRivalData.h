#pragma once

#include "backend/model/Message.h"
#include "backend/model/Profile.h"
#include "base/Dates.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Kwy {

class TeamData;
struct HeadToHeadRivalData;
struct MultiplayerPlayerStaticData;

// One duel: some races in turns, each ridden on its player's own phone. This state is sent as a
// message between both players. So its form never changes, and states from others are checked.
struct HeadToHeadMatchData {
    int MatchId = 0;
    std::string PlayerIdThatStarted, PlayerIdThatWasChallenged; // ids of profiles
    bool GameplayStartedButNotFinished = false;                 // by the player who has this copy
    bool LastMatchWonByPlayerThatStarted = false;
    int MatchesPlayedByPlayerThatStarted = 0, MatchesPlayedByPlayerThatWasChallenged = 0;
    int MatchesWonByPlayerThatStarted = 0, MatchesWonByPlayerThatWasChallenged = 0;
    bool SeenAndClaimedByPlayer = false; // the result of the last race, by the same player
    int FansWonOrLostByPlayerThatStarted = 0, FansWonOrLostByPlayerThatWasChallenged = 0;
    DateTime LastTurnDate, ExpirationDate;
    bool ExpirationShown = false;
    int GameplaySetupStageLength = 128; // tiles
    int GameplaySetupSideOpponentsCount = 0;
    std::string GameplaySetupEnvironmentUsed;
    bool GameplaySetupIsMountain = false;

    HeadToHeadMatchData() = default;
    // A new duel on a random stage.
    HeadToHeadMatchData(std::string playerId, std::string rivalId, bool forceMoreSideOpponents,
                        bool forceShortStage);
    // None for a state that the game can't have written, which is also logged.
    static std::optional<HeadToHeadMatchData>
    FromMessage(const Larkvane::Orbitune::Entities::Message& message);

    std::string GetJson() const;
    void LoadFromJson(std::string_view text); // an Error if a value is missing or wrong

    // The last race, from the player's side.
    struct HeadToHeadMatchResults {
        bool PlayerPlayedGame = false, PlayerToPlayNextRound = false, PlayerWon = false;
        int MatchNumber = 0; // races of both together
    };
    HeadToHeadMatchResults GetResultsOfLastMatch() const;
    bool IsPlayerTurn() const { return GetResultsOfLastMatch().PlayerToPlayNextRound; }
    bool DidPlayerStartedButNotFinishedGameplay() const {
        return GameplayStartedButNotFinished && IsPlayerTurn();
    }
    bool AreResultsFromPlayerGame() const { return GetResultsOfLastMatch().PlayerPlayedGame; }
    bool DidPlayerWonLastGame() const { return GetResultsOfLastMatch().PlayerWon; }
    bool IsResultPopupToShow() const { return !SeenAndClaimedByPlayer; }
    bool IsExpired() const;
    bool IsComplete() const;

    bool IsPlayerStarter() const;
    std::string RivalId() const;
    std::string Key() const; // the same for all states of this duel
    int GamesPlayed() const {
        return MatchesPlayedByPlayerThatStarted + MatchesPlayedByPlayerThatWasChallenged;
    }
    int PlayedBy(bool player) const;
    int WonBy(bool player) const;
    int FansOf(bool player) const;

    // Counts a race that the player has just finished, with the fans that both win or lose.
    void AfterMatchHandling(bool playerWon, const HeadToHeadRivalData& rival);

    const std::string& GetMessageIdRelatedToThisMatchState() const { return messageId; }

private:
    bool IsPlausible(const std::string& sender, DateTime sent) const;

    std::string messageId;
};

// Another player, with his team, and the duel against him.
struct HeadToHeadRivalData {
    std::string ProfileId; // ends in "_substitute" for an invented team
    std::string Name, FacebookId, Nationality = "FRANCE", LeagueInternalName;
    int TeamRating = 0, BikeLevel = 0, FansCount = 0, Jersey = 0;
    std::shared_ptr<TeamData> Team;
    HeadToHeadMatchData MatchData;

    // None for a profile that the game can't have written. If there is no duel, this starts a new
    // one.
    static std::shared_ptr<HeadToHeadRivalData>
    FromProfile(const Larkvane::Orbitune::Entities::Profile& profile,
                std::optional<HeadToHeadMatchData> match = {}, bool forceMoreSideOpponents = false,
                bool forceShortStage = false);
    static std::shared_ptr<HeadToHeadRivalData>
    FromInvented(int index, std::optional<HeadToHeadMatchData> match = {},
                 bool forceMoreSideOpponents = false, bool forceShortStage = false);

    static bool IsInvented(std::string_view profileId) {
        return profileId.ends_with("_substitute");
    }
};
using RivalPtr = std::shared_ptr<HeadToHeadRivalData>;

// The contents of the popup after a race.
struct HeadToHeadMatchResultsData {
    std::string Title, Description;
    int RewardFans = 0, RewardXp = 0, RewardSoftCurrency = 0;
    int PlayerMatchNumber = 0, RivalMatchNumber = 0;
    bool IsExpired = false;
    HeadToHeadMatchData::HeadToHeadMatchResults MatchResults;
    RivalPtr RivalReference;
};

} // namespace Kwy
