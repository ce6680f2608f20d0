#include "multiplayer/OrbituneLeaguesManager.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Texts.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/LeagueRewardsModal.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "online/OrbituneLeaderboardsRequests.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/CampBenefits.h"
#include "player/DailyTasks.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "runtime/Coroutiner.h"
#include "runtime/Globals.h"
#include "runtime/NetworkReturn.h"
#include "runtime/ServerTime.h"
#include "shop/packs/PacksController.h"

#include <algorithm>

namespace Kwy {

using namespace Larkvane::Orbitune;
using Services::Registry;

namespace {

constexpr double SECONDS_BEFORE_NEXT_CLAIM = 30;
constexpr int MOST_LOOKS_FOR_PLACE = 4;
constexpr float SECONDS_BEFORE_NEXT_LOOK = 5;
const TimeSpan SEASON_WITHOUT_CLOCK = TimeSpan::FromSeconds(315288);

// The fields of other players' profiles that are read with their scores.
const std::vector<std::string> PROFILE_FIELDS = {"UniqueTeamName",     "FacebookId", "Nationality",
                                                 "LeagueInternalName", "Jersey",     "BikeLevel",
                                                 "TeamRating",         "MultiTeam",  "LeagueLevel"};

void ReportReward(const char* currency, int amount, const char* source) {
    Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, currency, amount, "Reward",
                                         source);
}

[[noreturn]] void Fail(const char* operation, const ErrorPtr& error) {
    Log::Warning(std::string("OrbituneLeaguesManager::") + operation +
                 " - exception: " + FullText(error));
    throw FailedAnswer{error};
}

template <typename Request>
const auto& ResultOf(const Request& request, const char* operation) {
    if (!request.IsSuccessful())
        Fail(operation, request.Error());
    return request.Result();
}

} // namespace

OrbituneLeaguesManager& OrbituneLeaguesManager::Current() {
    static PerRun<OrbituneLeaguesManager> manager;
    return *manager;
}

DYNAMIC_DATA(LEAGUES) {
    OrbituneLeaguesManager::Current().Reset();
    OrbituneHeadToHeadManager::Current().Reset();
}

// --- Loading

void OrbituneLeaguesManager::Reset() {
    loading.Stop();
    PlayerLeague = nullptr;
    PlayerAssignedToLeague = AllInitialized = isLoading = rewardsClaimingInProgress = false;
    looksForPlace = 0;
    PlayerLeagueScores.clear();
    leagueRewardMessages.clear();
}

void OrbituneLeaguesManager::Setup() {
    PlayerProfile& profile = PlayerProfile::Instance();
    if (profile.GetLeagueScore() < LEAST_FANS)
        profile.SetLeagueScore(LEAST_FANS, true);
    AllInitialized = false;
    if (std::exchange(isLoading, true))
        return;
    loading.Stop();
    loading = Coroutiner::StartCoroutine(Load());
}

// After a failure it tries again soon, and then less and less often.
Task OrbituneLeaguesManager::Load() {
    for (float wait = FIRST_WAIT; !co_await LoadOnce(); wait = std::min(2 * wait, LONGEST_WAIT))
        co_await PauseOrNetwork(wait);
    isLoading = false;
    AllInitialized = true;
    // The backend needs the player's fans to give him a league, and his first ones may not have
    // arrived yet.
    if (PlayerLeague || ++looksForPlace > MOST_LOOKS_FOR_PLACE)
        co_return;
    co_await Coroutiner::WaitForRealSeconds(SECONDS_BEFORE_NEXT_LOOK);
    Setup();
}

