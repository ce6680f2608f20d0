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

// The price of a race, and how its opponents are chosen.
struct EventLaunch {
    int staminaCost = 1;
    int matchmakingSystemId = 1; // the id of a row of GameDataManager::MatchmakingSystemDataList
    // Mostly the tries, with this one; in cups the victories, in rider events the stage's number.
    int attempts = 0;
};

// The race itself.
struct EventRace {
    EtapePtr stage;
    std::string mapText = {}; // only for a stage that was made for this race
    WeatherPtr weather = {};
    CompetitionType rules = CompetitionType::VELMARRE_RULES_COMPETITION;
    std::string title = {};                    // a text id
    std::shared_ptr<TeamData> playerTeam = {}; // none: the team that he has selected
    float leastEnergyInShortRace = 0.22f;      // a share of the full energy
};

// The result of a race. Places count from 1.
struct EventOutcome {
    static constexpr int NO_PLACE = std::numeric_limits<int>::max();

    bool won = false; // won the stage; in a duel: finished before his rival
    int bestPlace = NO_PLACE;
    int sprintPoints = 0, mountainPoints = 0; // of all his riders
    struct TeamPlace {
        std::string team;
        int place; // the place of its best rider
    };
    std::vector<TeamPlace> teams; // in the order of their finish
};

// A mode of races against others. The code around the race works with this, so a new mode is one
// entry in its own source:
//
//     MULTIPLAYER_MODE(PackEventMode) {
//         .section = MultiplayerStateData::PACK_EVENT,
//         .playing = &MultiplayerStateData::IsPlayingPackEvent,
//         .makeRecord = &MakeRecord<PackEventData>, ...
//     };
struct MultiplayerMode {
    std::string_view section; // the mode's name, and that of its part of the player's record
    bool MultiplayerStateData::* playing = nullptr; // its flag; none for a weekly event

    // After the end of its event a record is kept until the player claims it, unless
    // `recordGoesWithEvent` is set.
    std::shared_ptr<EventRecord> (*makeRecord)() = nullptr;
    bool recordGoesWithEvent = false;
    int minutesUntilClaim = Globals::MULTI_REWARDS_GIVING_WAIT_TIME_IN_MINUTES;
    // Whether there is something to ride. If this is none: whether there is a record with a known
    // event. Ask HasRace(), which knows both.
    bool (*isThere)(const MultiplayerStateData& state) = nullptr;
    bool HasRace(const MultiplayerStateData& state) const;

    EventLaunch (*launch)(const MultiplayerStateData& state) = nullptr;
    // Counts a launched race with 1, or takes back one that never began with -1. `note` is saved in
    // between, for what the mode needs then. None: nothing is counted.
    void (*count)(MultiplayerStateData& state, int races, Value& note) = nullptr;
    // The ids of the team's riders; none: those of his selected team.
    std::optional<std::vector<int>> (*riders)(const MultiplayerStateData& state) = nullptr;
    EventRace (*race)(const MultiplayerStateData& state) = nullptr;
    void (*finished)(MultiplayerStateData& state, const EventOutcome& outcome) = nullptr;

    RaceMode raceMode = RaceMode::MULTIPLAYER;
    bool showsResult = true; // right after the finish; otherwise the menu shows it
    KWYScreenManager::ScreenToRedirectType redirect =
        KWYScreenManager::ScreenToRedirectType::MAIN; // the menu's first screen after the race
    bool toHubWhenOver = false; // if the event has ended meanwhile the menu opens the hub
    // Whether a race that was cut off can be ridden again. None: it counts as lost.
    bool (*canBeRiddenAgain)(const MultiplayerStateData& state) = nullptr;

    std::string_view step = {}, quitStep = {}; // of the trail of steps; "Won" or "Lost" is added
    std::optional<DailyTaskType> played = {}, won = {};
    struct Analytics {
        std::string_view name;       // "PackEvent": for "PackEvent:Start" and "PackEventId_7"
        std::string_view social;     // the same for "PackEvent_Start"
        bool countsTime = true;      // also reports bought stamina
        bool countsOutcomes = false; // reports "CompEvent:Gameplay:Won"
        // The id for reports, "7" or "7:EtapeId_100204"; none: the record's event.
        std::string (*id)(const MultiplayerStateData& state) = nullptr;
    } analytics = {};
};

bool AddMultiplayerMode(const MultiplayerMode& mode);
const std::vector<const MultiplayerMode*>& MultiplayerModes();
const MultiplayerMode* FindMultiplayerMode(std::string_view section); // none for an unknown section

template <typename T>
std::shared_ptr<EventRecord> MakeRecord() {
    return std::make_shared<T>();
}

#define MULTIPLAYER_MODE(Name)                                                                     \
    extern const ::Kwy::MultiplayerMode Name;                                                      \
    static const bool added##Name = ::Kwy::AddMultiplayerMode(Name);                               \
    const ::Kwy::MultiplayerMode Name =

// For START buttons: begins the mode's next race, or opens the popup that sells stamina. False: no
// race begins.
bool Ride(std::string_view section);

// Takes back the counters of a race that was launched and never began. OpenResults keeps `counted`
// until then.
void TakeBackLaunch(const Value& counted);

} // namespace Kwy
