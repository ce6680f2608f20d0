#pragma once

#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/App.h"

#include <string>

namespace Kwy {

// The base of managers that exist once a run and outlive scenes:
//
//     class SoundManager : public Singleton<SoundManager> { ... };
//     SoundManager::Instance().PlaySound("tap");
//
// One that a scene already holds is taken as it is; otherwise the first use makes it.
template <typename T>
class Singleton : public Component {
public:
    static T& Instance() {
        T* instance = InstanceOrNone();
        ASSERT(instance, "a singleton was used after it had been destroyed");
        return *instance;
    }

    // For what may still run while the game ends: none once the singleton is gone.
    static T* InstanceOrNone() {
        Shared& own = *shared;
        if (own.instance)
            return own.instance.Get();
        if (own.destroyed) {
            Log::Warning(
                "[Singleton] Instance '" + TypeName() +
                "' already destroyed on application quit. Won't create again - returning null.");
            return nullptr;
        }
        const std::vector<T*> found = App::Current().FindAll<T>();
        if (found.size() > 1)
            Log::Error(
                "[Singleton] Something went really wrong  - there should never be more than 1 "
                "singleton! Reopenning the scene might fix it.");
        if (!found.empty()) {
            own.instance = found.front();
        } else {
            Object& host = App::Current().Scenes().front()->Root().AddChild("");
            own.instance = &host.Add<T>();
            host.name = "(singleton) " + TypeName();
        }
        return own.instance.Get();
    }

protected:
    void OnDestroy() override { shared->destroyed = true; }

private:
    struct Shared {
        Ref<T> instance;
        bool destroyed = false;
    };
    static std::string TypeName() {
        const std::string full = __PRETTY_FUNCTION__; // "... [T = Kwy::SoundManager]"
        const std::size_t begin = full.find_last_of(" :") + 1;
        return full.substr(begin, full.size() - begin - 1);
    }
    static inline PerRun<Shared> shared;
};

} // namespace Kwy
