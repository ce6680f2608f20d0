#include "player/ProfileProperties.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "online/SocialManager.h"
#include "player/Neighbours.h"
#include "runtime/DayOfYear.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

namespace Kwy::Player {

namespace {

constexpr std::size_t MOST_MESSAGES = 50;

using Push = ProfileProperties::Push;

constexpr Push BatchedIf(bool save) {
    return save ? Push::BATCHED : Push::NONE;
}
constexpr Push NowIf(bool save) {
    return save ? Push::NOW : Push::NONE;
}
// For changes that need no push during a lesson: it saves everything at its end.
Push BatchedOutsideLessons() {
    return BatchedIf(!RunningLesson::IsMandatoryTutorialInProgress());
}

int Today() {
    return DayOfYear(ServerTime::Now());
}

std::string NowText() {
    return DateText(ServerTime::Now());
}

std::string JoinNumbers(const std::vector<int>& numbers) {
    return fmt::format("{}", fmt::join(numbers, ","));
}

// Parts that are no numbers are left out.
std::vector<int> SplitNumbers(const std::optional<std::string>& text) {
    std::vector<int> numbers;
    for (const std::string& piece : SplitNonEmpty(text.value_or(""), ','))
        if (const auto number = TryParseInt(Trim(piece)))
            numbers.push_back(*number);
    return numbers;
}

// The properties of a market: "Market-riderIDs"
std::string MarketKey(MarketType type, std::string_view what) {
    return fmt::format("Market-{}{}", type == MarketType::RIDER ? "rider" : "bike", what);
}

std::string DonationKey(int count) {
    return count == 0 ? Globals::CLANS_MARKET_BIKE_PART_DONATION_OLD
                      : Globals::CLANS_MARKET_BIKE_PART_DONATION_OLD + std::to_string(count);
}
constexpr bool IsDonation(int count) {
    return count >= 0 && count <= 5;
}

std::string BikePartKey(BikePartType type) {
    constexpr const char* NAMES[BIKE_PARTS] = {"PEDAL", "WHEEL", "HANDLEBAR", "FRAME", "SHIFTER"};
    return std::string("BM_") + NAMES[std::clamp(int(type), 0, BIKE_PARTS - 1)];
}

std::string NotificationKey(GameEventsTypes type) {
    return std::string("Ntf_") + GetEventShortcut(type);
}

} // namespace

// --- Reading and writing, whatever the key

std::optional<std::string> ProfileProperties::GetPropertyAsString(std::string_view name) const {
    const Value& value = GetProperty(name);
    if (value.IsNone())
        return std::nullopt;
    return value.IsList() || value.IsObject() ? WriteJson(value) : value.ToText();
}

void ProfileProperties::WarnOnce(std::string_view name) const {
    if (complained.insert(std::string(name)).second)
        Log::Warning("PlayerProfile - the property " + std::string(name) +
                     " cannot be read and counts as absent");
}

int ProfileProperties::GetPropertyAsInt(std::string_view name, int absent) const {
    const Value& value = GetProperty(name);
    if (value.IsNone())
        return absent;
    try {
        return value.ToInt();
    } catch (const Error&) {
        WarnOnce(name);
        return absent;
    }
}

bool ProfileProperties::GetPropertyAsBool(std::string_view name) const {
    const Value& value = GetProperty(name);
    if (value.IsNone())
        return false;
    try {
        return value.ToBool();
    } catch (const Error&) {
        WarnOnce(name);
        return false;
    }
}

DateTime ProfileProperties::GetDate(std::string_view name, DateTime absent) const {
    return TryParseDate(GetPropertyAsString(name).value_or("")).value_or(absent);
}

void ProfileProperties::Set(std::string_view name, Value value, Push push) {
    SetProperty(name, std::move(value));
    UpdateProfile(push);
}

int ProfileProperties::OneMore(std::string_view name) const {
    const int count = GetPropertyAsInt(name);
    return count < std::numeric_limits<int>::max() ? count + 1 : count;
}

int ProfileProperties::ReadAndReset(std::string_view name, bool reset) {
    const int count = GetPropertyAsInt(name);
    if (reset)
        Set(name, 0, Push::BATCHED);
    return count;
}

void ProfileProperties::AddOne(std::string_view name) {
    Set(name, OneMore(name), Push::BATCHED);
}

// --- Plain counters. Their callers say whether a change is worth a push

#define COUNTER(Name, key)                                                                         \
    int ProfileProperties::Get##Name() const {                                                     \
        return GetPropertyAsInt(key);                                                              \
    }                                                                                              \
    void ProfileProperties::Set##Name(int number, bool update) {                                   \
        Set(key, number, BatchedIf(update));                                                       \
    }
