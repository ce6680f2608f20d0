#include "runtime/Singleton.h"

#include <string>

namespace Kwy {

static std::string NameOf(const std::string& type) {
    const std::size_t begin = type.find_last_of(" :") + 1;
    return type.substr(begin, type.size() - begin - 1);
}

Component& SingletonBase::InstanceOf(Shared& own, const SingletonType& type) {
    Component* const instance = InstanceOfOrNone(own, type);
    ASSERT(instance, "a singleton was used after it had been destroyed");
    return *instance;
}

Component* SingletonBase::InstanceOfOrNone(Shared& own, const SingletonType& type) {
    if (own.instance)
        return own.instance.Get();
    if (own.destroyed) {
        Log::Warning(
            "[Singleton] Instance '" + NameOf(type.name) +
            "' already destroyed on application quit. Won't create again - returning null.");
        return nullptr;
    }
    std::vector<Component*> found = App::Current().FindAll<Component>();
    std::erase_if(found, [&](const Component* component) { return !type.isOf(*component); });
    if (found.size() > 1)
        Log::Error("[Singleton] Something went really wrong  - there should never be more than 1 "
                   "singleton! Reopenning the scene might fix it.");
    if (!found.empty()) {
        own.instance = found.front();
    } else {
        Object& host = App::Current().Scenes().front()->Root().AddChild("");
        own.instance = &type.make(host);
        host.name = "(singleton) " + NameOf(type.name);
    }
    return own.instance.Get();
}

} // namespace Kwy
