#pragma once

#include "engine/Geometry.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy {

class App;
class Object;
class Scene;

// One element of a scene file, read once and built as often as wanted.
//
// Every element knows: id (by which references find it), name, at ("top right", "stretch", "stretch
// bottom" ...), position, size, margins ("left bottom right top" of a stretched one), anchors,
// pivot, scale, angle, depth, opacity, ignoresOpacityAbove, fadesAsOne, active, clips, touches,
// clock ("game"), component (further components), style. An element without at, anchors, position
// and size fills its parent, unless that is a layout group. All other attributes are settings of
// its components.
struct SceneElement {
    std::string tag;
    std::vector<std::pair<std::string, std::string>> attributes;
    std::vector<std::shared_ptr<const SceneElement>> children;
    std::string file;
    int line = 0;
    std::weak_ptr<const SceneElement> top; // the outermost element of its file

    const std::string* Own(std::string_view name) const; // written on the element itself
    const std::string*
    Find(std::string_view name) const; // or else in its styles, the last one first
    std::shared_ptr<const SceneElement> ById(std::string_view id) const; // children first

private:
    mutable std::optional<std::vector<const SceneElement*>> styles; // once they were asked for
};

// A FormatError says what is wrong with the text.
std::shared_ptr<const SceneElement> ParseScene(std::string_view file, std::string_view xml);
// "scenes/NAME.xml" or "templates/NAME.xml" of the game's own content, or else that of an open
// bundle. None, with one logged error, if there is none or it does not read.
std::shared_ptr<const SceneElement> FindSceneFile(std::string_view name);
std::shared_ptr<const SceneElement> FindTemplateFile(std::string_view name);

// The theme: colours, text roles, looks of widgets, borders of pictures, each under the name that
// scene files use.
class Theme {
public:
    static const Theme& Current();

    std::optional<Color> FindColor(std::string_view name) const; // "ember", "ember 50%"
    // White, with a logged error, if the theme has none of this name.
    static Color ColorNamed(std::string_view name);
    const SceneElement* FindStyle(std::string_view name) const;
    const SceneElement* FindPicture(std::string_view name) const;

private:
    std::shared_ptr<const SceneElement> file;
};

// Builds the tree of an element: first everything is made and wired, then the hooks run in file
// order. What is wrong with the file is logged, and the game goes on with the rest.
class SceneBuilder {
public:
    explicit SceneBuilder(App& app);
    ~SceneBuilder();

    Object& Build(const SceneElement& element, Object& parent);
    void BuildScene(const SceneElement& element, Scene& scene); // into the root of the scene

    // Everything that is wrong with a file and the templates in it: file, line, element, field and
    // reason, a text each.
    static std::vector<std::string> Check(App& app, const SceneElement& file);

private:
    friend class Wiring;
    struct Work;
    void Fill(const SceneElement& element, Object& object);
    void Make(const SceneElement& element, Object& object);
    void WireAll();
    void Mistake(const SceneElement& element, std::string_view field, const std::string& sentence);
    std::unique_ptr<Work> work;
};

} // namespace Kwy
