#include "engine/Wiring.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Motion.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "engine/SceneWork.h"
#include "engine/Template.h"

namespace Kwy {

namespace {

void FindAllById(Object& from, std::string_view id, std::vector<Object*>& found) {
    for (const auto& child : from.Children()) {
        if (child->id == id)
            found.push_back(child.get());
        FindAllById(*child, id, found);
    }
}

} // namespace

std::optional<std::string> Wiring::Attribute(std::string_view name) {
    builder.work->Use(element, name);
    const std::string* text = element.Find(name);
    return text ? std::optional(*text) : std::nullopt;
}

void Wiring::Mistake(std::string_view field, const std::string& sentence) {
    builder.Mistake(element, field, sentence);
}

void Wiring::Missing(std::string_view name) {
    Mistake(name, component.Describe() + " needs it");
}

void Wiring::WrongKind(std::string_view name, const Object& found) {
    Mistake(name, "the element " + found.name + " is of another kind");
}

std::vector<std::string> Wiring::ListPieces(std::string_view text) {
    std::vector<std::string> pieces;
    for (const std::string& piece : Split(text, ','))
        pieces.push_back(Trim(piece));
    return pieces;
}

// --- References

std::vector<Object*> Wiring::FindObjects(std::string_view name) {
    std::vector<Object*> found;
    const auto text = Attribute(name);
    if (!text) {
        // The nearest one first: a single reference takes that.
        if (Object* nearest = component.object->ById(name)) {
            FindAllById(*component.object, name, found);
            std::stable_partition(found.begin(), found.end(), [nearest](const Object* one) {
                return one->Parent() == nearest->Parent();
            });
        }
        return found;
    }
    for (const std::string& id : ListPieces(*text)) {
        Object* object = id == "this" ? component.object : component.object->ById(id);
        if (!object)
            object = builder.work->top->id == id ? builder.work->top : builder.work->top->ById(id);
        if (object)
            found.push_back(object);
        else
            Mistake(name, "the file has no element with the id " + id);
    }
    return found;
}

std::vector<Component*> Wiring::ComponentsOf(Object& object) {
    std::vector<Component*> all;
    for (const auto& one : object.Components())
        all.push_back(one.get());
    return all;
}

bool Wiring::Read(std::string_view name, Template& field) {
    std::vector<Template> all;
    Read(name, all);
    if (!all.empty())
        field = all.front();
    return !all.empty();
}

bool Wiring::Read(std::string_view name, std::vector<Template>& field) {
    const auto text = Attribute(name);
    const auto top = element.top.lock();
    for (const std::string& id : text ? ListPieces(*text) : std::vector{std::string(name)}) {
        std::shared_ptr<const SceneElement> found = element.ById(id);
        if (!found && text && top)
            found = top->ById(id);
        if (found && found->tag == "Template")
            found = found->children.empty() ? nullptr : found->children.front();
        else
            found = text ? FindTemplateFile(id) : nullptr;
        if (found)
            field.emplace_back().element = found;
        else if (text)
            Mistake(name, "there is no template " + id);
    }
    return !field.empty();
}

// --- Actions

void Wiring::AddAction(std::string_view name, SceneAction action) {
    component.actions.emplace_back(name, std::move(action));
}

void Wiring::LogWrongArgument(const Component& component, const std::string& action) {
    Log::Error(component.Describe() + " - the action " + action +
               " needs a word behind its name, or another widget");
}

void Wiring::Tie(std::string_view attribute, TieAction tie) {
    const auto text = Attribute(attribute);
    if (!text)
        return;
    builder.work->ties.push_back([work = builder.work.get(), &element = element,
                                  object = component.object, attribute = std::string(attribute),
                                  text = *text, tie] {
        const std::size_t blank = text.find(' ');
        const std::string name = text.substr(0, blank);
        const std::string word = blank == std::string::npos ? "" : text.substr(blank + 1);
        for (const Object* at = object; at; at = at->Parent())
            for (const auto& candidate : at->Components())
                for (const auto& [actionName, action] : candidate->actions)
                    if (actionName == name)
                        return tie(action, word);
        work->Mistake(element, attribute, "nothing above has an action " + name);
    });
}

// --- Values

void Wiring::Convert(std::string_view name, const std::string& text, bool& field) {
    field = text == "true";
    if (text != "true" && text != "false")
        Mistake(name, "\"" + text + "\" is neither true nor false");
}

void Wiring::Convert(std::string_view name, const std::string& text, int& field) {
    if (const auto number = TryParseInt(text))
        field = *number;
    else
        Mistake(name, "\"" + text + "\" is no whole number");
}

void Wiring::Convert(std::string_view name, const std::string& text, double& field) {
    if (const auto number = TryParseDouble(text))
        field = *number;
    else
        Mistake(name, "\"" + text + "\" is no number");
}

void Wiring::Convert(std::string_view name, const std::string& text, float& field) {
    double number = field;
    Convert(name, text, number);
    field = float(number);
}

void Wiring::Convert(std::string_view name, const std::string& text, std::string& field) {
    field = text;
    const App& app = App::Current();
    if (builder.work->mistakes && app.lookUpText && text.starts_with("ID_") &&
        app.TextOf(text) == text)
        Mistake(name, "there is no text " + text);
}

void Wiring::Convert(std::string_view name, const std::string& text, Vector2& field) {
    const std::vector<std::string> pieces = SplitNonEmpty(text, ' ');
    const auto x = pieces.empty() ? std::nullopt : TryParseDouble(pieces.front());
    const auto y = pieces.empty() ? std::nullopt : TryParseDouble(pieces.back());
    if (x && y && pieces.size() <= 2)
        field = {float(*x), float(*y)};
    else
        Mistake(name, "\"" + text + "\" is not one or two numbers");
}

void Wiring::Convert(std::string_view name, const std::string& text, Color& field) {
    if (const auto color = Theme::Current().FindColor(text))
        field = *color;
    else
        Mistake(name, "\"" + text + "\" is no colour of the theme");
}

void Wiring::Convert(std::string_view name, const std::string& text, Curve& field) {
    if (text == "ease-in-out") {
        field = Curve::EaseInOut();
        return;
    }
    std::vector<Curve::Key> keys;
    for (const std::string& piece : ListPieces(text)) {
        Vector2 key;
        Convert(name, piece, key);
        keys.push_back({key.x, key.y});
    }
    field = Curve(std::move(keys));
}

void Wiring::Convert(std::string_view name, const std::string& text, Gradient& field) {
    std::vector<Gradient::Key> keys;
    for (const std::string& piece : ListPieces(text)) {
        const std::size_t blank = piece.find(' ');
        Gradient::Key key{};
        Convert(name, piece.substr(0, blank), key.at);
        Convert(name, blank == std::string::npos ? "" : piece.substr(blank + 1), key.color);
        keys.push_back(key);
    }
    field = Gradient(std::move(keys));
}

void Wiring::Convert(std::string_view name, const std::string& text, PicturePtr& field) {
    // "flags/ITALY" is a picture of another bundle, which may not be open yet.
    if (!Picture::Exists(text))
        Bundle::Find(text.substr(0, text.find('/')));
    if (!Picture::Exists(text))
        Mistake(name, "there is no picture " + text);
    else
        field = Picture::Named(text);
}

void Wiring::Convert(std::string_view name, const std::string& text, SoundPtr& field) {
    field = Sound::Named(text);
    if (!field)
        Mistake(name, "there is no sound " + text);
}

} // namespace Kwy
