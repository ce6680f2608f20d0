#include "career/SeasonAnswers.h"

#include "shop/packs/PackOpenModalController.h"

namespace Kwy {

SEASON_ANSWER(PackOpenModalController) {
    player.OpenPacks();
}

} // namespace Kwy