// Sends the requests one after the other. The first failure ends this attempt.
TaskOf<bool> OrbituneLeaguesManager::LoadOnce() {
    bool isComplete = false;
    try {
        co_await RequestLeaguesStaticConfig();
        co_await GetLeagueLeaderboard();
        if (GetLeagueSeasonEndTime() <= TimeSpan())
            co_return false; // the next season has not begun yet
        if (!bestPlayersGlobalLeaderboard || BestPlayersScores.empty())
            co_await GetBestPlayers();
        co_await GetCurrentLeague();
        if (PlayerLeague)
            co_await GetLeagueScores();
        isComplete = true; // enough to show leagues, even if the messages are missing
        if (PlayerLeague)
            co_await GetPlayerMessagesRelatedToLeagues();
    } catch (const FailedAnswer&) { // logged where it happened
    }
    co_return isComplete;
}

Task OrbituneLeaguesManager::RequestLeaguesStaticConfig() {
    const auto request = Registry::LeaguesRequestFactory().PrepareGetLeaguesConfigurationRequest();
    co_await request->Send();
    if (!request->IsSuccessful())
        OrbituneManager::Instance().HandleErrors(request->Error(), {});
    const auto& content = ResultOf(*request, "LeagueInfoFetchError").Content;
    if (content && content->Leagues)
        LeagueInfoList = *content->Leagues;
}

Task OrbituneLeaguesManager::GetLeagueLeaderboard() {
    const auto request = Registry::LeaguesRequestFactory().PrepareGetLeagueLeaderboardRequest();
    co_await request->Send();
    MainLeagueLeaderboard = std::make_shared<Entities::LeagueLeaderboard>(
        ResultOf(*request, "LeaguesMainScheduledLeaderboardFetchError"));
}

Task OrbituneLeaguesManager::GetBestPlayers() {
    Answer<std::optional<Entities::Leaderboard>> best;
    Answer<std::vector<Score>> scores;
    try {
        OrbituneLeaderboardsRequests::GetLeaderboard(
            Globals::LEAGUES_BEST_PLAYERS_GLOBAL_LEADERBOARD_NAME, best, best);
        bestPlayersGlobalLeaderboard = co_await best;
        if (!bestPlayersGlobalLeaderboard)
            co_return;
        Services::ScoreFilteringParameters page;
        page.LeaderboardId = bestPlayersGlobalLeaderboard->Id;
        page.Limit = 100;
        page.WithProfileData = PROFILE_FIELDS;
        OrbituneLeaderboardsRequests::GetLeaderboardScores(page, scores, scores);
        BestPlayersScores = co_await scores;
    } catch (const FailedAnswer& failure) {
        Fail("BestPlayersGlobalsLeaderboardFetchError", failure.error);
    }
}

// If the player had a league and has none now, the search for it starts once more.
Task OrbituneLeaguesManager::GetCurrentLeague() {
    const auto request =
        Registry::LeaguesRequestFactory().PrepareGetCurrentLeagueRequest(PlayerSide::ProfileId());
    co_await request->Send();
    const auto before = std::exchange(PlayerLeague, nullptr);
    PlayerAssignedToLeague = request->IsSuccessful() && request->Result().Name;
    if (PlayerAssignedToLeague)
        PlayerLeague = std::make_shared<Entities::PlayerLeagueInfo>(request->Result());
    else if (!IsA<NotQualifiedException>(request->Error()) &&
             !IsA<UndefinedObjectException>(request->Error()))
        Fail("PlayerLeagueInfoFetchError", request->Error());
    else if (before)
        throw FailedAnswer{request->Error()};
}

Task OrbituneLeaguesManager::GetLeagueScores() {
    const auto request = Registry::LeaguesRequestFactory().PrepareGetScoresRequest(
        PlayerSide::ProfileId(), PROFILE_FIELDS);
    co_await request->Send();
    PlayerLeagueScores = ResultOf(*request, "PlayerLeagueGroupScoresFetchError");
}

