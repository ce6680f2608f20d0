#include "career/HistoryIAPCardView.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "ui/AbstractScreen.h"

#include <fmt/format.h>

namespace Kwy {
namespace {

// Cards of races that the player has bought, can buy, or will be able to buy.
class GalleryRaces : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(cards, tapped);
    }

    void OnStart() override {
        struct Offer {
            const char *name, *picture, *logo, *price;
            bool bought;
        };
        int id = 0;
        for (const Offer& offer :
             {Offer{"Grand Tour 1956", "box_velmarre", "logo_velmarre", "", true},
              Offer{"Winter Crown", "box_ostrana", "logo_ostrana", "€ 3.99", false},
              Offer{"Lakes by Night", "box_brenzia", "", "", false}}) {
            const auto race = std::make_shared<CompetitionStaticData>();
            race->CompetitionId = ++id;
            race->IsActive = true;
            race->Name = offer.name;
            race->BoxImageName = offer.picture;
            race->LogoImageName = offer.logo;
            race->LogoImageAssetBundle = "logos-default-gfx";
            Template::Named("HistoryIAPCard")
                .Make(*cards)
                .Get<HistoryIAPCardView>()
                ->BuildCard(std::make_shared<CompetitionStateData>(1, race),
                            Bind([this](int race, bool isLocked) {
                                tapped->text =
                                    fmt::format("Race {}, {}", race, isLocked ? "locked" : "open");
                            }),
                            offer.bought, offer.price);
        }
    }

private:
    Ref<Object> cards;
    Ref<Text> tapped;
};
REGISTER_COMPONENT(GalleryRaces);

} // namespace
} // namespace Kwy
