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

// The player's career: five seasons, each with its own copy of every race. A race opens once the
// last stage of the race before is passed and the stars of all seasons together are enough. Reached
// as GameDataManager::Instance().CareerStateData().
class CareerStateData {
public:
    explicit CareerStateData(CareerStaticData staticData) : StaticData(std::move(staticData)) {}

    CareerStaticData StaticData;
    // Entry s - 1 is season s, with one state for each race of the design table.
    std::vector<std::vector<CompetitionStatePtr>> CompetitionStateDataList;

    // What the player looks at or rides. Of this and all members below, only what belongs to an
    // unclaimed result is saved, see OpenResults.h.
    int SelectedSeason = 1;
    int SelectedCompetition = Globals::FIRST_COMPETITION_ID;
    std::int64_t SelectedEtapeId = 0;
    std::int64_t LastPlayedGameplayStage = -1; // the player has not seen its result yet; -1: none

    // How the last stage went.
    bool PlayerWonLastStage = false, PlayerAlmostLostLastStage = false,
         PlayerAlmostWonLastStage = false, LastStageWasFlat = false;
    std::string ClosestEnemyTeam = "ClosestEnemyTeam";

    // The stars must be counted again. The player's records set this when they change.
    static inline PerRun<bool> RecalculatePlayerStars{true};

    void Init(bool resetInitInside);
    void InitInside(); // loads all races once; before Init() it does nothing
    void Reset();

    CompetitionStatePtr GetCompetition(int season, int competitionId) const; // none if unknown
    CompetitionStatePtr GetCurrentCompetition() const;
    EtapeDataPtr GetSelectedStage() const; // of the current race; none if it has no such stage
    CompetitionPtr FindCompetitionStaticData(int competitionId) const;

    CompetitionStatePtr GetLastUnlockedCompetition(bool recalculate = false);
    int GetStarsAmount();
    static bool IsStagePassed(const EtapeObjectivesData* objectives);
    // The active race before or after this one, if need be in the season before or after.
    CompetitionStatePtr FindPreviousCompetition(int season, int competitionId) const;
    CompetitionStatePtr FindNextCompetition(int season, int competitionId) const;
    int GetTotalStarsPossibleInSeasons(int season) const; // from the first season to this one

    // The coins that other rewards are calculated from: they grow with the career.
    int GetLastCompetitionRewardCoins();

    // Tells analytics which share of the player's tries on new stages has brought a star since his
    // last one without. It is sent after each try without a star, after the last stage of a race,
    // and at the first start of a day if he has had at least three tries since.
    void SendWinRatioAnalytics(bool onLaunch);
    static void SendWinRatioAnalytics(const CompetitionStateData& race, bool onLaunch);
    void HandleWinRatioAnalytics(bool reset); // counts a try, or begins anew

private:
    std::vector<CompetitionStatePtr> ActiveCompetitions(int season) const; // in their order
    CompetitionStatePtr FindNeighbour(int season, int competitionId, int step) const;

    bool initInsideDone = false;
    int StarsCache = 0;
    CompetitionStatePtr LastUnlockedCompetition;
};

CareerStateData& Career(); // that of the current player

} // namespace Kwy
