#include "clans/ClanMembership.h"
#include "clans/ClanSystem.h"
#include "clans/market/ClanMarketController.h"
#include "data/ItemDatabase.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "team/BikeManagementController.h"

namespace Kwy {

namespace {

// A button on the page of a bike's parts: members of a clan can ask for the missing part.
class AskClanForPart : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(askClanButton, ownedTrack, purchasePartsCount); }
    void OnCreate() override {
        askClanButton->clicked = Bind([this] { OpenMarket(); });
    }
    // The button takes its room from the bar beside it.
    void OnEnable() override {
        constexpr float ROOM = 120;
        const bool isMember = ClanMembership::IsMember();
        if (askClanButton->object->IsSwitchedOn() == isMember)
            return;
        askClanButton->object->SetActive(isMember);
        const float change = isMember ? -ROOM : ROOM;
        ownedTrack->SetSize(ownedTrack->Size() + Vector2{change, 0});
        purchasePartsCount->SetPosition(purchasePartsCount->Position() + Vector2{change, 0});
    }

private:
    void OpenMarket() {
        const auto* bike = object->FindAbove<BikeManagementController>();
        const auto part = bike ? bike->NeededPart() : nullptr;
        const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
        if (!part || !menu)
            return;
        *highlightedClanPart = HighlightedPart{part->Type, part->Rarity, part->Quality};
        ClanSystem::LoadView(ClanView::Market);
        menu->GoTo(KWYScreenManager::ClanScreen);
    }

    Ref<Button> askClanButton;
    Ref<Object> ownedTrack, purchasePartsCount;
};
REGISTER_COMPONENT(AskClanForPart);

} // namespace

} // namespace Kwy
