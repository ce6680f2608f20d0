#include "engine/Wiring.h"
#include "player/LevelUpModalController.h"
#include "ui/AbstractScreen.h"
#include "ui/ModalManager.h"

namespace Kwy {

// What belongs to the player himself, filled as for somebody who has played for some weeks.
class GalleryPlayer : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        w.Action("LevelUp", &GalleryPlayer::LevelUp);
    }

private:
    void LevelUp() {
        const auto popup = ModalManager::Find<LevelUpModalController>("LevelUpModal");
        popup->PrepareToShow(16, {{"C_SOFT", 750}, {"C_HARD", 2}, {"TeamSlot_4", 1}}, {}, 16);
        popup->Open();
    }
};
REGISTER_COMPONENT(GalleryPlayer);

} // namespace Kwy
