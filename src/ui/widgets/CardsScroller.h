#pragma once

#include "engine/Component.h"
#include "engine/Input.h"
#include "engine/Names.h"

namespace Kwy {

// Rows of equal cards, all made from one template. Their owner fills them with data.
class CardRows : public Component {
public:
    // Settings of the scene. Sizes are units.
    Template cardTemplate;
    Ref<Object> parentPanel; // of the cards
    Ref<Object> parentArea;  // what is in view; its size gives that of the cards
    Vector2 spacing;
    Ref<ScrollView> scroll; // only its deceleration is read
    int rows = 1, cols = 10;
    int cardsOnScreenHorizontal = 4, cardsOnScreenVertical = 4;
    bool horizontal = true, vertical = true;
    bool snap = false; // page by page; else the cards drift with `velocity`

    // The present state.
    std::vector<Ref<Object>> cardObjects; // all, row after row
    std::vector<std::vector<Ref<Object>>> lanes;
    float cardWidth = 0, cardHeight = 0;
    Vector2 velocity; // pixels a frame
    int page = 0;     // 0 to 2
    bool snapping = false;
    bool blockDrag = false;
    int currentSideScroll = 0; // the way of the last step: 1 forward, -1 back, 0 after a layout

    Callback<> changePageCallback;

    void ableSnapping() { snapping = false; }

protected:
    void Wire(Wiring& w) override;
    void MakeCards();
    Vector2 CardSize() const; // as the area is now
    void CountPage(int direction);
    void Drift(); // by one frame

private:
    void WrapAcross(std::vector<Ref<Object>>& lane);
    void WrapUpright();
};

// A page of cards with a button to the next and to the previous one. The cards stay where they are:
// on each step the owner reads `currentSideScroll` and fills them again.
class CardsScroller : public CardRows {
public:
    Ref<Button> nextButton, prevButton;
    bool wasStarted = false;
    float rowSpacingPercent = 1;          // of a card's height, from row to row
    float positionFixWorkaroundTimer = 3; // seconds in which each frame lays the cards out

    void ForceStart(); // makes the cards now, for owners that cannot wait for the start hook
    void SetColumns(int count); // on the screen, and no more; makes all cards again
    void resetPositions();
    void EnableControllers();
    void DisableControllers();
    void snapPage(bool front); // a page back if `front`, else a page on

protected:
    void Wire(Wiring& w) override;
    void OnStart() override { ForceStart(); }
    void OnUpdate() override;
};

// Three pages of cards in a ring: a swipe slides to the next one, and the page that leaves on one
// side comes back on the other.
class InfinityScroller : public CardRows, public TouchTarget {
public:
    void snapPage(bool front); // the same; the caller looks at `snapping` first

    bool TakesDrags(Vector2 way) const override;
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;

protected:
    void OnStart() override;
    void OnUpdate() override;
};

} // namespace Kwy
