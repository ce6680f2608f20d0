#include "ui/widgets/InfiniteScroll.h"

#include "engine/App.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(InfiniteVerticalScroll);
REGISTER_COMPONENT(InfiniteHorizontalScroll);

void InfiniteScroll::Wire(Wiring& w) {
    ScrollView::Wire(w);
    WIRE(templateItems);
    WIRE_OPTIONAL(initOnCreate, minItem, maxItem);
}

void InfiniteScroll::OnCreate() {
    if (initOnCreate)
        Init();
}

void InfiniteScroll::Init() {
    rows.Use(templateItems);
    Restart();
}

void InfiniteScroll::Restart() {
    fill.Stop();
    firstItem = 1;
    lastItem = 0;
    rows.Forget();
    RangeChanged();
    init = false;
    filling = true;
    if (IsActive())
        Start(fill, FillView());
}

// A list that was hidden before it was complete goes on where it was.
void InfiniteScroll::OnEnable() {
    if (filling && !fill.IsRunning())
        Start(fill, FillView());
}

Task InfiniteScroll::FillView() {
    Ref<Object> last = NewItemAtEnd();
    co_await NextFrame();
    co_await NextFrame();
    if (last)
        itemSize = GetDimension(last->Area().Size());
    const float view = GetDimension(object->Area().Size());
    for (float filled = itemSize; last && filled < view; filled += itemSize)
        last = NewItemAtEnd();
    filling = false;
    init = true;
}

Object* InfiniteScroll::NewItemAtEnd() {
    if (lastItem >= maxItem || rows.TemplateCount() == 0)
        return nullptr;
    Object& item = rows.AddAtEnd(*content, ++lastItem);
    RangeChanged();
    onCreateCallback(item, lastItem);
    return &item;
}

void InfiniteScroll::NewItemAtStart() {
    Object& item = rows.AddAtStart(*content, --firstItem);
    content->SetPosition(content->Position() + GetVector(itemSize));
    RangeChanged();
    onCreateCallback(item, firstItem);
}

void InfiniteScroll::DestroyItem(Object& item, bool isFirst) {
    if (isFirst) {
        rows.PutAwayFirst(item);
        content->SetPosition(content->Position() - GetVector(itemSize));
        ++firstItem;
    } else {
        rows.PutAwayLast(item);
        --lastItem;
    }
    RangeChanged();
}

// One row at most is made in a frame, and rows are put away only in frames that made none.
void InfiniteScroll::OnUpdate() {
    if (!init)
        return;
    const float border = ScreenBorder();
    float low = border / 2, high = border / 2;
    std::vector<Ref<Object>> pastStart, pastEnd;
    for (const auto& [item, pixels] : RecycledRows::InView(*content)) {
        const float at = FromLastEdge(pixels / object->PixelsPerUnit());
        low = std::min(low, at);
        high = std::max(high, at);
        if (at > border)
            pastStart.push_back(item);
        else if (at < 0)
            pastEnd.push_back(item);
    }
    if (lastItem < maxItem && low > itemSize) {
        NewItemAtEnd();
    } else if (minItem < firstItem && high < border - itemSize) {
        NewItemAtStart();
    } else {
        for (const Ref<Object>& item : pastStart)
            DestroyItem(*item, true);
        for (const Ref<Object>& item : pastEnd)
            DestroyItem(*item, false);
    }
}

// --- Directions

float InfiniteVerticalScroll::ScreenBorder() const {
    return App::Current().PictureSize().y / object->PixelsPerUnit();
}
void InfiniteVerticalScroll::SetMore(bool atStart, bool atEnd) {
    moreAtUpperRight = atStart;
    moreAtLowerLeft = atEnd;
}

float InfiniteHorizontalScroll::ScreenBorder() const {
    return App::Current().PictureSize().x / object->PixelsPerUnit();
}
void InfiniteHorizontalScroll::SetMore(bool atStart, bool atEnd) {
    moreAtLowerLeft = atStart;
    moreAtUpperRight = atEnd;
}

} // namespace Kwy
