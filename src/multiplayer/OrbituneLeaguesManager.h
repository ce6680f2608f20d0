#pragma once

#include "backend/model/Boards.h"
#include "backend/model/Message.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "runtime/Globals.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class KWYScreenManager;
struct OrbituneLeagueStaticData;

struct OrbituneLeagueReward {
    int Rank = -1;
    int SoftCurrencyReward = 0, HardCurrencyReward = 0;
};

// The leagues: which one the player is in, his group of this season, and what he has won there. The
// backend places him; the game shows it, and pays what a league or a season brings.
class OrbituneLeaguesManager : public Tracked {
public:
    static constexpr int LEAST_FANS = Globals::MIN_FANS;      // nobody falls below
    static constexpr float FIRST_WAIT = 3, LONGEST_WAIT = 60; // seconds until the next try

    using League = Larkvane::Orbitune::Entities::League;
    using Score = Larkvane::Orbitune::Entities::Score;

    static OrbituneLeaguesManager& Current();

    // What was loaded last stays here while it is reloaded.
    std::vector<League> LeagueInfoList; // as configured
    std::shared_ptr<League> PlayerLeague;
    bool PlayerAssignedToLeague = false, AllInitialized = false;
    std::shared_ptr<Larkvane::Orbitune::Entities::LeagueLeaderboard> MainLeagueLeaderboard;
    std::vector<Score> PlayerLeagueScores, BestPlayersScores;

    void Reset(); // for another player
    void Setup();
    void Update(); // each frame of the menu: the season's end, a new league, a reward
    TimeSpan GetLeagueSeasonEndTime() const;
    int GetPlayerLeagueRank() const; // 0: not in the group; -1: there is none
    // A change; nobody falls below 200.
    void SubmitLeagueScore(int change, Callback<void(std::shared_ptr<Score>)> callback, bool save);

    const League* FindLeague(const std::optional<std::string>& name) const;
    // The row of the player's league, or of the first one; none, and an error, without a row.
    const OrbituneLeagueStaticData* GetPlayerLeagueStaticData() const;

    static std::string GetLeagueLocalizedName(const std::optional<std::string>& name);
    static int GetCurrencyReward(const Larkvane::Orbitune::Entities::RewardConfiguration& reward,
                                 const std::string& label);
    static const League* GetNextPlayerLeagueToReach(const std::vector<League>& leagues, int points);
    static const League* GetPlayerLeagueNextSeason(const std::vector<League>& leagues, int points);
    // Won by one game of a duel, with the camp's bonus, or lost without it; those of the first row
    // for an unknown league.
    static int GetFansAtStakeInHeadToHeadMatchInLeague(const std::string& leagueInternalName,
                                                       bool won = true);

    // Rewards
    bool AreThereLeagueRewardsToClaim() const;
    OrbituneLeagueReward GetLeagueRewards() const; // of the first message
    void ClaimLeagueRewards();
    bool WasLeagueChanged() const;
    bool WasLeagueChangedToLower() const;
    OrbituneLeagueReward GetLeagueLevelUpRewards() const;
    void ClaimLeagueLevelUpRewards();

private:
    Ref<KWYScreenManager> waitsIn; // where a reward waits for its turn
    int looksForPlace = 0;
    void ShowRewards();
    Task Load();
    Task LoadOnce(bool& isComplete);
    Task RequestLeaguesStaticConfig();
    Task GetLeagueLeaderboard();
    Task GetBestPlayers();
    Task GetCurrentLeague();
    Task GetLeagueScores();
    Task GetPlayerMessagesRelatedToLeagues();
    Task Claim(std::string messageId, int coins);
    std::vector<const League*> ReachedLeagues() const; // for the first time, with this one
    const League* BestLeague() const;

    std::optional<Larkvane::Orbitune::Entities::Leaderboard> bestPlayersGlobalLeaderboard;
    std::vector<Larkvane::Orbitune::Entities::Message> leagueRewardMessages;
    bool rewardsClaimingInProgress = false;
    double claimAgainAt = 0; // seconds since the start, after a failure
    TaskHandle loading;
    bool isLoading = false; // not while it only waits to look for his place again
};

} // namespace Kwy
