#pragma once

#include "base/Log.h"
#include "engine/Ref.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Kwy::Modules {

// A value that reports its changes: first to listeners for the new value, then to those without
// arguments. Setting the same value again reports nothing.
template <typename T>
class Observable {
public:
    explicit Observable(T value) : value(std::move(value)) {}

    const T& Value() const { return value; }
    void SetValue(T newValue) {
        if (std::exchange(value, std::move(newValue)) == value)
            return;
        Raise(listeners, value);
        Raise(voidListeners);
    }

    void AddListener(Callback<void(T)> listener) { listeners.push_back(std::move(listener)); }
    void AddListener(Callback<> listener) { voidListeners.push_back(std::move(listener)); }
    void RemoveListener(const Callback<void(T)>& listener) {
        Remove(listeners, listener, "listener");
    }
    void RemoveListener(const Callback<>& listener) {
        Remove(voidListeners, listener, "void-listener");
    }

private:
    template <typename Listener, typename... Arguments>
    static void Raise(std::vector<Listener> now, const Arguments&... arguments) {
        for (const Listener& listener : now)
            listener(arguments...);
    }
    template <typename Listener>
    static void Remove(std::vector<Listener>& from, const Listener& listener, const char* kind) {
        const auto place = std::ranges::find(from, listener);
        if (place == from.end())
            return Log::Error(std::string("Removing ") + kind + " which has never been added: ");
        from.erase(place);
    }

    T value;
    std::vector<Callback<void(T)>> listeners;
    std::vector<Callback<>> voidListeners;
};

} // namespace Kwy::Modules
