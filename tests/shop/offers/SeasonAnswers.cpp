#include "career/SeasonAnswers.h"
#include "shop/offers/CombinedPromotionPopup.h"

namespace Kwy {

// He only rides, and takes no offers.
SEASON_ANSWER(CombinedPromotionPopup) {
    player.Tap(popup, "buttonClose");
}

} // namespace Kwy
