#pragma once

#include "base/Log.h"
#include "base/PerRun.h"
#include "modules/TypeKey.h"

#include <map>
#include <memory>
#include <vector>

namespace Kwy::Modules {

// Holds the services of a module, each under the interface by which it is requested. A missing one
// gives none, which is also logged.
class Registry {
public:
    template <typename T>
    void Add(std::shared_ptr<T> entry) {
        entries[typeid(T)].push_back(std::move(entry));
    }
    template <typename T>
    std::shared_ptr<T> Get() const {
        return std::static_pointer_cast<T>(Find(typeid(T), InterfacesOf<T>()));
    }
    bool Exists(TypeKey key) const;
    // Finds the entry only if it was added under its own class, not under an interface.
    template <typename T>
    void Remove(const std::shared_ptr<T>& entry) {
        Remove(typeid(*entry), dynamic_cast<const void*>(entry.get()));
    }

private:
    std::shared_ptr<void> Find(TypeKey key, const std::vector<TypeKey>& interfaces) const;
    void Remove(TypeKey key, const void* entry);

    std::map<TypeKey, std::vector<std::shared_ptr<void>>> entries;
};

// The registry of a module. The first entry of a type is kept for the whole run, even if the module
// is set up again.
template <typename Module>
class Gr {
public:
    template <typename T>
    static std::shared_ptr<T> Get() {
        return Instance().template Get<T>();
    }
    template <typename T>
    static void Add(std::shared_ptr<T> entry) {
        if (!Instance().Exists(typeid(T)))
            Instance().Add(std::move(entry));
    }
    static Registry& Instance() { return *registry; }

private:
    static inline const PerRun<Registry> registry;
};

} // namespace Kwy::Modules
