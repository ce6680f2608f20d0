#include "deeds/Deeds.h"

#include "career/PaidResultPopup.h"
#include "player/PlayerStateData.h"

namespace Kwy {

static std::vector<DeedRow>& Rows() {
    static std::vector<DeedRow> rows;
    return rows;
}

DeedRows::DeedRows(std::initializer_list<DeedRow> rows) {
    Rows().insert(Rows().end(), rows);
}

const std::vector<DeedRow>& AllDeedRows() {
    return Rows();
}

void GiveMoney(DeedGame& game) {
    game.Give({{"C_SOFT", 50'000}, {"C_HARD", 500}});
}

void GainExperience(DeedGame&) {
    PlayerState().GrantXP(600);
}

void TakeRacesPay(DeedGame& game, bool withVideo) {
    Ref<VideoRewardPopup> result;
    game.WaitUntil([&] {
        for (VideoRewardPopup* popup : game.TheApp().FindAll<VideoRewardPopup>())
            if (popup->IsStillOpen())
                result = popup;
        return bool(result);
    });
    game.Step(1);
    if (withVideo) {
        result->OnRewardedVideoWatched();
        game.Step(1);
    }
    result->CustomClose();
}

} // namespace Kwy
