#pragma once

#include "base/Dates.h"
#include "data/Kinds.h"
#include "engine/Ref.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {
class Value;
class JerseyStaticData;
} // namespace Kwy

namespace Kwy::Player {

// The small things that features remember in the player's profile, one getter and setter each, so
// that everybody uses the same key, the same default and the same urgency. Most setters let the
// change travel with the next batch; those with `save` or `update` leave that to the caller.
class ProfileProperties {
public:
    // The functions below use these. A property that is absent, none or of the wrong kind reads as
    // the default.
    virtual const Value& GetProperty(std::string_view name) const = 0; // none when absent
    std::optional<std::string> GetPropertyAsString(std::string_view name) const;
    int GetPropertyAsInt(std::string_view name, int absent = 0) const;
    bool GetPropertyAsBool(std::string_view name) const;
    virtual void SetProperty(std::string_view name, Value value) = 0; // sends nothing
    // How a change reaches the backend: with the next batch, at the end of this frame, or with any
    // later push. `{}` is the first of them, so `UpdateProfile({}, {})` means the same as
    // `UpdateProfile()`.
    enum class Push { BATCHED, NOW, NONE };
    virtual void UpdateProfile(Push push, Callback<> callback = {},
                               ErrorCallback errorCallback = {}) = 0;
    // At once if there is a callback, else with the next batch.
    void UpdateProfile(Callback<> callback = {}, ErrorCallback errorCallback = {}) {
        UpdateProfile(callback ? Push::NOW : Push::BATCHED, callback, errorCallback);
    }

    // Account
    std::optional<std::string> GetFacebookId() const;
    void SetFacebookId(const std::string& id);
    bool WasFacebookLinked() const { return GetFacebookId().has_value(); }
    bool WasAppleLinked() const;
    void SetAppleLinked();
    std::optional<std::string> GetRelationId(std::string_view key) const;
    void SetRelationId(std::string_view key, const std::string& value);

    // Tutorial
    int GetTutorialStep() const;
    void SetTutorialStep(int step, bool update);
    void SetTutorialFinishTicks();
    // The buttons that the lessons have explained glow until the first race after the lessons.
    bool ShouldTutorialGlowingBeShown() const;
    void DisableTutorialGlowing();

    // How the team looks
    std::optional<std::string> GetNationality() const;
    void SetNationality(const std::string& nationality);
    static constexpr int PLAYER_DEFAULT_JERSEY_ID = 23;
    std::shared_ptr<JerseyStaticData> GetJersey(); // saves the default if he has none
    void SetJersey(const JerseyStaticData& jersey);
    std::vector<int> GetBoughtJerseysIds() const;
    void SetBoughtJerseysIds(const std::vector<int>& ids, bool save);

    // Races against others
    Event<int> OnLeagueScoreSet, OnLeagueScoreAdded;
    int GetLeagueScore() const;
    void SetLeagueScore(int score, bool save);
    void AddLeagueScore(int score, bool save);
    std::optional<std::string> GetLeagueInternalName() const;
    void SetLeagueInternalName(const std::string& name);
    std::optional<std::string> GetHighestEverLeagueInternalName() const;
    void SetHighestEverLeagueInternalName(const std::string& name);
    void SetTeamRating(int rating);
    void SetBikeLevel(int level);
    void SetPlayerTournamentsTeam(Value team);
    void SetCurrentHeadToHeadMatches(int count);
    bool GetAutoplayEnabled() const;
    void SetAutoplayEnabled(bool enabled);

    // Clans
    bool IsPlayerInClan() const;
    void SetPlayerIsInClan(bool inClan);
    DateTime GetClanJoinDate() const;
    void SetClanJoinDate(DateTime date);
    bool CreatedClubBefore() const;
    void SetCreatedClub();
    bool JoinedClubBefore() const;
    void SetJoinedClub();
    void SetBikePartRequest(std::optional<std::string> json);
    std::optional<std::string> GetBikePartDonations(int count) const; // 0 to 5
    void SetBikePartDonations(std::optional<std::string> json, int count, bool sendAlsoNull);
    int GetClubMarketMaxBikePartLevel(BikePartType type) const;
    void SetClubMarketMaxBikePartLevel(BikePartType type, int level); // only ever rises

    // Stamina, boosters and markets
    bool ShouldShowStaminaOfferForAds() const;
    void SetShowStaminaOfferForAds(bool show);
    DateTime GetLastStaminaOfferTime() const;
    void UpdateLastStaminaOfferTime();
    bool WasDelayedPackReceived() const { return true; }
    int GetBoostersUsedCount(bool reset);
    void SetBoostersUsedCount();                     // one more
    BoosterType GetSelectedBooster(int index) const; // 1 or 2
    void SetSelectedBooster(int index, BoosterType booster);
    int GetPlayerPromotionTierFallBackValue() const;
    void SetDateOfLastWoFTokenUsed();
    std::vector<int> GetMarketProposedIds(MarketType type) const; // -1: bought; -2: no offer
    void SetMarketProposedIds(MarketType type, const std::vector<int>& ids, bool save);
    int GetMarketDayOfYear(MarketType type) const;
    void SetMarketDayOfYear(MarketType type, bool save); // today
    int GetMarketBuildingLevelWhenReset(MarketType type) const;
    void SetMarketBuildingLevelWhenReset(MarketType type, int level, bool save);

