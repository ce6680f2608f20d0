#include "rewards/WoFWheelView.h"

#include "data/DecimalText.h"
#include "data/ItemDatabase.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "rewards/Wheel.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(WoFRewardEntry);
REGISTER_COMPONENT(WoFWheelView);

constexpr int LIGHTS = 18;
// The icon's distance from the centre, as a share of the radius, and its size.
constexpr float ICON_WITH_AMOUNT = 0.57f, ICON_ALONE = 0.66f;
constexpr float SIZE_WITH_AMOUNT = 192, SIZE_ALONE = 224;

void WoFRewardEntry::Wire(Wiring& w) {
    WIRE(Background, Icon, Quantity, middleLine);
}

// 950, 1.9K, 4.75K, 12.3K, 165K: a segment has room for three digits.
static std::string ShortAmount(int quantity) {
    if (quantity < 1000)
        return quantity < 2 ? "" : std::to_string(quantity);
    const double steps = quantity < 10'000 ? 100 : quantity < 100'000 ? 10 : 1;
    return DecimalText(fmt::format("{:g}K", std::round(quantity / 1000.0 * steps) / steps));
}

void WoFRewardEntry::SetData(const WoFRewardKwy& reward, Color bgColor, bool freeConfig) {
    order = reward.Order;
    color = bgColor;
    Background->color = color;
    Icon->color = Quantity->color = {1, 1, 1, 1};
    Quantity->text = ShortAmount(Wheel::QuantityOf(reward));
    const bool isAlone = Quantity->text.empty();
    Icon->object->SetSize(isAlone ? Vector2{SIZE_ALONE, SIZE_ALONE}
                                  : Vector2{SIZE_WITH_AMOUNT, SIZE_WITH_AMOUNT});
    const float at = isAlone ? ICON_ALONE : ICON_WITH_AMOUNT;
    Icon->object->SetAnchors({0.5f, at}, {0.5f, at});
    LoadIcon(Icon, reward, freeConfig);
}

void WoFRewardEntry::LoadIcon(const Ref<Image>& icon, const WoFRewardKwy& reward, bool freeConfig) {
    if (reward.IsBikeParts) {
        SpriteLoader::LoadSprite(icon, "bike-parts-gfx", "genericBikePart");
    } else if (reward.IsHardCurrency) {
        SpriteLoader::LoadSprite(icon, "menu-scene-generic-assets", "money_icon");
    } else if (reward.IsSpinToken) {
        SpriteLoader::LoadSprite(icon, "small-icons-gfx", "spin_token");
    } else if (reward.IsStamina) {
        SpriteLoader::LoadSprite(icon, "career-level3-assets", "bolts");
    } else if (reward.IsSoftCurrency) {
        SpriteLoader::LoadSprite(icon, "small-icons-gfx",
                                 freeConfig ? "daily_reward_soft_2" : "daily_reward_soft_3");
    } else {
        const auto pack = ItemDatabase::Instance().FindShopPack(reward.Name);
        SpriteLoader::LoadSprite(icon, "iap-packs-gfx", pack ? pack->PackImageName : reward.Name);
    }
}

void WoFRewardEntry::SetWidthAndRotation(float width, float rotation) {
    Background->fill = width / 90; // `fill` is a share of a quarter circle
    object->SetAngle(rotation);
    middleLine->SetAngle(-width / 2);
}

void WoFRewardEntry::GreyOutWhenNotWon(int wonOrder) {
    if (order == wonOrder)
        return;
    Icon->color = Quantity->color = {0.5f, 0.5f, 0.5f, 1};
    Background->color = {color.r / 2, color.g / 2, color.b / 2, 1};
}

void WoFWheelView::Wire(Wiring& w) {
    WIRE(WheelBg, WheelOutline, goldenOutline, lightsParent, EntryTemplate, lightTemplate,
         spokesParent, spokeTemplate, freeSpoke, premiumSpoke, initialRotation, lightsRadius,
         freeBgColors, premiumBgColors, freeLight, premiumLight);
}

void WoFWheelView::SetData(const WoFConfiguration& wheel) {
    isFree = Wheel::IsFree(wheel);
    const std::size_t count = wheel.RewardsList.size();
    while (RewardsEntries.size() < count)
        RewardsEntries.push_back(EntryTemplate.Make(*WheelBg).Get<WoFRewardEntry>());
    const std::vector<Color>& colors = isFree ? freeBgColors : premiumBgColors;
    const float width = 360 / float(std::max<std::size_t>(count, 1));
    for (std::size_t i = 0; i < RewardsEntries.size(); ++i) {
        RewardsEntries[i]->object->SetActive(i < count);
        if (i >= count)
            continue;
        RewardsEntries[i]->SetData(wheel.RewardsList[i], colors[i % colors.size()], isFree);
        RewardsEntries[i]->SetWidthAndRotation(width, -width * float(i));
    }
    WheelOutline->SetActive(isFree);
    goldenOutline->SetActive(!isFree);
    PlaceSpokes(count);
    WheelOutline->MoveToFront();
    goldenOutline->MoveToFront();
    PlaceLights();
    SetRotationInDegrees(0);
    SetCurrentProgress(0);
}

void WoFWheelView::PlaceSpokes(std::size_t count) {
    spokesParent->MoveToFront();
    while (spokes.size() < count)
        spokes.push_back(&spokeTemplate.Make(*spokesParent));
    for (std::size_t i = 0; i < spokes.size(); ++i) {
        spokes[i]->SetActive(i < count);
        spokes[i]->SetAngle(-360 * float(i) / float(std::max<std::size_t>(count, 1)));
        spokes[i]->Find<Image>()->color = isFree ? freeSpoke : premiumSpoke;
    }
}

void WoFWheelView::PlaceLights() {
    lightsParent->MoveToFront();
    constexpr float PI = 3.14159265f;
    while (lights.size() < LIGHTS) {
        Object& light = lightTemplate.Make(*lightsParent);
        const float angle = 2 * PI * float(lights.size()) / LIGHTS;
        light.SetPosition({lightsRadius * std::sin(angle), lightsRadius * std::cos(angle)});
        lights.push_back(light.Get<Image>());
    }
}

// The wheel stays at its first angle until the spin has turned it further.
void WoFWheelView::SetRotationInDegrees(float degrees) {
    currentRotationInDegrees = degrees;
    WheelBg->SetAngle(initialRotation + std::max(0.0f, degrees - initialRotation));
}

void WoFWheelView::GreyOutRewards(int wonOrder) {
    for (const Ref<WoFRewardEntry>& entry : RewardsEntries)
        entry->GreyOutWhenNotWon(wonOrder);
}

// Every second light is coloured, and turns white during a spin.
void WoFWheelView::SetCurrentProgress(float progress) {
    const Color white{1, 1, 1, 1};
    for (std::size_t i = 0; i < lights.size(); ++i)
        lights[i]->color =
            i % 2 == 0 ? Mix(isFree ? freeLight : premiumLight, white, progress) : white;
}

} // namespace Kwy
