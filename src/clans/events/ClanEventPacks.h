#pragma once

#include "clans/events/ClanEventHistoryData.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The packs that a clan can win in its event: the next one with a bar that fills up to the present
// points, and the later ones. A tap shows the contents of a pack.
class ClanEventPacks : public Component {
public:
    void Setup(const ClanEventData& event);

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override { ShowNewPoints(); }

private:
    void ShowNewPoints();
    Task Fill(int from, int to); // the clan's points
    void ShowTier(std::size_t next);
    void ShowPoints(int amount, float share);

    Ref<Button> nextTile;
    Ref<Image> nextPack, nextBar;
    Ref<Text> nextPackName, nextPoints, nextNeeded;
    std::vector<Ref<Object>> laterTiers;

    std::vector<PackRewardStaticData> tiers;
    int points = 0;       // the clan's points
    int shownPoints = -1; // the points that the bar shows, or will show
    TaskHandle filling;
};

} // namespace Kwy
