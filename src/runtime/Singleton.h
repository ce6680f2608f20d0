#pragma once

#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/App.h"

namespace Kwy {

// The part of Singleton that does not depend on its type, so that it is compiled once.
class SingletonBase : public Component {
protected:
    struct SingletonType {
        const char* name; // "... [T = Kwy::SoundManager]"
        bool (*isOf)(const Component& component);
        Component& (*make)(Object& host);
    };
    struct Shared {
        Ref<Component> instance;
        bool destroyed = false;
    };
    static Component& InstanceOf(Shared& own, const SingletonType& type);
    static Component* InstanceOfOrNone(Shared& own, const SingletonType& type);
};

// The base of managers that exist once a run and outlive scenes:
//
//     class SoundManager : public Singleton<SoundManager> { ... };
//     SoundManager::Instance().PlaySound("tap");
//
// If a scene already holds one, that is used; otherwise the first use makes it.
template <typename T>
class Singleton : public SingletonBase {
public:
    static T& Instance() { return static_cast<T&>(InstanceOf(*shared, OwnType())); }

    // For what may still run while the game ends: none once the singleton is gone.
    static T* InstanceOrNone() { return static_cast<T*>(InstanceOfOrNone(*shared, OwnType())); }

protected:
    void OnDestroy() override { shared->destroyed = true; }

private:
    static const SingletonType& OwnType() {
        static constexpr SingletonType TYPE{
            __PRETTY_FUNCTION__,
            [](const Component& component) {
                return dynamic_cast<const T*>(&component) != nullptr;
            },
            [](Object& host) -> Component& { return host.Add<T>(); }};
        return TYPE;
    }
    static inline PerRun<Shared> shared;
};

} // namespace Kwy