Task OrbituneLeaguesManager::GetPlayerMessagesRelatedToLeagues() {
    const auto criteria = std::make_shared<Criteria>();
    criteria->SetFieldFilter(Entities::MessageFields::Destination, PlayerSide::ProfileId());
    criteria->SetPropertyFilter("type", "league_reward");
    const auto request =
        Registry::MessageRequestFactory().PrepareGetIncomingMessagesRequest(criteria);
    co_await request->Send();
    const auto& messages = ResultOf(*request, "PlayerLeagueRewardsFetchError");
    if (!messages.empty() && !rewardsClaimingInProgress)
        leagueRewardMessages = messages;
}

// --- In the menu

void OrbituneLeaguesManager::Update() {
    if (!AllInitialized || GetLeagueSeasonEndTime() < TimeSpan()) {
        Setup();
        return;
    }
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (!menu || waitsIn == menu || (!WasLeagueChanged() && !AreThereLeagueRewardsToClaim()))
        return;
    waitsIn = menu;
    using Turn = KWYScreenManager::Turn;
    menu->InTurn(Bind([this] {
                     waitsIn = nullptr;
                     ShowRewards();
                 }),
                 menu->IsCurrent(KWYScreenManager::LeaguesScreen) ? Turn::LAST : Turn::LEAGUE_END);
}

// The rewards are shown one after the other, those of a new league first.
void OrbituneLeaguesManager::ShowRewards() {
    const Ref<LeagueRewardsModal> popup = ModalManager::Find<LeagueRewardsModal>();
    if (!popup)
        return;
    const PlayerProfile& profile = PlayerProfile::Instance();
    if (WasLeagueChanged())
        popup->Setup(Bind([this] { ClaimLeagueLevelUpRewards(); }), PlayerLeague,
                     GetLeagueLevelUpRewards(),
                     {.isBetterReward = true,
                      .wasDemoted = WasLeagueChangedToLower(),
                      .hadNoLeague = !profile.GetLeagueInternalName()});
    else if (AreThereLeagueRewardsToClaim()) {
        const auto& message = leagueRewardMessages.front().Properties;
        const League* ended = message ? FindLeague((*message)["league"].TextOr("")) : nullptr;
        popup->Setup(Bind([this] { ClaimLeagueRewards(); }),
                     ended ? std::make_shared<League>(*ended) : PlayerLeague, GetLeagueRewards(),
                     {});
    }
}

TimeSpan OrbituneLeaguesManager::GetLeagueSeasonEndTime() const {
    return MainLeagueLeaderboard && MainLeagueLeaderboard->Expires && ServerTime::IsUpdated()
               ? *MainLeagueLeaderboard->Expires - ServerTime::UtcNow()
               : SEASON_WITHOUT_CLOCK;
}

int OrbituneLeaguesManager::GetPlayerLeagueRank() const {
    if (PlayerLeagueScores.empty())
        return -1;
    const auto own = std::ranges::find_if(PlayerLeagueScores, [](const Score& each) {
        return each.ProfileId == PlayerSide::ProfileId();
    });
    return own == PlayerLeagueScores.end() ? 0 : int(own - PlayerLeagueScores.begin()) + 1;
}

// The backend also reads the total from the profile. So if this request is lost, the next push
// makes up for it.
void OrbituneLeaguesManager::SubmitLeagueScore(int change,
                                               Callback<void(std::shared_ptr<Score>)> callback,
                                               bool save) {
    PlayerProfile& profile = PlayerProfile::Instance();
    const int before = profile.GetLeagueScore();
    if (change < 0 && before + change < LEAST_FANS)
        change = LEAST_FANS - before;
    profile.AddLeagueScore(change, save);
    const std::string player = PlayerSide::ProfileId();
    const auto send = [](std::string id, int value,
                         Callback<void(std::shared_ptr<Score>)> done) -> Task {
        const auto request =
            Registry::LeaguesRequestFactory().PrepareSubmitScoreChangeRequest(id, value);
        co_await request->Send();
        if (request->IsSuccessful())
            done(std::make_shared<Score>(request->Result()));
    };
    Coroutiner::StartCoroutine(send(player, change, std::move(callback)));
    const bool isHighest =
        PlayerLeague && !GetNextPlayerLeagueToReach(LeagueInfoList, PlayerLeague->MinRating);
    if (isHighest && bestPlayersGlobalLeaderboard)
        OrbituneLeaderboardsRequests::SubmitLeaderboardScore(*bestPlayersGlobalLeaderboard,
                                                             profile.GetLeagueScore(), player, {});
}

