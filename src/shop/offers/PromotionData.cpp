#include "shop/offers/PromotionData.h"

#include "data/GameDataManager.h"
#include "data/PromotionTables.h"
#include "player/StateRecord.h"
#include "runtime/ServerTime.h"

namespace Kwy {

namespace {

constexpr std::size_t MOST_GOODS = 100; // in each list

template <typename Reward>
void SaveList(Value& saved, const char* key, const std::vector<Reward>& rewards) {
    for (std::size_t i = 0; i < rewards.size(); ++i)
        saved.Set(key + std::to_string(i), rewards[i].SaveToJsonObject());
}

template <typename Reward>
void LoadList(const Value& saved, const char* key, std::vector<Reward>& rewards) {
    rewards.clear();
    while (rewards.size() < MOST_GOODS) {
        const Value* entry = saved.Find(key + std::to_string(rewards.size()));
        if (!entry)
            break;
        rewards.emplace_back().LoadFromJsonObject(Player::ReadInnerRecord(*entry));
    }
}

void SaveId(Value& saved, const char* key, int id) {
    if (id >= 0)
        saved.Set(key, std::to_string(id));
}

} // namespace

const PromotionStaticData* PromotionData::GetStaticData() const {
    for (const PromotionStaticData& offer : GameDataManager::Instance().PromotionsStaticDataList)
        if (offer.Id == PromotionId)
            return &offer;
    return nullptr;
}

bool PromotionData::PromotionStillOngoing() const {
    return ServerTime::Now() < PromotionEndTime;
}

Value PromotionData::SaveToJsonObject() const {
    Value saved = Value::Object();
    saved.Set("Id", std::to_string(PromotionId));
    saved.Set("EndDate", DateText(PromotionEndTime));
    SaveList(saved, "B", BikePartsSpecialData);
    SaveList(saved, "BA", AdditionalBikePartsSpecialData);
    SaveList(saved, "Bo", BoostersSpecialData);
    SaveList(saved, "BoA", AdditionalBoostersSpecialData);
    SaveId(saved, "CD", CyclistIdDataToGive);
    SaveId(saved, "CTD", CyclistTrainingData);
    SaveId(saved, "BD", BikeIdDataToGive);
    return saved;
}

void PromotionData::LoadFromJson(std::string_view text) {
    LoadFromJsonObject(Player::ReadInnerRecord(text));
}

void PromotionData::LoadFromJsonObject(const Value& json) {
    if (!json.IsObject())
        return;
    PromotionId = json.At("Id").ToInt();
    PromotionEndTime = ParseDate(json.At("EndDate").ToText());
    LoadList(json, "B", BikePartsSpecialData);
    LoadList(json, "BA", AdditionalBikePartsSpecialData);
    for (auto* parts : {&BikePartsSpecialData, &AdditionalBikePartsSpecialData})
        std::erase_if(*parts, [](const auto& part) { return !part.Item; }); // removed from the game
    LoadList(json, "Bo", BoostersSpecialData);
    LoadList(json, "BoA", AdditionalBoostersSpecialData);
    CyclistIdDataToGive = json["CD"].IntOr(-1);
    CyclistTrainingData = json["CTD"].IntOr(-1);
    BikeIdDataToGive = json["BD"].IntOr(-1);
}

} // namespace Kwy
