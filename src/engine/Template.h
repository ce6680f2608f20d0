#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Kwy {

class Object;
struct SceneElement;

// A part of a scene file that is built on demand: a row of a list, a card, a popup. In the file it
// is a <Template id="..."> with one element inside. Copying one is cheap; making builds the tree,
// wires it and runs its first hooks before it returns.
class Template {
public:
    Template() = default;
    // The template file content/templates/NAME.xml, or one of an open bundle; a MissingKeyError if
    // there is none.
    static Template Named(std::string_view name);
    static bool Exists(std::string_view name);

    explicit operator bool() const { return element != nullptr; }
    Object& Make(Object& parent) const;

private:
    friend class SceneBuilder;
    friend class Wiring;
    std::shared_ptr<const SceneElement> element;
};

} // namespace Kwy
