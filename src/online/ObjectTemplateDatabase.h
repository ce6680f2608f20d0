#pragma once

#include "engine/Template.h"
#include "runtime/Singleton.h"

#include <map>
#include <string>
#include <vector>

namespace Kwy::ResourcesManagement {

struct ObjectTemplateDescription {
    Kwy::Template Template;
    int MaxStackSize = 0;           // how many returned instances are kept
    std::vector<Ref<Object>> Stack; // the last one returned is the first to be used again
};

// Makes objects of named templates. Instances that come back can be kept and used again. An
// instance belongs to the template whose name it has.
class ObjectTemplateDatabase : public Singleton<ObjectTemplateDatabase> {
public:
    void AddTemplate(const std::string& name, Template made, int stackSize); // the first one stays
    void RemoveTemplate(const std::string& name); // what is in the scene stays there
    Ref<Object> Spawn(const std::string& name);
    template <typename T>
    Ref<T> Spawn(const std::string& name) {
        const Ref<Object> instance = Spawn(name);
        T* const found = instance ? instance->Get<T>() : nullptr;
        if (instance && !found) {
            Log::Error("ObjectTemplateDatabase::Spawn - " + name + " has no such component");
            Despawn(instance);
        }
        return found;
    }
    void Despawn(Ref<Object> instance);

private:
    std::map<std::string, ObjectTemplateDescription> templateDict;
};

} // namespace Kwy::ResourcesManagement

namespace Kwy {
using ResourcesManagement::ObjectTemplateDatabase;
}
