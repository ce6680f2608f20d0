#pragma once

#include "engine/Ref.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class App;
class Object;
class Scene;

// One element of a scene file, read once and built as often as wanted.
struct SceneElement {
    std::string tag;
    std::vector<std::pair<std::string, std::string>> attributes;
    std::vector<std::shared_ptr<const SceneElement>> children;
    std::string file;
    int line = 0;

    const std::string* Own(std::string_view name) const; // written on the element itself
    const std::string*
    Find(std::string_view name) const; // or else in its styles, the last one first
};

std::shared_ptr<const SceneElement> ParseScene(std::string_view file, std::string_view xml);

// The theme: colours, text roles, styles of widgets. The only place for numbers that say how things
// look.
class Theme {
public:
    static const Theme& Current();
    std::optional<struct Color> FindColor(std::string_view name) const; // "ember", "ember 50%"
    const SceneElement* FindStyle(std::string_view name) const;
    const SceneElement* FindPicture(std::string_view name) const; // its borders

    struct Data;
    std::shared_ptr<const Data> data;
};

// Builds the tree of an element: first everything is made and wired, then the hooks run in file
// order.
class SceneBuilder {
public:
    SceneBuilder(App& app, std::vector<std::string>* mistakes = nullptr);
    ~SceneBuilder();

    Object& Build(const SceneElement& element, Object& parent);
    // A whole scene file into the root of a scene.
    void BuildScene(const SceneElement& element, Scene& scene);

    // Everything that is wrong with one scene file, a line each: file, element, field, reason.
    static std::vector<std::string> Check(App& app, std::string_view sceneName);

private:
    friend class Wiring;
    struct Work;
    std::unique_ptr<Work> work;
};

} // namespace Kwy