COUNTER(ActiveDaysOfPlaying, "ActiveDays")
COUNTER(DefaultStagesSinceAd, "DefaultStagesSinceAd")
COUNTER(ShortStagesSinceAd, "ShortStagesSinceAd")
COUNTER(GameplaysSinceLastReward, "GameplaysSinceLastReward")
COUNTER(GameplaysSinceLastRefill, "GameplaysSinceLastRefill")
COUNTER(GameplaysSinceLastSpeedup, "GameplaysSinceLastSpeedup")
COUNTER(IncreaseRewardAdsDisplayed, "IncRewardAdsDisplayed")
COUNTER(BikeSpeedupsFromLastDay, "BikeSpeedupsFromLastDay")
COUNTER(BikeSpeedupsTotal, "BikeSpeedupsTotal")
COUNTER(BikeUpgradesFromLastDay, "BikeUpgradesFromLastDay")
COUNTER(BikeUpgradesFromLastWeek, "BikeUpgradesFromLastWeek")
COUNTER(BikeUpgradesFromLastMonth, "BikeUpgradesFromLastMonth")
COUNTER(BikeUpgradesTotal, "BikeUpgradesTotal")
COUNTER(XP, "EXPoints")
#undef COUNTER

// --- Account

std::optional<std::string> ProfileProperties::GetFacebookId() const {
    return GetPropertyAsString(Globals::FACEBOOK_ID_PROFILE_PROPERTY_NAME);
}
void ProfileProperties::SetFacebookId(const std::string& id) {
    if (!id.empty())
        Set(Globals::FACEBOOK_ID_PROFILE_PROPERTY_NAME, id, Push::BATCHED);
}
bool ProfileProperties::WasAppleLinked() const {
    return GetPropertyAsInt("AppleLinked") == 1;
}
void ProfileProperties::SetAppleLinked() {
    Set("AppleLinked", 1, Push::BATCHED);
}
std::optional<std::string> ProfileProperties::GetRelationId(std::string_view key) const {
    return GetPropertyAsString("Relation_" + std::string(key));
}
void ProfileProperties::SetRelationId(std::string_view key, const std::string& value) {
    Set("Relation_" + std::string(key), value, Push::BATCHED);
}

// --- Tutorial

int ProfileProperties::GetTutorialStep() const {
    return GetPropertyAsInt("TUTORIAL_STEP_VER2", 4);
}
void ProfileProperties::SetTutorialStep(int step, bool update) {
    if (step != GetTutorialStep())
        Set("TUTORIAL_STEP_VER2", step, NowIf(update));
}
void ProfileProperties::SetTutorialFinishTicks() {
    Set(Globals::TUTORIAL_FINISH_TICKS, std::to_string(ServerTime::Now().ticks), Push::BATCHED);
}
bool ProfileProperties::ShouldTutorialGlowingBeShown() const {
    return GetPropertyAsInt("TutorialGlow") == 0;
}
void ProfileProperties::DisableTutorialGlowing() {
    if (ShouldTutorialGlowingBeShown())
        Set("TutorialGlow", 1, Push::BATCHED);
}

// --- How the team looks

