#pragma once

#include "data/RewardTables.h"
#include "engine/Geometry.h"
#include "rewards/Wheel.h"
#include "ui/AbstractScreen.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class Picture;
class WoFWheelView;

// The wheel that applies now, one button to spin it and another, in the same place, to take what
// was won. A prize that waits is the first thing that the player sees.
class WheelOfFortuneScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    enum class State { READY, STARTING, TURNING, WON, CLAIMING };

    bool IsSpinning() const { return state == State::STARTING || state == State::TURNING; }
    void Refresh(); // shows the prize that waits, or else the wheel that can be spun
    void ShowMessage();
    void ShowKind(); // the particles of the free wheel, or of the golden one
    void Shine();    // lets SPIN and CLAIM pulse in the same rhythm
    void ShowPrize(bool withParty);
    void OnSpinButtonPressed();
    void SpinEnded(bool hasStarted);
    void Turn();
    void OnSpinFinished();
    void OnClaimRewardPressed();
    void BuyToken();
    void SetState(State newState);
    void ShowChances(bool shown);
    void OpenChances() { ShowChances(true); }
    void CloseChances() { ShowChances(false); }
    void ExplainChances(std::string segment); // explains the chances of a pack

    Ref<WoFWheelView> WheelView;
    Ref<Text> Title, Message, SpinTokenPrice;
    Ref<Image> token, prizeImage;
    Ref<Object> BgGlow, Glow, FreeGlowParticles, PaidGlowParticles, ClaimRewardButton,
        ClaimRewardLoader, party;
    Ref<Object> probabilitiesButton, probabilitiesParent;
    Ref<Button> SpinButton;
    std::vector<Ref<Text>> probabilityExplanationNameLabels;
    std::vector<Ref<Object>> probabilityExplanationTapLabels; // on packs, which can be tapped
    std::shared_ptr<const Picture> freeToken, premiumToken;
    Color messageColor, wonColor;
    float spinAnimationLength = 5;
    int minNumberOfTurnsAfterSpin = 3, maxNumberOfTurnsAfterSpin = 10;

    State state = State::READY;
    std::optional<WoFConfiguration> shownWheel;
    std::optional<Wheel::Prize> prize;
    float messageTimer = 0; // seconds
    double claimedAt = -10; // real time, in seconds
};

} // namespace Kwy