// --- Questions about leagues

const OrbituneLeaguesManager::League*
OrbituneLeaguesManager::FindLeague(const std::optional<std::string>& name) const {
    for (const League& league : LeagueInfoList)
        if (name && league.Name == *name)
            return &league;
    return nullptr;
}

static const OrbituneLeagueStaticData* FindRow(const std::string& league) {
    for (const auto& row : GameDataManager::Instance().LeagueStaticDataList)
        if (row.LeagueInternalName == league)
            return &row;
    return nullptr;
}

const OrbituneLeagueStaticData* OrbituneLeaguesManager::GetPlayerLeagueStaticData() const {
    const std::string name = PlayerLeague             ? PlayerLeague->Name.value_or("")
                             : LeagueInfoList.empty() ? ""
                                                      : LeagueInfoList.front().Name.value_or("");
    const OrbituneLeagueStaticData* row = FindRow(name);
    if (!row)
        Log::Error("HeadToHeadLeaguesScreen::GetPlayerLeagueStaticData - error - not found "
                   "LeagueStaticData with name: " +
                   name);
    return row;
}

std::string OrbituneLeaguesManager::GetLeagueLocalizedName(const std::optional<std::string>& name) {
    return Localized(name ? "ID_LEAGUE_" + UpperCase(ReplaceAll(*name, "-", ""))
                          : "ID_LEAGUE_NOT_DEFINED");
}

int OrbituneLeaguesManager::GetCurrencyReward(const Entities::RewardConfiguration& reward,
                                              const std::string& label) {
    return reward.Rewards ? int(reward.Rewards->ValueOr(label, 0)) : 0;
}

const OrbituneLeaguesManager::League*
OrbituneLeaguesManager::GetNextPlayerLeagueToReach(const std::vector<League>& leagues, int points) {
    const League* next = nullptr;
    for (const League& league : leagues)
        if (league.MinRating > points && (!next || league.MinRating < next->MinRating))
            next = &league;
    return next;
}

const OrbituneLeaguesManager::League*
OrbituneLeaguesManager::GetPlayerLeagueNextSeason(const std::vector<League>& leagues, int points) {
    const League* reached = nullptr;
    for (const League& league : leagues)
        if (league.MinRating <= points && (!reached || league.MinRating > reached->MinRating))
            reached = &league;
    return reached;
}

int OrbituneLeaguesManager::GetFansAtStakeInHeadToHeadMatchInLeague(
    const std::string& leagueInternalName, bool won) {
    const auto& rows = GameDataManager::Instance().LeagueStaticDataList;
    const OrbituneLeagueStaticData* row = FindRow(leagueInternalName);
    if (!row && !rows.empty())
        row = &rows.front();
    const float bonus = won ? GetFansMultiplierBuildingEffect() : 1;
    return row ? int(CeilAmount(bonus, std::uint32_t(row->HeadToHeadMatchFansReward))) : 0;
}

// --- The end of a season

bool OrbituneLeaguesManager::AreThereLeagueRewardsToClaim() const {
    return !leagueRewardMessages.empty() && !rewardsClaimingInProgress &&
           SecondsSinceStart() >= claimAgainAt;
}

OrbituneLeagueReward OrbituneLeaguesManager::GetLeagueRewards() const {
    if (leagueRewardMessages.empty() || !leagueRewardMessages.front().Properties)
        return {};
    const Value& message = *leagueRewardMessages.front().Properties;
    const Value& items = message["attachments"];
    return {message.Has("rank") ? message["rank"].IntOr(0) : 2147483647,
            items[Globals::SOFT_KEY].IntOr(0), items[Globals::HARD_KEY].IntOr(0)};
}