std::optional<std::string> ProfileProperties::GetNationality() const {
    return GetPropertyAsString(Globals::NATIONALITY_PROFILE_PROPERTY_NAME);
}
void ProfileProperties::SetNationality(const std::string& nationality) {
    Set(Globals::NATIONALITY_PROFILE_PROPERTY_NAME, nationality, BatchedOutsideLessons());
}
JerseyPtr ProfileProperties::GetJersey() {
    if (GetPropertyAsInt(Globals::JERSEY_PROFILE_PROPERTY_NAME, -1) < 0)
        Set(Globals::JERSEY_PROFILE_PROPERTY_NAME, PLAYER_DEFAULT_JERSEY_ID, Push::BATCHED);
    return FindJersey(GetPropertyAsInt(Globals::JERSEY_PROFILE_PROPERTY_NAME, -1));
}
void ProfileProperties::SetJersey(const JerseyStaticData& jersey) {
    Set(Globals::JERSEY_PROFILE_PROPERTY_NAME, jersey.JerseyDataId, Push::BATCHED);
}
std::vector<int> ProfileProperties::GetBoughtJerseysIds() const {
    return SplitNumbers(GetPropertyAsString("BoughtJerseysIds"));
}
void ProfileProperties::SetBoughtJerseysIds(const std::vector<int>& ids, bool save) {
    Set("BoughtJerseysIds", JoinNumbers(ids), NowIf(save));
}

// --- Races against others

int ProfileProperties::GetLeagueScore() const {
    return GetPropertyAsInt(Globals::LEAGUE_SCORE_PROFILE_PROPERTY_NAME);
}
void ProfileProperties::SetLeagueScore(int score, bool save) {
    SetProperty(Globals::LEAGUE_SCORE_PROFILE_PROPERTY_NAME, score);
    OnLeagueScoreSet.Raise(score);
    UpdateProfile(save ? BatchedOutsideLessons() : Push::NONE);
}
void ProfileProperties::AddLeagueScore(int score, bool save) {
    if (score > 0)
        Neighbours::AddFansToCurrentClanGoal(score);
    OnLeagueScoreAdded.Raise(score);
    SetLeagueScore(GetLeagueScore() + score, save);
}
std::optional<std::string> ProfileProperties::GetLeagueInternalName() const {
    return GetPropertyAsString(Globals::LEAGUE_INTERNAL_NAME_PROFILE_PROPERTY_NAME);
}
void ProfileProperties::SetLeagueInternalName(const std::string& name) {
    Set(Globals::LEAGUE_INTERNAL_NAME_PROFILE_PROPERTY_NAME, name, Push::NOW);
}
std::optional<std::string> ProfileProperties::GetHighestEverLeagueInternalName() const {
    const auto best = GetPropertyAsString("LeagueInternalNameBest");
    return best ? best : GetLeagueInternalName();
}
void ProfileProperties::SetHighestEverLeagueInternalName(const std::string& name) {
    Set("LeagueInternalNameBest", name, Push::NOW);
}
void ProfileProperties::SetTeamRating(int rating) {
    Set(Globals::TEAM_RATING_PROFILE_PROPERTY_NAME, rating, Push::BATCHED);
}
void ProfileProperties::SetBikeLevel(int level) {
    Set(Globals::BIKE_LEVEL_PROFILE_PROPERTY_NAME, level, Push::BATCHED);
}
void ProfileProperties::SetPlayerTournamentsTeam(Value team) {
    Set(Globals::TOURNAMENTS_TEAM_PROFILE_PROPERTY_NAME, std::move(team), Push::BATCHED);
}
void ProfileProperties::SetCurrentHeadToHeadMatches(int count) {
    Set(Globals::HEAD_TO_HEAD_CURRENT_MATCHES_PROFILE_PROPERTY_NAME, count,
        BatchedOutsideLessons());
}
bool ProfileProperties::GetAutoplayEnabled() const {
    return GetPropertyAsInt("Autoplay", 1) == 1;
}
void ProfileProperties::SetAutoplayEnabled(bool enabled) {
    Set("Autoplay", int(enabled), Push::NOW);
}

