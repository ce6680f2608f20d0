#pragma once

#include "engine/SceneFile.h"

#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace Kwy {

class Component;

// A tree that is being built from a scene file. The two source files that do it share this.
struct SceneBuilder::Work {
    explicit Work(App& app) : app(app) {}

    struct Made {
        Component* component;
        const SceneElement* element;
        bool sizeIsOpen;
    };

    void ReadObject(const SceneElement& element, Object& object);
    void AddComponent(const SceneElement& element, Object& object, const std::string& name);
    void Mistake(const SceneElement& element, std::string_view field, const std::string& sentence);
    // Notes that this attribute is used. Only a check needs that, to find those that are not.
    void Use(const SceneElement& element, std::string_view name) {
        if (mistakes)
            used.insert({&element, std::string(name)});
    }
    void FindUnusedAttributes(const SceneElement& element);

    App& app;
    Object* top = nullptr;
    std::vector<Made> made;
    std::vector<std::function<void()>> ties; // events to actions, once everything is wired
    std::vector<const SceneElement*> templates;
    std::vector<std::string>* mistakes = nullptr; // none: they are logged
    std::set<std::pair<const SceneElement*, std::string>> used;
    bool sizeIsOpen = false;
};

} // namespace Kwy
