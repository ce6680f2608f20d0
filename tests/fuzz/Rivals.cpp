// What other players send: the state of a duel, and the team that rides against ours. The first
// byte picks one of both as a game would write it, the others say where to go in it and what to put
// there.
#include "StartedGame.h"
#include "base/Errors.h"
#include "fuzz/Spoiled.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/OpponentTeam.h"
#include "online/PlayerSide.h"
#include "race/setup/SetupParts.h"
#include "runtime/ServerTime.h"
#include "team/TeamData.h"

#include <cmath>

using namespace Kwy;

constexpr const char* RIVAL = "0123456789abcd";

// A duel that is accepted must be possible, and be written as it was read.
static void ReadDuel(const std::string& body) {
    Larkvane::Orbitune::Entities::Message message;
    message.Id = "1";
    message.Sender = RIVAL;
    message.Created = ServerTime::Now();
    message.Body = body;
    const auto match = HeadToHeadMatchData::FromMessage(message);
    if (!match)
        return;
    HeadToHeadMatchData again;
    again.LoadFromJson(match->GetJson());
    ASSERT(again.GetJson() == match->GetJson(), "read differently");
    ASSERT(match->RivalId() == RIVAL, "a duel of others");
    ASSERT(match->PlayedBy(true) >= 0 && match->PlayedBy(false) >= 0 && match->GamesPlayed() <= 6,
           "nobody can have played so often");
    ASSERT(match->WonBy(true) + match->WonBy(false) <= match->GamesPlayed(), "too many victories");
}

// A team that is accepted must be able to ride.
static void ReadTeam(const Value& properties) {
    Larkvane::Orbitune::Entities::Profile profile;
    profile.Id = RIVAL;
    profile.Properties = properties;
    const RivalPtr rival = HeadToHeadRivalData::FromProfile(profile);
    if (!rival)
        return;
    StartingTeam team = EnterTeam(rival->Team);
    StrengthenForSprint(team);
    ASSERT(team.Riders.size() == TeamData::CYCLISTS, "a team that is not whole");
    for (StartingRider& rider : team.Riders)
        for (const CyclistSkillsSetStaticData* skill : rider.Skills.All())
            ASSERT(std::isfinite(skill->FlatMainEffect) && skill->FlatMainEffect >= 0 &&
                       skill->FlatMainEffect < 1000,
                   "nobody is as strong as that");
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static auto& game = *new StartedGame;
    [[maybe_unused]] static const auto before = Log::SetPlace([](LogLevel, const std::string&) {});
    static const Value duel =
        ParseJson(HeadToHeadMatchData(RIVAL, PlayerSide::ProfileId(), false, false).GetJson());
    static const Value team = ParseJson(
        R"({"UniqueTeamName": "SILVER FOXES", "TeamRating": 40, "BikeLevel": 1, "Jersey": 3,
            "Nationality": "ITALY", "LeagueInternalName": "Bronze-I", "LeagueLevel": 240,
            "MultiTeam": {"IsMulti": "True", "MultiName": "SILVER FOXES", "MultiNationality": "ITALY",
                          "MultiJersey": "3", "C_0": {"D": 11, "IsL": 1}, "C_1": {"D": 12},
                          "C_2": {"D": 13}, "C_3": {"D": 14}, "C_4": {"D": 15}}})");
    const RunScope scope(game.TheApp().OwnRun());
    Directions to = {{reinterpret_cast<const char*>(data), size}};
    const bool isDuel = to.Next() % 2 == 0;
    Value sent = isDuel ? duel : team;
    while (!to.bytes.empty())
        sent = Spoiled(sent, to);
    isDuel ? ReadDuel(WriteJson(sent)) : ReadTeam(sent);
    return 0;
}
