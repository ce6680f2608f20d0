#include "multiplayer/PaidGames.h"

#include "base/Numbers.h"
#include "engine/Phone.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "online/OrbituneManager.h"
#include "player/CampBenefits.h"
#include "player/MultiplayerStateData.h"
#include "player/Neighbours.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

namespace Kwy::PaidGames {

constexpr double DAYS_OF_MEMORY = 7; // messages about a duel are deleted earlier

// The numbers of duels repeat each year, so the time of its end belongs to the name. In whole
// seconds, since a saved duel has lost the fraction.
static std::string DuelOf(const HeadToHeadMatchData& match) {
    return fmt::format("{}_{}", match.Key(), std::int64_t(match.ExpirationDate.UnixSeconds()));
}

std::string NameOf(const HeadToHeadMatchData& match) {
    return fmt::format("Duel_{}_{}", DuelOf(match), match.GamesPlayed());
}

bool Knows(const HeadToHeadMatchData& match) {
    const Value& paid = MultiplayerState().PaidGames;
    return paid[DuelOf(match)].IntOr(0) >= match.GamesPlayed();
}

bool Note(const HeadToHeadMatchData& match) {
    if (Knows(match))
        return false;
    MultiplayerStateData& state = MultiplayerState();
    const double forgotten = (ServerTime::Now() - TimeSpan::FromDays(DAYS_OF_MEMORY)).UnixSeconds();
    Value paid = Value::Object();
    if (state.PaidGames.IsObject())
        for (const auto& [name, game] : state.PaidGames.Pairs())
            if (Value(name.substr(name.rfind('_') + 1)).DoubleOr(0) > forgotten)
                paid.Set(name, game);
    paid.Set(DuelOf(match), match.GamesPlayed());
    state.PaidGames = std::move(paid);
    state.SaveToProfile();
    return true;
}

int BonusCoins(int coins) {
    const float staff = GetBenefitEffectAsFloat("benefit_s_staff_manager_rewards_one_on_one");
    const auto amount = std::uint32_t(coins);
    return int(CeilAmount(Neighbours::CampInfluence("march_shop", 1), amount) - amount +
               CeilAmount(staff, amount));
}

Player::OwedReward Settle(const HeadToHeadMatchResultsData& results, int coins) {
    const HeadToHeadMatchData& match = results.RivalReference->MatchData;
    if (!Note(match))
        return {NameOf(match)};
    Analytics& analytics = *Phone::Current().analytics;
    if (results.RewardFans != 0)
        OrbituneManager::Instance().SubmitLeagueScore(results.RewardFans, {}, false);
    if (results.RewardXp > 0) {
        PlayerState().GrantXP(results.RewardXp, {}, false);
        analytics.Resource(Analytics::Flow::SOURCE, "XP", results.RewardXp, "Reward", "HeadToHead");
    }
    ItemsCollection items;
    if (coins > 0) {
        items[Globals::SOFT_KEY] = std::uint32_t(coins);
        analytics.Resource(Analytics::Flow::SOURCE, Globals::SOFT_KEY, coins, "Reward",
                           "HeadToHead");
    }
    return {NameOf(match), items};
}

} // namespace Kwy::PaidGames