void OrbituneLeaguesManager::ClaimLeagueRewards() {
    if (leagueRewardMessages.empty() || std::exchange(rewardsClaimingInProgress, true))
        return;
    OrbituneManager::Instance().ShowWaitingPopup(true);
    const OrbituneLeagueReward reward = GetLeagueRewards();
    ReportReward(Globals::SOFT_KEY, reward.SoftCurrencyReward, "LeagueEndReward");
    ReportReward(Globals::HARD_KEY, reward.HardCurrencyReward, "LeagueEndReward");
    Coroutiner::StartCoroutine(
        Claim(leagueRewardMessages.front().Id.value_or(""), reward.SoftCurrencyReward));
}

// The message is deleted when its reward has arrived, or if the backend does not know the reward.
Task OrbituneLeaguesManager::Claim(std::string messageId, int coins) {
    const auto claim = Registry::InventoryRequestFactory().PrepareClaimRewardRequest(
        messageId, PlayerSide::ProfileId());
    co_await claim->Send();
    if (claim->IsSuccessful())
        DailyTasks::Count(DailyTaskType::COLLECT_X_SOFT, coins);
    const bool isSettled = claim->IsSuccessful() || IsA<UndefinedObjectException>(claim->Error());
    if (isSettled) {
        std::erase_if(leagueRewardMessages,
                      [&](const Entities::Message& each) { return each.Id == messageId; });
        const auto gone = Registry::MessageRequestFactory().PrepareDeleteMessageRequest(messageId);
        co_await gone->Send();
        if (!gone->IsSuccessful())
            Log::Warning("OrbituneLeaguesManager::DeleteAllLeagueRewardsMessages - error: " +
                         FullText(gone->Error()));
        Answer<> loaded;
        PlayerInventory::Instance().LoadPlayerInventory(loaded, loaded);
        try {
            co_await loaded;
        } catch (const FailedAnswer&) { // the reward has been paid all the same
        }
        if (const auto menu = KWYScreenManager::Instance())
            menu->refreshUI();
        PacksController::OpenWaitingPacks("LeagueEndReward");
    } else {
        Log::Warning("OrbituneLeaguesManager::PlayerLeagueRewardMessageAttachementFetchError - "
                     "exception: " +
                     FullText(claim->Error()));
        claimAgainAt = SecondsSinceStart() + SECONDS_BEFORE_NEXT_CLAIM;
    }
    rewardsClaimingInProgress = false;
    OrbituneManager::Instance().ShowWaitingPopup(false);
}

// --- Another league

bool OrbituneLeaguesManager::WasLeagueChanged() const {
    return PlayerLeague && !rewardsClaimingInProgress &&
           PlayerProfile::Instance().GetLeagueInternalName() != PlayerLeague->Name;
}

bool OrbituneLeaguesManager::WasLeagueChangedToLower() const {
    const League* known = FindLeague(PlayerProfile::Instance().GetLeagueInternalName());
    return PlayerLeague && known && known->Name != PlayerLeague->Name &&
           PlayerLeague->MinRating < known->MinRating;
}

const OrbituneLeaguesManager::League* OrbituneLeaguesManager::BestLeague() const {
    return FindLeague(PlayerProfile::Instance().GetHighestEverLeagueInternalName());
}

std::vector<const OrbituneLeaguesManager::League*> OrbituneLeaguesManager::ReachedLeagues() const {
    std::vector<const League*> reached;
    const League* best = BestLeague();
    for (const League& league : LeagueInfoList)
        if (PlayerLeague && league.MinRating > (best ? best->MinRating : -1) &&
            league.MinRating <= PlayerLeague->MinRating)
            reached.push_back(&league);
    return reached;
}

