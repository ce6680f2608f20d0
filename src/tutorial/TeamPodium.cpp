#include "tutorial/TeamPodium.h"

#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/RiderPicture.h"
#include "engine/Wiring.h"
#include "player/PlayerStateData.h"
#include "team/CyclistCardView.h"
#include "team/RiderLook.h"
#include "team/TeamData.h"

namespace Kwy {

REGISTER_COMPONENT(TeamPodium);

constexpr float CARD_SECONDS = 0.3f, CARD_DELAY = 0.12f;

void TeamPodium::Wire(Wiring& w) {
    WIRE(cardTemplate, cards);
}

void TeamPodium::OnCreate() {
    for (const CyclistDataPtr& rider : PlayerState().TeamDataList.front()->Cyclists) {
        Object& place = cardTemplate.Make(*cards);
        auto& card = *place.Find<CyclistCardView>();
        card.BlockAnyActions = true;
        card.buildCard(rider);
        card.HideAllStates();
        card.ShowBottomLevelValue();
        place.Find<RiderPicture>()->pose.colors = ColorsOfOwnRider(*rider->StaticData);
        cardList.push_back(card.object);
    }
    HideCards();
}

void TeamPodium::HideCards() {
    for (const Ref<Object>& card : cardList)
        card->opacity = 0;
}

void TeamPodium::ShowCards() {
    for (std::size_t i = 0; i < cardList.size(); ++i)
        Tween::Opacity(*cardList[i], 1, CARD_SECONDS)
            .InRealTime()
            .From(0)
            .Delay(CARD_DELAY * float(i));
}

} // namespace Kwy
