#pragma once

#include "clans/events/ClanEventHistoryData.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The packs that a clan can win in its event: the next one with a bar that fills while he looks on,
// and those after it. A tap tells what a pack can hold.
class ClanEventPacks : public Component {
public:
    void Setup(const ClanEventData& event);

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override { ShowNewPoints(); }

private:
    void ShowNewPoints();
    Task Fill(int from, int to); // the points of the clan
    void ShowTier(std::size_t next);
    void ShowPoints(int amount, float share);

    Ref<Button> nextTile;
    Ref<Image> nextPack, nextBar;
    Ref<Text> nextPackName, nextPoints, nextNeeded;
    std::vector<Ref<Object>> laterTiers;

    std::vector<PackRewardStaticData> tiers;
    int points = 0;       // of the clan
    int shownPoints = -1; // that the bar stands at, or fills up to
    TaskHandle filling;
};

} // namespace Kwy
