#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy {

struct BikePartsEventStaticData;
struct EventStaticDataWithPackRewards;

// One of the packs of an event: its picture, the points for it, and the player's progress.
class PackEventPackView : public Component {
public:
    struct Pack {
        std::string nameId, image, bundle; // if one is empty, the shown ones stay
        int points = 0;
        bool highlight = false, deactivate = false; // the best one reached; a lower one
        float reach = 0, previousReach = 0; // shares of the bar, which grows from the second
    };
    void Setup(const Pack& pack);
    void HideProgressBar();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> packNameLabel, pointsLabel;
    Ref<Image> packImage, pointsRangeImage;
    Ref<Object> glowAnimation, highlightImage;
    float fillAmountToStart = 0, fillAmountToSet = 0, fillTimer = 0;
};

// All packs of an event in their order. The best one that the player has reached glows, lower ones
// are grey, and the next one has a bar with his progress.
class PackEventPacksView : public Component {
public:
    void Setup(const EventStaticDataWithPackRewards* event, int score);
    void Setup(const BikePartsEventStaticData* event, int score, int previousScore);

protected:
    void Wire(Wiring& w) override;

private:
    void Show(std::vector<PackEventPackView::Pack> packs, int score, int previousScore);
    void PackTapped(std::string index);

    Ref<Text> pointsLabel;
    std::vector<Ref<PackEventPackView>> rewards; // from the lowest tier on
    Callback<void(int)> preview;                 // opens the contents of the pack with that index
};

} // namespace Kwy
