#pragma once // open to all folders

#include "base/Value.h"
#include "data/CareerTables.h"
#include "data/RaceTables.h"
#include "menu/KWYScreenManager.h"
#include "player/EventRecord.h"
#include "race/engine/RaceTypes.h"
#include "runtime/Globals.h"

#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class MultiplayerStateData;
class TeamData;
enum class DailyTaskType; // player/DailyTasks.h

// What a race costs, and by what its opponents are chosen.
struct EventLaunch {
    int staminaCost = 1;
    int matchmakingSystemId = 1; // a row of GameDataManager::MatchmakingSystemDataList
    int attempts = 0; // races counted so far, the launched one among them; in a cup those won
};

// What is ridden.
struct EventRace {
    EtapePtr stage;
    std::string mapText = {}; // of a stage that was made for this race
    WeatherPtr weather = {};
    CompetitionType rules = CompetitionType::VELMARRE_RULES_COMPETITION;
    std::string title = {};                    // a localization id
    std::shared_ptr<TeamData> playerTeam = {}; // none: the one that he has selected
    float leastEnergyInShortRace = 0.22f;      // a share
};

// How a race ended. Places count from 1.
struct EventOutcome {
    static constexpr int NO_PLACE = std::numeric_limits<int>::max();

    bool won = false; // the stage; in a duel he came before his rival
    int bestPlace = NO_PLACE;
    int sprintPoints = 0, mountainPoints = 0; // of all his riders
    struct TeamPlace {
        std::string team;
        int place; // of its best rider
    };
    std::vector<TeamPlace> teams; // in the order of their arrival
};

// A way to race against others. Launch, race, result and return ask nothing else, so a new mode is
// one entry in its own source:
//
//     MULTIPLAYER_MODE(PackEventMode) {
//         .section = MultiplayerStateData::PACK_EVENT,
//         .playing = &MultiplayerStateData::IsPlayingPackEvent,
//         .makeRecord = &MakeRecord<PackEventData>, ...
//     };
struct MultiplayerMode {
    std::string_view section; // names the mode, and its record in the player's
    bool MultiplayerStateData::* playing = nullptr; // its flag; none: a weekly event

    // A record whose event is over stays until it is claimed, unless it goes with its event.
    std::shared_ptr<EventRecord> (*makeRecord)() = nullptr;
    bool recordGoesWithEvent = false;
    int minutesUntilClaim = Globals::MULTI_REWARDS_GIVING_WAIT_TIME_IN_MINUTES;
    // Whether there is something to ride; none: while there is a record whose event is known.
    bool (*isThere)(const MultiplayerStateData& state) = nullptr;

    EventLaunch (*launch)(const MultiplayerStateData& state) = nullptr;
    // Counts a race that is launched, with 1, or takes back one that never began, with -1. The note
    // is kept in between, for what the mode must know then. None: nothing is counted.
    void (*count)(MultiplayerStateData& state, int races, Value& note) = nullptr;
    // The riders of the player's team, by id; none: those of his selected team.
    std::optional<std::vector<int>> (*riders)(const MultiplayerStateData& state) = nullptr;
    EventRace (*race)(const MultiplayerStateData& state) = nullptr;
    void (*finished)(MultiplayerStateData& state, const EventOutcome& outcome) = nullptr;

    RaceMode raceMode = RaceMode::MULTIPLAYER;
    bool showsResult = true; // after the finish; otherwise the menu does
    KWYScreenManager::ScreenToRedirectType redirect =
        KWYScreenManager::ScreenToRedirectType::MAIN; // the menu's first screen after the race
    bool toHubWhenOver = false;                       // if the event has ended meanwhile
    // A race that is cut off leaves the event as it was; none: it counts as lost.
    bool (*canBeRiddenAgain)(const MultiplayerStateData& state) = nullptr;

    std::string_view step = {}, quitStep = {}; // of the player's way; "Won" or "Lost" follows
    std::optional<DailyTaskType> played = {}, won = {};
    struct Analytics {
        std::string_view name;       // "PackEvent": for "PackEvent:Start" and "PackEventId_7"
        std::string_view social;     // the same, for "PackEvent_Start"
        bool countsTime = true;      // and bought stamina
        bool countsOutcomes = false; // "CompEvent:Gameplay:Won"
        // What is ridden, "7" or "7:EtapeId_100204"; none: the record's event.
        std::string (*id)(const MultiplayerStateData& state) = nullptr;
    } analytics = {};
};

bool AddMultiplayerMode(const MultiplayerMode& mode);
const std::vector<const MultiplayerMode*>& MultiplayerModes();
const MultiplayerMode* FindMultiplayerMode(std::string_view section); // none where it is not there

template <typename T>
std::shared_ptr<EventRecord> MakeRecord() {
    return std::make_shared<T>();
}

#define MULTIPLAYER_MODE(Name)                                                                     \
    extern const ::Kwy::MultiplayerMode Name;                                                      \
    static const bool added##Name = ::Kwy::AddMultiplayerMode(Name);                               \
    const ::Kwy::MultiplayerMode Name =

// Takes back what a race has counted that was launched and never began. OpenResults keeps it until
// then.
void TakeBackLaunch(const Value& counted);

} // namespace Kwy
