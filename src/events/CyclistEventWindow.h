#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "engine/Template.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class ClaimFlight;
class CyclistCardView;
class CyclistEventData;
class CyclistEventRewardView;
class EventGoodsView;
struct CyclistEventEtapeStaticData;

// The window of a rider event: a card of its star rider for each stage, and the reward of a passed
// stage.
class CyclistEventWindow : public Component {
public:
    static constexpr float REWARD_VIEW_WIDTH = 380; // the distance between two cards

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    using Stage = CyclistEventEtapeStaticData;

    void ShowEvent(const CyclistEventData& event);
    void RefreshState();
    void ShowNext(const CyclistEventData& event);
    void UpdateTime();
    void ClickedEventWindow();
    void RewardTapped();
    void CloseClaim();
    void ClaimRewardTapped();
    static void ShowCard(CyclistCardView& card, int cyclistId, int level);

    bool eventAvailableToPlay = false, isAnyDue = false;
    float updateTimer = 0; // seconds

    Ref<Text> eventNameLabel, timeLeftLabel, nextLabel, allDoneLabel, descriptionLabel;
    Ref<Image> backgroundImage, logo;
    Ref<Object> track, playButton, playAsWell, claimDue, claimView, claimButton, arrow,
        rightCardParent, iconInsteadOfLogo;
    Ref<CyclistCardView> leftCard, rightCard;
    Ref<EventGoodsView> goods;
    Ref<ClaimFlight> claimFlight;
    Template rewardTemplate;
    std::vector<Ref<CyclistEventRewardView>> rewardViews; // by stage
};

} // namespace Kwy
