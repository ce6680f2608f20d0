#include "career/SeasonAnswers.h"
#include "shop/offers/CombinedPromotionPopup.h"

namespace Kwy {

// Whoever only rides takes no offers.
SEASON_ANSWER(CombinedPromotionPopup) {
    player.Tap(popup, "buttonClose");
}

} // namespace Kwy