// --- Clans

bool ProfileProperties::IsPlayerInClan() const {
    return GetPropertyAsBool("InClan");
}
void ProfileProperties::SetPlayerIsInClan(bool inClan) {
    Set("InClan", inClan, Push::NOW);
}
DateTime ProfileProperties::GetClanJoinDate() const {
    return GetDate("ClanJoinDate", DateTime::From({2089, 1, 1}));
}
void ProfileProperties::SetClanJoinDate(DateTime date) {
    Set("ClanJoinDate", DateText(date), Push::BATCHED);
    SetPlayerIsInClan(true);
}
bool ProfileProperties::CreatedClubBefore() const {
    return GetPropertyAsInt("ClubCreateFirst") == 1;
}
void ProfileProperties::SetCreatedClub() {
    Set("ClubCreateFirst", 1, Push::BATCHED);
}
bool ProfileProperties::JoinedClubBefore() const {
    return GetPropertyAsInt("ClubJoinFirst") == 1;
}
void ProfileProperties::SetJoinedClub() {
    Set("ClubJoinFirst", 1, Push::BATCHED);
}
void ProfileProperties::SetBikePartRequest(std::optional<std::string> json) {
    Set(Globals::CLANS_MARKET_BIKE_PART_REQUEST, json ? Value(*json) : Value(), Push::NOW);
}
std::optional<std::string> ProfileProperties::GetBikePartDonations(int count) const {
    if (IsDonation(count))
        return GetPropertyAsString(DonationKey(count));
    Log::Error("PlayerProfile::GetBikePartDonations - count wrong: " + std::to_string(count));
    return std::nullopt;
}
void ProfileProperties::SetBikePartDonations(std::optional<std::string> json, int count,
                                             bool sendAlsoNull) {
    if (!json && !sendAlsoNull)
        return;
    if (IsDonation(count))
        SetProperty(DonationKey(count), json ? Value(*json) : Value());
    else
        Log::Error("PlayerProfile::SetBikePartDonations - count wrong: " + std::to_string(count));
    UpdateProfile(Push::NOW);
}
int ProfileProperties::GetClubMarketMaxBikePartLevel(BikePartType type) const {
    return GetPropertyAsInt(BikePartKey(type), 3);
}
void ProfileProperties::SetClubMarketMaxBikePartLevel(BikePartType type, int level) {
    if (level > GetClubMarketMaxBikePartLevel(type))
        Set(BikePartKey(type), level, Push::BATCHED);
}

// --- Stamina, boosters and markets

