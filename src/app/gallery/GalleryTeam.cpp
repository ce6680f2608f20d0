#include "career/ResultScreenRewardObject.h"
#include "engine/Wiring.h"
#include "team/CyclistCardView.h"
#include "team/RequirementsDataRow.h"
#include "ui/AbstractScreen.h"

namespace Kwy {
namespace {

// Requirements of upgrades besides the camp, a rider who must not join a team, and a reward that a
// video raises.
class GalleryTeam : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(rows, locked, reward);
        w.Action("Blink", &GalleryTeam::Blink);
    }

    void OnStart() override {
        constexpr int FIRST = int(RequirementType::TRAINING_LEVEL);
        for (int i = 0; i < int(rows.size()); ++i) {
            const RequirementType type = RequirementType(FIRST + i);
            const bool isNumberOfRiders =
                type == RequirementType::SILVER_RIDER_LEVEL_AND_QUANTITY ||
                type == RequirementType::GOLD_RIDER_LEVEL_AND_QUANTITY;
            rows[std::size_t(i)]->SetData({type, i % 2 + 1, isNumberOfRiders ? 5 : -1});
        }
        locked->notAllowedState();
        reward->Setup(true, ResultReward::SOFT, COINS);
        reward->ShowRewardVideoButton(FROM_VIDEO, 0);
        reward->onWatchRewardedVideo = Bind([this] {
            reward->UpdateWithRewardedVideo(FROM_VIDEO, COINS + FROM_VIDEO);
            reward->HideRewardVideoButton();
        });
    }

private:
    static constexpr int COINS = 250, FROM_VIDEO = 125;

    void Blink() {
        for (const Ref<RequirementsDataRow>& row : rows)
            row->BlinkIfRequirementNotMet();
    }

    std::vector<Ref<RequirementsDataRow>> rows;
    Ref<CyclistCardView> locked;
    Ref<ResultScreenRewardObject> reward;
};
REGISTER_COMPONENT(GalleryTeam);

} // namespace
} // namespace Kwy
