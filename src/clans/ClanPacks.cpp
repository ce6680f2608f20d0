#include "clans/ClanPacks.h"

#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "integration/SpriteLoader.h"
#include "rewards/GrantRewards.h"
#include "shop/packs/PacksController.h"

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
    GrantRewards({0, 0, 0, packNameId}, claim,
                 App::Current().Runner().Bind([source](std::vector<BikePartItemReward>) {
                     PacksController::OpenWaitingPacks(source);
                 }));
}

} // namespace Kwy
