#include "ui/widgets/ImageDrag.h"

#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <cmath>
#include <numbers>

namespace Kwy {

REGISTER_COMPONENT(ImageDrag);

namespace {

float AngleOnScreen(const Object& object) {
    const Transform toScreen = object.ToScreen();
    return std::atan2(toScreen.b, toScreen.a) * 180 / std::numbers::pi_v<float>;
}

} // namespace

ImageDrag& ImageDrag::Provide(Image& image) {
    ImageDrag* own = image.object->Get<ImageDrag>();
    return own ? *own : image.object->Add<ImageDrag>();
}

void ImageDrag::Wire(Wiring& w) {
    WIRE_OPTIONAL(dragOnSurfaces, hideOriginal, scaleFactor);
}

void ImageDrag::OnBeginDrag(const Touch& touch) {
    Image* image = object->Get<Image>();
    const Canvas* canvas = Canvas::Above(*object);
    if (!image || !canvas)
        return;
    Object& icon = canvas->object->AddChild(object->name + "+Dragging");
    Image& copy = icon.Add<Image>();
    copy.sprite = image->sprite;
    copy.color = image->color;
    copy.keepsAspect = image->keepsAspect;
    icon.SetSize(object->Area().Size());
    icon.SetScale(icon.Scale() * scaleFactor);
    image->visible = !hideOriginal;
    m_DraggingIcon = &icon;
    m_DraggingPlane = dragOnSurfaces ? object : canvas->object;
    App::Current().Input().SetCarried(m_DraggingIcon);
    Carry(touch);
}

void ImageDrag::Carry(const Touch& touch) {
    if (!m_DraggingIcon)
        return;
    if (dragOnSurfaces && touch.under)
        m_DraggingPlane = touch.under;
    m_DraggingIcon->SetScreenPosition(touch.position);
    if (m_DraggingPlane)
        m_DraggingIcon->SetAngle(AngleOnScreen(*m_DraggingPlane) -
                                 AngleOnScreen(*m_DraggingIcon->Parent()));
}

void ImageDrag::OnDrag(const Touch& touch) {
    Carry(touch);
}

void ImageDrag::OnEndDrag(const Touch& touch) {
    LetGo();
    EndDrag.Raise(touch);
}

void ImageDrag::OnDisable() {
    if (m_DraggingIcon)
        LetGo();
}

void ImageDrag::LetGo() {
    if (Image* image = object->Get<Image>(); image && hideOriginal)
        image->visible = true;
    if (m_DraggingIcon)
        m_DraggingIcon->DestroyNow();
    App::Current().Input().SetCarried(nullptr);
}

} // namespace Kwy
