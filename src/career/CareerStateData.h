#pragma once // open to all folders

#include "base/PerRun.h"
#include "career/CompetitionStateData.h"
#include "data/CareerTables.h"
#include "runtime/Globals.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Kwy {

// The player's career: five seasons, each with its own copy of every race. The stars of all seasons
// together open the next race. Reached as GameDataManager::Instance().CareerStateData().
class CareerStateData {
public:
    explicit CareerStateData(CareerStaticData staticData) : StaticData(std::move(staticData)) {}

    CareerStaticData StaticData;
    // Entry s - 1 is season s, with one state for each race of the design table.
    std::vector<std::vector<CompetitionStatePtr>> CompetitionStateDataList;

    // What the player looks at or rides. These and all members below are not saved.
    int SelectedSeason = 1;
    int SelectedCompetition = Globals::FIRST_COMPETITION_ID;
    std::int64_t SelectedEtapeId = 0;
    std::int64_t LastPlayedGameplayStage = -1; // the player has not seen its result yet; -1: none

    // The stage whose result the player is reading: its times and points count already. None
    // otherwise.
    EtapeDataPtr StageOfShownResults;

    // How the last stage went.
    bool PlayerWonLastStage = false, PlayerAlmostLostLastStage = false,
         PlayerAlmostWonLastStage = false, LastStageWasFlat = false;
    std::string ClosestEnemyTeam = "ClosestEnemyTeam";

    // Set by all that may change the stars.
    static inline PerRun<bool> RecalculatePlayerStars{true};

    void Init(bool resetInitInside);
    void InitInside(); // only the first call does anything
    void Reset();

    CompetitionStatePtr GetCompetition(int season, int competitionId) const; // none if unknown
    CompetitionStatePtr GetCurrentCompetition() const;
    EtapeDataPtr GetSelectedStage() const; // of the current race; none if it has no such stage
    CompetitionPtr FindCompetitionStaticData(int competitionId) const;

    CompetitionStatePtr GetLastUnlockedCompetition(bool recalculate = false);
    int GetStarsAmount();
    static bool IsStagePassed(const EtapeObjectivesData* objectives);
    // The race before or after this one. Inactive races are skipped, and the search goes on in the
    // next season.
    CompetitionStatePtr FindPreviousCompetition(int season, int competitionId) const;
    CompetitionStatePtr FindNextCompetition(int season, int competitionId) const;
    int GetTotalStarsPossibleInSeasons(int season) const; // from the first season to this one

    // The coins that other rewards are calculated from: they grow with the career.
    int GetLastCompetitionRewardCoins();

    // Reports how often the player has tried the next stage before winning it.
    void SendWinRatioAnalytics(bool onLaunch);
    void HandleWinRatioAnalytics(bool reset);

private:
    std::vector<CompetitionStatePtr> ActiveCompetitions(int season) const; // in their order
    CompetitionStatePtr FindNeighbour(int season, int competitionId, int step) const;

    bool initInsideDone = false;
    int StarsCache = 0;
    CompetitionStatePtr LastUnlockedCompetition;
};

CareerStateData& Career(); // that of the current player

} // namespace Kwy
