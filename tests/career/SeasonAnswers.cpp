#include "career/SeasonAnswers.h"

#include "career/SeasonOverModal.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/LevelUpModalController.h"
#include "team/BikePartRewards.h"

#include <algorithm>
#include <vector>

namespace Kwy {

static std::vector<SeasonAnswer>& All() {
    static std::vector<SeasonAnswer> all;
    return all;
}

bool AddSeasonAnswer(SeasonAnswer answer) {
    All().push_back(answer);
    return true;
}

const SeasonAnswer* AnswerTo(const AbstractModalController& popup) {
    const auto found = std::find_if(All().begin(), All().end(),
                                    [&popup](const SeasonAnswer& one) { return one.isFor(popup); });
    return found == All().end() ? nullptr : &*found;
}

int NumberOn(const Component& popup, std::string_view label) {
    const Object* shown = popup.object->ById(label);
    return shown && shown->IsActive() ? SeasonPlayer::NumberIn(shown->Get<Text>()->text) : 0;
}

SEASON_ANSWER(BikePartsReceivedInfoPopup) {
    player.Tap(popup, "confirmButton");
}

SEASON_ANSWER(LevelUpModalController) {
    player.BookCoins(NumberOn(popup, "softRewardLabel"));
    player.Tap(popup, "claimButtonReference");
}

SEASON_ANSWER(SeasonOverModal) {
    player.Tap(popup, "confirmButton");
}

} // namespace Kwy
