#include "engine/Object.h"

#include "base/Log.h"
#include "engine/App.h"
#include "engine/World.h"

#include <cmath>

namespace Kwy {

namespace {

// A value that is infinite or NaN would spread over the whole screen, so it is refused and the old
// one stays.
bool IsFine(const Object& object, const char* what, bool finite) {
    if (!finite)
        Log::Error(object.name + " - was given a " + what + " that is no finite number");
    return finite;
}

std::size_t PlaceOf(const std::vector<std::unique_ptr<Object>>& siblings, const Object* one) {
    return std::size_t(std::ranges::find_if(
                           siblings, [one](const auto& sibling) { return sibling.get() == one; }) -
                       siblings.begin());
}

} // namespace

Object::Object(std::string name, Object* parent, Scene* scene)
    : name(name), id(std::move(name)), parent(parent), scene(scene) {}

Object::~Object() = default;

// --- The tree

Object& Object::AddChild(std::string childName) {
    children.push_back(std::unique_ptr<Object>(new Object(std::move(childName), this, scene)));
    return *children.back();
}

std::unique_ptr<Object> Object::Release() {
    auto& siblings = parent->children;
    const auto at = siblings.begin() + std::ptrdiff_t(PlaceOf(siblings, this));
    std::unique_ptr<Object> self = std::move(*at);
    siblings.erase(at);
    return self;
}

void Object::SetParent(Object& newParent, Keep keep) {
    ASSERT(parent, "the root of a scene has no parent");
    for (const Object* above = &newParent; above; above = above->parent)
        ASSERT(above != this, "an object cannot move below itself");
    if (parent == &newParent)
        return;
    const Vector2 onScreen = keep == Keep::PLACE_ON_SCREEN ? ScreenPosition() : Vector2{};
    const bool wasActive = IsActive();
    std::unique_ptr<Object> self = Release();
    parent = &newParent;
    newParent.children.push_back(std::move(self));
    const auto moveTo = [](const auto& again, Object& object, Scene* to) -> void {
        object.scene = to;
        for (const auto& child : object.children)
            again(again, *child, to);
    };
    if (scene != newParent.scene)
        moveTo(moveTo, *this, newParent.scene);
    if (keep == Keep::PLACE_ON_SCREEN)
        SetScreenPosition(onScreen);
    if (wasActive && !IsActive())
        Deactivate();
    else if (!wasActive && IsActive())
        Activate();
}

void Object::SetIndex(int index) {
    if (!parent)
        return;
    auto& siblings = parent->children;
    const auto from = std::ptrdiff_t(PlaceOf(siblings, this));
    const auto to = std::clamp<std::ptrdiff_t>(index, 0, std::ptrdiff_t(siblings.size()) - 1);
    const auto at = siblings.begin();
    if (from < to)
        std::rotate(at + from, at + from + 1, at + to + 1);
    else
        std::rotate(at + to, at + from, at + from + 1);
}

Object* Object::Child(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    for (const auto& child : children)
        if (child->name == first || child->id == first) {
            if (slash == std::string_view::npos)
                return child.get();
            if (Object* found = child->Child(path.substr(slash + 1)))
                return found;
        }
    return nullptr;
}

// The nearest one wins, so that a panel finds its own title before those of its rows.
Object* Object::ById(std::string_view wanted) const {
    std::vector<const Object*> level{this};
    while (!level.empty()) {
        std::vector<const Object*> next;
        for (const Object* at : level)
            for (const auto& child : at->children) {
                if (child->id == wanted)
                    return child.get();
                next.push_back(child.get());
            }
        level = std::move(next);
    }
    return nullptr;
}

// --- Lives

Component& Object::Add(std::string_view registeredName) {
    const ComponentMaker make = FindComponentMaker(registeredName);
    if (!make)
        throw ArgumentError("there is no component " + std::string(registeredName));
    const Component::Hosting hosting(*this);
    return Attach(make());
}

Component& Object::Attach(std::unique_ptr<Component> made) {
    Component& component = *made;
    components.push_back(std::move(made));
    arranges |= component.TakesPartInLayout();
    if (const Canvas* own = component.AsCanvas())
        canvas = own;
    if (component.HasHooks())
        App::Current().components.push_back(&component);
    // The hooks of a tree run only once all of it is built and wired.
    if (IsActive() && !App::Current().IsBeingBuilt(*this)) {
        component.Create();
        component.Enter();
    }
    return component;
}

bool Object::IsActive() const {
    for (const Object* at = this; at; at = at->parent)
        if (!at->switchedOn || at->destroyed)
            return false;
    return true;
}

void Object::SetActive(bool active) {
    if (switchedOn == active)
        return;
    const bool above = !parent || parent->IsActive();
    switchedOn = active;
    if (!above || destroyed)
        return;
    if (active)
        Activate();
    else
        Deactivate();
}

void Object::Collect(std::vector<Ref<Component>>& found) {
    if (!switchedOn)
        return;
    for (const auto& component : components)
        found.emplace_back(component.get());
    for (const auto& child : children)
        child->Collect(found);
}

// In file order, all components are created before the first is enabled. A hook may switch off or
// destroy others, so each is checked again.
void Object::Activate() {
    std::vector<Ref<Component>> found;
    Collect(found);
    for (const auto& component : found)
        if (component && component->object->IsActive())
            component->Create();
    for (const auto& component : found)
        if (component)
            component->Enter();
}

void Object::Deactivate() {
    std::vector<Ref<Component>> found;
    const auto visit = [&found](const auto& self, const Object& at) -> void {
        for (const auto& component : at.components)
            found.emplace_back(component.get());
        for (const auto& child : at.children)
            self(self, *child);
    };
    visit(visit, *this);
    // A hook may switch a part on again: the components there stay active.
    for (const auto& component : found)
        if (component && !component->object->IsActive())
            component->Leave();
    for (const auto& component : found)
        if (component && !component->object->IsActive())
            component->StopTasks();
}

void Object::Destroy() {
    App::Current().toDestroy.emplace_back(this);
}

void Object::DestroyNow() {
    if (destroyed)
        return;
    ASSERT(parent, "the root of a scene goes with its scene");
    const bool wasActive = IsActive();
    destroyed = true; // set before the hooks, which may destroy it again
    if (wasActive)
        Deactivate();
    EndLives();
    App::Current().graveyard.push_back(Release());
}

// May be called again by a hook, or for components that hooks have added. So each component is
// ended only once.
void Object::EndLives() {
    destroyed = true;
    for (std::size_t i = 0; i < components.size(); ++i) {
        Component& component = *components[i];
        component.StopTasks();
        if (std::exchange(component.created, false))
            App::Guard("OnDestroy", component, [&component] { component.OnDestroy(); });
        component.EndLife();
    }
    for (std::size_t i = 0; i < children.size(); ++i)
        children[i]->EndLives();
    EndLife();
}

void Object::MakePersistent() {
    SetParent(App::Current().Scenes().front()->Root());
}

// --- Places

void Object::SetPlace(const Place& to) {
    const bool finite = to.anchorMin.IsFinite() && to.anchorMax.IsFinite() && to.pivot.IsFinite() &&
                        to.position.IsFinite() && to.size.IsFinite() && to.scale.IsFinite() &&
                        std::isfinite(to.angle) && std::isfinite(to.depth);
    if (!IsFine(*this, "place", finite))
        return;
    SetSize(to.size);
    place = to;
}
void Object::SetPosition(Vector2 position) {
    if (IsFine(*this, "position", position.IsFinite()))
        place.position = position;
}
void Object::SetSize(Vector2 size) {
    if (!IsFine(*this, "size", size.IsFinite()))
        return;
    // A length that is handed back unchanged may be a stretched one: nobody has chosen it.
    if (size.x != place.size.x)
        ownSize.x = size.x;
    if (size.y != place.size.y)
        ownSize.y = size.y;
    place.size = size;
}
void Object::Stretch(Vector2 size) {
    const Vector2 own = ownSize;
    SetSize(size);
    ownSize = own;
}
void Object::SetScale(Vector2 scale) {
    if (IsFine(*this, "scale", scale.IsFinite()))
        place.scale = scale;
}
void Object::SetAngle(float degrees) {
    if (IsFine(*this, "angle", std::isfinite(degrees)))
        place.angle = degrees;
}
void Object::SetAnchors(Vector2 min, Vector2 max) {
    if (!IsFine(*this, "anchor", min.IsFinite() && max.IsFinite()))
        return;
    place.anchorMin = min;
    place.anchorMax = max;
}
void Object::SetPivot(Vector2 pivot) {
    if (IsFine(*this, "pivot", pivot.IsFinite()))
        place.pivot = pivot;
}

float Object::Angle360() const {
    const float turned = std::fmod(place.angle, 360.0f);
    return turned < 0 ? turned + 360 : turned;
}

void Object::FillParent() {
    place.anchorMin = {0, 0};
    place.anchorMax = {1, 1};
    place.position = place.size = ownSize = {0, 0};
    place.scale = {1, 1};
}

void Object::SetSpace(Space own, float pixelsPerUnit) {
    space = own;
    ownPixelsPerUnit = pixelsPerUnit;
}

float Object::PixelsPerUnit() const {
    for (const Object* at = this; at; at = at->parent)
        if (at->space == Space::PICTURE && at->ownPixelsPerUnit > 0)
            return at->ownPixelsPerUnit;
        else if (at->space == Space::PICTURE)
            break;
    return App::Current().PixelsPerUnit();
}

void Object::Arrange() const {
    if (!arranges || arranging)
        return;
    arranging = true;
    const SettledPlaces above;
    for (std::size_t i = 0; i < components.size(); ++i) {
        Component& component = *components[i];
        if (component.TakesPartInLayout() && component.IsActive())
            App::Guard("OnLayout", component, [&component] { component.OnLayout(); });
    }
    arranging = false;
}

void Object::ArrangeAll() const {
    if (!switchedOn)
        return;
    Arrange();
    for (const auto& child : children)
        child->ArrangeAll();
}

void Object::Settle() const {
    if (SettledPlaces::held > 0)
        return;
    if (parent)
        parent->Settle();
    Arrange();
}

SettledPlaces::SettledPlaces(const Object& tree) {
    tree.Settle();
    tree.ArrangeAll();
    ++held;
}

Rect Object::AreaIn(const Rect& above) const {
    Vector2 size = place.size;
    if (space == Space::PICTURE)
        size = App::Current().PictureSize() / PixelsPerUnit();
    else if (space == Space::PARENT)
        size += (place.anchorMax - place.anchorMin) * above.Size();
    return {-place.pivot.x * size.x, -place.pivot.y * size.y, size.x, size.y};
}

Rect Object::AreaNow() const {
    return AreaIn(parent && space == Space::PARENT ? parent->AreaNow() : Rect{});
}

// The point between the anchors that belongs to the pivot, in the parent's space.
Vector2 Object::AnchorPoint(const Rect& above) const {
    if (above == Rect{}) // in the world, where nothing has a size
        return parent ? parent->contentShift : Vector2{};
    const Vector2 share = place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot;
    return Vector2{above.x, above.y} + share * above.Size() +
           (parent ? parent->contentShift : Vector2{});
}

Transform Object::ToParentIn(const Rect& above) const {
    return Transform::Of(AnchorPoint(above) + place.position, place.angle, place.scale);
}

Rect Object::Area() const {
    Settle();
    return AreaNow();
}

Transform Object::ToScreen() const {
    Settle();
    Transform whole;
    for (const Object* at = this; at; at = at->parent) {
        if (at->space == Space::PICTURE) {
            const Vector2 pivot = at->place.pivot * App::Current().PictureSize();
            const float pixels = at->PixelsPerUnit();
            return Transform::Of(pivot, 0, {pixels, pixels}) * whole;
        }
        if (at->space == Space::WORLD) {
            const Camera* camera = Camera::Main();
            return (camera ? camera->ToScreen() : Transform()) * whole;
        }
        whole = at->ToParentIn(at->parent ? at->parent->AreaNow() : Rect{}) * whole;
    }
    return whole;
}

Vector2 Object::LocalPosition() const {
    Settle();
    return (parent ? AnchorPoint(parent->AreaNow()) : Vector2{}) + place.position;
}

void Object::SetLocalPosition(Vector2 position) {
    Settle();
    SetPosition(position - (parent ? AnchorPoint(parent->AreaNow()) : Vector2{}));
}

Vector2 Object::ScreenPosition() const {
    return ToScreen() * Vector2{};
}

void Object::SetScreenPosition(Vector2 pixels) {
    if (!parent)
        return;
    const Transform above = parent->ToScreen();
    if (above.Determinant() != 0)
        SetLocalPosition(above.Inverse() * pixels);
}

std::array<Vector2, 4> Object::Corners() const {
    const Transform screen = ToScreen();
    const Rect area = AreaNow();
    return {screen * Vector2{area.x, area.y}, screen * Vector2{area.x, area.Top()},
            screen * Vector2{area.Right(), area.Top()}, screen * Vector2{area.Right(), area.y}};
}

std::optional<Vector2> Object::FromScreen(Vector2 pixels) const {
    const Transform screen = ToScreen();
    if (screen.Determinant() == 0)
        return std::nullopt;
    return screen.Inverse() * pixels;
}

} // namespace Kwy
