#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy {

struct BikePartsEventStaticData;
struct EventStaticDataWithPackRewards;

// One of the packs that an event offers: its picture, the points that it takes, and how near the
// player has come.
class PackEventPackView : public Component {
public:
    struct Pack {
        std::string nameId, image, bundle; // none of them: what is shown stays
        int points = 0;
        bool highlight = false, deactivate = false; // the one that is reached; one below it
        float reach = 0, previousReach = 0;         // shares of the bar, which grows to the first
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

// All packs of an event in their order. The highest that is reached shines, those below it are
// grey, and the next one shows how much is missing.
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
    Callback<void(int)> preview;                 // what is in the pack of that index
};

} // namespace Kwy
