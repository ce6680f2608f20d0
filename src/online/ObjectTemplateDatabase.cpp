#include "online/ObjectTemplateDatabase.h"

#include "engine/Wiring.h"

namespace Kwy::ResourcesManagement {

namespace {

// Registers the templates of its own file when that is built, and removes itself.
class AssetBundleTemplates : public Component {
protected:
    void Wire(Wiring& w) override {
        WIRE(names, templateList);
        WIRE_OPTIONAL(stackSize);
    }
    void OnCreate() override {
        for (std::size_t i = 0; i < templateList.size() && i < names.size(); ++i)
            ObjectTemplateDatabase::Instance().AddTemplate(names[i], templateList[i], stackSize);
        object->Destroy();
    }

private:
    std::vector<std::string> names;
    std::vector<Template> templateList;
    int stackSize = 0;
};
REGISTER_COMPONENT(AssetBundleTemplates);

} // namespace

void ObjectTemplateDatabase::AddTemplate(const std::string& name, Template made, int stackSize) {
    templateDict.try_emplace(name, ObjectTemplateDescription{std::move(made), stackSize, {}});
}

void ObjectTemplateDatabase::RemoveTemplate(const std::string& name) {
    const auto found = templateDict.find(name);
    if (found == templateDict.end())
        return;
    for (const Ref<Object>& kept : found->second.Stack)
        if (kept)
            kept->Destroy();
    templateDict.erase(found);
}

Ref<Object> ObjectTemplateDatabase::Spawn(const std::string& name) {
    const auto found = templateDict.find(name);
    if (found == templateDict.end()) {
        Log::Error("ObjectTemplateDatabase::Spawn - there is no template " + name);
        return nullptr;
    }
    auto& [made, size, stack] = found->second;
    Ref<Object> instance;
    while (!instance && !stack.empty()) {
        instance = stack.back();
        stack.pop_back();
    }
    if (!instance) {
        instance = &made.Make(*object);
        instance->name = name;
    }
    instance->SetActive(true);
    return instance;
}

void ObjectTemplateDatabase::Despawn(Ref<Object> instance) {
    if (!instance)
        return;
    const auto found = templateDict.find(instance->name);
    if (found == templateDict.end() ||
        int(found->second.Stack.size()) >= found->second.MaxStackSize) {
        instance->Destroy();
        return;
    }
    instance->SetActive(false);
    instance->SetParent(*object, Object::Keep::PLACE_ON_SCREEN); // outlives the scene it was in
    found->second.Stack.push_back(instance);
}

} // namespace Kwy::ResourcesManagement
