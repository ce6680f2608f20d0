#include "career/SeasonAnswers.h"

#include "shop/ui/PackOpenModalController.h"

namespace Kwy {

SEASON_ANSWER(PackOpenModalController) {
    player.OpenPacks();
}

} // namespace Kwy
