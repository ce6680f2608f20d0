#include "camp/CampWork.h"

#include "base/Find.h"
#include "player/LocalRecords.h"
#include "player/OwedRewards.h"
#include "player/PlayerProfile.h"
#include "team/TeamData.h"

namespace Kwy::CampBuilder {

PLAYER_RECORD(CampWork, CampWork::SAVE_TAG);

constexpr const char* REWARD = "CampReward";

CampWork& CampWork::OfPlayer() {
    return static_cast<CampWork&>(*PlayerProfile::Instance().Record(SAVE_TAG));
}

Value CampWork::Save(bool) const {
    Value labels = Value::List();
    for (const std::string& label : ended)
        labels.Add(label);
    return Value::Object({{"Ended", std::move(labels)}});
}

void CampWork::Load(const Value& object) {
    ended.clear();
    if (object["Ended"].IsList())
        for (const Value& label : object["Ended"].Items())
            ended.push_back(label.ToText());
}

Task CampWork::Note(std::string label) {
    std::vector<std::string>& ended = OfPlayer().ended;
    if (!Contains(ended, label))
        ended.push_back(label);
    PlayerProfile::Instance().SaveRecord(SAVE_TAG, PlayerProfile::Push::NOW);
    co_await EndOfFrame();
    co_await SaveHelper::DiskAnswers();
}

void CampWork::OweRewards(const UpgradableEntityConfig& level) {
    if (const ItemsCollection rewards = level.AllRewards(); !rewards.Empty())
        Player::Owe({"CampReward_" + level.IdLabel, rewards, {}, REWARD});
}

void CampWork::Settle(const std::function<UpgradableEntityConfigPtr(const std::string&)>& find,
                      const std::function<bool(const UpgradableEntityConfig&)>& isReached,
                      const std::function<bool(const UpgradableEntityConfig&)>& isUnderWay) {
    const std::size_t before = OfPlayer().ended.size();
    std::erase_if(OfPlayer().ended, [&](const std::string& label) {
        const UpgradableEntityConfigPtr config = find(label);
        if (!config || !isReached(*config))
            return !config || !isUnderWay(*config);
        OweRewards(*config);
        return true;
    });
    if (OfPlayer().ended.size() != before)
        PlayerProfile::Instance().SaveRecord(SAVE_TAG, PlayerProfile::Push::NOW);
}

// New technologies make riders and bikes stronger, so the teams' values change.
WHEN_PAID(REWARD) {
    ResetTeamValues();
    co_return;
}

} // namespace Kwy::CampBuilder
