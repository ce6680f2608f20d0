#pragma once

#include "data/BikePartItemReward.h"
#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Names.h"

#include <array>
#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;
class GenericParticleFillEffect;

enum class ResultReward { SOFT, MERCH_SHOP, XP, BIKE_PARTS, HARD, CLUB_POINTS, TECHNOLOGY };

// One reward on a result popup. It appears with an animation and later sends its icons to the
// counters. It only displays: the popup pays.
class ResultScreenRewardObject : public Component {
public:
    void Setup(bool achieved, ResultReward type, int amountToGive,
               const std::vector<BikePartItemReward>& bikePartsToGive = {},
               bool withAnimation = true);
    void RestartAnimation();
    void StartGivingRewardAnimation(const Ref<Object>& target, int amount);
    // Shows the total, in another colour if a video has added to it.
    void UpdateWithRewardedVideo(int additional, int total);
    // Offers a video for this reward alone. It adds `value`, or that percentage if the value is not
    // known yet.
    void ShowRewardVideoButton(int value, float percent);
    void HideRewardVideoButton();
    Callback<> onWatchRewardedVideo;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowAmount(int amount, Color color);
    void Appear(float share);
    void Slide(float share);
    void PopIcon(float left);
    void Glow();
    void Sparkle();
    void OnWatchRewardClicked() { onWatchRewardedVideo(); }
    void ScaleIcons(float scale);

    Ref<Image> backgroundAchievedImage, backgroundAchievedImageOutline, backgroundFailed;
    Ref<Text> rewardTypeLabel, rewardAmountLabel;
    Ref<Object> softRewardParent, xpRewardParent, bikePartsRewardParent, hardRewardParent,
        clubPointsRewardParent;
    Ref<BikePartRewardViewWithLevel> bikePartsReward;
    Ref<GenericParticleFillEffect> coinsParticleEffect, xpParticleEffect, bikePartsParticleEffect,
        cashParticleEffect, clubPointsParticleEffect;
    Ref<Object> panelGroupReference, scaledRect;
    Ref<Object> rewardedAdButton;
    Ref<Text> rewardedAdLabel;
    Ref<Particles> particles; // shown once the reward is in its place
    Color amountColor, raisedColor;

    // Seconds, except for the two values: a distance and a scale.
    float appearanceTime = 0.25f, movementTime = 0.3f, movementValue = 120;
    float iconAnimationTime = 0.35f, iconAnimationValue = 1.6f, glowingLoopTime = 1.2f;
    Color glowingColorA, glowingColorB;
    std::array<float, 5> delays{0.3f, 0.5f, 0.7f, 0.9f, 1.1f};

    ResultReward type = ResultReward::SOFT;
    bool goingBack = false;
    float delayTimer = 0, appearanceTimer = 0, movementTimer = 0, iconAnimationTimer = 0,
          glowingLoopTimer = 0;
};

} // namespace Kwy
