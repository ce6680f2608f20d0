#include "multiplayer/HeadToHeadRivalData.h"

#include "backend/model/Boards.h"
#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "multiplayer/OpponentTeam.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

using Larkvane::Orbitune::Entities::Message;

namespace {

const HeadToHeadStaticData& Settings() {
    return GameDataManager::Instance().HeadToHeadStaticData;
}

DateTime ReadDate(const Value& text) {
    return ParseDate(text.ToText());
}

// No player has fewer fans than the minimum.
int FansChange(const std::string& league, bool won, int fans) {
    const int stake = OrbituneLeaguesManager::GetFansAtStakeInHeadToHeadMatchInLeague(league, won) *
                      (won ? 1 : -1);
    return fans + stake < OrbituneLeaguesManager::LEAST_FANS
               ? OrbituneLeaguesManager::LEAST_FANS - fans
               : stake;
}

} // namespace

// --- The duel

HeadToHeadMatchData::HeadToHeadMatchData(std::string playerId, std::string rivalId,
                                         bool forceMoreSideOpponents, bool forceShortStage)
    : PlayerIdThatStarted(std::move(playerId)), PlayerIdThatWasChallenged(std::move(rivalId)) {
    Random random;
    LastTurnDate = ServerTime::Now();
    ExpirationDate = LastTurnDate + TimeSpan::FromHours(Settings().ExpirationTime);
    const int day =
        int((LastTurnDate.Date() - DateTime::From({LastTurnDate.Fields().year, 1, 1})).Days()) + 1;
    MatchId = day * 100000 + LastTurnDate.Fields().hour * 1000 + random.Between(1, 99);
    GameplaySetupIsMountain = !forceShortStage && random.Chance(0.33);
    GameplaySetupStageLength =
        forceShortStage ? 80 : random.Between(forceMoreSideOpponents ? 248 : 128, 249);
    if (GameplaySetupIsMountain)
        GameplaySetupStageLength /= 2;
    const auto& environments = GameDataManager::Instance().AvailableEnvironments;
    if (!environments.empty())
        GameplaySetupEnvironmentUsed = random.Choice(environments);
}

std::optional<HeadToHeadMatchData> HeadToHeadMatchData::FromMessage(const Message& message) {
    if (!message.Body) {
        Log::Error("HeadToHeadMatchData::HeadToHeadMatchData - message or its properties are null "
                   "or dont contain hth_state json!");
        return {};
    }
    HeadToHeadMatchData match;
    match.messageId = message.Id.value_or("");
    try {
        match.LoadFromJson(*message.Body);
    } catch (const Error& error) {
        Log::Warning("HeadToHeadMatchData::FromMessage - " + match.messageId +
                     " is skipped: " + error.FullText());
        return {};
    }
    if (match.IsPlausible(message.Sender.value_or(""), message.Created.value_or(ServerTime::Now())))
        return match;
    Log::Warning("HeadToHeadMatchData::FromMessage - " + match.messageId +
                 " is skipped: nobody can have played so");
    return {};
}

// Any player can write into an inbox, so this checks that the duel can have reached such a state.
bool HeadToHeadMatchData::IsPlausible(const std::string& sender, DateTime sent) const {
    const std::string player = PlayerSide::ProfileId();
    const auto isOne = [this](const std::string& id) {
        return !id.empty() && (id == PlayerIdThatStarted || id == PlayerIdThatWasChallenged);
    };
    const int most = Settings().RemachesCount / 2;
    const int byStarter = MatchesPlayedByPlayerThatStarted,
              byOther = MatchesPlayedByPlayerThatWasChallenged;
    const auto isWithin = [](int value, int highest) { return value >= 0 && value <= highest; };
    const auto& environments = GameDataManager::Instance().AvailableEnvironments;
    return isOne(player) && isOne(sender) && PlayerIdThatStarted != PlayerIdThatWasChallenged &&
           isWithin(byStarter, most) && isWithin(byOther, most) &&
           isWithin(byStarter - byOther, 1) &&
           isWithin(MatchesWonByPlayerThatStarted + MatchesWonByPlayerThatWasChallenged,
                    GamesPlayed()) &&
           MatchesWonByPlayerThatStarted >= 0 && MatchesWonByPlayerThatWasChallenged >= 0 &&
           ExpirationDate <= sent + TimeSpan::FromHours(Settings().ExpirationTime + 1) &&
           isWithin(GameplaySetupStageLength - 60, 440) &&
           isWithin(GameplaySetupSideOpponentsCount, 20) &&
           Contains(environments, GameplaySetupEnvironmentUsed);
}

