#include "career/ResultScreenRewardObject.h"

#include "base/Numbers.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "runtime/Controller.h"
#include "team/BikePartRewards.h"
#include "ui/widgets/GenericParticleFillEffect.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ResultScreenRewardObject);

constexpr float BONUS_FLIES_LATER = 0.3f; // seconds

static bool IsBonus(ResultReward type) {
    return type == ResultReward::MERCH_SHOP || type == ResultReward::TECHNOLOGY;
}

static const char* CaptionOf(ResultReward type) {
    switch (type) {
    case ResultReward::SOFT:
        return "ID_SHOP_SOFT_CURRENCY";
    case ResultReward::MERCH_SHOP:
        return "ID_CAMP_MERCH_SHOP";
    case ResultReward::XP:
        return "ID_XP_POINTS";
    case ResultReward::HARD:
        return "ID_SHOP_HARD_CURRENCY";
    case ResultReward::CLUB_POINTS:
        return "ID_CLAN_EVENT_POINTS";
    case ResultReward::TECHNOLOGY:
        return "ID_TECHNOLOGY";
    case ResultReward::BIKE_PARTS:
        break;
    }
    return "ID_BUY_SHOP_REWARD_BIKEPARTS";
}

static std::size_t DelayOf(ResultReward type) {
    constexpr std::size_t DELAYS[] = {0, 1, 2, 3, 3, 4, 1};
    return DELAYS[std::size_t(type)];
}

void ResultScreenRewardObject::Wire(Wiring& w) {
    WIRE(backgroundAchievedImage, backgroundAchievedImageOutline, backgroundFailed, rewardTypeLabel,
         rewardAmountLabel, softRewardParent, xpRewardParent, bikePartsRewardParent);
    WIRE_OPTIONAL(hardRewardParent, clubPointsRewardParent);
    WIRE(bikePartsReward);
    WIRE_OPTIONAL(coinsParticleEffect, xpParticleEffect, bikePartsParticleEffect,
                  cashParticleEffect, clubPointsParticleEffect);
    WIRE(panelGroupReference, scaledRect, rewardedAdButton, rewardedAdLabel, particles, amountColor,
         raisedColor, glowingColorA, glowingColorB);
    w.Action("OnWatchRewardClicked", &ResultScreenRewardObject::OnWatchRewardClicked);
}

void ResultScreenRewardObject::Setup(bool achieved, ResultReward newType, int amountToGive,
                                     const std::vector<BikePartItemReward>& bikePartsToGive,
                                     bool withAnimation) {
    type = newType;
    backgroundAchievedImage->object->SetActive(achieved);
    backgroundAchievedImageOutline->object->SetActive(achieved);
    backgroundFailed->object->SetActive(!achieved);
    const auto show = [](const Ref<Object>& holder, bool isShown) {
        if (holder)
            holder->SetActive(isShown);
    };
    show(softRewardParent, type == ResultReward::SOFT || IsBonus(type));
    show(xpRewardParent, type == ResultReward::XP);
    show(bikePartsRewardParent, type == ResultReward::BIKE_PARTS);
    show(hardRewardParent, type == ResultReward::HARD);
    show(clubPointsRewardParent, type == ResultReward::CLUB_POINTS);

    std::string caption = CaptionOf(type);
    if (!bikePartsToGive.empty() && bikePartsToGive.front().Item) {
        const BikePartItemReward& part = bikePartsToGive.front();
        amountToGive = part.Quantity;
        caption = part.Item->Label();
        bikePartsReward->SetData(caption, part.Item->Type, part.Item->Quality, part.Quantity, true,
                                 part.IsGeneric);
    }
    rewardTypeLabel->text = Localized(caption);
    ShowAmount(amountToGive, amountColor);
    HideRewardVideoButton();
    if (withAnimation)
        RestartAnimation();
}

void ResultScreenRewardObject::ShowAmount(int amount, Color color) {
    rewardAmountLabel->text = "+" + std::to_string(amount);
    rewardAmountLabel->color = color;
}

