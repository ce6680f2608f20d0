#include "player/PlayerStateData.h"

#include "base/Log.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "data/EventTables.h"
#include "data/GameDataManager.h"
#include "data/NameHelpers.h"
#include "data/PromotionTables.h"
#include "engine/Phone.h"
#include "online/OrbituneManager.h"
#include "player/AmountLeft.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "team/TeamData.h"

#include <algorithm>
#include <numeric>
#include <set>

namespace Kwy::Player {

constexpr int MOST_PROMOTIONS = 100;

PlayerStateData::PlayerStateData() {
    Reset();
}

PlayerStateData::~PlayerStateData() = default;

void PlayerStateData::Reset() {
    totalTrainingsDone = experience = highestLevelRewardClaimed = levelsToClaim = 0;
    inAppPurchasesMade = lastPlayedCompetitionId = 0;
    everTrained5CyclistsAtOnce = is1stTimeOfferBought = false;
    totalMoneySpentOnIAPs = 0;
    lastIAPDate.reset();
    pushNotificationsOn = true;
    lastPlayedMultiEventType = TournamentType::STANDARD;
    lastPlayedMultiEventId.reset();
    tourTickets = GameDataManager::Instance().TourTicketStaticData.MaxTickets;
    InitIfNeeded();
    ShouldBeSaved = false;
}

// Without an inventory a new team would have no riders.
void PlayerStateData::InitIfNeeded() {
    BusyCyclistsList.clear();
    TeamDataList.clear();
    if (PlayerInventory::Instance().IsLoaded())
        for (int team = 0; team < TEAMS; ++team)
            TeamDataList.push_back(TeamData::OfPlayer());
}

// --- Saving and loading

Value PlayerStateData::Save(bool nested) const {
    Value record = Value::Object();
    if (Timestamp)
        record.Set("Timestamp", *Timestamp);
    const int unlocked = LastUnlockedTeamSlot();
    const auto key = [](const char* name, int index) { return name + std::to_string(index); };
    for (int i = 0; i < std::min<int>(TeamDataList.size(), unlocked); ++i)
        record.Set(key("PlayerTeamData_", i), nested ? TeamDataList[i]->SaveToJsonObject()
                                                     : Value(TeamDataList[i]->SaveToJson()));
    for (int i = 0; i < std::min<int>(BusyCyclistsList.size(), unlocked); ++i)
        record.Set(key("BusyCyclistsList_", i), BusyCyclistsList[i]);
    record.Set("TotalTrainingsDone", totalTrainingsDone);
    if (everTrained5CyclistsAtOnce)
        record.Set("EverTrained5CyclistsAtOnce", true);
    record.Set("XP", XP());
    if (highestLevelRewardClaimed > 0)
        record.Set("HighestLevelRewardClaimed", highestLevelRewardClaimed);
    if (levelsToClaim > 0)
        record.Set("LevelsToClaim", levelsToClaim);
    if (inAppPurchasesMade > 0)
        record.Set("InAppPurchasesMade", inAppPurchasesMade);
    if (lastIAPDate)
        record.Set("LastIAPDate", DateText(*lastIAPDate));
    if (is1stTimeOfferBought)
        record.Set("Is1stTimeOfferBought", true);
    record.Set("totalMoneySpentOnIAPs", totalMoneySpentOnIAPs);
    record.Set("IAPAnalyticsSentForDay", IAPAnalyticsSentForDay);
    record.Set("IAPAnalyticsSumOfPurchases", IAPAnalyticsSumOfPurchases);
    for (int day = 0; day < DAYS_OF_PURCHASES; ++day)
        record.Set(key("PuD", day), Value(SumOfPurchasesLast14Days[day]).ToText());
    record.Set("PushNotificationsOn", pushNotificationsOn);
    record.Set("TourTickets", tourTickets);
    record.Set("TourTokenLastRefillTime", DateText(tourTokenLastRefillTime));
    record.Set("GameVersion", Globals::GAME_VERSION);
    record.Set("Plays", GameplaysInARow);
    record.Set("LastPlayedCompetitionId", std::to_string(lastPlayedCompetitionId));
    record.Set("LastPlayedMultiEventType", std::to_string(int(lastPlayedMultiEventType)));
    if (lastPlayedMultiEventId)
        record.Set("LastPlayedMultiEventId", *lastPlayedMultiEventId);
    for (std::size_t i = 0; i < CurrentPlayerPromotions.size(); ++i)
        record.Set(key("CurrPromo", int(i)),
                   InnerRecord(SavePromotion(*CurrentPlayerPromotions[i]), nested));
    if (lastPlayerTypeCheckDate)
        record.Set("PTypeDate", DateText(*lastPlayerTypeCheckDate));
    if (TestGroupType != Player::TestGroupType::NONE)
        record.Set("PTG", TestGroupType == Player::TestGroupType::TEST_GROUP_A ? "A" : "B");
    record.Set("Ses", SessionNumber);
    record.Set("SesB", SessionNumberFromNotLiked);
    if (const Value owed = Owed.Save(); !owed.IsNone())
        record.Set("Owed", owed);
    if (!CareerResults.IsNone())
        record.Set("CareerResults", CareerResults);
    return record;
}

// If one value cannot be read, only that value is lost.
void PlayerStateData::Load(const Value& record) {
    wasRead = true;
    const auto read = [&record](const std::string& key, auto take) {
        const Value& value = record[key];
        if (value.IsNone())
            return false;
        try {
            take(value);
        } catch (const Error& error) {
            Log::Warning("PlayerStateData::Load - " + key + " cannot be read: " + error.FullText());
        }
        return true;
    };
    const auto number = [&read](const std::string& key, int& field) {
        read(key, [&field](const Value& value) { field = value.ToInt(); });
    };
    const auto fraction = [&read](const std::string& key, float& field) {
        read(key, [&field](const Value& value) { field = value.ToFloat(); });
    };
    const auto flag = [&read](const char* key, bool& field) {
        read(key, [&field](const Value& value) { field = value.ToBool(); });
    };
    const auto date = [&read](const char* key, auto& field) {
        read(key, [&field](const Value& value) { field = ParseDate(value.ToText()); });
    };

    read("Timestamp", [this](const Value& value) { Timestamp = value.ToText(); });
    for (int i = 0; i < int(TeamDataList.size()); ++i)
        read("PlayerTeamData_" + std::to_string(i), [this, i](const Value& team) {
            TeamDataList[i]->LoadFromJsonObject(ReadInnerRecord(team));
        });
    BusyCyclistsList.clear();
    while (read("BusyCyclistsList_" + std::to_string(BusyCyclistsList.size()),
                [this](const Value& id) { BusyCyclistsList.push_back(id.IntOr(0)); }))
        ;
    number("TotalTrainingsDone", totalTrainingsDone);
    flag("EverTrained5CyclistsAtOnce", everTrained5CyclistsAtOnce);
    number("XP", experience);
    number("HighestLevelRewardClaimed", highestLevelRewardClaimed);
    levelsToClaim = 0;
    number("LevelsToClaim", levelsToClaim);
    number("InAppPurchasesMade", inAppPurchasesMade);
    date("LastIAPDate", lastIAPDate);
    flag("Is1stTimeOfferBought", is1stTimeOfferBought);
    fraction("totalMoneySpentOnIAPs", totalMoneySpentOnIAPs);
    number("IAPAnalyticsSentForDay", IAPAnalyticsSentForDay);
    fraction("IAPAnalyticsSumOfPurchases", IAPAnalyticsSumOfPurchases);
    SumOfPurchasesLast14Days = {};
    for (int day = 0; day < DAYS_OF_PURCHASES; ++day)
        fraction("PuD" + std::to_string(day), SumOfPurchasesLast14Days[day]);
    flag("PushNotificationsOn", pushNotificationsOn);
    number("TourTickets", tourTickets);
    date("TourTokenLastRefillTime", tourTokenLastRefillTime);
    number("Plays", GameplaysInARow);
    number("LastPlayedCompetitionId", lastPlayedCompetitionId);
    read("LastPlayedMultiEventType",
         [this](const Value& type) { lastPlayedMultiEventType = TournamentType(type.ToInt()); });
    read("LastPlayedMultiEventId",
         [this](const Value& id) { lastPlayedMultiEventId = id.ToText(); });
    CurrentPlayerPromotions.clear();
    for (int i = 0; i < MOST_PROMOTIONS; ++i)
        if (!read("CurrPromo" + std::to_string(i), [this](const Value& saved) {
                if (auto promotion = LoadPromotion(ReadInnerRecord(saved)))
                    CurrentPlayerPromotions.push_back(std::move(promotion));
            }))
            break;
    date("PTypeDate", lastPlayerTypeCheckDate);
    read("PTG", [this](const Value& group) {
        TestGroupType = group.ToText() == "A" ? Player::TestGroupType::TEST_GROUP_A
                                              : Player::TestGroupType::TEST_GROUP_B;
    });
    number("Ses", SessionNumber);
    number("SesB", SessionNumberFromNotLiked);
    Owed = OwedList::Load(record["Owed"]);
    CareerResults = record["CareerResults"];
}

void PlayerStateData::TakeOver(const Value& otherCopy) {
    Owed.TakeOver(OwedList::Load(otherCopy["Owed"]));
    // The player has not seen these results yet. Results that were paid since are known by their
    // names.
    std::vector<Value> results;
    std::set<std::string> names;
    const auto take = [&](const Value& copy, bool isOwn) {
        if (copy.IsList())
            for (const Value& result : copy.Items()) {
                const std::string name = result["Name"].TextOr("");
                if (name.empty() ? isOwn : !Owed.Knows(name) && names.insert(name).second)
                    results.push_back(result);
            }
    };
    take(CareerResults, true);
    take(otherCopy["CareerResults"], false);
    CareerResults = results.empty() ? Value() : Value::List(std::move(results));
}

// The launch is counted once in each run, however often the record is read.
void PlayerStateData::Loaded() {
    static const PerRun<bool> sessionNumberIncreased;
    if (!wasRead)
        return;
    if (!std::exchange(*sessionNumberIncreased, true)) {
        ++SessionNumber;
        ++SessionNumberFromNotLiked;
    }
    RefreshPlayerType();
}

void PlayerStateData::RefreshPlayerType() {
    PlayerProfile& profile = PlayerProfile::Instance();
    const DateTime now = ServerTime::Now();
    if (profile.IsLoaded() && profile.GetProfile()->Updated) {
        const DateTime last = lastPlayerTypeCheckDate.value_or(*profile.GetProfile()->Updated);
        if (DaysNotPlayed == -1)
            DaysNotPlayed = (now - last).Days();
    }
    lastPlayerTypeCheckDate = now;
    const std::string version = profile.GetGameVersionOnWhichProfileWasCreated();
    if (TestGroupType == Player::TestGroupType::NONE &&
        (version.empty() || version == Globals::GAME_VERSION)) {
        static const PerRun<Random> random;
        const bool isA = random->Chance(0.5);
        TestGroupType =
            isA ? Player::TestGroupType::TEST_GROUP_A : Player::TestGroupType::TEST_GROUP_B;
        Phone::Current().analytics->Design(std::string("ABTests:NewPlayerEnteringGroup:") +
                                           (isA ? "A" : "B"));
    }
    profile.SavePlayerStateData();
}

// --- Teams

int PlayerStateData::LastUnlockedTeamSlot() const {
    return PlayerInventory::Instance().LastUnlockedTeamSlot();
}

bool PlayerStateData::IsNextTeamSlotAffordable() const {
    return PlayerInventory::Instance().IsNextTeamSlotAffordable();
}

void PlayerStateData::BuyNextTeamSlot(Callback<> callback, ErrorCallback errorCallback) {
    OrbituneManager::Instance().ShowWaitingPopup(true);
    PlayerInventory::Instance().BuyNextTeamSlot(
        Bind([this, callback] {
            OrbituneManager::Instance().ShowWaitingPopup(false);
            const int unlocked = LastUnlockedTeamSlot() - 1;
            if (unlocked >= 0 && unlocked < int(TeamDataList.size()))
                TeamDataList[unlocked]->Reset();
            PlayerProfile::Instance().SavePlayerStateData();
            callback();
        }),
        Bind([errorCallback](ErrorPtr error) {
            OrbituneManager::Instance().ShowWaitingPopup(false);
            errorCallback(error);
        }));
}

std::shared_ptr<TeamData> PlayerStateData::GetBestPlayerTeam() const {
    TeamDataPtr best;
    for (int i = 0; i < std::min<int>(LastUnlockedTeamSlot(), TeamDataList.size()); ++i)
        if (!best || TeamDataList[i]->GetValueAsInteger() > best->GetValueAsInteger())
            best = TeamDataList[i];
    return best;
}

int PlayerStateData::GetBestTeamLevel() const {
    const TeamDataPtr best = GetBestPlayerTeam();
    return best ? best->GetValueAsInteger() : 0;
}

bool PlayerStateData::ReplaceCyclist(int teamIndex, int position, CyclistDataPtr cyclist) {
    const TeamDataPtr team = TeamDataList.at(teamIndex);
    std::vector<CyclistDataPtr>& riders = team->Cyclists;
    if (position < 0 || position >= int(riders.size())) {
        Log::Error(
            "PlayerStateData::ReplaceCyclist - wrong selected ID: " + std::to_string(position) +
            ", cyclists count in the team: " + std::to_string(riders.size()));
        return false;
    }
    const auto card =
        cyclist ? PlayerInventory::Instance().GetOwnedCyclist(cyclist->CyclistId()) : nullptr;
    // The card of a sold rider stays in the inventory until the sale is paid.
    if (!card || AmountLeft(card->Label()) < 1)
        return false;
    const auto same = std::ranges::find_if(riders, [&](const CyclistDataPtr& rider) {
        return rider->CyclistId() == cyclist->CyclistId();
    });
    if (same != riders.end()) {
        std::swap(*same, riders[position]);
    } else {
        // A record of its own: the rider may be in several teams, and lead one of them.
        const auto newcomer = std::make_shared<CyclistData>(cyclist->StaticData, team);
        newcomer->IsPlayerSelectedLeader = riders[position]->IsPlayerSelectedLeader;
        riders[position] = newcomer;
    }
    team->ResetCache();
    ShouldBeSaved = true;
    return true;
}

std::string PlayerStateData::PlayerDefinedTeamName() const {
    return PlayerProfile::Instance().UniqueTeamName();
}
std::string PlayerStateData::PlayerDefinedTeamNationality() const {
    const std::string chosen = PlayerProfile::Instance().GetNationality().value_or("");
    return chosen.empty() ? Helpers::GetFlagNameFromLanguage(Phone::Current().device->Language())
                          : chosen;
}
void PlayerStateData::SetPlayerDefinedTeamNationality(const std::string& nationality) {
    PlayerProfile::Instance().SetNationality(nationality);
}
JerseyPtr PlayerStateData::PlayerDefinedTeamJersey() const {
    return PlayerProfile::Instance().GetJersey();
}
void PlayerStateData::SetPlayerDefinedTeamJersey(const JerseyStaticData& jersey) {
    PlayerProfile::Instance().SetJersey(jersey);
}

// --- Purchases

void PlayerStateData::SetInAppPurchasesMade(int count) {
    Mark(inAppPurchasesMade, count);
}
void PlayerStateData::SetLastIAPDate(std::optional<DateTime> date) {
    Mark(lastIAPDate, date);
}
void PlayerStateData::AddNewIAPToHistory(float price, DateTime) {
    totalMoneySpentOnIAPs += price;
    IAPAnalyticsSumOfPurchases += price;
    ShouldBeSaved = true;
}
// The order of the kinds is not that of the sums: ADVANCED begins at 2, MEDIUM at 30.
bool PlayerStateData::DoesPlayerMatchType(PayerType type) const {
    const float sum =
        std::accumulate(SumOfPurchasesLast14Days.begin(), SumOfPurchasesLast14Days.end(), 0.0f);
    switch (type) {
    case PayerType::BIG:
        return sum >= 100;
    case PayerType::MEDIUM:
        return sum >= 30;
    case PayerType::ADVANCED:
        return sum >= 2;
    case PayerType::SMALL:
        return sum > 0;
    case PayerType::ANY_PAYER:
        return IAPAnalyticsSumOfPurchases > 0;
    case PayerType::NON_PAYER:
        return !(IAPAnalyticsSumOfPurchases > 0);
    case PayerType::ANY_PLAYER_PAYER_OR_NOT:
        return true;
    }
    return false;
}

// --- What he did

void PlayerStateData::HandleGameplay(bool won) {
    if (won)
        GameplaysInARow = std::max(GameplaysInARow, 0) + 1;
    else
        GameplaysInARow = std::min(GameplaysInARow, 0) - 1;
}
void PlayerStateData::SetTotalTrainingsDone(int count) {
    Mark(totalTrainingsDone, count);
}
void PlayerStateData::SetEverTrained5CyclistsAtOnce(bool ever) {
    Mark(everTrained5CyclistsAtOnce, ever);
}
void PlayerStateData::SetLastPlayedCompetitionId(int id) {
    Mark(lastPlayedCompetitionId, id);
}
void PlayerStateData::SetLastPlayedMultiEventType(TournamentType type) {
    Mark(lastPlayedMultiEventType, type);
}
void PlayerStateData::SetLastPlayedMultiEventId(std::optional<std::string> id) {
    Mark(lastPlayedMultiEventId, std::move(id));
}
void PlayerStateData::SetPushNotificationsOn(bool on) {
    Mark(pushNotificationsOn, on);
}

std::string PlayerStateData::LastPlayedCompetitionLocId() const {
    for (const CompetitionPtr& race : GameDataManager::Instance().CareerStaticData.Competitions)
        if (lastPlayedCompetitionId > 0 && race->CompetitionId == lastPlayedCompetitionId)
            return race->NameLocalizationId;
    return "None";
}

std::string PlayerStateData::LastPlayedMultiEventLocId() const {
    const GameDataManager& data = GameDataManager::Instance();
    const auto& events = lastPlayedMultiEventType == TournamentType::ONE_DAY_EVENT
                             ? data.OneDayEventsStaticDataList
                             : data.WeeklyEventStaticDataList;
    for (const MultiEventStaticData& event : events)
        if (event.EventID == lastPlayedMultiEventId)
            return event.EventName;
    return "None";
}

} // namespace Kwy::Player

namespace Kwy {

Player::PlayerStateData& PlayerState() {
    return GameDataManager::Instance().PlayerStateData();
}

} // namespace Kwy