std::string HeadToHeadMatchData::GetJson() const {
    const auto flag = [](bool value) { return value ? "1" : "0"; };
    const auto number = [](int value) { return std::to_string(value); };
    return WriteJson(Value::Object({
        {"ID", number(MatchId)},
        {"PSId", PlayerIdThatStarted},
        {"PCId", PlayerIdThatWasChallenged},
        {"NotFinished", flag(GameplayStartedButNotFinished)},
        {"LastWonByPS", flag(LastMatchWonByPlayerThatStarted)},
        {"PSPlayed", number(MatchesPlayedByPlayerThatStarted)},
        {"PCPlayed", number(MatchesPlayedByPlayerThatWasChallenged)},
        {"PSWon", number(MatchesWonByPlayerThatStarted)},
        {"PCWon", number(MatchesWonByPlayerThatWasChallenged)},
        {"Claimed", flag(SeenAndClaimedByPlayer)},
        {"PSFans", number(FansWonOrLostByPlayerThatStarted)},
        {"PCFans", number(FansWonOrLostByPlayerThatWasChallenged)},
        {"LastTurn", DateText(LastTurnDate)},
        {"Expire", DateText(ExpirationDate)},
        {"ExpireShown", flag(ExpirationShown)},
        {"IsMnt", flag(GameplaySetupIsMountain)},
        {"StageLength", number(GameplaySetupStageLength)},
        {"SideOpp", number(GameplaySetupSideOpponentsCount)},
        {"Env", GameplaySetupEnvironmentUsed},
    }));
}

void HeadToHeadMatchData::LoadFromJson(std::string_view text) {
    if (text.empty()) {
        Log::Error("HeadToHeadMatchData::LoadFromJson - json is NULL!");
        return;
    }
    const Value json = ParseJson(text);
    if (!json.IsObject()) {
        Log::Error("HeadToHeadMatchData::LoadFromJson - hash is NULL - something went wrong");
        return;
    }
    const auto flag = [&json](const char* key) { return json.At(key).IntOr(0) == 1; };
    const auto number = [&json](const char* key) { return json.At(key).ToInt(); };
    MatchId = json["ID"].IntOr(0);
    PlayerIdThatStarted = json["PSId"].ToText();
    PlayerIdThatWasChallenged = json["PCId"].ToText();
    GameplayStartedButNotFinished = flag("NotFinished");
    LastMatchWonByPlayerThatStarted = flag("LastWonByPS");
    MatchesPlayedByPlayerThatStarted = number("PSPlayed");
    MatchesPlayedByPlayerThatWasChallenged = number("PCPlayed");
    MatchesWonByPlayerThatStarted = number("PSWon");
    MatchesWonByPlayerThatWasChallenged = number("PCWon");
    SeenAndClaimedByPlayer = flag("Claimed");
    FansWonOrLostByPlayerThatStarted = number("PSFans");
    FansWonOrLostByPlayerThatWasChallenged = number("PCFans");
    LastTurnDate = ReadDate(json.At("LastTurn"));
    ExpirationDate = ReadDate(json.At("Expire"));
    ExpirationShown = json["ExpireShown"].IntOr(0) == 1;
    GameplaySetupIsMountain = json["IsMnt"].IntOr(0) == 1;
    GameplaySetupStageLength = number("StageLength");
    GameplaySetupSideOpponentsCount = number("SideOpp");
    GameplaySetupEnvironmentUsed = json["Env"].ToText();
}

bool HeadToHeadMatchData::IsPlayerStarter() const {
    return PlayerIdThatStarted == PlayerSide::ProfileId();
}

std::string HeadToHeadMatchData::RivalId() const {
    return IsPlayerStarter() ? PlayerIdThatWasChallenged : PlayerIdThatStarted;
}

std::string HeadToHeadMatchData::Key() const {
    return fmt::format("{}_{}", MatchId, RivalId());
}

int HeadToHeadMatchData::PlayedBy(bool player) const {
    return player == IsPlayerStarter() ? MatchesPlayedByPlayerThatStarted
                                       : MatchesPlayedByPlayerThatWasChallenged;
}

int HeadToHeadMatchData::WonBy(bool player) const {
    return player == IsPlayerStarter() ? MatchesWonByPlayerThatStarted
                                       : MatchesWonByPlayerThatWasChallenged;
}

int HeadToHeadMatchData::FansOf(bool player) const {
    return player == IsPlayerStarter() ? FansWonOrLostByPlayerThatStarted
                                       : FansWonOrLostByPlayerThatWasChallenged;
}

// After the last race this still says that it is the starter's turn.
HeadToHeadMatchData::HeadToHeadMatchResults HeadToHeadMatchData::GetResultsOfLastMatch() const {
    const int byStarter = MatchesPlayedByPlayerThatStarted,
              byOther = MatchesPlayedByPlayerThatWasChallenged;
    const bool isStarter = IsPlayerStarter();
    HeadToHeadMatchResults results;
    results.PlayerToPlayNextRound = isStarter ? byStarter <= byOther : byOther < byStarter;
    results.PlayerPlayedGame = !results.PlayerToPlayNextRound;
    results.PlayerWon = LastMatchWonByPlayerThatStarted == isStarter;
    results.MatchNumber = GamesPlayed();
    return results;
}