    // Events
    int GetLastShownInfoIdAboutNewPackEvent(bool onlyStartedEvents) const;
    int GetLastShownInfoIdAboutNewPackEventCounter() const;
    void SetLastShownInfoIdAboutNewPackEvent(bool onlyStartedEvents, int eventId);
    bool GetCompEventInfoPopupSeen(std::string_view eventId) const;
    void SetCompEventInfoPopupSeen(const std::string& eventId);
    // A goal or a number of wins below 0 leaves the old one as it is.
    void SetCompEventAnalyticsData(const std::string& eventId, int dailyGoalIndex,
                                   bool increaseParticipations, int wins);
    DateTime GetEventSeenDate(GameEventsTypes type) const;
    void SetEventSeenDate(GameEventsTypes type, DateTime date);

    // Daily rewards, surveys and messages
    int GetDayOfLastDailyReward() const;
    void SetDayOfLastDailyReward(int lastDay, bool update);
    // The number of the next present: one more than the days in a row on which the player has come.
    int GetDaysInRow_DailyReward() const;
    void SetDaysInRow_DailyReward(int daysInRow, bool update);
    int GetTimeZoneModifier() const; // the smallest int: it was never set
    void SetTimeZoneModifier(int modifier);
    int GetSurveyShowTryCount(std::string_view id) const;
    void SetSurveyShowTryCount(std::string_view id, int count);
    std::map<int, int> GetSeenCustomMessages() const;           // how often, by message
    void SetCustomMessagesSeen(const std::map<int, int>& seen); // keeps the 50 newest

    // Counters for ads and analytics
    int GetActiveDaysOfPlaying() const;
    void SetActiveDaysOfPlaying(int number, bool update = false);
    int GetDefaultStagesSinceAd() const;
    void SetDefaultStagesSinceAd(int number, bool update = false);
    int GetShortStagesSinceAd() const;
    void SetShortStagesSinceAd(int number, bool update = false);
    int GetGameplaysSinceLastReward() const;
    void SetGameplaysSinceLastReward(int number, bool update = false);
    int GetGameplaysSinceLastRefill() const;
    void SetGameplaysSinceLastRefill(int number, bool update = false);
    int GetGameplaysSinceLastSpeedup() const;
    void SetGameplaysSinceLastSpeedup(int number, bool update = false);
    int GetIncreaseRewardAdsDisplayed() const;
    void SetIncreaseRewardAdsDisplayed(int number, bool update = false);
    int GetIncreaseRewardAdsWatched(std::string_view type) const;
    void SetIncreaseRewardAdsWatched(int number, std::string_view type, bool update = false);
    int GetStaminaRefillAdsDisplayed() const;
    void SetStaminaRefillAdsDisplayed(int number, bool update = false);
    std::optional<std::string> GetLastTimeOfDailyAdsAnalytics() const;
    void SetLastTimeOfDailyAdsAnalytics(const std::string& ticks, bool update = false);
    std::optional<std::string> GetLastTimeOfDailyBikeAnalytics() const;
    void SetLastTimeOfDailyBikeAnalytics(const std::string& ticks, bool update = false);
    int GetBikeSpeedupsFromLastDay() const;
    void SetBikeSpeedupsFromLastDay(int number, bool update = false);
    int GetBikeSpeedupsTotal() const;
    void SetBikeSpeedupsTotal(int number, bool update = false);
    int GetBikeUpgradesFromLastDay() const;
    void SetBikeUpgradesFromLastDay(int number, bool update = false);
    int GetBikeUpgradesFromLastWeek() const;
    void SetBikeUpgradesFromLastWeek(int number, bool update = false);
    int GetBikeUpgradesFromLastMonth() const;
    void SetBikeUpgradesFromLastMonth(int number, bool update = false);
    int GetBikeUpgradesTotal() const;
    void SetBikeUpgradesTotal(int number, bool update = false);
    int GetAmountOfAdsWatched(bool reset);
    void SetAmountOfAdsWatched(); // one more
    int GetAmountOfMandatoryAdsWatched(bool reset);
    int GetDailyTasksFinishedCount(bool reset);
    void SetDailyTasksFinishedCount();  // one more
    bool ShouldSendOnceADayAnalytics(); // true at the first call of a day
    int GetCareerStageTriesCount() const;
    void SetCareerStageTriesCount(bool reset); // resets it to 0, or adds one
    int GetXP() const;
    void SetXP(int xp, bool save);

    // Camp and sponsors
    DateTime GetProductionCollectionTime(std::string_view buildingType,
                                         TimeSpan nextProductionTime) const;
    void SetProductionCollected(std::string_view buildingType, DateTime endDate,
                                TimeSpan nextProductionTime);
    bool IsEntityUnlocked(std::string_view key) const;
    void SetEntityAsUnlocked(std::string_view key, Callback<> callback,
                             ErrorCallback errorCallback);
    std::string GetSignedSponsor() const; // empty once the contract is over
    void SignSponsor(const std::string& idLabel, DateTime endDate, Callback<> callback);
    void CancelSponsor(Callback<> callback);
    DateTime GetSignedSponsorshipEndDate() const;
    void SetSignedSponsorshipEndDate(DateTime date);
    int GetSponsorActiveDayOfYear() const;
    void SetSponsorActiveDayOfYear(int day); // below 1: today
    int GetSponsorActiveDayOfYear_Count() const;
    void SetSponsorActiveDayOfYear_Count(int count);

protected:
    ~ProfileProperties() = default;
    virtual std::optional<DateTime> CreationDate() const = 0;

private:
    DateTime GetDate(std::string_view name, DateTime absent) const;
    void Set(std::string_view name, Value value, Push push);
    int OneMore(std::string_view name) const; // the counter plus one, up to the largest number
    int ReadAndReset(std::string_view name, bool reset);
    void AddOne(std::string_view name);
    void WarnOnce(std::string_view name) const;

    mutable std::set<std::string> complained;
};

} // namespace Kwy::Player
