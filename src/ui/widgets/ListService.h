#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>
#include <optional>

namespace Larkvane::UI {

using Kwy::Callback;

// One element of a long list. Its number is its place in the whole list; neighbours differ by one.
class IGetNumber {
public:
    virtual ~IGetNumber() = default;
    virtual int GetNumber() const = 0;
};
using ListElement = std::shared_ptr<const IGetNumber>;

// A row of the list, which shows one element after another.
class BScrollElementView : public Kwy::Component {
public:
    virtual void SetData(const IGetNumber& element) = 0;
};

// A page of elements in ascending order, or none when it could not be had. A page that is shorter
// than asked ends the list.
using ListPage = std::optional<std::vector<ListElement>>;
using OnReceivedListCallback = Callback<void(ListPage)>;
// A view was made or taken again for an element, at the end or at the start of the list.
using OnNewElementCreated =
    Callback<void(BScrollElementView& item, int elementNumber, bool atTheEnd)>;
// The first rows are there. The number counts them and the templates that they are made from.
using OnListInitialized = Callback<void(int elementCount)>;

// Where the elements come from, page by page. Answers come on the main thread.
class IServiceListDataProvider {
public:
    virtual ~IServiceListDataProvider() = default;
    virtual void GetElementCount(Callback<void(int)> received) = 0;
    virtual void GetSomeElements(int count, int first, OnReceivedListCallback received) = 0;
    virtual void GetSomeElements(int count, int offset, int first,
                                 OnReceivedListCallback received) = 0;
};

// What shows the elements.
class IDynamicScroller {
public:
    virtual ~IDynamicScroller() = default;
    virtual void Init(OnNewElementCreated onNewElementCreated, int minElementNumber,
                      int maxElementNumber, OnListInitialized onListInitialized, bool reversed) = 0;
    virtual void SetElementRange(int minElementNumber, int maxElementNumber) = 0;
    virtual void ScrollToTheListEdge() = 0;
    virtual void Clear() = 0;
};

} // namespace Larkvane::UI
