#pragma once // open to all folders

#include "team/CyclistData.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// A team in play with its five riders: one of the player's, a computer team of the design tables,
// or the team of another player.
class TeamData : public std::enable_shared_from_this<TeamData> {
public:
    static constexpr int CYCLISTS = Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM;
    static constexpr const char* NO_NAME = "Error"; // of a team without a name
    using CyclistIds = std::optional<std::vector<int>>;

    // The player's own team; without ids it takes his five rarest riders.
    static TeamDataPtr OfPlayer(const CyclistIds& cyclistIds = {}) {
        return Create(nullptr, true, false, cyclistIds);
    }
    static TeamDataPtr OfPlayerAgainstOthers(const CyclistIds& cyclistIds) {
        return Create(nullptr, true, true, cyclistIds);
    }
    // Of another player. The forced jersey is for a team that comes without one.
    static TeamDataPtr OfOpponent(const CyclistIds& cyclistIds, int forcedJerseyId = -1) {
        return Create(nullptr, false, true, cyclistIds, forcedJerseyId);
    }
    static TeamDataPtr OfComputer(TeamPtr data) { return Create(std::move(data), false, false); }
    static TeamDataPtr Create(TeamPtr data, bool isPlayerTeam, bool isMultiplayerTeam,
                              const CyclistIds& cyclistIds = {}, int multiForcedJerseyId = -1);

    bool IsPlayerTeam = false, IsMultiplayer = false;
    TeamPtr StaticData; // only for computer teams
    std::vector<CyclistDataPtr> Cyclists;
    std::string MultiplayerOpponentName = NO_NAME;
    std::string MultiplayerOpponentTeamNationality;
    JerseyPtr MultiplayerOpponentTeamJersey;
    bool IsHeadToHeadRival = false;

    std::string Name() const;
    std::string Nationality() const;
    JerseyPtr Jersey() const; // none if the team came without one

    void Reset(const CyclistIds& cyclistIds = {});
    void InitIfNeeded(const CyclistIds& cyclistIds = {});
    TeamDataPtr Clone() const; // a new team with the same riders, as before their first stage

    // The mean of the riders' values, worked out once. Reset it when a rider's training or bike
    // changes.
    float GetValue() const;
    int GetValueAsInteger() const; // rounded up
    void ResetCache() { teamValueCache = -1; }

    // The team value and the bike levels that another player has published for his team.
    void SetOverridenTeamValue(float value) { overridenOpponentTeamValue = value; }
    void SetOverridenBikeUpgradeLevels(int bikeLevel);
    void SetOverridenBikeUpgradeLevels(std::vector<int> bikeLevels);
    const std::optional<std::vector<int>>& GetMultiplayerBikeUpgradeLevels() const {
        return overridenOpponentBikeLevels;
    }

    float TotalTime() const;
    std::vector<int> GetCyclistIdsArray() const; // always five; 1 for an unknown rider

    Value SaveToJsonObject(bool skipMultiNationality = false,
                           bool saveTrainingAndBikeForMultiplayer = false) const;
    std::string SaveToJson(bool skipMultiNationality = false,
                           bool saveTrainingAndBikeForMultiplayer = false) const;
    // Anything but an object changes at most a missing jersey. A value that does not read as a
    // number or a flag is a FormatError.
    void LoadFromJson(std::string_view json, int forcedJerseyId = -1);
    void LoadFromJsonObject(const Value& json, int forcedJerseyId = -1);

private:
    TeamData() = default;
    std::vector<CyclistPtr> PickCyclists(const CyclistIds& cyclistIds) const;
    Value SaveInternal(bool skipMultiNationality, bool forMultiplayer, bool asObjects) const;
    void ApplyForcedJersey(int forcedJerseyId);

    int multiForcedJerseyId = -1;
    float overridenOpponentTeamValue = -1; // below 0: not set
    std::optional<std::vector<int>> overridenOpponentBikeLevels;
    mutable float teamValueCache = -1; // below 0: not calculated yet
};

// Resets the cached values of all teams of the player, after a training or a bike has changed.
void ResetTeamValues();

} // namespace Kwy