bool ProfileProperties::ShouldShowStaminaOfferForAds() const {
    return GetPropertyAsInt("StamOff", 1) == 1;
}
void ProfileProperties::SetShowStaminaOfferForAds(bool show) {
    Set("StamOff", int(show), Push::BATCHED);
}
DateTime ProfileProperties::GetLastStaminaOfferTime() const {
    return GetDate("StamOffTime", DateTime::From({2000, 1, 1}));
}
void ProfileProperties::UpdateLastStaminaOfferTime() {
    Set("StamOffTime", NowText(), Push::BATCHED);
}
int ProfileProperties::GetBoostersUsedCount(bool reset) {
    return ReadAndReset("BoostsUY", reset);
}
void ProfileProperties::SetBoostersUsedCount() {
    AddOne("BoostsUY");
    const int count = GetPropertyAsInt("BoostsUY");
    SocialManager& social = SocialManager::Instance();
    social.ReportAchievement(ChallengeType::BOOSTER_USED_1_TIME);
    if (count % 5 == 0)
        social.ReportAchievement(ChallengeType::BOOSTER_USED_5_TIMES);
    if (count % 10 == 0)
        social.ReportAchievement(ChallengeType::BOOSTER_USED_10_TIMES);
}
BoosterType ProfileProperties::GetSelectedBooster(int index) const {
    return index == 1 || index == 2
               ? BoosterType(GetPropertyAsInt("SelBoost_" + std::to_string(index)))
               : BoosterType::NONE;
}
void ProfileProperties::SetSelectedBooster(int index, BoosterType booster) {
    Set("SelBoost_" + std::to_string(index), int(booster), Push::BATCHED);
}
int ProfileProperties::GetPlayerPromotionTierFallBackValue() const {
    return GetPropertyAsInt("PromoTierId", 1);
}
void ProfileProperties::SetDateOfLastWoFTokenUsed() {
    Set("WoFLastToken", NowText(), Push::BATCHED);
}
std::vector<int> ProfileProperties::GetMarketProposedIds(MarketType type) const {
    return SplitNumbers(GetPropertyAsString(MarketKey(type, "IDs")));
}
void ProfileProperties::SetMarketProposedIds(MarketType type, const std::vector<int>& ids,
                                             bool save) {
    Set(MarketKey(type, "IDs"), ids.empty() ? "" : JoinNumbers(ids) + ",", NowIf(save));
}
int ProfileProperties::GetMarketDayOfYear(MarketType type) const {
    return GetPropertyAsInt(MarketKey(type, "DOY"), -1);
}
void ProfileProperties::SetMarketDayOfYear(MarketType type, bool save) {
    Set(MarketKey(type, "DOY"), Today(), NowIf(save));
}
int ProfileProperties::GetMarketBuildingLevelWhenReset(MarketType type) const {
    return GetPropertyAsInt(MarketKey(type, "lvl"), -1);
}
void ProfileProperties::SetMarketBuildingLevelWhenReset(MarketType type, int level, bool save) {
    Set(MarketKey(type, "lvl"), level, NowIf(save));
}

// --- Events

int ProfileProperties::GetLastShownInfoIdAboutNewPackEvent(bool onlyStartedEvents) const {
    return GetPropertyAsInt(onlyStartedEvents ? "PackEventInfoStarted" : "PackEventInfoSoon");
}
int ProfileProperties::GetLastShownInfoIdAboutNewPackEventCounter() const {
    return GetPropertyAsInt("PackEventInfoSoonCounter");
}
void ProfileProperties::SetLastShownInfoIdAboutNewPackEvent(bool onlyStartedEvents, int eventId) {
    if (onlyStartedEvents) {
        Set("PackEventInfoStarted", eventId, Push::BATCHED);
        return;
    }
    const bool again = eventId == GetLastShownInfoIdAboutNewPackEvent(false);
    SetProperty("PackEventInfoSoonCounter", again ? OneMore("PackEventInfoSoonCounter") : 1);
    Set("PackEventInfoSoon", eventId, Push::BATCHED);
}
bool ProfileProperties::GetCompEventInfoPopupSeen(std::string_view eventId) const {
    return GetPropertyAsString("CompEvwSeen") == eventId;
}
void ProfileProperties::SetCompEventInfoPopupSeen(const std::string& eventId) {
    Set("CompEvwSeen", eventId, Push::BATCHED);
}
void ProfileProperties::SetCompEventAnalyticsData(const std::string& eventId, int dailyGoalIndex,
                                                  bool increaseParticipations, int wins) {
    if (dailyGoalIndex >= 0)
        SetProperty("CompEvAnaRR", dailyGoalIndex);
    if (increaseParticipations)
        SetProperty("CompEvAnaP", OneMore("CompEvAnaP"));
    if (wins >= 0)
        SetProperty("CompEvAnaW", wins);
    UpdateProfile(Push::BATCHED);
}
DateTime ProfileProperties::GetEventSeenDate(GameEventsTypes type) const {
    return GetDate(NotificationKey(type), DateTime::From({2000, 1, 1}));
}
void ProfileProperties::SetEventSeenDate(GameEventsTypes type, DateTime date) {
    Set(NotificationKey(type), DateText(date), Push::BATCHED);
}

// --- Daily rewards, surveys and messages

