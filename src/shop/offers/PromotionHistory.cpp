#include "shop/offers/PromotionHistory.h"

#include "base/Find.h"
#include "data/GameDataManager.h"
#include "data/PromotionTables.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <fmt/format.h>

namespace Kwy {

using Player::PlayerProfile;

PLAYER_RECORD(PromotionHistory, PlayerProfile::PROMOTION_HISTORY_STATE_SAVE_TAG);

namespace {

constexpr std::size_t MOST_OFFERS = 1000;
const DateTime LONG_AGO = DateTime::From({.year = 1404});

void SaveHistory() {
    PlayerProfile::Instance().SavePromotionHistoryData();
}

// Types that the table no longer has are dropped, unless the whole table is missing.
bool IsWorthKeeping(int promotionType) {
    const auto& offers = GameDataManager::Instance().PromotionsStaticDataList;
    const auto* first = FindBy(offers, &PromotionStaticData::Type, promotionType);
    return offers.empty() || (first && first->IsActive);
}

// No offer of this type lasts long enough for such a date, so it comes from a wrong clock.
bool IsFromTheFuture(const PromotionHistoryData& entry, DateTime now) {
    int longest = 0; // minutes
    for (const PromotionStaticData& offer : GameDataManager::Instance().PromotionsStaticDataList)
        if (offer.Type == entry.PromotionType)
            longest = std::max(longest, offer.TimeInMinutes);
    const DateTime latest = now + TimeSpan::FromMinutes(longest);
    return std::max(entry.LastDate, entry.LastDateForTimeRequirement) > latest;
}

Value ToObject(const PromotionHistoryData& entry) {
    return Value::Object({{"I", entry.PromotionType},
                          {"B", entry.AmountOfBought},
                          {"N", entry.AmountOfNotBought},
                          {"R", entry.PlayerPromoTier},
                          {"S", int(entry.Seen)},
                          {"D", DateText(entry.LastDate)},
                          {"T", DateText(entry.LastDateForTimeRequirement)}});
}

PromotionHistoryData ToEntry(const Value& saved) {
    PromotionHistoryData entry;
    entry.PlayerPromoTier = PlayerProfile::Instance().GetPlayerPromotionTierFallBackValue();
    const auto number = [&saved](const char* key, int& field) {
        if (const Value* value = saved.Find(key))
            field = value->ToInt();
    };
    const auto date = [&saved](const char* key, DateTime& field) {
        if (const Value* value = saved.Find(key))
            field = ParseDate(value->ToText());
    };
    number("I", entry.PromotionType);
    number("B", entry.AmountOfBought);
    number("N", entry.AmountOfNotBought);
    number("R", entry.PlayerPromoTier);
    entry.Seen = saved["S"].IntOr(0) == 1;
    date("D", entry.LastDate);
    date("T", entry.LastDateForTimeRequirement);
    return entry;
}

} // namespace

PromotionHistory& PromotionHistory::Instance() {
    return static_cast<PromotionHistory&>(
        *PlayerProfile::Instance().Record(PlayerProfile::PROMOTION_HISTORY_STATE_SAVE_TAG));
}

PromotionHistoryData& PromotionHistory::GetDataCreateIfNeeded(int promotionType) {
    const DateTime now = ServerTime::Now();
    auto* found =
        FindBy(promotionsHistoryList, &PromotionHistoryData::PromotionType, promotionType);
    if (!found) {
        promotionsHistoryList.push_back(
            {.PromotionType = promotionType,
             .LastDate = LONG_AGO,
             .LastDateForTimeRequirement = now,
             .PlayerPromoTier = PlayerProfile::Instance().GetPlayerPromotionTierFallBackValue()});
        SaveHistory();
        return promotionsHistoryList.back();
    }
    if (ServerTime::IsUpdated() && IsFromTheFuture(*found, now)) {
        found->LastDate = found->LastDateForTimeRequirement = now;
        SaveHistory();
    }
    return *found;
}

bool PromotionHistory::WasGenericPromotionSeen(int promotionType) {
    return GetDataCreateIfNeeded(promotionType).Seen;
}
void PromotionHistory::SetGenericPromotionSeen(int promotionType, bool seen) {
    GetDataCreateIfNeeded(promotionType).Seen = seen;
    SaveHistory();
}
int PromotionHistory::GetAmountOfBoughtPromotion(int promotionType) {
    return GetDataCreateIfNeeded(promotionType).AmountOfBought;
}
void PromotionHistory::SetAmountOfBoughtPromotion(int promotionType, int amount) {
    GetDataCreateIfNeeded(promotionType).AmountOfBought = amount;
    SaveHistory();
}
int PromotionHistory::AmountOfTimePromotionNotBought(int promotionType) {
    return GetDataCreateIfNeeded(promotionType).AmountOfNotBought;
}
void PromotionHistory::SetAmountOfTimePromotionNotBought(int promotionType, bool bought) {
    int& amount = GetDataCreateIfNeeded(promotionType).AmountOfNotBought;
    amount = bought ? 0 : amount + 1;
    SaveHistory();
}
int PromotionHistory::GetPlayerPromoTier(int promotionType) {
    return GetDataCreateIfNeeded(promotionType).PlayerPromoTier;
}
void PromotionHistory::SetPlayerPromoTier(int promotionType, int tier) {
    GetDataCreateIfNeeded(promotionType).PlayerPromoTier = tier;
    SaveHistory();
}
DateTime PromotionHistory::GetLastPromotionDate(int promotionType) {
    return GetDataCreateIfNeeded(promotionType).LastDate;
}
DateTime PromotionHistory::GetLastPromotionDateForTimeRequirement(int promotionType) {
    return GetDataCreateIfNeeded(promotionType).LastDateForTimeRequirement;
}
void PromotionHistory::SetLastPromotionDate(int promotionType, DateTime promotionEnd) {
    PromotionHistoryData& entry = GetDataCreateIfNeeded(promotionType);
    entry.LastDate = entry.LastDateForTimeRequirement = promotionEnd;
    SaveHistory();
}

Value PromotionHistory::Save(bool nested) const {
    Value saved = Value::Object();
    for (const PromotionHistoryData& entry : promotionsHistoryList)
        if (IsWorthKeeping(entry.PromotionType))
            saved.Set("P" + std::to_string(saved.Size()),
                      Player::InnerRecord(ToObject(entry), nested));
    return saved;
}

void PromotionHistory::Load(const Value& object) {
    Reset();
    while (promotionsHistoryList.size() < MOST_OFFERS) {
        const Value* entry = object.Find(fmt::format("P{}", promotionsHistoryList.size()));
        if (!entry)
            break;
        promotionsHistoryList.push_back(ToEntry(Player::ReadInnerRecord(*entry)));
    }
}

} // namespace Kwy
