#pragma once

#include "engine/Widgets.h"
#include "ui/widgets/ListService.h"
#include "ui/widgets/RecycledRows.h"

namespace Larkvane::UI {

// A list that has rows only for the elements near the screen. Its owner puts the data of an element
// into each row when it appears, and says which numbers there are.
class InfiniteScroll : public Kwy::ScrollView, public IDynamicScroller {
public:
    void Init(OnNewElementCreated onNewElementCreated, int minElementNumber, int maxElementNumber,
              OnListInitialized onListInitialized, bool reversed) override;
    void SetElementRange(int minElementNumber, int maxElementNumber) override;
    void ScrollToTheListEdge() override { scrollToTheListEdge = true; }
    void Clear() override;
    void Restart() { Clean(); }
    void Pause() { paused = true; }
    void ScrollToEnd() { SetNormalisedPosition({0, 0}); }
    void ScrollToBegin() { SetNormalisedPosition({1, 1}); }

    Kwy::Callback<void(BScrollElementView& view)> Container; // gets each view that is shown

protected:
    void Wire(Kwy::Wiring& w) override;
    void OnLateUpdate() override;
    void OnDisable() override;

    // What depends on the direction.
    virtual float GetSize(const Kwy::Object& item) const = 0; // with the gap to the next one
    virtual Kwy::Vector2 GetVector(float value) const = 0;
    virtual float GetDimension(Kwy::Vector2 value) const = 0;
    virtual float ScreenBorder() const = 0; // pixels

private:
    Kwy::Task SetInitialItems();
    Kwy::Object* NewItemAtEnd();
    Kwy::Object* NewItemAtStart();
    void ShowElement(Kwy::Object& item, int number, bool atTheEnd);
    void DestroyItem(Kwy::Object& item, bool isFirst);
    void Clean();
    void RangeChanged();

    std::vector<Kwy::Template> templateItems;
    Kwy::RecycledRows rows;
    Kwy::TaskHandle fill;
    int minItem = 0, maxItem = 0;
    int firstItem = 0, lastItem = 0; // the first one in view, and the one after the last
    OnNewElementCreated onCreateCallback;
    OnListInitialized onListInitializedCallback;
    bool initialized = false, initializing = false, paused = true, reversed = false;
    bool scrollToTheListEdge = true; // once no row is missing
};

class InfiniteVerticalScroll : public InfiniteScroll {
protected:
    float GetSize(const Kwy::Object& item) const override;
    Kwy::Vector2 GetVector(float value) const override { return {0, value}; }
    float GetDimension(Kwy::Vector2 value) const override { return value.y; }
    float ScreenBorder() const override;
};

// Fetches the elements of such a list page by page, as far as the player scrolls, and forgets those
// at the other end.
class DynamicScrollerController : public Kwy::Component {
public:
    int MaxLoadedDataElements = 100;        // also the size of the first page
    int MinOutOfTheScrollDataElements = 30; // the size of later ones; this near to an end they come

    // `started` is called with the number of elements of the first page.
    void Init(std::shared_ptr<IServiceListDataProvider> provider, bool reversed, int first,
              Callback<void(int)> started);
    void Reset();
    void ScrollToTheListEdge();
    void RefreshTheEndOfTheList(); // and go to the end if `reversed`, else to the start
    // Fetches elements only for the caller, after the last one that is loaded here.
    void AskForMoreClans(OnReceivedListCallback onReceived, Callback<> done);

    int FirstNumber() const { return elements.empty() ? 0 : elements.front()->GetNumber(); }
    int LastNumber() const { return elements.empty() ? 0 : elements.back()->GetNumber(); }

protected:
    void Wire(Kwy::Wiring& w) override;

private:
    using PageReceiver = void (DynamicScrollerController::*)(ListPage);
    void Ask(int count, int first, PageReceiver receive);
    void AskAtTheEnd(PageReceiver receive);
    bool WasReceived(const ListPage& page);
    void PopulateDynamicScroller(ListPage page);
    void AddAtTheBeginning(ListPage page);
    void AddAtTheEnd(ListPage page);
    void AddAndScrollAtTheEnd(ListPage page);
    void AppendPage(const std::vector<ListElement>& page);
    void OnCreateDynamicScrollerItem(BScrollElementView& item, int elementNumber, bool atTheEnd);
    void OnListInitialized(int elementCount);
    void CheckIfMoreBriefsAreNeeded(int elementNumber, bool atTheEnd);
    void CheckIfServiceRequestIsPending();

    Kwy::Ref<InfiniteScroll> DynamicScroller;
    std::shared_ptr<IServiceListDataProvider> listServiceProvider;
    std::vector<ListElement> elements; // those that are loaded, in ascending order
    Callback<void(int)> OnScrolledPopupatedCallback;
    int currentNumber = -1; // the last one that a row wanted and that was not loaded
    int lastElementNumber = 0;
    int visit = 0; // answers to an earlier Init or Reset are dropped
    bool serviceBusy = false;
    bool reversed = false;
};

// Puts a scroll view at its start, or at its end, once its rows have come.
class ScrollAtTheBeginning : public Kwy::Component {
protected:
    void Wire(Kwy::Wiring& w) override;
    void OnStart() override;

private:
    Kwy::Task Scroll();
    bool ToTheEnd = false;
};

} // namespace Larkvane::UI
