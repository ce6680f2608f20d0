#pragma once

#include "base/Errors.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Kwy {

// Whether an object still exists, shared by all references to it. Main thread only.
class LifeMark {
public:
    LifeMark() = default; // of nothing: never alive
    LifeMark(const LifeMark& other) : shared(other.shared) { Hold(); }
    LifeMark(LifeMark&& other) noexcept : shared(std::exchange(other.shared, nullptr)) {}
    LifeMark& operator=(LifeMark other) noexcept {
        std::swap(shared, other.shared);
        return *this;
    }
    ~LifeMark() {
        if (shared && --shared->holders == 0)
            delete shared;
    }

    static LifeMark New() {
        LifeMark mark;
        mark.shared = new Shared{1, true};
        return mark;
    }
    bool IsAlive() const { return shared && shared->alive; }
    bool IsSet() const { return shared != nullptr; }
    void End() {
        if (shared)
            shared->alive = false;
    }

private:
    struct Shared {
        int holders;
        bool alive;
    };
    void Hold() {
        if (shared)
            ++shared->holders;
    }
    Shared* shared = nullptr;
};

// What Bind gives to a Callback: a function, and the life that it depends on.
template <typename Function>
struct Bound {
    LifeMark owner;
    Function function;
    const std::type_info* name = &typeid(Function); // of what was bound first, for logs
};
template <typename Function>
Bound(LifeMark, Function) -> Bound<Function>;
template <typename Function>
Bound(LifeMark, Function, const std::type_info*) -> Bound<Function>;

// Inside a catch block: logs what a bound function threw.
void LogCaughtIn(const std::type_info& function);

// The base of everything that a Ref may point to or that binds callbacks. Each copy has a life of
// its own.
class Tracked {
public:
    Tracked() = default;
    Tracked(const Tracked&) {}
    Tracked& operator=(const Tracked&) { return *this; }

    // Makes a callback that does nothing once this is gone:
    // `button->clicked = Bind([this] { Ride(); });`
    template <typename Function>
    Bound<std::decay_t<Function>> Bind(Function&& function) const {
        return {Life(), std::forward<Function>(function)};
    }

    LifeMark Life() const {
        if (!life.IsSet())
            life = LifeMark::New();
        return life;
    }

protected:
    ~Tracked() { life.End(); }
    // All references read none from now on, and callbacks are silent.
    void EndLife() {
        Life();
        life.End();
    }

private:
    mutable LifeMark life;
};

// A reference that reads as none once its target is gone. It owns nothing: test it at each use.
// Works for types that are only declared.
template <typename T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* to) : life(to ? to->Life() : LifeMark()), target(to) {}
    template <typename Other, typename = std::enable_if_t<std::is_convertible_v<Other*, T*>>>
    Ref(const Ref<Other>& other) : Ref(other.Get()) {}

    T* Get() const { return life.IsAlive() ? target : nullptr; }
    explicit operator bool() const { return life.IsAlive(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        ASSERT(life.IsAlive(), "a reference was used after its target had gone");
        return *target;
    }
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    LifeMark life;
    T* target = nullptr;
};

// A function to be called later. It is made by Bind, and does nothing once its owner is gone.
// Copies of one callback are equal, two Binds never are. The function may leave out the arguments.
template <typename Signature = void()>
class Callback;

template <typename... Arguments>
class Callback<void(Arguments...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template <typename Function>
    Callback(Bound<Function> bound) {
        if constexpr (std::is_invocable_v<Function&, Arguments...>)
            body = std::make_shared<Body>(Body{bound.owner, std::move(bound.function), bound.name});
        else
            body = std::make_shared<Body>(
                Body{bound.owner,
                     [function = std::move(bound.function)](Arguments...) mutable { function(); },
                     bound.name});
    }

    // Nothing happens without a function or after its owner has gone.
    void operator()(Arguments... arguments) const {
        if (!body || !body->owner.IsAlive())
            return;
        const auto held = body; // the call may replace this very callback
        held->function(std::forward<Arguments>(arguments)...);
    }
    explicit operator bool() const { return body && body->owner.IsAlive(); }
    bool operator==(const Callback& other) const { return body == other.body; }

    // A callback with other arguments, from which `convert` makes those of this one.
    template <typename Function>
    auto Then(Function convert) const {
        return Bound{
            body ? body->owner : LifeMark(),
            [call = *this, convert](auto... values) { call(convert(std::move(values)...)); },
            body ? body->name : &typeid(void)};
    }
    // Logs an exception instead of passing it on, for callers that must go on.
    void CallGuarded(Arguments... arguments) const {
        try {
            (*this)(std::forward<Arguments>(arguments)...);
        } catch (...) {
            LogCaughtIn(*body->name);
        }
    }

private:
    struct Body {
        LifeMark owner;
        std::function<void(Arguments...)> function;
        const std::type_info* name;
    };
    std::shared_ptr<Body> body;
};

using ErrorCallback = Callback<void(ErrorPtr)>;

// A list of callbacks. Raising calls those that were in the list at the start. An exception is
// logged, and the others are still called.
template <typename... Arguments>
class Event {
public:
    using Listener = Callback<void(Arguments...)>;

    void Add(Listener listener) { listeners.push_back(std::move(listener)); }
    // Removes it once, if it was added twice.
    void Remove(const Listener& listener) {
        const auto last = std::find(listeners.rbegin(), listeners.rend(), listener);
        if (last != listeners.rend())
            listeners.erase(std::next(last).base());
    }
    void Clear() { listeners.clear(); }
    // This one instead of all others: `button->clicked = Bind(...)`.
    Event& operator=(Listener listener) {
        listeners.clear();
        Add(std::move(listener));
        return *this;
    }
    void Raise(Arguments... arguments) {
        std::erase_if(listeners, [](const Listener& listener) { return !listener; });
        const auto now = listeners;
        for (const Listener& listener : now)
            listener.CallGuarded(arguments...);
    }
    bool IsEmpty() const { return listeners.empty(); }

private:
    std::vector<Listener> listeners;
};

} // namespace Kwy
