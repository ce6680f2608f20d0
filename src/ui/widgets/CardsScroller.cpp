#include "ui/widgets/CardsScroller.h"

#include "base/Log.h"
#include "engine/Motion.h"
#include "engine/Widgets.h"
#include "runtime/SoundManager.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(CardsScroller);
REGISTER_COMPONENT(InfinityScroller);

namespace {

constexpr int PAGES = 3;
constexpr float SLIDE_SECONDS = 0.5f;
constexpr float STANDS_STILL = 0.1f;                  // pixels a frame
constexpr float SWIPE = 5;                            // pixels in the last movement
constexpr float recalculationSizeTrigger = 2;         // units
constexpr float WRAPS_ABOVE = 2, WRAPS_BELOW = -0.5f; // in sizes of the panel

} // namespace

void CardRows::Wire(Wiring& w) {
    WIRE(cardTemplate, parentPanel, parentArea);
    WIRE_OPTIONAL(spacing, scroll, rows, cols, cardsOnScreenHorizontal, cardsOnScreenVertical,
                  horizontal, vertical, snap, velocity);
}

Vector2 CardRows::CardSize() const {
    const Vector2 area = parentArea->Area().Size();
    return {spacing.x + area.x / float(std::max(1, cardsOnScreenHorizontal)),
            area.y / float(std::max(1, cardsOnScreenVertical)) - spacing.y};
}

void CardRows::MakeCards() {
    const Vector2 size = CardSize();
    cardWidth = size.x;
    cardHeight = size.y;
    for (int row = 0; row < rows; ++row) {
        std::vector<Ref<Object>>& lane = lanes.emplace_back();
        for (int column = 0; column < cols; ++column) {
            lane.push_back(&cardTemplate.Make(*parentPanel));
            cardObjects.push_back(lane.back());
        }
    }
}

void CardRows::CountPage(int direction) {
    currentSideScroll = direction;
    page = (page + direction + PAGES) % PAGES;
}

void CardRows::Drift() {
    if (velocity == Vector2{})
        return;
    for (const Ref<Object>& card : cardObjects)
        card->SetScreenPosition(card->ScreenPosition() + velocity);
    if (snap)
        return;
    if (std::abs(velocity.x) + std::abs(velocity.y) >= STANDS_STILL) {
        if (horizontal)
            for (std::vector<Ref<Object>>& lane : lanes)
                WrapAcross(lane);
        if (vertical)
            WrapUpright();
    }
    velocity = velocity * (1 - (scroll ? std::clamp(scroll->deceleration, 0.0f, 1.0f) : 1));
}

// A card that has left the view on one side comes back behind the last card on the other.
void CardRows::WrapAcross(std::vector<Ref<Object>>& lane) {
    const float width = parentPanel->Area().width, pixels = parentPanel->PixelsPerUnit();
    const auto isLeftOf = [](const Ref<Object>& a, const Ref<Object>& b) {
        return a->LocalPosition().x < b->LocalPosition().x;
    };
    for (std::size_t i = 0; i < lane.size(); ++i) {
        Object& card = *lane[velocity.x > 0 ? lane.size() - 1 - i : i];
        const float at = card.ScreenPosition().x / pixels;
        const auto [first, last] = std::minmax_element(lane.begin(), lane.end(), isLeftOf);
        if (velocity.x > 0 && at > WRAPS_ABOVE * width)
            card.SetLocalPosition(
                {(*first)->LocalPosition().x - cardWidth + spacing.x, card.LocalPosition().y});
        else if (velocity.x < 0 && at < WRAPS_BELOW * width)
            card.SetLocalPosition(
                {(*last)->LocalPosition().x + cardWidth + spacing.x, card.LocalPosition().y});
    }
}

// Whole rows move, since a single card would leave a gap.
void CardRows::WrapUpright() {
    const float height = parentPanel->Area().height, pixels = parentPanel->PixelsPerUnit();
    const auto heightOf = [](const std::vector<Ref<Object>>& lane) {
        return lane[lane.size() / 2]->LocalPosition().y;
    };
    for (std::vector<Ref<Object>>& lane : lanes) {
        const float at = lane[lane.size() / 2]->ScreenPosition().y / pixels;
        const bool leavesAbove = velocity.y > 0 && at > WRAPS_ABOVE * height;
        if (!leavesAbove && !(velocity.y < 0 && at < 0))
            continue;
        float end = heightOf(lane);
        for (const std::vector<Ref<Object>>& other : lanes)
            end = leavesAbove ? std::min(end, heightOf(other)) : std::max(end, heightOf(other));
        const float step = cardHeight + spacing.y;
        for (const Ref<Object>& card : lane)
            card->SetLocalPosition(
                {card->LocalPosition().x, leavesAbove ? end - step : end + step});
    }
}

void CardsScroller::Wire(Wiring& w) {
    CardRows::Wire(w);
    WIRE_OPTIONAL(nextButton, prevButton, rowSpacingPercent);
}

