#include "career/SeasonAnswers.h"
#include "sponsors/SponsorRewardPopup.h"

namespace Kwy {

SEASON_ANSWER(SponsorRewardPopup) {
    player.Tap(popup, "confirmButton");
}

} // namespace Kwy
