#include "shop/purchases/PurchaseHistory.h"

#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <functional>

namespace Kwy {

PLAYER_RECORD(PurchaseHistory, PlayerProfile::PURCHASE_HISTORY_STATE_SAVE_TAG);
PLAYER_RECORD(PrePurchaseHistory, PlayerProfile::PRE_PURCHASE_HISTORY_STATE_SAVE_TAG);

constexpr std::size_t HISTORY_LIMIT = 40;
constexpr std::size_t HISTORY_SIZE_LIMIT = 320; // keys of all copies
constexpr int REMOVE_FROM_HISTORY_AFTER_DAYS = 30, HISTORY_TIME_LIMIT_DAYS = 3;

namespace {

template <typename History>
History& CurrentRecord(const char* tag) {
    return static_cast<History&>(*PlayerProfile::Instance().Record(tag));
}

// Saves the newest records first, as "P0", "P1" ..., until `write` gives false.
template <typename Record>
Value SaveNewest(std::vector<Record> records, DateTime Record::* date, int days, bool nested,
                 const std::function<bool(const Record&, Value&)>& write) {
    std::ranges::stable_sort(
        records, [date](const Record& a, const Record& b) { return a.*date > b.*date; });
    const DateTime oldest = ServerTime::Now() - TimeSpan::FromDays(days);
    Value saved = Value::Object();
    for (const Record& record : records) {
        if (record.*date <= oldest || saved.Size() > HISTORY_LIMIT)
            break;
        Value entry = Value::Object({{"D", DateText(record.*date)}});
        const bool wantsMore = write(record, entry);
        saved.Set("P" + std::to_string(saved.Size()),
                  Player::InnerRecord(std::move(entry), nested));
        if (!wantsMore)
            break;
    }
    return saved;
}

// Reads the records up to the first missing number.
template <typename Record>
std::vector<Record> LoadNewest(const Value& object, DateTime Record::* date,
                               const std::function<void(const Value&, Record&)>& read) {
    std::vector<Record> records;
    while (records.size() <= HISTORY_LIMIT) {
        const Value* found = object.Find("P" + std::to_string(records.size()));
        if (!found)
            break;
        const Value entry = Player::ReadInnerRecord(*found);
        Record& record = records.emplace_back();
        // A date that can't be read counts as very old, so the record is dropped by the next save.
        record.*date = TryParseDate(entry["D"].TextOr("")).value_or(DateTime());
        read(entry, record);
    }
    return records;
}

} // namespace

// --- Purchases

PurchaseHistory& PurchaseHistory::Current() {
    return CurrentRecord<PurchaseHistory>(PlayerProfile::PURCHASE_HISTORY_STATE_SAVE_TAG);
}

PurchaseHistory::PurchaseHistoryData* PurchaseHistory::Find(const std::string& transactionId) {
    for (PurchaseHistoryData& record : purchaseHistoryList)
        if (record.TransactionId == transactionId)
            return &record;
    return nullptr;
}

static void SaveNow() {
    PlayerProfile::Instance().SaveRecord(PlayerProfile::PURCHASE_HISTORY_STATE_SAVE_TAG,
                                         PlayerProfile::Push::NOW);
}

void PurchaseHistory::Completed(const std::string& transactionId) {
    PurchaseHistoryData* record = Find(transactionId);
    if (!record || record->GrantToPlayer || record->IsGiven)
        return;
    record->GrantToPlayer = true;
    SaveNow();
}

void PurchaseHistory::Given(const std::string& transactionId) {
    PurchaseHistoryData* record = Find(transactionId);
    if (!record || record->IsGiven)
        return;
    record->GrantToPlayer = false;
    record->IsGiven = true;
    SaveNow();
}

Value PurchaseHistory::Save(bool nested) const {
    std::size_t keys = 0;
    return SaveNewest<PurchaseHistoryData>(
        purchaseHistoryList, &PurchaseHistoryData::Date, REMOVE_FROM_HISTORY_AFTER_DAYS, nested,
        [&keys](const PurchaseHistoryData& record, Value& entry) {
            const auto add = [&entry](const char* key, const std::string& text) {
                if (!text.empty())
                    entry.Set(key, text);
            };
            add("T", record.TransactionId);
            add("St", record.ExternalId);
            add("P", record.ProductId);
            add("L", record.Label);
            if (record.PromotionDataCopy.IsObject())
                entry.Set("C", record.PromotionDataCopy);
            entry.Set("Grant", int(record.GrantToPlayer));
            if (record.IsGiven)
                entry.Set("Given", 1);
            keys += record.PromotionDataCopy.Size();
            return keys <= HISTORY_SIZE_LIMIT;
        });
}

void PurchaseHistory::Load(const Value& object) {
    purchaseHistoryList = LoadNewest<PurchaseHistoryData>(
        object, &PurchaseHistoryData::Date, [](const Value& entry, PurchaseHistoryData& record) {
            record.TransactionId = entry["T"].TextOr("");
            record.ExternalId = entry["St"].TextOr("");
            record.ProductId = entry["P"].TextOr("");
            record.Label = entry["L"].TextOr("");
            if (entry["C"].IsObject())
                record.PromotionDataCopy = entry["C"];
            record.GrantToPlayer = entry["Grant"].IntOr(0) == 1;
            record.IsGiven = entry["Given"].IntOr(0) == 1;
        });
}

// --- Attempts

PrePurchaseHistory& PrePurchaseHistory::Current() {
    return CurrentRecord<PrePurchaseHistory>(PlayerProfile::PRE_PURCHASE_HISTORY_STATE_SAVE_TAG);
}

void PrePurchaseHistory::SavePurchaseData(int promotionId, Value promotionDataCopy) {
    prePurchaseDataList.push_back({ServerTime::Now(), promotionId, std::move(promotionDataCopy)});
    PlayerProfile::Instance().SaveRecord(PlayerProfile::PRE_PURCHASE_HISTORY_STATE_SAVE_TAG,
                                         PlayerProfile::Push::NOW);
}

void PrePurchaseHistory::RemovePromotionsWithId(int promotionId) {
    if (std::erase_if(prePurchaseDataList, [promotionId](const auto& attempt) {
            return attempt.PromotionId == promotionId;
        }) > 0)
        PlayerProfile::Instance().SaveRecord(PlayerProfile::PRE_PURCHASE_HISTORY_STATE_SAVE_TAG,
                                             PlayerProfile::Push::NOW);
}

Value PrePurchaseHistory::Save(bool nested) const {
    return SaveNewest<PrePurchaseHistoryData>(
        prePurchaseDataList, &PrePurchaseHistoryData::TryPurchaseDate, HISTORY_TIME_LIMIT_DAYS,
        nested, [](const PrePurchaseHistoryData& attempt, Value& entry) {
            entry.Set("ID", attempt.PromotionId);
            if (attempt.PromotionDataCopy.IsObject())
                entry.Set("C", attempt.PromotionDataCopy);
            return true;
        });
}

void PrePurchaseHistory::Load(const Value& object) {
    prePurchaseDataList =
        LoadNewest<PrePurchaseHistoryData>(object, &PrePurchaseHistoryData::TryPurchaseDate,
                                           [](const Value& entry, PrePurchaseHistoryData& attempt) {
                                               attempt.PromotionId = entry["ID"].IntOr(0);
                                               attempt.PromotionDataCopy = entry["C"];
                                           });
}

} // namespace Kwy
