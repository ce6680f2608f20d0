#include "events/EventGoodsView.h"

#include "data/ClanTables.h"
#include "data/ItemDatabase.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"

namespace Kwy {

REGISTER_COMPONENT(EventGoodsView);

void EventGoodsView::Wire(Wiring& w) {
    WIRE(tiles);
}

void EventGoodsView::Show(const CyclistEventEtapeStaticData& stage) {
    std::size_t next = 0;
    const auto show = [&](int amount, const char* icon) {
        if (amount <= 0 || next >= tiles.size())
            return;
        Object& tile = *tiles[next++];
        tile.ById("icon")->Get<Image>()->sprite = Picture::Named(icon);
        tile.ById("amountLabel")->Get<Text>()->text = std::to_string(amount);
    };
    if (stage.PackReward.size() > 1 && !tiles.empty()) {
        Object& tile = *tiles[next++];
        SpriteLoader::LoadSprite(tile.ById("icon")->Get<Image>(), ShopPackItem::PACK_BUNDLE_NAME,
                                 stage.PackReward);
        tile.ById("amountLabel")->Get<Text>()->text = "1";
    }
    show(stage.SoftCurrencyReward, "icons/coin");
    show(stage.HardCurrencyReward, "icons/cash");
    show(stage.XpReward, "icons/level-star");
    show(stage.BikePartsReward, "icons/bike");
    show(stage.BoostersReward, "icons/upgrade");
    show(stage.SpinTokenRewards, "goods/spin-token");
    show(stage.StaminaReward, "icons/stamina");
    for (std::size_t i = 0; i < tiles.size(); ++i)
        tiles[i]->SetActive(i < next);
}

} // namespace Kwy
