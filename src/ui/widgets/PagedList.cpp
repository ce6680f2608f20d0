#include "ui/widgets/PagedList.h"

#include "base/Find.h"
#include "base/Log.h"
#include "engine/App.h"

#include <algorithm>
#include <limits>

namespace Larkvane::UI {

using namespace Kwy;

static const bool registeredInfiniteVerticalScroll =
    (RegisterComponent("UI.InfiniteVerticalScroll",
                       []() -> std::unique_ptr<Component> {
                           return std::make_unique<UI::InfiniteVerticalScroll>();
                       }),
     true);
REGISTER_COMPONENT(DynamicScrollerController);
REGISTER_COMPONENT(ScrollAtTheBeginning);

namespace {

// How far beyond the screen rows are made and put away, in its heights.
constexpr float OUT_SCREEN_OFFSET_ELEMENT_CREATION = 0.5f;
constexpr float OUT_SCREEN_OFFSET_ELEMENT_DESTRUCTION = 1;
constexpr int NOT_KNOWN = std::numeric_limits<int>::max();

} // namespace

// --- The rows

void UI::InfiniteScroll::Wire(Wiring& w) {
    ScrollView::Wire(w);
    WIRE(templateItems);
}

void UI::InfiniteScroll::Init(OnNewElementCreated onNewElementCreated, int minElementNumber,
                              int maxElementNumber, OnListInitialized onListInitialized,
                              bool fromTheEnd) {
    if (initialized)
        return Clean();
    if (initializing)
        return Log::Warning("The InfiniteScroll is already being initialized!");
    if (!object->IsActive())
        return Log::Warning("The InfiniteScroll can't be initialized while it is inactive");
    reversed = fromTheEnd;
    onCreateCallback = std::move(onNewElementCreated);
    onListInitializedCallback = std::move(onListInitialized);
    minItem = minElementNumber;
    maxItem = maxElementNumber;
    firstItem = lastItem = reversed ? maxItem : minItem;
    rows.Use(templateItems);
    RangeChanged();
    initializing = true;
    Start(fill, SetInitialItems());
}

Task UI::InfiniteScroll::SetInitialItems() {
    const auto next = [this] { return Ref<Object>(reversed ? NewItemAtStart() : NewItemAtEnd()); };
    const float view = object->Area().height;
    float filled = 0;
    while (filled < view) {
        const Ref<Object> last = next();
        if (!last)
            break;
        filled += GetSize(*last);
    }
    co_await NextFrame();
    co_await NextFrame();
    paused = false;
    initialized = true;
    initializing = false;
    onListInitializedCallback(rows.TemplateCount() + int(content->Children().size()));
}

void UI::InfiniteScroll::SetElementRange(int minElementNumber, int maxElementNumber) {
    minItem = minElementNumber;
    maxItem = maxElementNumber;
    RangeChanged();
}

void UI::InfiniteScroll::RangeChanged() {
    moreAtUpperRight = firstItem > minItem;
    moreAtLowerLeft = lastItem <= maxItem;
}

Object* UI::InfiniteScroll::NewItemAtEnd() {
    if (lastItem > maxItem || rows.TemplateCount() == 0)
        return nullptr;
    Object& item = rows.AddAtEnd(*content, lastItem++);
    RangeChanged();
    ShowElement(item, lastItem - 1, true);
    return &item;
}

// The content moves by what has been added, so that the rows in view keep their place.
Object* UI::InfiniteScroll::NewItemAtStart() {
    if (firstItem <= minItem || rows.TemplateCount() == 0)
        return nullptr;
    Object& item = rows.AddAtStart(*content, --firstItem);
    content->SetPosition(content->Position() + GetVector(GetSize(item)));
    RangeChanged();
    ShowElement(item, firstItem, false);
    return &item;
}

void UI::InfiniteScroll::ShowElement(Object& item, int number, bool atTheEnd) {
    BScrollElementView* view = item.Get<BScrollElementView>();
    if (!view)
        return Log::Error("The default elements on the InfiniteScroll doesn't have the component "
                          "Larkvane.UI.BScrollElementView attached!");
    Container(*view);
    onCreateCallback(*view, number, atTheEnd);
}

void UI::InfiniteScroll::DestroyItem(Object& item, bool isFirst) {
    if (isFirst) {
        content->SetPosition(content->Position() - GetVector(GetSize(item)));
        rows.PutAwayFirst(item);
        ++firstItem;
    } else {
        rows.PutAwayLast(item);
        --lastItem;
    }
    RangeChanged();
}

// One row at most is made in a frame, and rows are put away only in frames that made none.
void UI::InfiniteScroll::OnLateUpdate() {
    ScrollView::OnLateUpdate();
    if (paused || !initialized)
        return;
    const float screen = ScreenBorder();
    float lowest = std::numeric_limits<float>::max(), highest = -lowest;
    std::vector<Ref<Object>> farAbove, farBelow;
    for (const auto& [item, pixels] : RecycledRows::InView(*content)) {
        const float at = GetDimension(pixels);
        lowest = std::min(lowest, at);
        highest = std::max(highest, at);
        if (at > (1 + OUT_SCREEN_OFFSET_ELEMENT_DESTRUCTION) * screen)
            farAbove.push_back(item);
        else if (at < -OUT_SCREEN_OFFSET_ELEMENT_DESTRUCTION * screen)
            farBelow.push_back(item);
    }
    if (maxItem >= lastItem && lowest > -OUT_SCREEN_OFFSET_ELEMENT_CREATION * screen) {
        NewItemAtEnd();
        return;
    }
    if (minItem < firstItem && highest < (1 + OUT_SCREEN_OFFSET_ELEMENT_CREATION) * screen) {
        NewItemAtStart();
        return;
    }
    if (std::exchange(scrollToTheListEdge, false))
        reversed ? ScrollToEnd() : ScrollToBegin();
    for (const Ref<Object>& item : farAbove)
        DestroyItem(*item, true);
    for (const Ref<Object>& item : farBelow)
        DestroyItem(*item, false);
}

// A list that is hidden before it is complete loses its rows and waits for another Init.
void UI::InfiniteScroll::OnDisable() {
    ScrollView::OnDisable();
    if (initializing)
        Clean();
}

void UI::InfiniteScroll::Clean() {
    fill.Stop();
    firstItem = lastItem = 0;
    rows.DestroyAll();
    initialized = initializing = false;
    moreAtUpperRight = moreAtLowerLeft = false;
}

void UI::InfiniteScroll::Clear() {
    Clean();
    onCreateCallback = {};
}

float UI::InfiniteVerticalScroll::GetSize(const Object& item) const {
    const LayoutGroup* column = content->Get<LayoutGroup>();
    return item.Size().y + (column ? column->spacing : 0);
}
float UI::InfiniteVerticalScroll::ScreenBorder() const {
    return App::Current().PictureSize().y;
}

// --- The data

void DynamicScrollerController::Wire(Wiring& w) {
    DynamicScroller = object->Get<UI::InfiniteScroll>();
    WIRE_OPTIONAL(MaxLoadedDataElements, MinOutOfTheScrollDataElements);
}

void DynamicScrollerController::Init(std::shared_ptr<IServiceListDataProvider> provider,
                                     bool fromTheEnd, int first, Callback<void(int)> started) {
    listServiceProvider = std::move(provider);
    reversed = fromTheEnd;
    OnScrolledPopupatedCallback = std::move(started);
    ++visit;
    serviceBusy = true;
    if (!reversed)
        return Ask(MaxLoadedDataElements, first,
                   &DynamicScrollerController::PopulateDynamicScroller);
    listServiceProvider->GetElementCount(Bind([this, asked = visit](int count) {
        if (asked == visit)
            Ask(MaxLoadedDataElements, std::max(0, count - MaxLoadedDataElements),
                &DynamicScrollerController::PopulateDynamicScroller);
    }));
}

void DynamicScrollerController::Reset() {
    ++visit;
    elements.clear();
    currentNumber = -1;
    lastElementNumber = NOT_KNOWN;
    if (DynamicScroller)
        DynamicScroller->Clear();
}

void DynamicScrollerController::ScrollToTheListEdge() {
    if (DynamicScroller)
        DynamicScroller->ScrollToTheListEdge();
}

// --- Requests

void DynamicScrollerController::Ask(int count, int first, PageReceiver receive) {
    serviceBusy = true;
    listServiceProvider->GetSomeElements(count, first,
                                         Bind([this, receive, asked = visit](ListPage page) {
                                             if (asked == visit)
                                                 (this->*receive)(std::move(page));
                                         }));
}

void DynamicScrollerController::AskAtTheEnd(PageReceiver receive) {
    Ask(MinOutOfTheScrollDataElements, LastNumber() + 1, receive);
}

void DynamicScrollerController::RefreshTheEndOfTheList() {
    AskAtTheEnd(&DynamicScrollerController::AddAndScrollAtTheEnd);
}

void DynamicScrollerController::AskForMoreClans(OnReceivedListCallback onReceived,
                                                Callback<> done) {
    constexpr int CLANS_A_REQUEST = 20;
    serviceBusy = true;
    listServiceProvider->GetSomeElements(CLANS_A_REQUEST, 0, LastNumber() + 1,
                                         Bind([this, onReceived, done](ListPage page) {
                                             onReceived(std::move(page));
                                             CheckIfServiceRequestIsPending();
                                             done();
                                         }));
}

// Only logs a failure: the owner learns of it from its own service. The next row near an end asks
// again.
bool DynamicScrollerController::WasReceived(const ListPage& page) {
    if (page)
        return true;
    Log::Warning("The list from the service couldn't be retrieved!");
    serviceBusy = false;
    return false;
}

void DynamicScrollerController::PopulateDynamicScroller(ListPage page) {
    if (!WasReceived(page))
        return;
    Reset();
    if (page->empty())
        return OnScrolledPopupatedCallback(0);
    AppendPage(*page);
    if (DynamicScroller)
        DynamicScroller->Init(Bind([this](BScrollElementView& item, int number, bool atTheEnd) {
                                  OnCreateDynamicScrollerItem(item, number, atTheEnd);
                              }),
                              FirstNumber(), LastNumber(),
                              Bind([this](int count) { OnListInitialized(count); }), reversed);
    lastElementNumber = int(page->size());
    CheckIfServiceRequestIsPending();
    std::exchange(OnScrolledPopupatedCallback, {})(int(page->size()));
}

void DynamicScrollerController::AddAtTheBeginning(ListPage page) {
    if (!WasReceived(page))
        return;
    elements.insert(elements.begin(), page->begin(), page->end());
    if (int(elements.size()) > MaxLoadedDataElements)
        elements.resize(MaxLoadedDataElements);
    if (DynamicScroller)
        DynamicScroller->SetElementRange(FirstNumber(), LastNumber());
    CheckIfServiceRequestIsPending();
}

void DynamicScrollerController::AppendPage(const std::vector<ListElement>& page) {
    elements.insert(elements.end(), page.begin(), page.end());
    const int surplus = int(elements.size()) - MaxLoadedDataElements;
    if (surplus > 0)
        elements.erase(elements.begin(), elements.begin() + surplus);
}

void DynamicScrollerController::AddAtTheEnd(ListPage page) {
    if (!WasReceived(page))
        return;
    if (int(page->size()) < MinOutOfTheScrollDataElements)
        lastElementNumber = LastNumber() + int(page->size());
    AppendPage(*page);
    if (DynamicScroller)
        DynamicScroller->SetElementRange(FirstNumber(), LastNumber());
    CheckIfServiceRequestIsPending();
}

void DynamicScrollerController::AddAndScrollAtTheEnd(ListPage page) {
    AddAtTheEnd(std::move(page));
    ScrollToTheListEdge();
}

// --- Rows

void DynamicScrollerController::OnCreateDynamicScrollerItem(BScrollElementView& item,
                                                            int elementNumber, bool atTheEnd) {
    CheckIfMoreBriefsAreNeeded(elementNumber, atTheEnd);
    if (const auto found = FindBy(elements, &IGetNumber::GetNumber, elementNumber))
        return item.SetData(*found);
    currentNumber = elementNumber;
    Log::Error("OnCreateDynamicScrollerItem: element number " + std::to_string(elementNumber) +
               " was not found on the loaded data");
}

void DynamicScrollerController::OnListInitialized(int elementCount) {
    MaxLoadedDataElements =
        std::max(MaxLoadedDataElements, elementCount + 3 * MinOutOfTheScrollDataElements);
}

void DynamicScrollerController::CheckIfMoreBriefsAreNeeded(int elementNumber, bool atTheEnd) {
    if (serviceBusy)
        return;
    const int page = MinOutOfTheScrollDataElements;
    if (!atTheEnd && FirstNumber() >= 1 && elementNumber < FirstNumber() + page)
        return Ask(std::min(FirstNumber(), page), std::max(0, FirstNumber() - page),
                   &DynamicScrollerController::AddAtTheBeginning);
    if (LastNumber() < lastElementNumber && std::max(LastNumber() - page, 0) < elementNumber)
        AskAtTheEnd(&DynamicScrollerController::AddAtTheEnd);
}

void DynamicScrollerController::CheckIfServiceRequestIsPending() {
    serviceBusy = false;
    if (currentNumber == LastNumber())
        CheckIfMoreBriefsAreNeeded(currentNumber, true);
    else if (currentNumber == FirstNumber())
        CheckIfMoreBriefsAreNeeded(currentNumber, false);
}

void ScrollAtTheBeginning::Wire(Wiring& w) {
    WIRE_OPTIONAL(ToTheEnd);
}

void ScrollAtTheBeginning::OnStart() {
    Start(Scroll());
}

Task ScrollAtTheBeginning::Scroll() {
    for (int frame = 0; frame < 3; ++frame)
        co_await NextFrame();
    if (ScrollView* view = object->Get<ScrollView>())
        view->SetNormalisedPosition(ToTheEnd ? Vector2{0, 0} : Vector2{1, 1});
}

} // namespace Larkvane::UI