bool HeadToHeadMatchData::IsExpired() const {
    return ExpirationDate <= ServerTime::Now();
}

bool HeadToHeadMatchData::IsComplete() const {
    return GamesPlayed() >= Settings().RemachesCount;
}

void HeadToHeadMatchData::AfterMatchHandling(bool playerWon, const HeadToHeadRivalData& rival) {
    const bool isStarter = IsPlayerStarter();
    GameplayStartedButNotFinished = SeenAndClaimedByPlayer = false;
    LastMatchWonByPlayerThatStarted = playerWon == isStarter;
    ++(isStarter ? MatchesPlayedByPlayerThatStarted : MatchesPlayedByPlayerThatWasChallenged);
    ++(LastMatchWonByPlayerThatStarted ? MatchesWonByPlayerThatStarted
                                       : MatchesWonByPlayerThatWasChallenged);
    const PlayerProfile& profile = PlayerProfile::Instance();
    const int own = FansChange(profile.GetLeagueInternalName().value_or(""), playerWon,
                               profile.GetLeagueScore());
    const int others = FansChange(rival.LeagueInternalName, !playerWon, rival.FansCount);
    FansWonOrLostByPlayerThatStarted += isStarter ? own : others;
    FansWonOrLostByPlayerThatWasChallenged += isStarter ? others : own;
    LastTurnDate = ServerTime::Now();
}

// --- The rival

static std::string FirstLeague() {
    const auto& leagues = OrbituneLeaguesManager::Current().LeagueInfoList;
    return leagues.empty() ? "" : leagues.front().Name.value_or("");
}

RivalPtr HeadToHeadRivalData::FromProfile(const Larkvane::Orbitune::Entities::Profile& profile,
                                          std::optional<HeadToHeadMatchData> match,
                                          bool forceMoreSideOpponents, bool forceShortStage) {
    const auto player = ReadOpponent(profile);
    if (!player)
        return nullptr;
    const Value& properties = *profile.Properties;
    const auto rival = std::make_shared<HeadToHeadRivalData>();
    rival->ProfileId = player->Id;
    rival->Name = player->Name;
    rival->TeamRating = player->TeamRating;
    rival->BikeLevel = player->BikeLevel;
    rival->Team = player->Team;
    rival->Team->IsHeadToHeadRival = true;
    rival->FacebookId = properties["FacebookId"].TextOr("");
    rival->Nationality = KnownNationality(properties["Nationality"].TextOr("FRANCE"));
    rival->LeagueInternalName = properties["LeagueInternalName"].TextOr(FirstLeague());
    rival->FansCount =
        std::max(0, properties["LeagueLevel"].IntOr(OrbituneLeaguesManager::LEAST_FANS));
    rival->Jersey = properties["Jersey"].IntOr(PlayerProfile::PLAYER_DEFAULT_JERSEY_ID);
    rival->MatchData = match ? std::move(*match)
                             : HeadToHeadMatchData(PlayerSide::ProfileId(), rival->ProfileId,
                                                   forceMoreSideOpponents, forceShortStage);
    return rival;
}

RivalPtr HeadToHeadRivalData::FromInvented(int index, std::optional<HeadToHeadMatchData> match,
                                           bool forceMoreSideOpponents, bool forceShortStage) {
    const auto& all = GameDataManager::Instance().TournamentsFakePlayerList;
    if (all.empty())
        return nullptr;
    if (index < 0 || std::size_t(index) >= all.size())
        index = 0;
    const WeeklyEventPlayer player = InventedOpponent(all[std::size_t(index)]);
    const auto rival = std::make_shared<HeadToHeadRivalData>();
    rival->ProfileId = fmt::format("{}_substitute", index);
    rival->Name = player.Name;
    rival->TeamRating = player.TeamRating;
    rival->BikeLevel = 5;
    rival->Team = player.Team;
    rival->Team->IsHeadToHeadRival = true;
    const auto league = OrbituneManager::Instance().GetPlayerLeague();
    rival->LeagueInternalName = league ? league->Name.value_or("") : FirstLeague();
    for (const auto& each : OrbituneLeaguesManager::Current().LeagueInfoList)
        if (each.Name == rival->LeagueInternalName)
            rival->FansCount = each.MaxRating > each.MinRating
                                   ? Random().Between(each.MinRating, each.MaxRating - 1)
                                   : each.MinRating;
    rival->Jersey = GetJerseyIdForMultiplayerPlayerWithName(player.Name);
    rival->MatchData = match ? std::move(*match)
                             : HeadToHeadMatchData(PlayerSide::ProfileId(), rival->ProfileId,
                                                   forceMoreSideOpponents, forceShortStage);
    return rival;
}

} // namespace Kwy
