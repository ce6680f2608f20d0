#pragma once

#include "data/RewardTables.h"
#include "engine/Component.h"
#include "engine/Geometry.h"
#include "engine/Names.h"

#include <optional>
#include <vector>

namespace Kwy {

// One segment: its colour, its icon and its amount.
class WoFRewardEntry : public Component {
public:
    void SetData(const WoFRewardKwy& reward, Color bgColor, bool freeConfig);
    void SetWidthAndRotation(float width, float rotation); // degrees
    void GreyOutWhenNotWon(int wonOrder);

    static void LoadIcon(const Ref<Image>& icon, const WoFRewardKwy& reward, bool freeConfig);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> Background, Icon;
    Ref<Text> Quantity;
    Ref<Object> middleLine; // turned by half a segment
    Color color;
    int order = 0;
};

// The wheel with its segments and the lights around it.
class WoFWheelView : public Component {
public:
    void SetData(const WoFConfiguration& wheel);
    void SetRotationInDegrees(float degrees);
    float GetRotationInDegrees() const { return currentRotationInDegrees; }
    void GreyOutRewards(int wonOrder);
    void SetCurrentProgress(float progress); // of a spin; changes the lights

protected:
    void Wire(Wiring& w) override;

private:
    void PlaceSpokes(std::size_t count); // they hide the hard edges of the segments
    void PlaceLights();

    Ref<Object> WheelBg, WheelOutline, goldenOutline, spokesParent, lightsParent;
    Template EntryTemplate, spokeTemplate, lightTemplate;
    float initialRotation = 0, lightsRadius = 0;
    std::vector<Color> freeBgColors, premiumBgColors;
    Color freeLight, premiumLight, freeSpoke, premiumSpoke;

    std::vector<Ref<WoFRewardEntry>> RewardsEntries;
    std::vector<Ref<Object>> spokes;
    std::vector<Ref<Image>> lights;
    float currentRotationInDegrees = 0;
    bool isFree = true;
};

} // namespace Kwy
