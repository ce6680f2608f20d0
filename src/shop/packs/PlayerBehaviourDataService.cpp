#include "shop/packs/PlayerBehaviourDataService.h"

#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/DayOfYear.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

namespace Kwy {

static const DateTime NEVER = DateTime::From({2000, 1, 1});
static const std::string PACK_KEY = "pp_";
constexpr const char* UNSEEN_PACKS = "Info_PackNotSeen";

namespace {

class PlayerBehaviour : public Player::StateRecord {
public:
    int currentSessionStaminaSpent = 0, sessionNumberToday = 0;
    int lastTimeSessionStaminaDayReset = 0; // the day of the year
    std::map<std::string, DateTime> lastPackPurchaseDates;

    static PlayerBehaviour& Current() {
        return static_cast<PlayerBehaviour&>(
            *PlayerProfile::Instance().Record(PlayerProfile::PLAYER_BEHAVIOUR_SAVE_TAG));
    }

protected:
    Value Save(bool) const override {
        Value saved = Value::Object({{"sps_st", currentSessionStaminaSpent},
                                     {"sps_se", sessionNumberToday},
                                     {"sps_date", lastTimeSessionStaminaDayReset}});
        for (const auto& [pack, date] : lastPackPurchaseDates)
            saved.Set(PACK_KEY + pack, DateText(date));
        return saved;
    }
    // Only packs that the catalogue still has are loaded.
    void Load(const Value& saved) override {
        currentSessionStaminaSpent = saved["sps_st"].IntOr(0);
        sessionNumberToday = saved["sps_se"].IntOr(0);
        lastTimeSessionStaminaDayReset = saved["sps_date"].IntOr(0);
        lastPackPurchaseDates.clear();
        for (const auto& pack : ItemDatabase::Instance().GetShopPacksList())
            if (const auto date = TryParseDate(saved[PACK_KEY + pack->NameLocId].TextOr("")))
                lastPackPurchaseDates[pack->NameLocId] = *date;
    }
};
PLAYER_RECORD(PlayerBehaviour, PlayerProfile::PLAYER_BEHAVIOUR_SAVE_TAG);

} // namespace

// Reports the last session and begins a new one.
void PlayerBehaviourDataService::GameLaunched() {
    PlayerBehaviour& behaviour = PlayerBehaviour::Current();
    if (behaviour.sessionNumberToday > 0)
        Phone::Current().analytics->Design(
            fmt::format("StaminaPerSession:Session_{:02}", behaviour.sessionNumberToday),
            behaviour.currentSessionStaminaSpent);
    behaviour.currentSessionStaminaSpent = 0;
    ++behaviour.sessionNumberToday;
    if (const int today = DayOfYear(ServerTime::Now());
        today != behaviour.lastTimeSessionStaminaDayReset) {
        behaviour.sessionNumberToday = 1;
        behaviour.lastTimeSessionStaminaDayReset = today;
    }
    PlayerProfile::Instance().SavePlayerBehaviourData(false);
}

void PlayerBehaviourDataService::StaminaSpent(int amount) {
    PlayerBehaviour::Current().currentSessionStaminaSpent += amount;
    PlayerProfile::Instance().SavePlayerBehaviourData(false);
}

void PlayerBehaviourDataService::PackPurchased(const std::string& packNameId,
                                               std::optional<DateTime> date) {
    PlayerBehaviour::Current().lastPackPurchaseDates[packNameId] = date.value_or(ServerTime::Now());
    PlayerProfile::Instance().SavePlayerBehaviourData(true);
}

// When the player ordered this pack, as long as that order is open. It locks a pack with a waiting
// time at once. If the payment is refused, the order is removed, and the pack can be bought again.
static std::optional<DateTime> DateInOpenOrder(const std::string& packNameId) {
    std::optional<DateTime> date;
    for (const Player::OwedReward& order : PlayerState().Owed.entries)
        if (order.note["Pack"].TextOr("") == packNameId)
            date = std::max(date, TryParseDate(order.note["Bought"].TextOr("")));
    return date;
}

DateTime PlayerBehaviourDataService::GetLastDatePackPurchased(const std::string& packNameId) const {
    if (const auto ordered = DateInOpenOrder(packNameId))
        return *ordered;
    auto& dates = PlayerBehaviour::Current().lastPackPurchaseDates;
    const auto date = dates.find(packNameId);
    if (date == dates.end())
        return NEVER;
    // The pack was bought while the clock was wrong. It counts as bought now, or it would stay
    // locked.
    if (date->second > ServerTime::Now() && ServerTime::IsUpdated()) {
        date->second = ServerTime::Now();
        PlayerProfile::Instance().SavePlayerBehaviourData(false);
    }
    return date->second;
}

bool PlayerBehaviourDataService::WasPackPurchasedEver(const std::string& packNameId) const {
    return PlayerBehaviour::Current().lastPackPurchaseDates.contains(packNameId) ||
           DateInOpenOrder(packNameId);
}

bool InfoService::AnyCyclistPackUnseen() const {
    return PlayerProfile::Instance().GetPropertyAsInt(UNSEEN_PACKS) == 1;
}

void InfoService::SetAllCyclistPacksSeen() {
    PlayerProfile::Instance().SetProperty(UNSEEN_PACKS, 0);
}

void InfoService::SetCyclistPackUnseen() {
    PlayerProfile::Instance().SetProperty(UNSEEN_PACKS, 1);
}

} // namespace Kwy