int ProfileProperties::GetDayOfLastDailyReward() const {
    return GetPropertyAsInt("DayOfLastDailyReward");
}
void ProfileProperties::SetDayOfLastDailyReward(int lastDay, bool update) {
    Set("DayOfLastDailyReward", lastDay, NowIf(update));
}
int ProfileProperties::GetDaysInRow_DailyReward() const {
    return GetPropertyAsInt("DaysInRow_DailyReward", 1);
}
void ProfileProperties::SetDaysInRow_DailyReward(int daysInRow, bool update) {
    Set("DaysInRow_DailyReward", daysInRow, NowIf(update));
}
int ProfileProperties::GetTimeZoneModifier() const {
    return GetPropertyAsInt("TimeZoneModifier", std::numeric_limits<int>::min());
}
void ProfileProperties::SetTimeZoneModifier(int modifier) {
    Set("TimeZoneModifier", modifier, Push::BATCHED);
}
int ProfileProperties::GetSurveyShowTryCount(std::string_view id) const {
    return GetPropertyAsInt("Surv_" + std::string(id));
}
void ProfileProperties::SetSurveyShowTryCount(std::string_view id, int count) {
    Set("Surv_" + std::string(id), count, Push::NOW);
}
std::map<int, int> ProfileProperties::GetSeenCustomMessages() const {
    std::map<int, int> seen;
    const std::string text = GetPropertyAsString("SeenCMessages").value_or("");
    for (const std::string& entry : SplitNonEmpty(text, ',')) {
        const std::vector<std::string> pieces = Split(entry, '-');
        const auto id = TryParseInt(Trim(pieces.front()));
        const auto count = pieces.size() > 1 ? TryParseInt(Trim(pieces[1])) : std::nullopt;
        if (id && count)
            seen.emplace(*id, *count);
    }
    return seen;
}
void ProfileProperties::SetCustomMessagesSeen(const std::map<int, int>& seen) {
    std::vector<std::string> entries;
    for (auto newest = seen.rbegin(); newest != seen.rend() && entries.size() < MOST_MESSAGES;
         ++newest)
        entries.push_back(fmt::format("{} - {}", newest->first, newest->second));
    Set("SeenCMessages", entries.empty() ? Value() : Value(Join(entries, ",")), Push::NOW);
}

// --- Ads and analytics

int ProfileProperties::GetIncreaseRewardAdsWatched(std::string_view type) const {
    return GetPropertyAsInt("IncRewardAdsWatched" + std::string(type));
}
void ProfileProperties::SetIncreaseRewardAdsWatched(int number, std::string_view type,
                                                    bool update) {
    Set("IncRewardAdsWatched" + std::string(type), number, BatchedIf(update));
}
int ProfileProperties::GetStaminaRefillAdsDisplayed() const {
    return GetPropertyAsInt("StaminaRefillAdsDisplayed");
}
void ProfileProperties::SetStaminaRefillAdsDisplayed(int number, bool update) {
    SetProperty("StaminaRefillAdsDisplayedDate", NowText());
    Set("StaminaRefillAdsDisplayed", number, BatchedIf(update));
}
std::optional<std::string> ProfileProperties::GetLastTimeOfDailyAdsAnalytics() const {
    return GetPropertyAsString("LastAnalyticsAdsSentTime");
}
void ProfileProperties::SetLastTimeOfDailyAdsAnalytics(const std::string& ticks, bool update) {
    Set("LastAnalyticsAdsSentTime", ticks, BatchedIf(update));
}
std::optional<std::string> ProfileProperties::GetLastTimeOfDailyBikeAnalytics() const {
    return GetPropertyAsString("LastAnalyticsBikeSentTime");
}
void ProfileProperties::SetLastTimeOfDailyBikeAnalytics(const std::string& ticks, bool update) {
    Set("LastAnalyticsBikeSentTime", ticks, BatchedIf(update));
}
int ProfileProperties::GetAmountOfAdsWatched(bool reset) {
    return ReadAndReset("AdsCount", reset);
}
void ProfileProperties::SetAmountOfAdsWatched() {
    AddOne("AdsCount");
}
int ProfileProperties::GetAmountOfMandatoryAdsWatched(bool reset) {
    return ReadAndReset("ManAdsCount", reset);
}
int ProfileProperties::GetDailyTasksFinishedCount(bool reset) {
    return ReadAndReset("DTFin", reset);
}
void ProfileProperties::SetDailyTasksFinishedCount() {
    AddOne("DTFin");
}
bool ProfileProperties::ShouldSendOnceADayAnalytics() {
    if (GetPropertyAsInt("ANLTDay") == Today())
        return false;
    Set("ANLTDay", Today(), Push::BATCHED);
    return true;
}
int ProfileProperties::GetCareerStageTriesCount() const {
    return GetPropertyAsInt("CareerTries");
}
void ProfileProperties::SetCareerStageTriesCount(bool reset) {
    Set("CareerTries", reset ? 0 : OneMore("CareerTries"), Push::BATCHED);
}

