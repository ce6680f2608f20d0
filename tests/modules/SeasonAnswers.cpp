#include "career/SeasonAnswers.h"
#include "modules/sponsors/SponsorRewardPopup.h"

namespace Kwy {

SEASON_ANSWER(SponsorRewardPopup) {
    player.Tap(popup, "confirmButton");
}

} // namespace Kwy
