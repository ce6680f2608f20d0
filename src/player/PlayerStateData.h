#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Dates.h"
#include "data/Kinds.h"
#include "engine/Ref.h"
#include "player/OwedList.h"
#include "player/StateRecord.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {
class CyclistData;
class TeamData;
enum class PayerType;
enum class PromotionWhenToStart;
class JerseyStaticData;
class PromotionData;
} // namespace Kwy

namespace Kwy::Player {

enum class TestGroupType { NONE, TEST_GROUP_A, TEST_GROUP_B };

// The player's main record: his teams, experience and stamina, what he has paid, and what he did
// last. Setters mark it, and marked records are saved every few seconds.
class PlayerStateData : public StateRecord, public Tracked {
public:
    static constexpr int TEAMS = 5, DAYS_OF_PURCHASES = 14;

    PlayerStateData();
    ~PlayerStateData() override;
    void Reset();
    void InitIfNeeded(); // five new teams

    // His teams. Those past the last unlocked slot are not saved.
    std::vector<std::shared_ptr<TeamData>> TeamDataList;
    std::vector<int> BusyCyclistsList;
    int LastUnlockedTeamSlot() const;
    bool IsNextTeamSlotAffordable() const;
    void BuyNextTeamSlot(Callback<> callback, ErrorCallback errorCallback);
    std::shared_ptr<TeamData> GetBestPlayerTeam() const;
    int GetBestTeamLevel() const; // the value of its riders and bikes
    // Puts a rider into a team; one who already rides in it changes places. False: nothing changed.
    bool ReplaceCyclist(int teamIndex, int position, std::shared_ptr<CyclistData> cyclist);
    std::string PlayerDefinedTeamName() const;
    std::string PlayerDefinedTeamNationality() const; // that of his language until he chooses
    void SetPlayerDefinedTeamNationality(const std::string& nationality);
    std::shared_ptr<JerseyStaticData> PlayerDefinedTeamJersey() const;
    void SetPlayerDefinedTeamJersey(const JerseyStaticData& jersey);

    // Experience and levels. The profile holds the experience, too: the higher number counts.
    int XP() const;
    void SetXP(int xp);
    int Level() const;
    float LevelProgress() const; // towards the next level, 0 to 1
    int XPNeededForPreviousLevel() const;
    int XPNeededForNextLevel() const;
    // The rewards of a new level wait until the player claims them in its popup, also in a later
    // run.
    void GrantXP(int xp, Callback<> callback = {}, bool save = true);
    Callback<> UpdateProfileLevelCallback; // after each grant
    struct LevelRewards {
        ItemsCollection items;
        int stamina = 0;
    };
    LevelRewards GetLevelRewardsToClaim() const;
    int LevelsToClaim() const { return levelsToClaim; }
    // Owes the items to the player and adds the stamina. Returns the names of the orders, so that
    // the caller can follow them.
    std::vector<std::string> ClaimLevelRewards();

    // Stamina, in tickets: spent by races, and back by itself up to a maximum.
    int TourTickets() const { return tourTickets; }
    void SetTourTickets(int tickets);
    DateTime TourTokenLastRefillTime() const { return tourTokenLastRefillTime; }
    void SetTourTokenLastRefillTime(DateTime time);
    bool BoughtStaminaRefill = false; // since the last race was reported
    void CheckTourTicketRefill();
    bool IsTickesFull() const;
    TimeSpan GetTimeLeftForNextTourTicketTimeSpan();
    float GetTicketsRefillTimePercentage(); // the part of that wait which is over, 0 to 1
    std::string GetTimeLeftForNextTourTicket();
    void ConsumeTourTicket(int amount, bool save);
    void RefillTourTickets(); // for cash
    void RefillTourTickets(int amount);
    void RefillTourTickets(int amount, bool clampToMax, Callback<> callback = {},
                           ErrorCallback errorCallback = {});

