#include "multiplayer/PaidGames.h"

#include "data/GameDataManager.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "player/MultiplayerStateData.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

namespace Kwy::PaidGames {

constexpr double DAYS_OF_MEMORY = 7; // longer than any message about a duel lives

// Numbers of duels return each year, their ends do not. Only a new duel knows the fraction of its
// last second.
static std::string DuelOf(const HeadToHeadMatchData& match) {
    return fmt::format("{}_{}", match.Key(), std::int64_t(match.ExpirationDate.UnixSeconds()));
}

std::string NameOf(const HeadToHeadMatchData& match) {
    return fmt::format("Duel_{}_{}", DuelOf(match), match.GamesPlayed());
}

bool Knows(const HeadToHeadMatchData& match) {
    const Value& paid = GameDataManager::Instance().MultiplayerStateData().PaidGames;
    return paid[DuelOf(match)].IntOr(0) >= match.GamesPlayed();
}

bool Note(const HeadToHeadMatchData& match) {
    if (Knows(match))
        return false;
    MultiplayerStateData& state = GameDataManager::Instance().MultiplayerStateData();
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

} // namespace Kwy::PaidGames
