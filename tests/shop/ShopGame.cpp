#include "shop/ShopGame.h"

#include "engine/Object.h"
#include "shop/packs/PackOpenModalController.h"
#include "shop/packs/ShopPackRewardCardView.h"

namespace Kwy {

bool ShopGame::HasOpenPack() {
    const auto popups = TheApp().FindAll<PackOpenModalController>();
    return !popups.empty() && popups.front()->IsStillOpen();
}

void ShopGame::TurnCards() {
    for (ShopPackRewardCardView* card : TheApp().FindAll<ShopPackRewardCardView>())
        if (!card->IsPressed()) {
            TapAt(card->object->ScreenPosition());
            Step(0.1);
        }
}

void ShopGame::ClaimPacks() {
    WaitUntil([this] { return HasOpenPack(); });
    for (int pages = 0; pages < 12 && HasOpenPack(); ++pages) {
        Step(0.5);
        TurnCards();
        Step(0.7);
        // Other popups below this one have a button with the same name.
        const Object& popup = *TheApp().FindAll<PackOpenModalController>().front()->object;
        const auto corners = popup.ById("confirmButton")->Corners();
        TapAt((corners[0] + corners[2]) / 2);
        Step(0.5);
    }
    EXPECT_FALSE(HasOpenPack());
}

} // namespace Kwy
