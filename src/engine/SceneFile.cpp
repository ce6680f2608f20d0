#include "engine/SceneFile.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/SceneWork.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"

#include <map>
#include <set>

namespace Kwy {

namespace {

constexpr std::string_view PLAIN_TAGS[] = {"Panel", "Object", "Scene"};
constexpr const char* SCENE_BUNDLES[] = {"menu-scene", "gameplay-scene", "login-scene"};
// Styles and pieces may build on others, but not in a circle.
constexpr int DEEPEST_STYLE = 10, DEEPEST_PIECE = 10;

bool IsPlain(const std::string& tag) {
    return Contains(PLAIN_TAGS, tag);
}

// Fills "{icon}" and "{count|0}" from the attributes of the element that uses the piece, and notes
// which of them were asked for.
std::string FillIn(const std::string& text, const XmlElement& use, std::set<std::string>& asked) {
    std::string filled;
    std::size_t at = 0;
    for (std::size_t open; (open = text.find('{', at)) != std::string::npos;) {
        const std::size_t close = text.find('}', open);
        if (close == std::string::npos)
            break;
        const std::string inside = text.substr(open + 1, close - open - 1);
        const std::size_t bar = inside.find('|');
        const std::string name = inside.substr(0, bar);
        const std::string* value = use.Attribute(name);
        if (!value && bar == std::string::npos)
            throw FormatError("line " + std::to_string(use.line) + ": <" + use.name + "> needs " +
                              name);
        asked.insert(name);
        filled += text.substr(at, open - at) + (value ? *value : inside.substr(bar + 1));
        at = close + 1;
    }
    return filled + text.substr(at);
}

void FillInAll(XmlElement& piece, const XmlElement& use, std::set<std::string>& asked) {
    for (auto& [name, value] : piece.attributes)
        value = FillIn(value, use, asked);
    // An attribute that stays empty counts as absent.
    std::erase_if(piece.attributes, [](const auto& attribute) { return attribute.second.empty(); });
    for (XmlElement& child : piece.children)
        FillInAll(child, use, asked);
}

void SetLine(XmlElement& element, int line) {
    element.line = line;
    for (XmlElement& child : element.children)
        SetLine(child, line);
}

// Some pieces are used dozens of times in one scene.
const XmlElement& ReadPiece(const std::string& path) {
    static PerRun<std::map<std::string, XmlElement>> known;
    const auto found = known->find(path);
    return found != known->end()
               ? found->second
               : known->emplace(path, ParseXml(BuiltIn::Read(path))).first->second;
}

// A tag that names a file of content/pieces stands for what is in it, as in <Tile icon="icons/team"
// caption="ID_TEAM" at="bottom"/>: attributes that the piece does not ask for go to its outermost
// element, and so do the children.
std::optional<XmlElement> FindPiece(const XmlElement& use) {
    const std::string path = "pieces/" + use.name + ".xml";
    if (IsPlain(use.name) || FindComponentMaker(use.name) || !BuiltIn::Has(path))
        return std::nullopt;
    XmlElement piece = ReadPiece(path);
    std::set<std::string> asked;
    FillInAll(piece, use, asked);
    for (const auto& attribute : use.attributes) {
        if (asked.contains(attribute.first))
            continue;
        std::erase_if(piece.attributes,
                      [&](const auto& own) { return own.first == attribute.first; });
        piece.attributes.push_back(attribute);
    }
    piece.children.insert(piece.children.end(), use.children.begin(), use.children.end());
    SetLine(piece, use.line); // where the mistake is to be mended
    return piece;
}

std::shared_ptr<SceneElement> Convert(const XmlElement& xml, std::string_view file, int depth = 0) {
    if (const auto piece = depth < DEEPEST_PIECE ? FindPiece(xml) : std::nullopt)
        return Convert(*piece, file, depth + 1);
    auto element = std::make_shared<SceneElement>();
    element->tag = xml.name;
    element->attributes = xml.attributes;
    element->file = file;
    element->line = xml.line;
    for (const XmlElement& child : xml.children)
        element->children.push_back(Convert(child, file, depth));
    return element;
}

void SetTop(SceneElement& element, const std::shared_ptr<const SceneElement>& top) {
    element.top = top;
    for (const auto& child : element.children)
        SetTop(const_cast<SceneElement&>(*child), top); // still being made
}

// The entries of these styles, the last one first, each followed by those that it builds on.
void CollectStyles(const std::string& names, std::vector<const SceneElement*>& styles, int depth) {
    const std::vector<std::string> all = SplitNonEmpty(names, ' ');
    for (auto name = all.rbegin(); name != all.rend() && depth < DEEPEST_STYLE; ++name)
        if (const SceneElement* found = Theme::Current().FindStyle(*name)) {
            styles.push_back(found);
            if (const std::string* base = found->Own("style"))
                CollectStyles(*base, styles, depth + 1);
        }
}

// The open bundle that holds a scene or a template; those that scenes come with are opened.
std::shared_ptr<Bundle> FindBundleWith(AssetKind kind, std::string_view name) {
    for (const char* bundle : SCENE_BUNDLES)
        Bundle::Find(bundle); // opens it when it is there
    for (const auto& bundle : Bundle::AllOpen())
        if (bundle->Has(kind, name))
            return bundle;
    return nullptr;
}

std::shared_ptr<const SceneElement> FindFile(AssetKind kind, const std::string& folder,
                                             std::string_view name) {
    const std::string path = folder + std::string(name) + ".xml";
    try {
        if (BuiltIn::Has(path))
            return ParseScene(path, BuiltIn::Read(path));
        if (const auto bundle = FindBundleWith(kind, name))
            return ParseScene(bundle->Name() + "/" + std::string(name), bundle->Read(kind, name));
        Log::Error("Scenes - there is no " + path + " in the game or in an open bundle");
    } catch (const Error& error) {
        Log::Error("Scenes - " + path + " cannot be read: " + error.FullText());
    }
    return nullptr;
}

} // namespace

const std::string* SceneElement::Own(std::string_view name) const {
    for (const auto& [key, value] : attributes)
        if (key == name)
            return &value;
    return nullptr;
}

const std::string* SceneElement::Find(std::string_view name) const {
    if (const std::string* own = Own(name))
        return own;
    if (!styles) {
        styles.emplace();
        if (const std::string* names = Own("style"))
            CollectStyles(*names, *styles, 0);
    }
    if (name != "name") // which is that of the style
        for (const SceneElement* style : *styles)
            if (const std::string* value = style->Own(name))
                return value;
    return nullptr;
}

std::shared_ptr<const SceneElement> SceneElement::ById(std::string_view id) const {
    for (const auto& child : children)
        if (const std::string* own = child->Own("id"); own && *own == id)
            return child;
    for (const auto& child : children)
        if (auto found = child->ById(id))
            return found;
    return nullptr;
}

std::shared_ptr<const SceneElement> ParseScene(std::string_view file, std::string_view xml) {
    const std::shared_ptr<SceneElement> top = Convert(ParseXml(xml), file);
    SetTop(*top, top);
    return top;
}

std::shared_ptr<const SceneElement> FindSceneFile(std::string_view name) {
    return FindFile(AssetKind::SCENE, "scenes/", name);
}

std::shared_ptr<const SceneElement> FindTemplateFile(std::string_view name) {
    return FindFile(AssetKind::TEMPLATE, "templates/", name);
}

// --- The theme

const Theme& Theme::Current() {
    static const Theme theme = [] {
        Theme read;
        try {
            read.file = ParseScene("theme.xml", BuiltIn::Read("theme.xml"));
        } catch (const Error& error) {
            Log::Error("Theme - the game has no looks: " + error.FullText());
            read.file = std::make_shared<SceneElement>();
        }
        return read;
    }();
    return theme;
}

// Names are looked up for each widget that is built, so they are found in an index.
static const SceneElement* FindEntry(const SceneElement& file, std::string_view tag,
                                     std::string_view name) {
    using Key = std::pair<std::string_view, std::string_view>; // into the file, which stays
    using Index = std::map<Key, const SceneElement*>;
    static const Index index = [&file] {
        Index entries;
        for (const auto& entry : file.children)
            if (const std::string* own = entry->Own("name"))
                entries.emplace(Key(entry->tag, *own), entry.get());
        return entries;
    }();
    const auto found = index.find({tag, name});
    return found == index.end() ? nullptr : found->second;
}

std::optional<Color> Theme::FindColor(std::string_view name) const {
    const std::size_t blank = name.find(' ');
    const SceneElement* entry = FindEntry(*file, "Color", name.substr(0, blank));
    const std::string* hex = entry ? entry->Own("hex") : nullptr;
    if (!hex || hex->size() != 7)
        return std::nullopt;
    Color color = Color::Hex(unsigned(std::stoul(hex->substr(1), nullptr, 16)));
    if (blank != std::string_view::npos) {
        const std::string_view share = name.substr(blank + 1);
        const auto percent = TryParseDouble(share.substr(0, share.find('%')));
        if (!percent || share.back() != '%')
            return std::nullopt;
        color.a = float(*percent / 100);
    }
    return color;
}

Color Theme::ColorNamed(std::string_view name) {
    const auto color = Current().FindColor(name);
    if (!color)
        Log::Error("Theme - there is no colour " + std::string(name));
    return color.value_or(Color());
}

const SceneElement* Theme::FindStyle(std::string_view name) const {
    return FindEntry(*file, "Style", name);
}

const SceneElement* Theme::FindPicture(std::string_view name) const {
    return FindEntry(*file, "Picture", name);
}

// --- Templates

Template Template::Named(std::string_view name) {
    Template named;
    named.element = FindTemplateFile(name);
    if (!named.element)
        throw MissingKeyError("there is no template " + std::string(name));
    return named;
}

bool Template::Exists(std::string_view name) {
    return BuiltIn::Has("templates/" + std::string(name) + ".xml") ||
           FindBundleWith(AssetKind::TEMPLATE, name);
}

Object& Template::Make(Object& parent) const {
    ASSERT(element, "a template was used that no scene has set");
    return SceneBuilder(App::Current()).Build(*element, parent);
}

// --- Places

namespace {

struct Numbers {
    std::vector<float> all;
    bool Read(const std::string& text, std::size_t least, std::size_t most) {
        for (const std::string& piece : SplitNonEmpty(text, ' '))
            // "100,200" would be a hundred thousand and two hundred.
            if (const auto number = TryParseDouble(piece);
                number && piece.find(',') == std::string::npos)
                all.push_back(float(*number));
            else
                return false;
        return all.size() >= least && all.size() <= most;
    }
};

// "top right", "stretch", "stretch bottom": anchors, and the pivot that goes with them.
bool ReadAt(const std::string& text, Place& place) {
    Vector2 min{0.5f, 0.5f}, max{0.5f, 0.5f};
    bool stretches = false, sideways = false, upright = false;
    for (const std::string& word : SplitNonEmpty(text, ' '))
        if (word == "left" || word == "right") {
            min.x = max.x = word == "left" ? 0 : 1;
            sideways = true;
        } else if (word == "top" || word == "bottom") {
            min.y = max.y = word == "bottom" ? 0 : 1;
            upright = true;
        } else if (word == "stretch") {
            stretches = true;
        } else if (word != "center") {
            return false;
        }
    if (stretches && !sideways) {
        min.x = 0;
        max.x = 1;
    }
    if (stretches && !upright) {
        min.y = 0;
        max.y = 1;
    }
    place.anchorMin = min;
    place.anchorMax = max;
    place.pivot = (min + max) / 2;
    return true;
}

} // namespace

// The attributes that place and switch any object. They come before its components are wired.
void SceneBuilder::Work::ReadObject(const SceneElement& element, Object& object) {
    Place place;
    const auto text = [&](std::string_view name) {
        Use(element, name);
        return element.Find(name);
    };
    const auto pair = [&](std::string_view name, Vector2& field) {
        const std::string* value = text(name);
        Numbers numbers;
        if (value && !numbers.Read(*value, 1, 2))
            Mistake(element, name, "\"" + *value + "\" is not one or two numbers");
        else if (value)
            field = {numbers.all.front(), numbers.all.back()};
        return value != nullptr;
    };
    const auto number = [&](std::string_view name, float& field) {
        if (const std::string* value = text(name)) {
            if (const auto read = TryParseDouble(*value))
                field = float(*read);
            else
                Mistake(element, name, "\"" + *value + "\" is no number");
        }
    };
    const auto flag = [&](std::string_view name, bool fallback) {
        const std::string* value = text(name);
        if (value && *value != "true" && *value != "false")
            Mistake(element, name, "\"" + *value + "\" is neither true nor false");
        return value ? *value == "true" : fallback;
    };

    const std::string* at = text("at");
    if (at && !ReadAt(*at, place))
        Mistake(element, "at", "\"" + *at + "\" is no place such as \"top right\" or \"stretch\"");
    if (const std::string* anchors = text("anchors")) {
        Numbers numbers;
        if (numbers.Read(*anchors, 4, 4)) {
            place.anchorMin = {numbers.all[0], numbers.all[1]};
            place.anchorMax = {numbers.all[2], numbers.all[3]};
        } else {
            Mistake(element, "anchors", "\"" + *anchors + "\" is not four numbers");
        }
    }
    pair("pivot", place.pivot);
    const bool positioned = pair("position", place.position);
    const bool sized = pair("size", place.size);
    if (const std::string* margins = text("margins")) {
        Numbers numbers;
        if (numbers.Read(*margins, 1, 4) && numbers.all.size() != 3) {
            const auto& all = numbers.all;
            const Vector2 low{all[0], all[1 % all.size()]};
            const Vector2 high{all[2 % all.size()], all[3 % all.size()]};
            if (!at && !text("anchors"))
                ReadAt("stretch", place);
            place.size = place.size - low - high;
            place.position += low * (Vector2{1, 1} - place.pivot) - high * place.pivot;
        } else {
            Mistake(element, "margins", "\"" + *margins + "\" is not one, two or four numbers");
        }
    } else if (!at && !positioned && !sized && !text("anchors") &&
               object.OwnSpace() == Object::Space::PARENT &&
               !(object.Parent() && object.Parent()->Get<LayoutGroup>())) {
        ReadAt("stretch", place);
    }
    pair("scale", place.scale);
    number("angle", place.angle);
    number("depth", place.depth);
    number("opacity", object.opacity);
    object.clips = flag("clips", false);
    object.fadesAsOne = flag("fadesAsOne", false);
    object.ignoresOpacityAbove = flag("ignoresOpacityAbove", false);
    object.takesTouches = flag("touches", true);
    object.switchedOn = flag("active", true);
    if (const std::string* clock = text("clock")) {
        object.onGameTime = *clock == "game";
        if (*clock != "game" && *clock != "real")
            Mistake(element, "clock", "\"" + *clock + "\" is neither game nor real");
    }
    if (object.OwnSpace() == Object::Space::PARENT)
        object.SetPlace(place);
    sizeIsOpen = !sized;
}

void SceneBuilder::Work::AddComponent(const SceneElement& element, Object& object,
                                      const std::string& name) {
    const ComponentMaker make = FindComponentMaker(name);
    if (!make) {
        Mistake(element, "component", "there is no component " + name);
        return;
    }
    made.push_back({&object.Add(name), &element, sizeIsOpen});
}

void SceneBuilder::Work::Mistake(const SceneElement& element, std::string_view field,
                                 const std::string& sentence) {
    const std::string* id = element.Own("id");
    const std::string text = element.file + ":" + std::to_string(element.line) + " <" +
                             element.tag + (id ? " id=\"" + *id + "\"" : "") + "> " +
                             std::string(field) + ": " + sentence;
    if (mistakes)
        mistakes->push_back(text);
    else
        Log::Error("Scenes - " + text);
}

// --- Building

SceneBuilder::SceneBuilder(App& app) : work(std::make_unique<Work>(app)) {}
SceneBuilder::~SceneBuilder() = default;

void SceneBuilder::Mistake(const SceneElement& element, std::string_view field,
                           const std::string& sentence) {
    work->Mistake(element, field, sentence);
}

void SceneBuilder::Make(const SceneElement& element, Object& object) {
    for (const char* name : {"id", "name", "style", "component"})
        work->Use(element, name);
    work->ReadObject(element, object);
    if (const std::string* styles = element.Own("style"))
        for (const std::string& style : SplitNonEmpty(*styles, ' '))
            if (!Theme::Current().FindStyle(style))
                Mistake(element, "style", "the theme has no style " + style);
    if (const std::string* components = element.Find("component"))
        for (const std::string& name : SplitNonEmpty(*components, ' '))
            work->AddComponent(element, object, name);
    if (!IsPlain(element.tag))
        work->AddComponent(element, object, element.tag);

    for (const auto& child : element.children) {
        if (child->tag == "Template") {
            work->templates.push_back(child.get());
            continue;
        }
        const std::string* id = child->Own("id");
        const std::string* name = child->Own("name");
        Object& made = object.AddChild(name ? *name : id ? *id : child->tag);
        made.id = id ? *id : "";
        Make(*child, made);
    }
}

void SceneBuilder::WireAll() {
    for (const Work::Made& made : work->made) {
        Wiring wiring(*this, *made.component, *made.element);
        App::Guard("Wire", *made.component, [&] { made.component->Wire(wiring); });
        // If the file gives no size, a widget takes its own, such as that of its picture.
        const Place& place = made.component->object->GetPlace();
        if (Widget* widget = made.component->AsWidget(); widget && made.sizeIsOpen) {
            const Vector2 wish = widget->NaturalSize();
            Vector2 size = place.size;
            if (place.anchorMin.x == place.anchorMax.x && wish.x > 0)
                size.x = wish.x;
            if (place.anchorMin.y == place.anchorMax.y && wish.y > 0)
                size.y = wish.y;
            made.component->object->SetSize(size);
        }
    }
    for (const auto& tie : work->ties)
        tie();
}

Object& SceneBuilder::Build(const SceneElement& element, Object& parent) {
    const std::string* id = element.Own("id");
    const std::string* name = element.Own("name");
    Object& object = parent.AddChild(name ? *name : id ? *id : element.tag);
    object.id = id ? *id : "";
    Fill(element, object);
    return object;
}

void SceneBuilder::BuildScene(const SceneElement& element, Scene& scene) {
    Fill(element, scene.Root());
}

void SceneBuilder::Fill(const SceneElement& element, Object& object) {
    App& app = work->app;
    work->top = &object;
    app.building.push_back(&object);
    Make(element, object);
    WireAll();
    app.building.pop_back();
    if (!app.IsBeingBuilt(object) && object.IsActive())
        object.Activate();
}

std::vector<std::string> SceneBuilder::Check(App& app, const SceneElement& file) {
    std::vector<std::string> mistakes;
    std::vector<const SceneElement*> templates;
    Scene scene("Check", app);
    app.building.push_back(&scene.Root()); // no hook runs: only the files are looked at
    const auto build = [&](const SceneElement& element) {
        SceneBuilder builder(app);
        builder.work->mistakes = &mistakes;
        Object& top = scene.Root().AddChild(element.tag);
        builder.work->top = &top;
        if (element.tag == "Scene")
            top.SetSpace(Object::Space::PICTURE);
        builder.Make(element, top);
        builder.WireAll();
        builder.work->FindUnusedAttributes(element);
        templates.insert(templates.end(), builder.work->templates.begin(),
                         builder.work->templates.end());
    };
    build(file);
    for (std::size_t i = 0; i < templates.size(); ++i) // templates may hold templates
        if (templates[i]->children.size() == 1)
            build(*templates[i]->children.front());
        else
            mistakes.push_back(templates[i]->file + ":" + std::to_string(templates[i]->line) +
                               " a template holds exactly one element");
    app.EndScene(scene);
    app.building.pop_back();
    app.FreeDestroyed();
    return mistakes;
}

void SceneBuilder::Work::FindUnusedAttributes(const SceneElement& element) {
    for (const auto& [name, value] : element.attributes)
        if (!used.contains({&element, name}))
            Mistake(element, name, "nothing here has such a setting");
    for (const auto& child : element.children)
        if (child->tag != "Template")
            FindUnusedAttributes(*child);
}

} // namespace Kwy
