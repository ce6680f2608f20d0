#pragma once

#include "backend/model/ItemsCollection.h"
#include "player/OwedRewards.h"
#include "ui/AbstractModalController.h"

#include <string>
#include <vector>

namespace Kwy {

class GenericParticleFillEffect;

// A new level and what it pays. The first tap on the button owes the rewards to the player; each
// later one only asks again whether they have arrived, so no tap pays twice.
class LevelUpModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "LevelUpModal";

    // Fills the popup; its rewards are those of the player's record while some wait there. If
    // another level comes while it is open, it shows both. The callback runs once it is over.
    void PrepareToShow(int levelReached, const ItemsCollection& rewards, Callback<> callback,
                       int staminaToGive);
    bool IsPrepared() const { return !callbacks.empty(); } // and not closed yet
    void ClaimedClicked();
    void Close() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowRewards();
    void OweRewards();
    void PaymentEnded(int ofClaim, Player::Payment payment);
    void Finish();

    Ref<Text> levelReachedLabel, opensLabel, softRewardLabel, hardRewardLabel, staminaRewardLabel;
    Ref<Object> softReward, hardReward, staminaReward, teamSlot;
    Ref<GenericParticleFillEffect> coinsParticleEffect, cashParticleEffect, staminaParticleEffect;
    Ref<Object> coinsParticleEffectTarget, cashParticleEffectTarget, staminaParticleEffectTarget;
    Ref<Object> claimButtonReference, closeAfterFailure;

    ItemsCollection rewards;
    int staminaToGive = 0;
    int levelBefore = 0; // the last one that the popup does not show
    std::vector<Callback<>> callbacks;
    std::vector<std::string> owed;     // names of the orders, from the first tap on
    int claim = 0, answersMissing = 0; // the last tap's number; its orders without an answer
    bool claimingStarted = false, hasFailed = false;
    TaskHandle closing;
};

} // namespace Kwy