    // Purchases for money
    int InAppPurchasesMade() const { return inAppPurchasesMade; }
    void SetInAppPurchasesMade(int count);
    bool IsIAPAlreadyMade() const { return inAppPurchasesMade > 0; }
    std::optional<DateTime> LastIAPDate() const { return lastIAPDate; }
    void SetLastIAPDate(std::optional<DateTime> date);
    bool Is1stTimeOfferBought() const { return is1stTimeOfferBought; }
    float totalMoneySpentOnIAPs = 0, IAPAnalyticsSumOfPurchases = 0;
    int IAPAnalyticsSentForDay = -1;
    std::array<float, DAYS_OF_PURCHASES> SumOfPurchasesLast14Days{}; // the latest first
    void AddNewIAPToHistory(float price, DateTime time);
    bool DoesPlayerMatchType(PayerType type) const;

    // What he did
    int GameplaysInARow = 0; // won; below 0: lost
    void HandleGameplay(bool won);
    int SessionNumber = 0, SessionNumberFromNotLiked = 8000;
    int DaysNotPlayed = -1; // before this run
    int TotalTrainingsDone() const { return totalTrainingsDone; }
    void SetTotalTrainingsDone(int count);
    bool EverTrained5CyclistsAtOnce() const { return everTrained5CyclistsAtOnce; }
    void SetEverTrained5CyclistsAtOnce(bool ever);
    int LastPlayedCompetitionId() const { return lastPlayedCompetitionId; }
    void SetLastPlayedCompetitionId(int id);
    std::string LastPlayedCompetitionLocId() const;
    TournamentType LastPlayedMultiEventType() const { return lastPlayedMultiEventType; }
    void SetLastPlayedMultiEventType(TournamentType type);
    std::optional<std::string> LastPlayedMultiEventId() const { return lastPlayedMultiEventId; }
    void SetLastPlayedMultiEventId(std::optional<std::string> id);
    std::string LastPlayedMultiEventLocId() const;
    bool PushNotificationsOn() const { return pushNotificationsOn; }
    void SetPushNotificationsOn(bool on);
    Player::TestGroupType TestGroupType = Player::TestGroupType::NONE;
    void RefreshPlayerType();

    // The offers that run for him. The pointers are shared with the cards that show them.
    // shop/offers tells what they are, and when one starts.
    std::vector<std::shared_ptr<PromotionData>> CurrentPlayerPromotions;
    int AmountOfPromosBoughtWithoutLeavingOutgame = 0,
        AmountOfBikePromosBoughtWithoutLeavingOutgame = 0;
    void CheckForPromotions(const std::string& screenLeft, PromotionWhenToStart moment,
                            bool playedCareer);
    void StartPromotion(std::shared_ptr<PromotionData> promotion);
    bool WasAnyGenericPromotionNotSeen() const;

    OwedList Owed;       // see OwedRewards.h
    Value CareerResults; // that the player has not seen yet, as the career keeps them

    void TakeOver(const Value& otherCopy) override;
    void Loaded() override;

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
    static Value SavePromotion(const PromotionData& promotion);
    static std::shared_ptr<PromotionData> LoadPromotion(const Value& saved); // none: it is over
    template <typename T>
    void Mark(T& field, T value) {
        field = std::move(value);
        ShouldBeSaved = true;
    }

    int experience = 0;
    int highestLevelRewardClaimed = 0; // rows of the table that were reached
    int levelsToClaim = 0; // the last of those rows, which the player has not claimed yet
    bool wasRead = false;
    int tourTickets = 0, totalTrainingsDone = 0, inAppPurchasesMade = 0;
    int lastPlayedCompetitionId = 0;
    DateTime tourTokenLastRefillTime;
    std::optional<DateTime> lastIAPDate, lastPlayerTypeCheckDate;
    std::optional<std::string> lastPlayedMultiEventId;
    TournamentType lastPlayedMultiEventType = TournamentType::STANDARD;
    bool everTrained5CyclistsAtOnce = false, is1stTimeOfferBought = false;
    bool pushNotificationsOn = true;
};

} // namespace Kwy::Player

namespace Kwy {
Player::PlayerStateData& PlayerState(); // that of the current player
}
