#include "multiplayer/PaidGames.h"

#include "data/GameDataManager.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "player/MultiplayerStateData.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

namespace Kwy::PaidGames {

constexpr double DAYS_OF_MEMORY = 7; // longer than any message about a duel lives

// Numbers of duels return each year, their ends do not.
static std::string DuelOf(const HeadToHeadMatchData& match) {
    return fmt::format("{}_{:.0f}", match.Key(), match.ExpirationDate.UnixSeconds());
}

std::string NameOf(const HeadToHeadMatchData& match) {
    return fmt::format("Duel_{}_{}", DuelOf(match), match.GamesPlayed());
}

bool Note(const HeadToHeadMatchData& match) {
    MultiplayerStateData& state = GameDataManager::Instance().MultiplayerStateData();
    const std::string duel = DuelOf(match);
    if (state.PaidGames[duel].IntOr(0) >= match.GamesPlayed())
        return false;
    const double forgotten = (ServerTime::Now() - TimeSpan::FromDays(DAYS_OF_MEMORY)).UnixSeconds();
    Value paid = Value::Object();
    if (state.PaidGames.IsObject())
        for (const auto& [name, game] : state.PaidGames.Pairs())
            if (Value(name.substr(name.rfind('_') + 1)).DoubleOr(0) > forgotten)
                paid.Set(name, game);
    paid.Set(duel, match.GamesPlayed());
    state.PaidGames = std::move(paid);
    state.SaveToProfile();
    return true;
}

} // namespace Kwy::PaidGames
