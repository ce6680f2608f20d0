#include "multiplayer/OrbituneHeadToHeadManager.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "base/Sorting.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Painter.h"
#include "menu/FeatureLessons.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DuelsOverModal.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/PaidGames.h"
#include "multiplayer/ResultPopup.h"
#include "multiplayer/Unsent.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/CampBenefits.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "runtime/Coroutiner.h"
#include "runtime/Globals.h"
#include "runtime/NetworkReturn.h"
#include "runtime/ServerTime.h"
#include "ui/ScreenManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

namespace Kwy {

using namespace Larkvane::Orbitune;
using Services::Registry;

namespace {

constexpr std::uint32_t MESSAGES_READ = 60;
constexpr double HOURS_OF_MEMORY = 120; // then a duel is dropped even if its end was never seen
constexpr double SECONDS_BETWEEN_LOOKS = 30;
constexpr int MATCHMAKING_PLAYERS_FETCHED_AT_ONE_TIME = 100;
constexpr int MATCHMAKING_PLAYERS_FETCHING_MAX_TRIES = 3;
constexpr std::size_t MOST_DUELS_OF_A_RIVAL = 11; // a player with more gets no new one
constexpr int MOST_BEGUN_BY_A_RIVAL = 2;          // two, since one of them may have run out

// Deletes a message that is no longer needed. If that fails, the next load finds it again.
Task Delete(std::string messageId) {
    const auto request = Registry::MessageRequestFactory().PrepareDeleteMessageRequest(messageId);
    co_await request->Send();
    if (!request->IsSuccessful())
        Log::Warning("OrbituneHeadtoHeadManager::RemoveMessage - error: " +
                     FullText(request->Error()));
}

bool IsClosed(const HeadToHeadMatchData& match) {
    return (match.IsComplete() && match.SeenAndClaimedByPlayer) ||
           (match.IsExpired() && match.ExpirationShown) ||
           match.ExpirationDate < ServerTime::Now() - TimeSpan::FromHours(HOURS_OF_MEMORY);
}

// The player's duels, as the messages in his inbox tell them.
struct Inbox {
    std::vector<HeadToHeadMatchData> duels;  // the latest state of each
    std::vector<HeadToHeadMatchData> unseen; // earlier races with a result to see, oldest first
};

// For each duel the state with the most races counts: a popup that closes late may have sent an
// older state after a newer one. Of several states after the same race the player's own latest one
// counts, since a rival's message may come twice. `messages` have the newest first.
Inbox ReadInbox(const std::vector<Entities::Message>& messages) {
    struct State {
        HeadToHeadMatchData match;
        bool isRivals;
    };
    std::vector<State> states;
    std::vector<std::string> useless;
    for (const Entities::Message& message : messages)
        if (auto match = HeadToHeadMatchData::FromMessage(message)) {
            match->SeenAndClaimedByPlayer |= PaidGames::Knows(*match);
            states.push_back({std::move(*match), message.Sender != PlayerSide::ProfileId()});
        } else {
            useless.push_back(message.Id.value_or(""));
        }
    SortBy(states, [](const State& state) {
        return std::pair(-state.match.GamesPlayed(), state.isRivals);
    });

    Inbox inbox;
    std::set<std::string> games, duels, crowded; // names; `crowded` are duels with older states
    for (const auto& [match, isRivals] : states) {
        const bool isFirst = games.insert(PaidGames::NameOf(match)).second;
        if (duels.insert(match.Key()).second) {
            inbox.duels.push_back(match);
            continue;
        }
        crowded.insert(match.Key());
        if (isFirst && !match.SeenAndClaimedByPlayer)
            inbox.unseen.insert(inbox.unseen.begin(), match);
        else
            useless.push_back(match.GetMessageIdRelatedToThisMatchState());
    }

    std::map<std::string, int> begun; // duels that were begun by each rival
    std::erase_if(inbox.duels, [&](const HeadToHeadMatchData& match) {
        // No game begins so many duels with one player, and no player is chosen by so many rivals.
        // So these are forged.
        const bool isForged =
            !match.IsPlayerStarter() && (++begun[match.RivalId()] > MOST_BEGUN_BY_A_RIVAL ||
                                         begun.size() > MOST_DUELS_OF_A_RIVAL + 1);
        if (!IsClosed(match) && !isForged)
            return false;
        std::erase_if(inbox.unseen, [&](const HeadToHeadMatchData& older) {
            if (older.Key() == match.Key())
                useless.push_back(older.GetMessageIdRelatedToThisMatchState());
            return older.Key() == match.Key();
        });
        // While older states are there, the last one must stay, or an older one would open the duel
        // again.
        if (!crowded.contains(match.Key()))
            useless.push_back(match.GetMessageIdRelatedToThisMatchState());
        return true;
    });
    for (const std::string& id : useless)
        Coroutiner::StartCoroutine(Delete(id));
    return inbox;
}

} // namespace

OrbituneHeadToHeadManager& OrbituneHeadToHeadManager::Current() {
    static PerRun<OrbituneHeadToHeadManager> manager;
    return *manager;
}

// --- Loading

void OrbituneHeadToHeadManager::Reset() {
    loading.Stop();
    AllInitialized = false;
    HeadToHeadRivals.clear();
    unseenResults.clear();
    toldAnswers.clear();
    CurrentHeadToHeadRival = nullptr;
    showing.clear();
}

void OrbituneHeadToHeadManager::Setup() {
    AllInitialized = false;
    StartLoading();
}

void OrbituneHeadToHeadManager::Update() {
    if (!AllInitialized || SecondsSinceStart() >= looksAgainAt)
        StartLoading();
}

void OrbituneHeadToHeadManager::StartLoading() {
    if (!loading.IsRunning())
        App::Current().Runner().Start(loading, Load());
}

Task OrbituneHeadToHeadManager::Load() {
    float wait = OrbituneLeaguesManager::FIRST_WAIT;
    for (int before = changes; !co_await LoadOnce(); before = changes)
        if (before == changes) {
            co_await PauseOrNetwork(wait);
            wait = std::min(2 * wait, OrbituneLeaguesManager::LONGEST_WAIT);
        }
    AllInitialized = !Unsent::IsAnyMatchWaiting();
    looksAgainAt = SecondsSinceStart() + SECONDS_BETWEEN_LOOKS;
}

TaskOf<bool> OrbituneHeadToHeadManager::LoadOnce() {
    // The player's own changes must be in the inbox before it is read. And only the backend's clock
    // tells which duels have run out.
    Answer<> sent;
    Unsent::Send(sent);
    co_await sent;
    if (Unsent::IsAnyMatchWaiting() || !ServerTime::IsUpdated())
        co_return false;

    const int before = changes;
    const auto criteria = std::make_shared<Criteria>();
    criteria->SetFieldFilter(Entities::MessageFields::Destination, PlayerSide::ProfileId());
    criteria->SetPropertyFilter("me_type", "head_to_head");
    criteria->OrderBy = OrderBy(Entities::MessageFields::Created, SortOrders::Descending);
    criteria->Limit = MESSAGES_READ;
    const auto inbox =
        Registry::MessageRequestFactory().PrepareGetIncomingMessagesRequest(criteria);
    co_await inbox->Send();
    if (!inbox->IsSuccessful()) {
        Log::Warning("OrbituneHeadToHeadManager::FetchAllHeadToHeadMessages - NOT SUCCESSFUL, "
                     "error: " +
                     FullText(inbox->Error()));
        co_return false;
    }
    auto [matches, unseen] = ReadInbox(inbox->Result());
    if (AllInitialized && IsKnown(matches)) // no rival has ridden meanwhile
        co_return true;
    AllInitialized = false;

    // The profiles of all rivals are requested at the same time.
    std::vector<RequestPtr<Entities::Profile>> profiles;
    std::vector<TaskHandle> asked;
    for (const HeadToHeadMatchData& match : matches) {
        profiles.push_back(nullptr);
        if (HeadToHeadRivalData::IsInvented(match.RivalId()))
            continue;
        profiles.back() =
            Registry::ProfileRequestFactory().PrepareGetProfileRequest(match.RivalId());
        asked.push_back(Coroutiner::StartCoroutine(profiles.back()->Send()));
    }
    for (TaskHandle& answer : asked)
        co_await answer;
    if (before != changes)
        co_return false;

    std::vector<RivalPtr> rivals;
    for (std::size_t i = 0; i < matches.size(); ++i) {
        RivalPtr rival;
        if (!profiles[i])
            rival = HeadToHeadRivalData::FromInvented(
                TryParseInt(matches[i].RivalId().substr(0, matches[i].RivalId().find('_')))
                    .value_or(0),
                std::move(matches[i]));
        else if (profiles[i]->IsSuccessful())
            rival = HeadToHeadRivalData::FromProfile(profiles[i]->Result(), std::move(matches[i]));
        else
            Log::Warning("OrbituneHeadToHeadManager::RivalDataFetchError - exception: " +
                         FullText(profiles[i]->Error()));
        if (rival)
            rivals.push_back(std::move(rival));
    }
    HeadToHeadRivals = std::move(rivals);
    unseenResults.clear();
    for (HeadToHeadMatchData& match : unseen)
        if (const RivalPtr rival = FindRival(match)) {
            unseenResults.push_back(std::make_shared<HeadToHeadRivalData>(*rival));
            unseenResults.back()->MatchData = std::move(match);
        }
    PlayerProfile::Instance().SetCurrentHeadToHeadMatches(int(HeadToHeadRivals.size()));
    CloseAbandonedRaces();
    co_return !Unsent::IsAnyMatchWaiting();
}

bool OrbituneHeadToHeadManager::IsKnown(const std::vector<HeadToHeadMatchData>& matches) const {
    return std::equal(matches.begin(), matches.end(), HeadToHeadRivals.begin(),
                      HeadToHeadRivals.end(), [](const auto& match, const RivalPtr& rival) {
                          return match.GetJson() == rival->MatchData.GetJson();
                      });
}

// The player has left a race that began and never ended, unless he is riding it right now.
void OrbituneHeadToHeadManager::CloseAbandonedRaces() {
    const MultiplayerStateData& state = MultiplayerState();
    const std::string ridden =
        state.MultiplayerGameStarted && state.IsPlayingHeadToHeadMode && CurrentHeadToHeadRival
            ? CurrentHeadToHeadRival->MatchData.Key()
            : "";
    for (const RivalPtr& rival : std::vector(HeadToHeadRivals))
        if (rival->MatchData.DidPlayerStartedButNotFinishedGameplay() &&
            rival->MatchData.Key() != ridden)
            PlayRivalFinished(rival, false);
}

// --- Races

RivalPtr OrbituneHeadToHeadManager::FindRival(const HeadToHeadMatchData& match) const {
    for (const RivalPtr& rival : HeadToHeadRivals)
        if (rival->MatchData.Key() == match.Key())
            return rival;
    return nullptr;
}

void OrbituneHeadToHeadManager::Put(const RivalPtr& rival) {
    if (const RivalPtr known = FindRival(rival->MatchData))
        std::replace(HeadToHeadRivals.begin(), HeadToHeadRivals.end(), known, rival);
    else
        HeadToHeadRivals.push_back(rival);
}

void OrbituneHeadToHeadManager::Tell(const RivalPtr& rival, bool alsoRival) {
    const HeadToHeadMatchData& match = rival->MatchData;
    if (alsoRival && !match.IsExpired() && !HeadToHeadRivalData::IsInvented(rival->ProfileId))
        Unsent::AddMatch(rival->ProfileId, match.Key(), match.GetJson());
    Unsent::AddMatch(PlayerSide::ProfileId(), match.Key(), match.GetJson());
    AllInitialized = false;
    ++changes;
    Unsent::Send();
}

void OrbituneHeadToHeadManager::PlayRivalStarted(const RivalPtr& rival) {
    rival->MatchData.GameplayStartedButNotFinished = true;
    Put(rival);
    Tell(rival, false);
}

void OrbituneHeadToHeadManager::PlayRivalTakenBack(const std::string& duel,
                                                   const std::string& state) {
    for (const RivalPtr& rival : HeadToHeadRivals)
        if (rival->MatchData.Key() == duel)
            rival->MatchData.GameplayStartedButNotFinished = false;
    Unsent::AddMatch(PlayerSide::ProfileId(), duel, state);
    AllInitialized = false;
    ++changes;
}

void OrbituneHeadToHeadManager::PlayRivalFinished(const RivalPtr& rival, bool playerWon) {
    // The result before this one may not be paid yet. It is kept, or it would count as paid
    // together with the new one.
    if (!PaidGames::Knows(rival->MatchData))
        unseenResults.push_back(std::make_shared<HeadToHeadRivalData>(*rival));
    rival->MatchData.AfterMatchHandling(playerWon, *rival);
    Put(rival);
    Tell(rival, true);
}

std::vector<RivalPtr> OrbituneHeadToHeadManager::GetCurrentRivalsData() const {
    std::vector<RivalPtr> open;
    std::ranges::copy_if(HeadToHeadRivals, std::back_inserter(open),
                         [](const RivalPtr& rival) { return !rival->MatchData.IsComplete(); });
    return open;
}

int OrbituneHeadToHeadManager::GetHeadToHeadMatchesAwaiting() const {
    return int(std::ranges::count_if(
        HeadToHeadRivals, [](const RivalPtr& rival) { return rival->MatchData.IsPlayerTurn(); }));
}

bool OrbituneHeadToHeadManager::ShouldBlockNewHeadToHeadRivals() const {
    return HeadToHeadRivals.size() >= Globals::MAX_HEAD_TO_HEAD_RIVALS;
}

int OrbituneHeadToHeadManager::StaminaCost() {
    return FeatureLessons::IsFirstDuel()
               ? 0
               : GameDataManager::Instance().HeadToHeadStaticData.GameplayPlaypassCost;
}

// --- A new rival

Task OrbituneHeadToHeadManager::SelectNewRival(Callback<void(RivalPtr)> callback,
                                               std::string leagueInternalName,
                                               bool shouldSelectFakePlayerAndMoreSideOpponents,
                                               bool shouldSelectShortStage) {
    const int lastOffset =
        MATCHMAKING_PLAYERS_FETCHED_AT_ONE_TIME * (MATCHMAKING_PLAYERS_FETCHING_MAX_TRIES + 1);
    for (int offset = 0; offset <= lastOffset && !shouldSelectFakePlayerAndMoreSideOpponents;
         offset += MATCHMAKING_PLAYERS_FETCHED_AT_ONE_TIME) {
        const auto criteria = std::make_shared<Services::ProfileCriteria>();
        if (offset == 0 && !leagueInternalName.empty())
            criteria->SetPropertyFilter("LeagueInternalName", leagueInternalName);
        criteria->SetFieldFilter(Entities::ProfileFields::Updated,
                                 ServerTime::UtcNow() - TimeSpan::FromMinutes(1),
                                 &FilterOperators::Greater);
        criteria->Offset = std::uint32_t(offset);
        criteria->Limit = MATCHMAKING_PLAYERS_FETCHED_AT_ONE_TIME;
        const auto found = Registry::ProfileRequestFactory().PrepareGetProfilesRequest(criteria);
        co_await found->Send();
        if (!found->IsSuccessful())
            break; // the backend does not answer
        for (const Entities::Profile& profile : found->Result()) {
            const std::string id = profile.Id.value_or("");
            const int matches = profile.Properties ? (*profile.Properties)["Matches"].IntOr(0) : 0;
            const bool isRival = std::ranges::any_of(
                HeadToHeadRivals, [&](const RivalPtr& rival) { return rival->ProfileId == id; });
            if (id == PlayerSide::ProfileId() || matches > int(MOST_DUELS_OF_A_RIVAL) || isRival)
                continue;
            if (const RivalPtr rival =
                    HeadToHeadRivalData::FromProfile(profile, {}, false, shouldSelectShortStage)) {
                callback(rival);
                co_return;
            }
        }
        if (offset > 0 && found->Result().empty())
            break;
    }

    const auto& invented = GameDataManager::Instance().TournamentsFakePlayerList;
    std::vector<int> candidates;
    for (int index = 0; index < int(invented.size()); ++index)
        if (std::ranges::none_of(HeadToHeadRivals, [&](const auto& rival) {
                return rival->Name == invented[std::size_t(index)].Name;
            }))
            candidates.push_back(index);
    const int index = candidates.empty() ? 0 : Random().Choice(candidates);
    callback(HeadToHeadRivalData::FromInvented(
        index, {}, shouldSelectFakePlayerAndMoreSideOpponents, shouldSelectShortStage));
}

// --- Results

bool OrbituneHeadToHeadManager::HasRunOut(const HeadToHeadMatchData& match) const {
    const RivalPtr latest = FindRival(match); // `match` may be an earlier race of that duel
    return match.IsExpired() && !(latest ? latest->MatchData : match).IsComplete();
}

RivalPtr OrbituneHeadToHeadManager::NextToShow() const {
    if (!unseenResults.empty())
        return unseenResults.front();
    for (const RivalPtr& rival : HeadToHeadRivals) {
        const HeadToHeadMatchData& match = rival->MatchData;
        const bool hasResult = match.GamesPlayed() > 0 && !match.SeenAndClaimedByPlayer &&
                               !match.GameplayStartedButNotFinished;
        if (hasResult || (HasRunOut(match) && !match.ExpirationShown))
            return rival;
    }
    return nullptr;
}

// Duels that have run out with a result that the player has not seen. Several of them share one
// popup.
std::vector<RivalPtr> OrbituneHeadToHeadManager::RunOut() const {
    std::vector<RivalPtr> over;
    for (const auto* results : {&unseenResults, &HeadToHeadRivals})
        std::copy_if(results->begin(), results->end(), std::back_inserter(over),
                     [this](const RivalPtr& rival) {
                         return HasRunOut(rival->MatchData) && !PaidGames::Knows(rival->MatchData);
                     });
    return over;
}

void OrbituneHeadToHeadManager::SetupResultPopupIfNeeded() {
    const Ref<ResultPopup> popup = ModalManager::Find<ResultPopup>();
    const Ref<DuelsOverModal> list = ModalManager::Find<DuelsOverModal>();
    if (!popup || !list)
        return;
    if (popup->object->IsActive() || list->object->IsActive()) {
        // A result is open. The rivals may ride on meanwhile.
    } else if (!showing.empty()) { // the popup has just closed
        for (const RivalPtr& seen : std::exchange(showing, {}))
            ResultClosed(seen);
        if (!NextToShow())
            OrbituneLeaguesManager::Current().Setup();
    } else if (const auto menu = KWYScreenManager::Instance();
               menu && waitsIn != menu && NextToShow() &&
               OrbituneLeaguesManager::Current().AllInitialized) { // it knows the rewards
        waitsIn = menu;
        menu->InTurn(Bind([this] { ShowResult(); }), KWYScreenManager::Turn::RESULTS);
    }
    Update();
}

// If the popup has closed with its scene and without a payment, it opens again.
void OrbituneHeadToHeadManager::ResultClosed(const RivalPtr& seen) {
    HeadToHeadMatchData& match = seen->MatchData;
    if (!PaidGames::Knows(match))
        return;
    // The list may have been read again while the popup was open.
    std::erase_if(unseenResults,
                  [](const RivalPtr& rival) { return PaidGames::Knows(rival->MatchData); });
    // If the rival has ridden meanwhile, his race is the latest one and counts.
    if (const RivalPtr latest = FindRival(match);
        !latest || latest->MatchData.GamesPlayed() <= match.GamesPlayed()) {
        match.SeenAndClaimedByPlayer = true;
        match.ExpirationShown |= match.IsExpired();
        Put(seen);
        Tell(seen, false);
    }
}

void OrbituneHeadToHeadManager::ShowResult() {
    const Ref<KWYScreenManager> menu = std::exchange(waitsIn, nullptr);
    const RivalPtr next = NextToShow();
    if (!menu || !next || !menu->IsCurrent(KWYScreenManager::LeaguesScreen))
        return;
    showing = RunOut();
    if (showing.size() < 2)
        showing = {next};
    std::vector<HeadToHeadMatchResultsData> results;
    int fans = PlayerProfile::Instance().GetLeagueScore();
    for (RivalPtr& rival : showing) {
        // A copy, since the popup must pay what it shows, even if the duel goes on meanwhile.
        rival = std::make_shared<HeadToHeadRivalData>(*rival);
        results.push_back(ResultsOf(rival, fans));
        fans += results.back().RewardFans;
    }
    if (results.size() > 1)
        ModalManager::Find<DuelsOverModal>()->Setup(std::move(results));
    else
        ModalManager::Find<ResultPopup>()->Setup(std::move(results.front()));
}

RivalPtr OrbituneHeadToHeadManager::NextAnswer() {
    for (const RivalPtr& rival : HeadToHeadRivals) {
        const HeadToHeadMatchData& match = rival->MatchData;
        if (AllInitialized && match.GamesPlayed() > 0 && !match.SeenAndClaimedByPlayer &&
            !match.AreResultsFromPlayerGame() && !match.IsExpired() &&
            toldAnswers.insert(PaidGames::NameOf(match)).second)
            return rival;
    }
    return nullptr;
}

HeadToHeadMatchResultsData OrbituneHeadToHeadManager::ResultsOf(const RivalPtr& rival,
                                                                std::optional<int> fans) const {
    const HeadToHeadMatchData& match = rival->MatchData;
    HeadToHeadMatchResultsData results;
    results.RivalReference = rival;
    results.MatchResults = match.GetResultsOfLastMatch();
    results.PlayerMatchNumber = match.PlayedBy(true);
    results.RivalMatchNumber = match.PlayedBy(false);
    results.IsExpired = HasRunOut(match);

    const bool isOwnGame = match.AreResultsFromPlayerGame();
    const std::string text = "ID_HEAD_TO_HEAD_RESULT_POPUP_";
    const int first = results.IsExpired ? 5 : match.IsComplete() ? 3 : 1;
    const int description = results.IsExpired ? first + isOwnGame : first + !isOwnGame;
    results.Title = Localized(text + (results.IsExpired ? "TITLE_EXPIRED" : "TITLE"));
    if (match.IsComplete()) { // the popup itself shows who has won the last race
        const int own = match.WonBy(true), others = match.WonBy(false);
        const char* outcome = own > others   ? "TITLE_WON"
                              : own < others ? "TITLE_LOST"
                                             : "TITLE_FINISHED";
        results.Title = fmt::format("{} {} : {}", Localized(text + outcome), own, others);
    }
    results.Description =
        Localized(text + "DESCRIPTION_" + std::to_string(description), {EscapeMarkup(rival->Name)});

    const auto* league = OrbituneLeaguesManager::Current().GetPlayerLeagueStaticData();
    if (!league || match.SeenAndClaimedByPlayer || match.GamesPlayed() == 0)
        return results;
    if (results.MatchResults.PlayerWon) {
        results.RewardFans = int(CeilAmount(GetFansMultiplierBuildingEffect(),
                                            std::uint32_t(league->HeadToHeadMatchFansReward)));
        results.RewardSoftCurrency = league->HeadToHeadMatchSoftReward;
        results.RewardXp = league->HeadToHeadMatchXpReward;
    } else {
        const int left = fans.value_or(PlayerProfile::Instance().GetLeagueScore());
        results.RewardFans =
            std::max(-league->HeadToHeadMatchFansReward, OrbituneLeaguesManager::LEAST_FANS - left);
    }
    return results;
}

// --- The functions of OrbituneManager for duels

void OrbituneManager::SetupHeadToHead() {
    OrbituneHeadToHeadManager::Current().Setup();
}
bool OrbituneManager::AllHeadToHeadDataInitialized() {
    return OrbituneHeadToHeadManager::Current().AllInitialized;
}
void OrbituneManager::SelectNewRival(Success<RivalPtr> callback,
                                     std::string playerLeagueInternalName,
                                     bool shouldSelectFakePlayerAndMoreSideOpponents,
                                     bool shouldSelectShortStage) {
    Coroutiner::StartCoroutine(OrbituneHeadToHeadManager::Current().SelectNewRival(
        std::move(callback), std::move(playerLeagueInternalName),
        shouldSelectFakePlayerAndMoreSideOpponents, shouldSelectShortStage));
}
void OrbituneManager::SetCurrentHeadToHeadRival(RivalPtr rival) {
    OrbituneHeadToHeadManager::Current().CurrentHeadToHeadRival = std::move(rival);
}
OrbituneManager::RivalPtr OrbituneManager::GetCurrentHeadToHeadRival() {
    return OrbituneHeadToHeadManager::Current().CurrentHeadToHeadRival;
}
std::vector<OrbituneManager::RivalPtr> OrbituneManager::GetCurrentRivalsData() {
    return OrbituneHeadToHeadManager::Current().GetCurrentRivalsData();
}
int OrbituneManager::GetHeadToHeadMatchesAwaiting() {
    return OrbituneHeadToHeadManager::Current().GetHeadToHeadMatchesAwaiting();
}
void OrbituneManager::PlayRivalStarted(RivalPtr rival) {
    OrbituneHeadToHeadManager::Current().PlayRivalStarted(rival);
}
void OrbituneManager::PlayRivalFinished(RivalPtr rival, bool playerWon) {
    OrbituneHeadToHeadManager::Current().PlayRivalFinished(rival, playerWon);
}
bool OrbituneManager::ShouldBlockNewHeadToHeadRivals() {
    return OrbituneHeadToHeadManager::Current().ShouldBlockNewHeadToHeadRivals();
}
void OrbituneManager::SetupHeadToHeadResultPopupIfNeeded() {
    OrbituneHeadToHeadManager::Current().SetupResultPopupIfNeeded();
}
void OrbituneManager::UpdateHeadToHead() {
    OrbituneHeadToHeadManager::Current().Update();
}
void OrbituneManager::HeadToHeadSimulateRivalPlaying(RivalPtr) {}

} // namespace Kwy
