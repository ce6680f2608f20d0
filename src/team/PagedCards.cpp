#include "team/PagedCards.h"

#include "engine/Motion.h"
#include "engine/Object.h"
#include "ui/widgets/CardsScroller.h"

#include <algorithm>

namespace Kwy {

constexpr float SLIDE = 100, SLIDE_SECONDS = 0.7f, FADE_SECONDS = 0.3f;

std::vector<Ref<Object>> ColumnByColumn(const CardsScroller& scroller) {
    const std::size_t half = scroller.cardObjects.size() / CARD_ROWS;
    std::vector<Ref<Object>> cards;
    for (std::size_t i = 0; i < half; ++i) {
        cards.push_back(scroller.cardObjects[i]);
        cards.push_back(scroller.cardObjects[i + half]);
    }
    return cards;
}

int TurnPage(CardsScroller& scroller, int entries, int& page) {
    const int perPage = CARD_ROWS * scroller.cardsOnScreenHorizontal;
    const int pages = (entries + perPage - 1) / perPage;
    pages < 2 ? scroller.DisableControllers() : scroller.EnableControllers();
    if (scroller.currentSideScroll == 0) {
        scroller.resetPositions();
        page = 0;
    } else {
        page += scroller.currentSideScroll;
        page = page < 0 ? std::max(0, pages - 1) : page >= pages ? 0 : page;
    }
    return page * perPage;
}

void SlideIn(const CardsScroller& scroller, int side) {
    for (const Ref<Object>& card : scroller.cardObjects) {
        Tween::CompleteAll(*card);
        Tween::Opacity(*card, 1, FADE_SECONDS).InRealTime().From(0);
        const Vector2 place = card->LocalPosition();
        Tween::LocalPosition(*card, place, SLIDE_SECONDS)
            .InRealTime()
            .From(place - Vector2{float(side) * SLIDE, 0});
    }
}

} // namespace Kwy
