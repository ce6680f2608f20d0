#pragma once

#include "engine/Names.h"

namespace Kwy {

class CardsScroller;

// Lists of cards in two rows share these. They have only the cards of one page, which are filled
// again for each page.
constexpr int CARD_ROWS = 2;

// The cards in the order in which they are filled: column by column.
std::vector<Ref<Object>> ColumnByColumn(const CardsScroller& scroller);
// Turns to the page that the player has asked for; after the last one comes the first. Without a
// request it goes back to the first page. Gives the first entry of the page.
int TurnPage(CardsScroller& scroller, int entries, int& page);
// Fades all cards in. They slide to the right after a step forward, to the left after one back.
void SlideIn(const CardsScroller& scroller, int side);

} // namespace Kwy
