#pragma once

#include "data/RaceTables.h"
#include "data/RiderTables.h"
#include "race/engine/RaceTypes.h"
#include "runtime/Globals.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class CyclistData;
class EtapeObjectivesData;
class TeamData;
struct CyclistAIObjectiveStaticData;
struct EtapeStaticData;

// A rider as he comes to the start: all that the race must know of him, worked out once.
struct StartingRider {
    std::shared_ptr<CyclistData> Data;
    CyclistPtr StaticData;
    bool IsLeader = false;
    SkillSets Skills; // with training and bike
    float OverallValue = 0;
    float BikeWeight = Globals::MAX_BIKE_WEIGHT;
    float Energy = Globals::CYCLIST_MAX_ENERGY;

    // From the stages of the competition before this one.
    float TotalTime = 0;
    int SprintPoints = 0, MountainPoints = 0;
    bool IsTimeRankingJerseyWearer = false, IsMountainRankingJerseyWearer = false,
         IsSprintRankingJerseyWearer = false, IsAdditionalRankingJerseyWearer = false;
};

struct StartingTeam {
    std::shared_ptr<TeamData> Data;
    std::string Name;
    bool IsPlayerTeam = false, IsHeadToHeadRival = false;
    float Value = 0;
    std::vector<StartingRider> Riders; // five at most
};

// How the road rises from tile to tile, in pixels of the drawn road. It is one for all lands, so
// that a stage is equally steep wherever it lies.
struct RoadShape {
    int ElementWidth = 128, ElementHeight = 512;
    float LightAscendOrDescendingHeight = 18, HardAscendOrDescendingHeight = 34;
    float LightAscendBeginOrDescendingEndHeight = 9, LightDescendingBeginOrAscendingEndHeight = 9;
    float HardAscendBeginOrDescendingEndHeight = 17, HardDescendBeginOrAscendingEndHeight = 17;
};

// What the player's upgrades, his camp and the harmony of his team do in a race. The defaults are
// those of a race without any; a new player has the first level of each upgrade already.
struct PlayerRaceEffects {
    float ActionUpgrade_Escape_Speed = 1, ActionUpgrade_CreateTrain_Speed = 1,
          ActionUpgrade_Paceline_Speed = 1, ActionUpgrade_Supplies_Speed = 1,
          ActionUpgrade_GiveAll_Speed = 1, ActionUpgrade_Wait_Speed = 1,
          ActionUpgrade_SprintWithTeammate_Speed = 1;
    float ActionUpgrade_Escape_Energy = 1, ActionUpgrade_CreateTrain_Energy = 1,
          ActionUpgrade_Paceline_Energy = 1, ActionUpgrade_Catch_Energy = 1,
          ActionUpgrade_Slipstream_Energy = 1, ActionUpgrade_GiveAll_Energy = 1,
          ActionUpgrade_Wait_Energy = 1, ActionUpgrade_SprintWithTeammate_Energy = 1;
    float ActionUpgrade_BringSuppliesAvailableAfter = 0.5f; // a share of the stage
    bool ActionUpgrade_CatchEscapePossibleUphill = false,
         ActionUpgrade_SlipstreamPossibleUphill = false,
         ActionUpgrade_SlipstreamPossibleDownhill = false;

    // What single upgrades do beyond speed and energy.
    float PacelineFormationSpeed = 1, TrainFormationSpeed = 1;
    float SlowedDownGroupSpeed = 0.45f;
    int RidersSlowedDown = 100;
    float SuppliesEnergy = 1, SuppliesCloserToPeloton = 1;
    bool WaitsOnlyForPelotonFront = false; // not for its middle
    float EscapeDistanceFromPeloton = 1;
    float EscapeSpeedFromPeloton = 0; // added to the peloton's, as a share of it
    bool IgnoresOthersWhenEscaping = false;
    int TilesBeforeWhereSprintWithTeammatePossible = 80;
    float LongSprintCost = 0; // added for the fastest riders, as a share of the energy

    float PlayerTeamCompatibilitySpeedBoost = 1, PlayerTeamCompatibilityEnergyBoost = 1;

    // Of the camp: entry t for riders of CyclistType t, and for all when a lead-out man is there.
    std::array<float, CYCLIST_TYPES> StaminaOfSpeciality{};
    float StaminaWithLeadOutMan = 0;

    bool operator==(const PlayerRaceEffects&) const = default;
};

// The design tables that decide in a race. They must outlive it.
struct RaceTables {
    const std::vector<CyclistPtr>* BasicCyclistsTemplates = nullptr;
    const std::map<int, EtapeGateTypeStaticData>* EtapeGateTypeStaticDataDictionary = nullptr;
    const std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>>* AIObjectiveStaticDataList =
        nullptr;
    const std::vector<BoosterStaticData>* BoostersDataList = nullptr;
    const RaceBalance* Balance = nullptr;
    float RecommendedGearscoreForOpponents = 0.5f;
    float EndGameplayWhenLessRidersThan = 0.4f; // once this share is in, time speeds up
};

// All that a race is made from. The race uses nothing else, so several can run side by side.
struct RaceSetup {
    std::uint64_t Seed = 0;
    std::optional<ScenarioType> Scenario; // none: drawn
    std::shared_ptr<EtapeStaticData> Etape;
    std::string MapText;
    WeatherPtr Weather;
    RoadShape Road;

    // The player's first, then as the competition lists them; against others his is the last one.
    std::vector<StartingTeam> Teams;

    Kwy::CompetitionType CompetitionType = Kwy::CompetitionType::VELMARRE_RULES_COMPETITION;
    int CompetitionRawType = 0; // the rule set that points go by
    int Season = 1;
    bool SpecialScenariosAllowed = false;

    RaceMode Mode = RaceMode::CAREER;
    std::string EventName;                // of a race against others, by its localization id
    bool ShowsResult = true;              // such a race does so itself, before the menu opens
    bool IsForVictory = true;             // else a goal of its own decides, which may be less
    int Tutorial = 0;                     // the number of the scripted race, or 0
    int OutgameTutorial = 0;              // of a lesson that leads into the race; never set
    float LeastEnergyInShortRace = 0.22f; // a share; mountains and beginners have more
    PlayerRaceEffects Effects;
    std::array<BoosterType, 3> Boosters{};
    bool Autoplay = true;
    std::shared_ptr<EtapeObjectivesData> Objectives; // the player's progress on this stage
    // His stars there before the race, tier by tier. By the time that it is ridden again for
    // advice, he may have won more.
    std::array<bool, OBJECTIVE_TIERS> StarsBefore{};
    bool FewerRiders = false; // for weak phones: two riders of each computer team stay off the road
    RaceTables Tables;

    bool IsMultiplayer() const { return Mode != RaceMode::CAREER; }
    bool IsTutorial() const { return Tutorial > 0; }
    bool IsPlayingShortGameplayMode() const {
        return Mode == RaceMode::HEAD_TO_HEAD || Mode == RaceMode::DAILY_CHALLENGE;
    }
};

// The kind of rider that the stage sends against the player in this season; none if it is unknown.
const CyclistStaticData* FindRiderTemplate(const RaceSetup& setup, CyclistType type);

} // namespace Kwy
