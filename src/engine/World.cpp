#include "engine/World.h"

#include "base/PerRun.h"
#include "engine/App.h"
#include "engine/Wiring.h"

namespace Kwy {

namespace {

// The first active camera, looked for once a frame.
struct MainCamera {
    Ref<Camera> camera;
    std::int64_t frame = -1;
};
PerRun<MainCamera> mainCamera;
PerRun<float> stepShare;

} // namespace

REGISTER_COMPONENT(World);
REGISTER_COMPONENT(Camera);

void World::Wire(Wiring&) {
    object->SetSpace(Object::Space::WORLD);
    object->onGameTime = true; // it stands still while a race is paused
}

void Camera::Wire(Wiring& w) {
    w.Optional("viewSize", size);
    WIRE_OPTIONAL(ground);
}

Camera* Camera::Main() {
    const App& app = App::Current();
    MainCamera& main = *mainCamera;
    if (main.frame != app.FrameNumber() || !main.camera || !main.camera->IsActive()) {
        main.camera = app.Find<Camera>();
        main.frame = app.FrameNumber();
    }
    return main.camera.Get();
}

Rect Camera::View() const {
    const Vector2 picture = App::Current().PictureSize();
    const Vector2 half{size * picture.x / picture.y, size};
    const Vector2 middle = object->LocalPosition();
    return {middle.x - half.x, middle.y - half.y, half.x * 2, half.y * 2};
}

Transform Camera::ToScreen() const {
    const Vector2 picture = App::Current().PictureSize();
    const float pixels = picture.y / (size * 2);
    const Vector2 middle = object->LocalPosition();
    return Transform::Of(picture / 2 - middle * pixels, 0, {pixels, pixels});
}

void WorldWidget::Wire(Wiring& w) {
    WIRE_OPTIONAL(layer, order, visible);
}

bool WorldWidget::IsInView() const {
    const Camera* camera = Camera::Main();
    if (!camera || !visible || !object->IsActive())
        return false;
    const Rect bounds = Bounds();
    const Vector2 at = ShownPosition();
    return camera->View().Touches({at.x + bounds.x, at.y + bounds.y, bounds.width, bounds.height});
}

void WorldWidget::KeepPlace() {
    placeBefore = object->Position();
    stepped = true;
}

void WorldWidget::SetStepShare(float share) {
    *stepShare = share;
}

Vector2 WorldWidget::StepOffset() const {
    return stepped ? (placeBefore - object->Position()) * (1 - *stepShare) : Vector2{};
}

Vector2 WorldWidget::ShownPosition() const {
    Vector2 at = StepOffset();
    for (const Object* above = object; above->OwnSpace() != Object::Space::WORLD && above->Parent();
         above = above->Parent())
        at += above->Position();
    return at;
}

} // namespace Kwy