void ResultScreenRewardObject::UpdateWithRewardedVideo(int additional, int total) {
    ShowAmount(total, additional >= 1 ? raisedColor : amountColor);
}

void ResultScreenRewardObject::ShowRewardVideoButton(int value, float percent) {
    rewardedAdButton->SetActive(true);
    rewardedAdLabel->text =
        value < 1 ? "+" + FixedText(percent, 0) + "%" : "+" + std::to_string(value);
}

void ResultScreenRewardObject::HideRewardVideoButton() {
    rewardedAdButton->SetActive(false);
}

void ResultScreenRewardObject::StartGivingRewardAnimation(const Ref<Object>& target, int amount) {
    const Ref<GenericParticleFillEffect> flights[] = {
        coinsParticleEffect, coinsParticleEffect,      xpParticleEffect,   bikePartsParticleEffect,
        cashParticleEffect,  clubPointsParticleEffect, coinsParticleEffect};
    const Ref<GenericParticleFillEffect>& flight = flights[std::size_t(type)];
    if (!target || !flight || movementTimer > 0)
        return;
    if (IsBonus(type))
        flight->OverrideDelay(BONUS_FLIES_LATER);
    flight->StartAnimation(target, amount);
}

// --- The animation: the reward waits for its turn, unfolds sideways, drops into its place, and its
// large icon shrinks

void ResultScreenRewardObject::RestartAnimation() {
    delayTimer = delays[DelayOf(type)];
    appearanceTimer = appearanceTime;
    movementTimer = movementTime;
    iconAnimationTimer = iconAnimationTime;
    glowingLoopTimer = glowingLoopTime;
    goingBack = false;
    particles->Stop();
    ScaleIcons(iconAnimationValue);
    panelGroupReference->opacity = 0;
    scaledRect->SetScale(0);
    scaledRect->SetPosition({scaledRect->Position().x, movementValue});
}

void ResultScreenRewardObject::OnUpdate() {
    const auto runs = [](float& timer) {
        if (timer <= 0)
            return false;
        timer = std::max(0.0f, timer - RealFrameSeconds());
        return true;
    };
    if (runs(delayTimer))
        return;
    if (runs(appearanceTimer))
        return Appear(1 - appearanceTimer / appearanceTime);
    if (runs(movementTimer))
        return Slide(1 - movementTimer / movementTime);
    if (runs(iconAnimationTimer)) {
        PopIcon(iconAnimationTimer / iconAnimationTime);
        if (iconAnimationTimer <= 0)
            Sparkle();
    }
    Glow();
}

void ResultScreenRewardObject::Appear(float share) {
    const Color tint = Mix(glowingColorB, glowingColorA, share);
    backgroundAchievedImage->color = backgroundFailed->color = tint;
    panelGroupReference->opacity = tint.a;
    scaledRect->SetScale({2 * share, 2});
}

void ResultScreenRewardObject::Slide(float share) {
    const float way = 1 - share * share * share * share;
    scaledRect->SetPosition({scaledRect->Position().x, movementValue * way});
    scaledRect->SetScale(2 - share * share);
}

void ResultScreenRewardObject::PopIcon(float left) {
    ScaleIcons(1 - left * left * (1 - iconAnimationValue));
}

void ResultScreenRewardObject::ScaleIcons(float scale) {
    for (const Ref<Object>& holder : {softRewardParent, xpRewardParent, bikePartsRewardParent})
        holder->SetScale(scale);
}

void ResultScreenRewardObject::Sparkle() {
    const bool isAchieved = backgroundAchievedImage->object->IsSwitchedOn();
    if (isAchieved && !Controller::Instance().ShouldOptimizePerformance())
        particles->Play();
}

void ResultScreenRewardObject::Glow() {
    glowingLoopTimer -= RealFrameSeconds();
    if (glowingLoopTimer <= 0) {
        glowingLoopTimer = glowingLoopTime;
        goingBack = !goingBack;
    }
    const float share = glowingLoopTimer / glowingLoopTime;
    backgroundAchievedImageOutline->color =
        Mix(glowingColorA, glowingColorB, goingBack ? share : 1 - share);
}

} // namespace Kwy
