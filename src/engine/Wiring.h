#pragma once

#include "engine/Geometry.h"
#include "engine/Ref.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace Kwy {

class Component;
class Curve;
class Gradient;
class Object;
class Picture;
class SceneBuilder;
class Sound;
class Template;
struct SceneElement;

// What a widget hands to an action: its new value, a word of the scene file, or nothing.
using ActionArgument = std::variant<std::monostate, bool, float, std::string>;
using SceneAction = Callback<void(ActionArgument)>;

// How the members of an enumeration are written in scene files. Beside the enumeration:
//
//     template <>
//     struct EnumNames<Side> {
//         static constexpr std::pair<std::string_view, Side> ALL[] = {{"left", Side::LEFT}, ...};
//     };
template <typename T>
struct EnumNames;

// Fills the fields of one component from its element in a scene file. A field takes the attribute
// of its name, from the element or else from its styles. A reference or a template without
// attribute takes the element below whose id is the field's name, a list of references all of them;
// an attribute names others by id, anywhere in the same scene or template, or a template by its
// file. Other lists are written "a, b, c".
//
//     void RiderCard::Wire(Wiring& w) {
//         WIRE(nameLabel, portrait);      // required: their absence is a mistake of the file
//         WIRE_OPTIONAL(crown, pulse);
//         w("price", single.price);       // where the names differ
//         w.Action("Sell", &RiderCard::Sell);
//     }
#define WIRE(...) w.Required(#__VA_ARGS__, __VA_ARGS__)
#define WIRE_OPTIONAL(...) w.Optional(#__VA_ARGS__, __VA_ARGS__)

class Wiring {
public:
    template <typename T>
    void operator()(std::string_view name, T& field) {
        if (!Read(name, field))
            Missing(name);
    }
    // `names` are those of the fields, "first, second, ...".
    template <typename... Fields>
    void Required(std::string_view names, Fields&... fields) {
        ((*this)(TakeName(names), fields), ...);
    }
    template <typename... Fields>
    void Optional(std::string_view names, Fields&... fields) {
        (Read(TakeName(names), fields), ...);
    }

    // What `tap="Retry"` on this element or any below it calls. A method with a parameter (bool,
    // float or text) gets the widget's new value, or the word after the action's name: `tap="Open
    // shop"`.
    template <typename T>
    void Action(std::string_view name, void (T::*method)()) {
        T* self = static_cast<T*>(&component);
        AddAction(name, self->Bind([self, method] { (self->*method)(); }));
    }
    template <typename T, typename Argument>
    void Action(std::string_view name, void (T::*method)(Argument)) {
        T* self = static_cast<T*>(&component);
        AddAction(name,
                  self->Bind([self, method, name = std::string(name)](ActionArgument argument) {
                      if (auto* value = std::get_if<std::decay_t<Argument>>(&argument))
                          (self->*method)(*value);
                      else
                          LogWrongArgument(*self, name);
                  }));
    }
    // Ties an event of a widget to the action that the attribute names.
    template <typename... Arguments>
    void Raises(std::string_view attribute, Event<Arguments...>& event) {
        Tie(attribute, [&event](const SceneAction& action, const std::string& word) {
            event.Add(action.Then([word](Arguments... values) {
                return word.empty() ? ActionArgument(std::move(values)...) : ActionArgument(word);
            }));
        });
    }

    // The plain text of an attribute, for components that read it in their own way.
    std::optional<std::string> Attribute(std::string_view name);
    // Reports what only the component can know to be wrong with its settings.
    void Mistake(std::string_view field, const std::string& sentence);

private:
    friend class SceneBuilder;
    Wiring(SceneBuilder& builder, Component& component, const SceneElement& element)
        : builder(builder), component(component), element(element) {}

    static std::string_view TakeName(std::string_view& names) {
        const std::string_view name = names.substr(0, names.find(','));
        names.remove_prefix(std::min(names.size(), name.size() + 2));
        return name;
    }
    template <typename T>
    bool Read(std::string_view name, T& field) {
        const auto text = Attribute(name);
        if (text)
            Convert(name, *text, field);
        return text.has_value();
    }
    template <typename T>
    bool Read(std::string_view name, std::vector<T>& field) {
        const auto text = Attribute(name);
        if (!text)
            return false;
        field.clear();
        for (const std::string& piece : ListPieces(*text))
            Convert(name, piece, field.emplace_back());
        return true;
    }
    bool Read(std::string_view name, Template& field);
    bool Read(std::string_view name, std::vector<Template>& field);
    template <typename T>
    bool Read(std::string_view name, Ref<T>& field) {
        const std::vector<Object*> found = FindObjects(name);
        if (!found.empty())
            field = Pick<T>(name, *found.front());
        return !found.empty();
    }
    template <typename T>
    bool Read(std::string_view name, std::vector<Ref<T>>& field) {
        const std::vector<Object*> found = FindObjects(name);
        field.clear();
        for (Object* object : found)
            field.push_back(Pick<T>(name, *object));
        return !found.empty();
    }

    void Convert(std::string_view name, const std::string& text, bool& field);
    void Convert(std::string_view name, const std::string& text, int& field);
    void Convert(std::string_view name, const std::string& text, float& field);
    void Convert(std::string_view name, const std::string& text, double& field);
    void Convert(std::string_view name, const std::string& text, std::string& field);
    void Convert(std::string_view name, const std::string& text, Vector2& field);
    void Convert(std::string_view name, const std::string& text, Color& field);
    void Convert(std::string_view name, const std::string& text, Curve& field);
    void Convert(std::string_view name, const std::string& text, Gradient& field);
    void Convert(std::string_view name, const std::string& text,
                 std::shared_ptr<const Picture>& field);
    void Convert(std::string_view name, const std::string& text,
                 std::shared_ptr<const Sound>& field);
    template <typename T>
    std::enable_if_t<std::is_enum_v<T>> Convert(std::string_view name, const std::string& text,
                                                T& field) {
        for (const auto& [word, value] : EnumNames<T>::ALL)
            if (text == word) {
                field = value;
                return;
            }
        Mistake(name, "\"" + text + "\" is none of its values");
    }

    template <typename T>
    T* Pick(std::string_view name, Object& object) {
        if constexpr (std::is_same_v<T, Object>)
            return &object;
        else
            for (Component* candidate : ComponentsOf(object))
                if (T* found = dynamic_cast<T*>(candidate))
                    return found;
        WrongKind(name, object);
        return nullptr;
    }

    std::vector<Object*> FindObjects(std::string_view name);
    static std::vector<Component*> ComponentsOf(Object& object);
    static std::vector<std::string> ListPieces(std::string_view text);
    void Missing(std::string_view name);
    void WrongKind(std::string_view name, const Object& found);
    void AddAction(std::string_view name, SceneAction action);
    static void LogWrongArgument(const Component& component, const std::string& action);
    using TieAction = std::function<void(const SceneAction& action, const std::string& word)>;
    void Tie(std::string_view attribute, TieAction tie); // once everything is wired

    SceneBuilder& builder;
    Component& component;
    const SceneElement& element;
};

} // namespace Kwy
