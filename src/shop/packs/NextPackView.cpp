#include "shop/packs/NextPackView.h"

#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "shop/packs/PackRules.h"
#include "team/Wording.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(NextPackView);

void NextPackView::Wire(Wiring& w) {
    WIRE(nameLabel, ownedLabel, whatLabel, picture, rarity, ownedBar);
}

void NextPackView::Show(const std::shared_ptr<const ShopPackItem>& pack) {
    object->SetActive(pack != nullptr);
    if (!pack)
        return;
    const auto wanted = LeagueCategory(pack->RequiredLeagueOfOwnedCyclistsToSeePack);
    const int owned = CountOwned(wanted, pack->IsBikePack);
    const int needed = int(pack->RequiredAmountOfOwnedCyclistsToSeePack);
    nameLabel->text = Localized(pack->NameLocId);
    SpriteLoader::LoadSprite(picture, ShopPackItem::PACK_BUNDLE_NAME, pack->PackImageName);
    rarity->sprite = Picture::Named(RarityIcon(wanted));
    ownedLabel->text = fmt::format("{} / {}", owned, needed);
    ownedBar->SetActive(owned > 0); // an empty bar would still show its round ends
    ownedBar->SetAnchors({0, 0}, {float(owned) / float(needed), 1});
    whatLabel->text = Localized(pack->IsBikePack ? "ID_SHOP_NEEDS_BIKES" : "ID_SHOP_NEEDS_RIDERS");
}

} // namespace Kwy
