#include "career/SeasonAnswers.h"
#include "multiplayer/LeagueRewardsModal.h"

namespace Kwy {

SEASON_ANSWER(LeagueRewardsModal) {
    player.BookCoins(NumberOn(popup, "softCurrencyLabel"));
    player.Tap(popup, "confirmButton");
}

} // namespace Kwy
