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

// The leagues: the player's league, his group of this season, and his fans. The backend decides
// about his league; the game shows it, and pays the rewards for leagues and seasons.
class OrbituneLeaguesManager : public Tracked {
public:
    static constexpr int LEAST_FANS = Globals::MIN_FANS;      // no player has fewer
    static constexpr float FIRST_WAIT = 3, LONGEST_WAIT = 60; // seconds until the next try

    using League = Larkvane::Orbitune::Entities::League;
    using Score = Larkvane::Orbitune::Entities::Score;

    static OrbituneLeaguesManager& Current();

    // What was loaded last stays here while it is reloaded.
    std::vector<League> LeagueInfoList; // all leagues, as the backend's settings have them
    std::shared_ptr<League> PlayerLeague;
    bool PlayerAssignedToLeague = false, AllInitialized = false;
    std::shared_ptr<Larkvane::Orbitune::Entities::LeagueLeaderboard> MainLeagueLeaderboard;
    std::vector<Score> PlayerLeagueScores, BestPlayersScores;

    void Reset(); // when another player logs in
    void Setup();
    void Update(); // in each frame of hub and leagues: notices a new season, league or reward
    TimeSpan GetLeagueSeasonEndTime() const;
    int GetPlayerLeagueRank() const; // 0: he is not in the group; -1: there is no group
    // Adds `change` to the player's fans, of whom he keeps at least LEAST_FANS.
    void SubmitLeagueScore(int change, Callback<void(std::shared_ptr<Score>)> callback, bool save);

    const League* FindLeague(const std::optional<std::string>& name) const;
    // The table's row for the player's league, or for the first league if he has none. None if
    // there is no such row, which is also logged.
    const OrbituneLeagueStaticData* GetPlayerLeagueStaticData() const;

    static std::string GetLeagueLocalizedName(const std::optional<std::string>& name);
    static int GetCurrencyReward(const Larkvane::Orbitune::Entities::RewardConfiguration& reward,
                                 const std::string& label);
    static const League* GetNextPlayerLeagueToReach(const std::vector<League>& leagues, int points);
    static const League* GetPlayerLeagueNextSeason(const std::vector<League>& leagues, int points);
    // The fans that a player wins by one race of a duel, with the camp's bonus, or loses, without
    // it. For an unknown league the first row counts.
    static int GetFansAtStakeInHeadToHeadMatchInLeague(const std::string& leagueInternalName,
                                                       bool won = true);

    // Rewards
    bool AreThereLeagueRewardsToClaim() const;
    OrbituneLeagueReward GetLeagueRewards() const; // those of the first message
    void ClaimLeagueRewards();
    bool WasLeagueChanged() const;
    bool WasLeagueChangedToLower() const;
    OrbituneLeagueReward GetLeagueLevelUpRewards() const;
    void ClaimLeagueLevelUpRewards();

private:
    Ref<KWYScreenManager> waitsIn; // the menu in which a reward waits for its turn
    int looksForPlace = 0;
    void ShowRewards();
    Task Load();
    TaskOf<bool> LoadOnce(); // whether it is complete
    Task RequestLeaguesStaticConfig();
    Task GetLeagueLeaderboard();
    Task GetBestPlayers();
    Task GetCurrentLeague();
    Task GetLeagueScores();
    Task GetPlayerMessagesRelatedToLeagues();
    Task Claim(std::string messageId, int coins);
    std::vector<const League*> ReachedLeagues() const; // for the first time, with the present one
    const League* BestLeague() const;

    std::optional<Larkvane::Orbitune::Entities::Leaderboard> bestPlayersGlobalLeaderboard;
    std::vector<Larkvane::Orbitune::Entities::Message> leagueRewardMessages;
    bool rewardsClaimingInProgress = false;
    double claimAgainAt = 0; // after a failure; seconds since the start
    TaskHandle loading;
    bool isLoading = false; // false while it waits for the next search for the player's league
};

} // namespace Kwy
