#include "camp/CampServices.h"
#include "camp/PurchasePopup.h"
#include "engine/Wiring.h"
#include "player/LevelUpModalController.h"
#include "ui/AbstractScreen.h"
#include "ui/ModalManager.h"

namespace Kwy {

// Parts that show the player himself, filled as if he had played for some weeks.
class GalleryPlayer : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        w.Action("LevelUp", &GalleryPlayer::LevelUp);
        w.Action("HireBuilder", &GalleryPlayer::HireBuilder);
    }

private:
    void LevelUp() {
        const auto popup = ModalManager::Find<LevelUpModalController>();
        popup->PrepareToShow(16, {{"C_SOFT", 750}, {"C_HARD", 2}, {"TeamSlot_4", 1}}, {}, 16);
        popup->Open();
    }

    // Offers a builder whom the catalogue does not sell yet.
    void HireBuilder() {
        using namespace CampBuilder;
        AddServices();
        auto builder = std::make_shared<Larkvane::Orbitune::Entities::Item>();
        builder->Properties = Value::Object({{"locId", "ID_CAMP_WORKER_1"},
                                             {"descLocId", "ID_CAMP_WORKER_DESC"},
                                             {"visual", "worker_1"},
                                             {"visualBundle", "campbuilder-gfx"}});
        builder->Content.emplace().Price = {{{"C_HARD", 100}}};
        PurchasePopupMaster::Show({{}, std::make_shared<Modules::InventoryItem>(builder)});
    }
};
REGISTER_COMPONENT(GalleryPlayer);

} // namespace Kwy
