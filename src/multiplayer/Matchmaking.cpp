#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Boards.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "data/GameDataManager.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/MultiplayerMode.h"
#include "multiplayer/OpponentTeam.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "runtime/Coroutiner.h"
#include "runtime/Globals.h"
#include "team/TeamData.h"

#include <algorithm>
#include <set>
#include <string>

// Chooses the opponents of a race: the player's rival, the players of his league's group, others of
// his strength, and invented teams if these are too few.
namespace Kwy {

using Larkvane::Orbitune::Entities::Profile;
using Larkvane::Orbitune::Services::Registry;

namespace {

constexpr int MOST_OPPONENTS_OF_A_DAY = 5;
constexpr int WIDTH_WITHOUT_SYSTEM = 10;
constexpr float SECONDS_OF_SEARCH = 5; // then the race does without the backend's answer

PerRun<int> searches; // the number of the latest search: older ones change nothing

// How many opponents a race of the daily challenge has. The number follows from the player, the day
// and his races in it, so he gets the same one again if he turns back before the start.
int OpponentsOfTheDay(const MultiplayerStateData& state) {
    const auto day = state.CurrentDailyChallengeData<DailyChallengeData>();
    const std::string race = PlayerSide::ProfileId() + (day ? day->EventId() : "");
    return Random(std::hash<std::string>{}(race) + std::uint64_t(day ? day->Participations : 0))
        .Between(1, MOST_OPPONENTS_OF_A_DAY);
}

class Search {
public:
    Search(std::size_t target, std::pair<int, int> window) : target(target), window(window) {}

    bool IsFull() const { return players.size() >= target; }
    bool IsFree(const std::string& id, const std::string& name) const {
        return id != PlayerSide::ProfileId() && !ids.contains(id) && !names.contains(name);
    }
    void Add(WeeklyEventPlayer player) {
        names.insert(player.Name);
        if (!player.Id.empty())
            ids.insert(player.Id);
        players.push_back(std::move(player));
    }
    void AddProfile(const Profile& profile, bool onlyWithinWindow) {
        const std::string id = profile.Id.value_or("");
        if (IsFull() || !IsFree(id, ""))
            return;
        if (auto player = ReadOpponent(profile);
            player && IsFree(id, player->Name) && (!onlyWithinWindow || Fits(player->TeamRating)))
            Add(std::move(*player));
    }
    void AddInvented();

    std::vector<WeeklyEventPlayer> players;

private:
    bool Fits(int rating) const { return window.first <= rating && rating <= window.second; }

