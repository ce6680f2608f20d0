#pragma once

#include "engine/Names.h"

namespace Kwy {

class CardsScroller;

// What all lists of cards in two rows share. They hold the cards of one page, which are filled
// again with each step.
constexpr int CARD_ROWS = 2;

// The cards in the order in which entries fill them: column by column.
std::vector<Ref<Object>> ColumnByColumn(const CardsScroller& scroller);
// Takes the scroller's step, around the ends, or goes back to the first page when there is none.
// Gives the first entry of the page.
int TurnPage(CardsScroller& scroller, int entries, int& page);
// Fades all cards in, from the side to which the step leads.
void SlideIn(const CardsScroller& scroller, int side);

} // namespace Kwy