void CardsScroller::ForceStart() {
    if (wasStarted)
        return;
    wasStarted = true;
    MakeCards();
    const auto bind = [this](const Ref<Button>& button, bool front) {
        if (button)
            button->clicked.Add(Bind([this, front] {
                SoundManager::Instance().PlaySound("MENU_SELECT");
                snapPage(front);
            }));
    };
    bind(nextButton, false);
    bind(prevButton, true);
    resetPositions();
}

void CardsScroller::SetColumns(int count) {
    cols = cardsOnScreenHorizontal = count;
    if (!wasStarted)
        return;
    for (const Ref<Object>& card : cardObjects)
        card->DestroyNow();
    cardObjects.clear();
    lanes.clear();
    MakeCards();
    resetPositions();
}

// The first cards of a row stand around the panel's pivot, further ones to the right of them; the
// first row stands on it, all others hang below.
void CardsScroller::resetPositions() {
    const float middle = float(cardsOnScreenHorizontal) / 2 - 0.5f;
    for (std::size_t row = 0; row < lanes.size(); ++row)
        for (std::size_t column = 0; column < lanes[row].size(); ++column) {
            Object& card = *lanes[row][column];
            card.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
            card.SetPivot({card.GetPlace().pivot.x, 0});
            card.SetSize({cardWidth, cardHeight});
            card.SetLocalPosition({(cardWidth + spacing.x) * (float(column) - middle),
                                   -cardHeight * float(row) * rowSpacingPercent});
        }
    currentSideScroll = 0;
}

void CardsScroller::EnableControllers() {
    for (const Ref<Button>& button : {nextButton, prevButton})
        if (button)
            button->object->SetActive(true);
}

void CardsScroller::DisableControllers() {
    for (const Ref<Button>& button : {nextButton, prevButton})
        if (button)
            button->object->SetActive(false);
}

void CardsScroller::snapPage(bool front) {
    if (!snap || snapping || blockDrag)
        return;
    CountPage(front ? -1 : 1);
    changePageCallback();
}

void CardsScroller::OnUpdate() {
    Drift();
    const Vector2 size = CardSize();
    positionFixWorkaroundTimer -= RealFrameSeconds();
    if (std::abs(size.x - cardWidth) > recalculationSizeTrigger ||
        std::abs(size.y - cardHeight) > recalculationSizeTrigger ||
        positionFixWorkaroundTimer > 0) {
        cardWidth = size.x;
        cardHeight = size.y;
        resetPositions();
    }
}

void InfinityScroller::OnStart() {
    if (!scroll)
        Log::Info("InfinityScroller - HAVE NO SCROLL");
    if (snap)
        cols = PAGES * cardsOnScreenHorizontal;
    MakeCards();
    for (const std::vector<Ref<Object>>& lane : lanes)
        for (std::size_t column = 0; column < lane.size(); ++column)
            lane[column]->SetLocalPosition(
                {(cardWidth + spacing.x) * (float(column) - float(lane.size() / 2)),
                 lane[column]->LocalPosition().y});
    page = 1;
}

void InfinityScroller::OnUpdate() {
    Drift();
}

void InfinityScroller::snapPage(bool front) {
    snapping = true;
    const int direction = front ? -1 : 1, count = cardsOnScreenHorizontal;
    const float width = parentArea->Area().width;
    const int after = (page + 1) % PAGES;
    for (const std::vector<Ref<Object>>& lane : lanes) {
        Object& first = *lane[page * count];
        const float firstX = first.LocalPosition().x;
        for (int i = 0; i < int(lane.size()); ++i) {
            Object& card = *lane[i];
            const Vector2 at = card.LocalPosition();
            // The page that is out of view on one side moves to the other, where it is needed next.
            const bool goesRound = front ? i / count == after : at.x < firstX;
            if (goesRound) {
                const float gap = front ? spacing.x : 0;
                card.SetLocalPosition({at.x + 2 * width * float(direction) - gap, at.y});
                continue;
            }
            Tween slide =
                Tween::LocalPosition(card, {at.x - width * float(direction), at.y}, SLIDE_SECONDS)
                    .InRealTime();
            if (&lane == &lanes.front() && &card == &first)
                slide.OnEnd(Bind([this] { ableSnapping(); }));
        }
    }
    CountPage(direction);
    changePageCallback();
}

bool InfinityScroller::TakesDrags(Vector2 way) const {
    return (vertical && !snap) || std::abs(way.x) >= std::abs(way.y);
}

void InfinityScroller::OnBeginDrag(const Touch&) {
    SoundManager::Instance().PlaySound("MENU_SWIPE");
}

void InfinityScroller::OnDrag(const Touch& touch) {
    if (!snap)
        velocity = {horizontal ? touch.movement.x : velocity.x,
                    vertical ? touch.movement.y : velocity.y};
}

void InfinityScroller::OnEndDrag(const Touch& touch) {
    if (snap && !snapping && !blockDrag && std::abs(touch.movement.x) > SWIPE)
        snapPage(touch.movement.x > 0);
}

} // namespace Kwy
