#include "events/PackEventPacksView.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "data/EventTables.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "ui/ScreenManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(PackEventPackView);
REGISTER_COMPONENT(PackEventPacksView);

constexpr float FILL_TIME = 2; // seconds

// --- One pack

void PackEventPackView::Wire(Wiring& w) {
    WIRE(packNameLabel, packImage);
    WIRE_OPTIONAL(pointsLabel, pointsRangeImage, glowAnimation, highlightImage);
}

void PackEventPackView::Setup(const Pack& pack) {
    if (!pack.nameId.empty() && !pack.image.empty() && !pack.bundle.empty()) {
        packNameLabel->text = Localized(pack.nameId);
        SpriteLoader::LoadSprite(packImage, pack.bundle, pack.image);
    }
    packImage->look = pack.deactivate ? Tint::GREY : Tint::PLAIN;
    for (const Ref<Object>& shine : {glowAnimation, highlightImage})
        if (shine)
            shine->SetActive(pack.highlight);
    if (pointsLabel)
        pointsLabel->text = std::to_string(pack.points) + " " + Localized("ID_PTS");
    fillAmountToStart = pack.previousReach;
    fillAmountToSet = pack.reach;
    fillTimer = pack.previousReach < pack.reach ? FILL_TIME : 0;
    if (pointsRangeImage)
        pointsRangeImage->fill = pack.previousReach;
}

void PackEventPackView::HideProgressBar() {
    fillAmountToStart = fillAmountToSet = fillTimer = 0;
    if (pointsRangeImage)
        pointsRangeImage->fill = 0;
}

void PackEventPackView::OnUpdate() {
    if (fillTimer <= 0)
        return;
    fillTimer = std::max(0.0f, fillTimer - FrameSeconds());
    if (pointsRangeImage)
        pointsRangeImage->fill = Mix(fillAmountToStart, fillAmountToSet, 1 - fillTimer / FILL_TIME);
}

// --- The row of packs

void PackEventPacksView::Wire(Wiring& w) {
    WIRE_OPTIONAL(pointsLabel);
    WIRE(rewards);
    w.Action("PackTapped", &PackEventPacksView::PackTapped);
}

void PackEventPacksView::Setup(const EventStaticDataWithPackRewards* event, int score) {
    if (!event) {
        Log::Error("PackEventPacksView::Setup - staticData is null!");
        return;
    }
    std::vector<PackEventPackView::Pack> packs;
    std::vector<std::string> names;
    for (int tier = 0; const PackRewardStaticData* reward = event->GetPackReward(tier); ++tier) {
        const auto item = ItemDatabase::Instance().FindShopPack(reward->RewardPackName);
        names.push_back(reward->RewardPackName);
        packs.push_back(item
                            ? PackEventPackView::Pack{item->NameLocId, item->PackImageName,
                                                      ShopPackItem::PACK_BUNDLE_NAME,
                                                      reward->PointsNeededToGetReward}
                            : PackEventPackView::Pack{"", "", "", reward->PointsNeededToGetReward});
    }
    preview = Bind(
        [names](int index) { BuyShopPackModalController::Preview(names[std::size_t(index)]); });
    Show(std::move(packs), score, score);
}

void PackEventPacksView::Setup(const BikePartsEventStaticData* event, int score,
                               int previousScore) {
    if (!event) {
        Log::Error("BikePartsEventPacksView::Setup - staticData is null!");
        return;
    }
    std::vector<PackEventPackView::Pack> packs;
    std::vector<BikePartsRewardStaticData> tiers;
    for (int tier = 0; const BikePartsRewardStaticData* reward = event->GetPackReward(tier);
         ++tier) {
        tiers.push_back(*reward);
        const BikePartsPackPtr& pack = reward->RewardPack;
        packs.push_back(
            pack ? PackEventPackView::Pack{pack->PackId, pack->ImageName, pack->ImageBundleName,
                                           reward->PointsNeededToGetReward}
                 : PackEventPackView::Pack{"", "", "", reward->PointsNeededToGetReward});
    }
    preview = Bind([tiers](int index) {
        const BikePartsRewardStaticData& tier = tiers[std::size_t(index)];
        const auto screens = ScreenManager::Instance();
        if (const auto popup = screens ? screens->BuyShopPackModal() : nullptr) {
            popup->setDataForBikePartsPack(tier.RewardPack ? tier.RewardPack->BikePartsAmount : 0,
                                           tier.SoftReward, tier.HardReward, true);
            popup->Open();
        }
    });
    Show(std::move(packs), score, previousScore);
}

void PackEventPacksView::Show(std::vector<PackEventPackView::Pack> packs, int score,
                              int previousScore) {
    if (pointsLabel && !packs.empty())
        pointsLabel->text = Localized("ID_PACK_EVENT_YOUR_POINTS",
                                      {"<color=sun>" + std::to_string(score) + "</color>",
                                       std::to_string(packs.back().points)});
    bool isReached = false;
    for (std::size_t tier = std::min(packs.size(), rewards.size()); tier > 0; --tier) {
        PackEventPackView::Pack& pack = packs[tier - 1];
        const auto reach = [&pack](int points) {
            return pack.points > 0 ? std::clamp(float(points) / float(pack.points), 0.0f, 1.0f) : 1;
        };
        pack.deactivate = isReached;
        pack.highlight = !isReached && score >= pack.points;
        pack.reach = reach(score);
        pack.previousReach = reach(previousScore);
        isReached = isReached || pack.highlight;
        rewards[tier - 1]->Setup(pack);
        // Only the first pack that he has not reached shows his progress.
        if (!isReached && tier < rewards.size())
            rewards[tier]->HideProgressBar();
    }
}

void PackEventPacksView::PackTapped(std::string index) {
    if (const auto number = TryParseInt(index))
        preview(*number);
}

} // namespace Kwy