// --- Camp and sponsors

DateTime ProfileProperties::GetProductionCollectionTime(std::string_view buildingType,
                                                        TimeSpan nextProductionTime) const {
    const auto created = CreationDate();
    return GetDate("CP_" + std::string(buildingType),
                   created ? *created + nextProductionTime : DateTime::From({2000, 1, 1}));
}
void ProfileProperties::SetProductionCollected(std::string_view buildingType, DateTime endDate,
                                               TimeSpan nextProductionTime) {
    Set("CP_" + std::string(buildingType), DateText(endDate + nextProductionTime), Push::BATCHED);
}
bool ProfileProperties::IsEntityUnlocked(std::string_view key) const {
    return key == "hangar" || key == "garage" || key == "training_ground" ||
           GetPropertyAsInt("Lock_" + std::string(key)) == 1;
}
void ProfileProperties::SetEntityAsUnlocked(std::string_view key, Callback<> callback,
                                            ErrorCallback errorCallback) {
    SetProperty("Lock_" + std::string(key), 1);
    UpdateProfile(Push::NOW, callback, errorCallback.Then([](ErrorPtr) -> ErrorPtr {
        return std::make_shared<Error>("Unknown error");
    }));
}
std::string ProfileProperties::GetSignedSponsor() const {
    return GetSignedSponsorshipEndDate() > ServerTime::Now()
               ? GetPropertyAsString("SponsorS").value_or("")
               : "";
}
void ProfileProperties::SignSponsor(const std::string& idLabel, DateTime endDate,
                                    Callback<> callback) {
    SetProperty("SponsorS", idLabel);
    SetProperty("SponsorD", DateText(endDate));
    SetProperty("SponsorDoy", Today());
    SetProperty("SponsorDoyC", 0);
    UpdateProfile(callback);
}
void ProfileProperties::CancelSponsor(Callback<> callback) {
    SetProperty("SponsorS", "");
    SetProperty("SponsorD", NowText());
    UpdateProfile(callback);
}
DateTime ProfileProperties::GetSignedSponsorshipEndDate() const {
    return GetDate("SponsorD", ServerTime::Now());
}
void ProfileProperties::SetSignedSponsorshipEndDate(DateTime date) {
    Set("SponsorD", DateText(date), Push::BATCHED);
}
int ProfileProperties::GetSponsorActiveDayOfYear() const {
    return GetPropertyAsInt("SponsorDoy");
}
void ProfileProperties::SetSponsorActiveDayOfYear(int day) {
    Set("SponsorDoy", day < 1 ? Today() : day, Push::BATCHED);
}
int ProfileProperties::GetSponsorActiveDayOfYear_Count() const {
    return GetPropertyAsInt("SponsorDoyC");
}
void ProfileProperties::SetSponsorActiveDayOfYear_Count(int count) {
    Set("SponsorDoyC", count, Push::BATCHED);
}

} // namespace Kwy::Player
