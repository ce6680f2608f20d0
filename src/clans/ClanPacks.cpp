#include "clans/ClanPacks.h"

#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "online/SpriteLoader.h"
#include "rewards/RewardsService.h"
#include "runtime/ServiceLocator.h"

namespace Kwy {

void ShowPack(const Ref<Image>& image, const std::string& packNameId) {
    if (const auto pack = ItemDatabase::Instance().FindShopPack(packNameId))
        SpriteLoader::LoadSprite(image, "iap-packs-gfx", pack->PackImageName);
}

std::string PackName(const std::string& packNameId) {
    return packNameId.empty() ? "" : Localized(packNameId);
}

void GiveClanPack(const std::string& packNameId, const std::string& claim,
                  const std::string& source) {
    MixedReward reward;
    reward.packName = packNameId;
    reward.analyticEventType = source;
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(reward, {}, {}, claim);
}

} // namespace Kwy