    std::size_t target;
    std::pair<int, int> window;
    std::set<std::string> ids, names{PlayerProfile::Instance().UniqueTeamName()};
};

// Takes teams of the right strength; if there are too few, the first ones of the table.
void Search::AddInvented() {
    const auto& all = GameDataManager::Instance().TournamentsFakePlayerList;
    std::vector<const MultiplayerPlayerStaticData*> taken;
    for (const auto& invented : all)
        if (const float value = GetTeamValue(invented);
            float(window.first) <= value && value <= float(window.second))
            taken.push_back(&invented);
    if (taken.size() < target - std::min(target, players.size())) {
        taken.clear();
        for (const auto& invented : all)
            taken.push_back(&invented);
    }
    for (const auto* invented : taken)
        if (!IsFull() && IsFree("", invented->Name))
            Add(InventedOpponent(*invented));
}

} // namespace

std::pair<float, float>
MultiplayerStateData::GetOpponentTeamMinMaxRating(int playerTeamRating) const {
    const MultiplayerMode* mode = CurrentMode();
    const EventLaunch launch = mode && mode->launch ? mode->launch(*this) : EventLaunch();
    const auto& systems = GameDataManager::Instance().MatchmakingSystemDataList;
    const auto* system =
        FindBy(systems, &MatchmakingSystemStaticData::Id, launch.matchmakingSystemId);
    if (!system)
        return {playerTeamRating - WIDTH_WITHOUT_SYSTEM, playerTeamRating + WIDTH_WITHOUT_SYSTEM};
    const auto grown = [&](int step) {
        return std::min(system->RangeIncrementMax, launch.attempts * step);
    };
    const int centre = playerTeamRating + system->DefaultOffset, half = system->DefaultRange / 2;
    const int bottom = system->Type == 0 ? system->FixedBottom : centre - half;
    const int top = system->Type == 0 ? system->FixedTop : centre + half;
    return {bottom + grown(system->RangeBottomIncrement), top + grown(system->RangeTopIncrement)};
}

static Task Seek(int number, std::pair<int, int> window, std::size_t target) {
    const auto criteria = std::make_shared<Larkvane::Orbitune::Services::ProfileCriteria>();
    criteria->SetPropertyFilterBetween("TeamRating", window.first, window.second,
                                       &Larkvane::Orbitune::PropertyCastTypes::Integer);
    criteria->SetIncludeInventories(false);
    const auto request = Registry::ProfileRequestFactory().PrepareGetProfilesRequest(criteria);
    TaskHandle sending = Coroutiner::StartCoroutine(request->Send());
    const double latest = SecondsSinceStart() + SECONDS_OF_SEARCH;
    co_await Until([&] { return !sending.IsRunning() || SecondsSinceStart() >= latest; });
    if (number != *searches)
        co_return;
    const bool isAnswered = !sending.IsRunning() && request->IsSuccessful();

    MultiplayerStateData& state = MultiplayerState();
    Search search(target, window);
    if (state.IsPlayingHeadToHeadMode)
        if (const RivalPtr rival = OrbituneManager::Instance().GetCurrentHeadToHeadRival())
            search.Add({rival->ProfileId, rival->Name, rival->TeamRating, rival->BikeLevel,
                        rival->Team, true});
    for (const auto& score : OrbituneManager::Instance().GetPlayerLeagueGroupScores())
        if (score.Profile) {
            Profile profile = *score.Profile;
            profile.Id = score.ProfileId;
            search.AddProfile(profile, true);
        }
    if (isAnswered)
        for (const Profile& profile : request->Result())
            search.AddProfile(profile, false);
    search.AddInvented();

    state.CurrentMultiplayerOpponents.clear();
    for (const WeeklyEventPlayer& player : search.players) {
        player.Team->MultiplayerOpponentName = player.Name;
        player.Team->IsHeadToHeadRival = player.HeadToHeadRival;
        state.CurrentMultiplayerOpponents.push_back(player.Team);
    }
    if (state.SelectedTeam)
        state.SelectedTeam->MultiplayerOpponentName = PlayerProfile::Instance().UniqueTeamName();
    state.HasSoughtOpponents = true;
    Log::Info("MultiplayerStateData::OnGetOpponents - " +
              std::to_string(state.CurrentMultiplayerOpponents.size()) + " teams");
}

void MultiplayerStateData::GetOpponents(int teamRating, bool forHeadToHead,
                                        bool isForDailyChallenge) {
    const auto [low, high] = GetOpponentTeamMinMaxRating(teamRating);
    std::size_t target = Globals::MULTIPLAYER_WEEKLY_EVENT_OPPONENTS_COUNT;
    if (forHeadToHead) {
        const RivalPtr rival = OrbituneManager::Instance().GetCurrentHeadToHeadRival();
        target =
            std::size_t(std::max(1, rival ? rival->MatchData.GameplaySetupSideOpponentsCount : 1));
    } else if (isForDailyChallenge) {
        target = std::size_t(OpponentsOfTheDay(*this));
    }
    CurrentMultiplayerOpponents.clear();
    HasSoughtOpponents = false;
    Coroutiner::StartCoroutine(Seek(++*searches, {int(Cut(low)), int(Cut(high))}, target));
}

} // namespace Kwy
