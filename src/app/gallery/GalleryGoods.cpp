#include "data/ItemDatabase.h"
#include "data/PromotionTables.h"
#include "engine/Wiring.h"
#include "shop/offers/PromotionContents.h"
#include "shop/offers/PromotionData.h"
#include "ui/AbstractScreen.h"

namespace Kwy {

namespace {

// An offer that is in no table: cash and boosters, with many other things.
struct RichOffer : PromotionData {
    PromotionStaticData row;

    RichOffer() {
        row.HardCurrencyToGive = 150;
        row.AdditionalSoftCurrencyToGive = 2500;
        row.AdditionalSpinTokensAmountToGive = 3;
        row.AdditionalStaminaToGive = 10;
        using enum BoosterType;
        BoostersSpecialData = {{BOOSTER_TYPE_2_TEAM_MORALE, 4},
                               {BOOSTER_TYPE_4_DANCER, 2},
                               {BOOSTER_TYPE_7_FLAT_TIRE, 3}};
        for (int type = 1; type <= 4; ++type)
            AdditionalBikePartsSpecialData.push_back({MakePart(type), type});
    }
    const PromotionStaticData* GetStaticData() const override { return &row; }

    static std::shared_ptr<const BikePartItem> MakePart(int type) {
        auto item = std::make_shared<Larkvane::Orbitune::Entities::Item>();
        item->Properties = Value::Object({{"t", type}, {"r", type}, {"q", 1 + type % 3}});
        return std::make_shared<BikePartItem>(item);
    }
};

} // namespace

// How offers show their contents: one picture for each kind of thing, or for each thing.
class GalleryGoods : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(offer, bikeParts, boosters);
    }
    void OnStart() override {
        const RichOffer goods;
        offer->Show(goods);
        bikeParts->Setup(goods, true);
        boosters->Setup(goods.BoostersSpecialData);
    }

private:
    Ref<PromotionContents> offer;
    Ref<CombinedPromotionPopupBike> bikeParts;
    Ref<CombinedPromotionPopupBoosters> boosters;
};
REGISTER_COMPONENT(GalleryGoods);

} // namespace Kwy
