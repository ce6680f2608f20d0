#include "clans/events/ClanEventPacks.h"

#include "base/Numbers.h"
#include "clans/ClanPacks.h"
#include "clans/ClanWidgets.h"
#include "data/ClanTables.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/Widgets.h"
#include "shop/packs/BuyShopPackModalController.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ClanEventPacks);

constexpr double SECONDS_BEFORE_FILLING = 0.6;
constexpr float SECONDS_TO_FILL = 1, SECONDS_TO_HIDE = 0.5f;

void ClanEventPacks::Wire(Wiring& w) {
    WIRE(nextTile, nextPack, nextPackName, nextPoints, nextNeeded, nextBar, laterTiers);
}

void ClanEventPacks::Setup(const ClanEventData& event) {
    tiers = TiersOf(*event.StaticData());
    points = event.CurrentPointsThisEventWholeClan;
    if (IsActive())
        ShowNewPoints();
}

void ClanEventPacks::ShowNewPoints() {
    if (tiers.empty() || (filling.IsRunning() && points == shownPoints))
        return;
    const int from = std::min(*ClanEventData::PreviousPointsThisEventWholeClan, points);
    *ClanEventData::PreviousPointsThisEventWholeClan = shownPoints = points;
    Start(filling, Fill(from, points));
}

// If the clan has won packs meanwhile, each fills up and disappears, and the next one takes its
// place.
Task ClanEventPacks::Fill(int from, int to) {
    const std::size_t last = tiers.size() - 1;
    std::size_t tier = 0;
    const auto needed = [&] { return std::max(1, tiers[tier].PointsNeededToGetReward); };
    while (tier < last && from >= needed())
        ++tier;
    ShowTier(tier);
    float start = float(from) / float(needed());
    ShowPoints(from, start);
    while (from < to) {
        co_await Seconds(SECONDS_BEFORE_FILLING);
        const int until = tier < last ? std::min(to, needed()) : to;
        const float end = float(until) / float(needed());
        for (float passed = 0; passed < SECONDS_TO_FILL; passed += FrameSeconds()) {
            const float share = passed / SECONDS_TO_FILL;
            ShowPoints(from + int(float(until - from) * share), Mix(start, end, share));
            co_await NextFrame();
        }
        ShowPoints(until, end);
        if (tier == last || until < needed())
            co_return;
        Tween::Scale(*nextTile->object, 0, SECONDS_TO_HIDE);
        co_await Seconds(SECONDS_TO_HIDE);
        from = until;
        start = 0;
        ShowTier(++tier);
        ShowPoints(from, from < to ? start : float(from) / float(needed()));
    }
}

void ClanEventPacks::ShowTier(std::size_t next) {
    Tween::StopAll(*nextTile->object);
    nextTile->object->SetScale(1);
    const PackRewardStaticData& tier = tiers[next];
    ShowPack(nextPack, tier.RewardPackName);
    nextPackName->text = PackName(tier.RewardPackName);
    nextNeeded->text = "/ " + GroupedText(tier.PointsNeededToGetReward) + " " + Localized("ID_PTS");
    const auto preview = [this](const PackRewardStaticData& reward) {
        return Bind([name = reward.RewardPackName] { BuyShopPackModalController::Preview(name); });
    };
    nextTile->clicked = preview(tier);
    for (std::size_t i = 0; i < laterTiers.size(); ++i) {
        const std::size_t number = next + 1 + i;
        Object& tile = *laterTiers[i];
        tile.SetActive(number < tiers.size());
        if (number >= tiers.size())
            continue;
        const PackRewardStaticData& later = tiers[number];
        ShowPack(&Part<Image>(tile, "pack"), later.RewardPackName);
        Part<Text>(tile, "name").text = PackName(later.RewardPackName);
        Part<Text>(tile, "needed").text =
            GroupedText(later.PointsNeededToGetReward) + " " + Localized("ID_PTS");
        tile.Get<Button>()->clicked = preview(later);
    }
}

void ClanEventPacks::ShowPoints(int amount, float share) {
    nextPoints->text = std::to_string(amount);
    nextBar->fill = std::clamp(share, 0.0f, 1.0f);
}

} // namespace Kwy