OrbituneLeagueReward OrbituneLeaguesManager::GetLeagueLevelUpRewards() const {
    OrbituneLeagueReward sum;
    for (const League* league : ReachedLeagues())
        if (const OrbituneLeagueStaticData* row = FindRow(league->Name.value_or(""))) {
            sum.SoftCurrencyReward += row->SoftCurrencyLeaguePromotionReward;
            sum.HardCurrencyReward += row->HardCurrencyLeaguePromotionReward;
        }
    return sum;
}

// Each league pays once in a career, since its order has the league's name. That order can't be
// lost, so the league counts as seen at once.
void OrbituneLeaguesManager::ClaimLeagueLevelUpRewards() {
    if (!PlayerLeague)
        return;
    const OrbituneLeagueReward reward = GetLeagueLevelUpRewards();
    for (const League* league : ReachedLeagues()) {
        const std::string name = league->Name.value_or("");
        ItemsCollection items;
        if (const OrbituneLeagueStaticData* row = FindRow(name)) {
            if (row->SoftCurrencyLeaguePromotionReward > 0)
                items[Globals::SOFT_KEY] = std::uint32_t(row->SoftCurrencyLeaguePromotionReward);
            if (row->HardCurrencyLeaguePromotionReward > 0)
                items[Globals::HARD_KEY] = std::uint32_t(row->HardCurrencyLeaguePromotionReward);
        }
        if (!items.Empty())
            Player::Owe({"LeaguePromotion_" + name, items}, Bind([] {
                            if (const auto menu = KWYScreenManager::Instance())
                                menu->refreshUI();
                        }));
    }
    PlayerProfile& profile = PlayerProfile::Instance();
    const League* best = BestLeague();
    if (!best || PlayerLeague->MinRating >= best->MinRating)
        profile.SetHighestEverLeagueInternalName(PlayerLeague->Name.value_or(""));
    profile.SetLeagueInternalName(PlayerLeague->Name.value_or(""));
    ReportReward(Globals::SOFT_KEY, reward.SoftCurrencyReward, "LeagueLevelUpReward");
    ReportReward(Globals::HARD_KEY, reward.HardCurrencyReward, "LeagueLevelUpReward");
}

// --- The functions of OrbituneManager for leagues

void OrbituneManager::SetupLeagues() {
    OrbituneLeaguesManager::Current().Setup();
}
void OrbituneManager::CheckLeagueSeasonEnd() {
    OrbituneLeaguesManager::Current().Update();
}
TimeSpan OrbituneManager::GetLeagueSeasonEndTime() {
    return OrbituneLeaguesManager::Current().GetLeagueSeasonEndTime();
}
std::shared_ptr<Entities::League> OrbituneManager::GetPlayerLeague() {
    return OrbituneLeaguesManager::Current().PlayerLeague;
}
bool OrbituneManager::AllLeaguesDataInitialized() {
    return OrbituneLeaguesManager::Current().AllInitialized;
}
int OrbituneManager::GetPlayerLeagueRank() {
    return OrbituneLeaguesManager::Current().GetPlayerLeagueRank();
}
std::shared_ptr<Entities::LeagueLeaderboard> OrbituneManager::GetMainLeagueLeaderboard() {
    return OrbituneLeaguesManager::Current().MainLeagueLeaderboard;
}
std::vector<Entities::Score> OrbituneManager::GetPlayerLeagueGroupScores() {
    return OrbituneLeaguesManager::Current().PlayerLeagueScores;
}
std::vector<Entities::Score> OrbituneManager::GetBestLeaguePlayersScores() {
    return OrbituneLeaguesManager::Current().BestPlayersScores;
}
void OrbituneManager::SubmitLeagueScore(int score,
                                        Success<std::shared_ptr<Entities::Score>> callback,
                                        bool save) {
    OrbituneLeaguesManager::Current().SubmitLeagueScore(score, std::move(callback), save);
}

} // namespace Kwy
