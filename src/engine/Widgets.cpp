#include "engine/Widgets.h"

#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Taps.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

namespace {

// A button goes down fast and comes up more slowly.
constexpr float PRESS_SECONDS = 0.06f;
constexpr float RELEASE_SECONDS = 0.12f;

constexpr float INPUT_MARGIN = 32;
constexpr float CARET_WIDTH = 4;
constexpr float BLINK_SECONDS = 1;

float SecondsFor(const Object& object) {
    for (const Object* at = &object; at; at = at->Parent())
        if (at->onGameTime)
            return FrameSeconds();
    return RealFrameSeconds();
}

Color Faded(Color color, float opacity) {
    color.a *= opacity;
    return color;
}

} // namespace

REGISTER_COMPONENT(Canvas);
REGISTER_COMPONENT(Image);
REGISTER_COMPONENT(Text);
REGISTER_COMPONENT(Button);
REGISTER_COMPONENT(Toggle);
REGISTER_COMPONENT(Slider);
REGISTER_COMPONENT(ScrollBar);
REGISTER_COMPONENT(InputField);

void Canvas::Wire(Wiring& w) {
    WIRE_OPTIONAL(visible, order, scaleFactor, referenceHeight, referenceWidth);
    if (scaleFactor > 0 || referenceHeight > 0 || referenceWidth > 0)
        ApplyScale();
}

float Canvas::PixelsPerUnit() const {
    const Vector2 picture = App::Current().PictureSize();
    if (scaleFactor > 0)
        return scaleFactor;
    if (referenceWidth > 0)
        return picture.x / referenceWidth;
    return referenceHeight > 0 ? picture.y / referenceHeight : object->PixelsPerUnit();
}

void Canvas::ApplyScale() {
    object->SetSpace(Object::Space::PICTURE, PixelsPerUnit());
}

Canvas* Canvas::Above(const Object& object) {
    return object.FindAbove<Canvas>();
}

void Image::Wire(Wiring& w) {
    WIRE_OPTIONAL(sprite, color, visible, sliced, keepsAspect, fillKind, fill, look);
}

Vector2 Image::PreferredSize() const {
    return sprite ? sprite->Size() : Vector2{};
}

Vector2 Image::NaturalSize() const {
    return PreferredSize();
}

void Image::SetNativeSize() {
    if (sprite)
        object->SetSize(sprite->Size());
}

void Image::Draw(Painter& painter, const Transform& toScreen, const Rect& area, float opacity) {
    DrawSprite(painter, sprite, color, toScreen, area, opacity);
}

void Image::DrawSprite(Painter& painter, const PicturePtr& shown, const Color& tint,
                       const Transform& toScreen, Rect area, float opacity) const {
    if (!shown) {
        painter.DrawRectangle(area, Faded(tint, opacity), toScreen);
        return;
    }
    if (keepsAspect) {
        const Vector2 own = shown->Size();
        const float scale = std::min(area.width / own.x, area.height / own.y);
        const Vector2 size = own * scale;
        area = {area.Middle().x - size.x / 2, area.Middle().y - size.y / 2, size.x, size.y};
    }
    const bool slices = sliced && shown->Borders() != Borders{};
    painter.DrawPicture(*shown, toScreen, area,
                        {Faded(tint, opacity), look, slices, fillKind, fill});
}

void Text::Wire(Wiring& w) {
    WIRE_OPTIONAL(text);
    if (text.starts_with("ID_"))
        text = App::Current().TextOf(text);
    WIRE_OPTIONAL(color, visible);
    w.Optional("font", style.font);
    w.Optional("fontSize", style.size);
    w.Optional("smallest", style.smallest);
    w.Optional("lineHeight", style.lineHeight);
    w.Optional("align", style.alignment);
    w.Optional("vertical", style.vertical);
    w.Optional("markup", style.markup);
    w.Optional("wraps", style.wraps);
    WIRE_OPTIONAL(grouped, capitals);
    std::vector<Color> four;
    w.Optional("corners", four);
    if (four.size() == 4)
        corners = {four[0], four[1], four[2], four[3]};
    else if (!four.empty())
        w.Mistake("corners", "a text has four corners");
}

float Text::Width() const {
    return TextWidth(text, style);
}

Vector2 Text::PreferredSize() const {
    TextLayout free;
    free.Set(Shown(), style, {});
    return free.Size();
}

std::string Text::Shown() const {
    const std::string shown = capitals ? UpperCase(text) : text;
    return grouped ? GroupedNumbers(shown) : shown;
}

bool Text::CatchesTouches() const {
    return object->Get<TouchTarget>() != nullptr;
}

const TextLayout& Text::Layout() const {
    layout.Set(Shown(), style, object->Area().Size());
    return layout;
}

void Text::Draw(Painter& painter, const Transform& toScreen, const Rect& area, float opacity) {
    if (text.empty())
        return;
    layout.Set(Shown(), style, area.Size());
    std::array<Color, 4> colors = corners.value_or(std::array{color, color, color, color});
    for (Color& one : colors)
        one = Faded(corners ? one * color : one, opacity);
    painter.DrawText(layout, toScreen, {area.x, area.y}, colors);
}

void Button::Wire(Wiring& w) {
    Image::Wire(w);
    WIRE_OPTIONAL(interactable, normalTint, highlightedTint, pressedTint, disabledTint,
                  pressedSprite, disabledSprite, lift);
    w.Raises("tap", clicked);
    w.Raises("press", pressedDown);
    w.Raises("release", released);
    object->contentShift = {0, lift};
}

void Button::Click() {
    if (interactable && IsActive())
        clicked.Raise();
}

void Button::OnUpdate() {
    const float seconds = SecondsFor(*object);
    depth = pressed && interactable ? std::min(1.0f, depth + seconds / PRESS_SECONDS)
                                    : std::max(0.0f, depth - seconds / RELEASE_SECONDS);
    object->contentShift = {0, lift * (1 - depth)};
}

void Button::OnDisable() {
    pressed = highlighted = false;
    depth = 0;
    object->contentShift = {0, lift};
}

void Button::Draw(Painter& painter, const Transform& toScreen, const Rect& area, float opacity) {
    const bool down = pressed && interactable;
    const PicturePtr& shown = !interactable && disabledSprite ? disabledSprite
                              : down && pressedSprite         ? pressedSprite
                                                              : sprite;
    const Color& tint = !interactable ? disabledTint
                        : down        ? pressedTint
                        : highlighted ? highlightedTint
                                      : normalTint;
    DrawSprite(painter, shown, color * tint, toScreen, area, opacity);
}

void Button::OnPointerDown(const Touch&) {
    pressed = true;
    if (interactable)
        pressedDown.Raise();
}
void Button::OnPointerUp(const Touch&) {
    pressed = false;
    if (interactable)
        released.Raise();
}
Event<>& ButtonTaps() {
    static PerRun<Event<>> taps;
    return *taps;
}
void Button::OnTap(const Touch&) {
    const bool isHeard = interactable;
    Click();
    if (isHeard)
        ButtonTaps().Raise();
}
void Button::OnPointerEnter(const Touch&) {
    highlighted = true;
}
void Button::OnPointerExit(const Touch&) {
    highlighted = pressed = false;
}

void Toggle::Wire(Wiring& w) {
    Image::Wire(w);
    WIRE_OPTIONAL(on, interactable, offSprite);
    w.Raises("changed", changed);
}

Vector2 Toggle::NaturalSize() const {
    return PreferredSize();
}

void Toggle::Set(bool to) {
    if (on == to)
        return;
    on = to;
    changed.Raise(on);
}

void Toggle::OnTap(const Touch&) {
    if (interactable)
        Set(!on);
}

void Toggle::Draw(Painter& painter, const Transform& toScreen, const Rect& area, float opacity) {
    DrawSprite(painter, on || !offSprite ? sprite : offSprite, color, toScreen, area, opacity);
}

void Slider::Wire(Wiring& w) {
    WIRE_OPTIONAL(value, interactable);
    w.Optional("isVertical", vertical);
    WIRE_OPTIONAL(handle, filled);
    w.Raises("changed", changed);
    w.Raises("press", pointerDown);
    w.Raises("release", selected);
}

void Slider::Set(float to) {
    to = std::clamp(to, 0.0f, 1.0f);
    if (value == to)
        return;
    value = to;
    changed.Raise(value);
}

void Slider::OnLayout() {
    const float share = std::clamp(value, 0.0f, 1.0f);
    if (handle) {
        const Vector2 at = vertical ? Vector2{0.5f, share} : Vector2{share, 0.5f};
        handle->object->SetAnchors(at, at);
    }
    if (filled) {
        const Place& place = filled->object->GetPlace();
        filled->object->SetAnchors(place.anchorMin, vertical ? Vector2{place.anchorMax.x, share}
                                                             : Vector2{share, place.anchorMax.y});
    }
}

void Slider::OnPointerDown(const Touch& touch) {
    pointerDown.Raise();
    OnDrag(touch);
}

void Slider::OnPointerUp(const Touch&) {
    selected.Raise();
}

void Slider::OnDrag(const Touch& touch) {
    const auto point = object->FromScreen(touch.position);
    const Rect area = object->Area();
    if (!interactable || !point || area.width <= 0 || area.height <= 0)
        return;
    Set(vertical ? (point->y - area.y) / area.height : (point->x - area.x) / area.width);
}

void Slider::OnPointerEnter(const Touch&) {
    pointerEnter.Raise();
}
void Slider::OnPointerExit(const Touch&) {
    pointerExit.Raise();
}

void ScrollBar::Wire(Wiring& w) {
    Slider::Wire(w);
    WIRE_OPTIONAL(shown);
}

void ScrollBar::OnLayout() {
    if (!handle)
        return;
    const float length = std::clamp(shown, 0.05f, 1.0f);
    const float from = std::clamp(value, 0.0f, 1.0f) * (1 - length);
    const Place& place = handle->object->GetPlace();
    if (vertical)
        handle->object->SetAnchors({place.anchorMin.x, from}, {place.anchorMax.x, from + length});
    else
        handle->object->SetAnchors({from, place.anchorMin.y}, {from + length, place.anchorMax.y});
}

static PerRun<Ref<InputField>> focused;

void InputField::Wire(Wiring& w) {
    Image::Wire(w);
    WIRE_OPTIONAL(text, hint);
    if (hint.starts_with("ID_"))
        hint = App::Current().TextOf(hint);
    WIRE_OPTIONAL(limit, interactable, secret, focusSprite, textColor, hintColor, caretColor);
    w.Optional("font", style.font);
    w.Optional("fontSize", style.size);
    style.alignment = Alignment::LEFT;
    style.wraps = false;
    w.Optional("align", style.alignment);
    w.Raises("changed", changed);
    w.Raises("ended", ended);
    caret = Length(text);
}

InputField* InputField::WithFocus() {
    return focused->Get();
}

bool InputField::HasFocus() const {
    return *focused == this;
}

void InputField::Focus() {
    if (HasFocus() || !interactable)
        return;
    if (InputField* other = WithFocus())
        other->Unfocus();
    *focused = this;
    caret = Length(text);
    blink = 0;
}

void InputField::Unfocus() {
    if (!HasFocus())
        return;
    *focused = nullptr;
    ended.Raise(text);
}

void InputField::OnUpdate() {
    blink = std::fmod(blink + RealFrameSeconds(), BLINK_SECONDS);
}

void InputField::OnDisable() {
    if (HasFocus())
        *focused = nullptr;
}

void InputField::OnTap(const Touch& touch) {
    Focus();
    const Rect box = TextBox(object->Area());
    if (const auto point = object->FromScreen(touch.position);
        point && HasFocus() && !text.empty()) {
        LayOut(box);
        caret = layout.CharacterAt(*point - Vector2{box.x - shift, box.y});
    }
}

void InputField::Change(std::string to, std::size_t newCaret) {
    blink = 0;
    caret = newCaret;
    if (text == to)
        return;
    text = std::move(to);
    changed.Raise(text);
}

void InputField::Type(std::string_view typed) {
    const std::size_t length = Length(text);
    caret = std::min(caret, length); // code may have set a shorter text
    std::string result = FirstCharacters(text, caret);
    const std::string rest = text.substr(result.size());
    std::size_t added = 0;
    for (const char32_t character : Characters(typed))
        if (character >= U' ' && character != 0x7F &&
            (limit <= 0 || length + added < std::size_t(limit))) {
            result += FromCharacter(character);
            ++added;
        }
    Change(result + rest, caret + added);
}

void InputField::Press(int key) {
    const std::size_t length = Length(text);
    caret = std::min(caret, length);
    const auto without = [&](std::size_t removed) {
        return FirstCharacters(text, removed) +
               text.substr(FirstCharacters(text, removed + 1).size());
    };
    blink = 0;
    if (key == Input::ENTER)
        Unfocus();
    else if (key == Input::BACK)
        *focused = nullptr; // closes only the keyboard: the input is not finished
    else if (key == Input::ERASE && caret > 0)
        Change(without(caret - 1), caret - 1);
    else if (key == Input::REMOVE && caret < length)
        Change(without(caret), caret);
    else if (key == Input::LEFT && caret > 0)
        --caret;
    else if (key == Input::RIGHT && caret < length)
        ++caret;
    else if (key == Input::HOME)
        caret = 0;
    else if (key == Input::END)
        caret = length;
}

std::string InputField::Shown() const {
    std::string dots;
    for (std::size_t i = 0; secret && i < Length(text); ++i)
        dots += "•";
    return secret ? dots : text;
}

Rect InputField::TextBox(const Rect& area) const {
    return {area.x + INPUT_MARGIN, area.y, area.width - 2 * INPUT_MARGIN, area.height};
}

// A text that is longer than its box shrinks like any other, but while the player types it keeps
// its size and moves, so that the caret can be seen. Gives whether it does.
bool InputField::LayOut(const Rect& box) {
    const std::string shown = text.empty() && !HasFocus() ? hint : Shown();
    const float width = HasFocus() ? TextWidth(shown, style) + CARET_WIDTH : 0;
    if (width <= box.width) {
        layout.Set(shown, style, box.Size());
        shift = 0;
        return false;
    }
    TextStyle whole = style;
    whole.smallest = style.size;
    layout.Set(shown, whole, {width, box.height});
    const float at = layout.CaretAt(caret).x;
    shift = std::clamp(shift, at + CARET_WIDTH - box.width, at);
    shift = std::clamp(shift, 0.0f, width - box.width);
    return true;
}

void InputField::Draw(Painter& painter, const Transform& toScreen, const Rect& area,
                      float opacity) {
    DrawSprite(painter, HasFocus() && focusSprite ? focusSprite : sprite, color, toScreen, area,
               opacity);
    const Rect box = TextBox(area);
    const bool moves = LayOut(box);
    if (moves) {
        const Vector2 low = toScreen * Vector2{box.x, box.y};
        const Vector2 high = toScreen * Vector2{box.Right(), box.Top()};
        painter.PushClip({low.x, low.y, high.x - low.x, high.y - low.y});
    }
    const Color ink = Faded(text.empty() ? hintColor : textColor, opacity);
    painter.DrawText(layout, toScreen, {box.x - shift, box.y}, {ink, ink, ink, ink});
    if (HasFocus() && blink < BLINK_SECONDS / 2) {
        const float height = style.size * 1.2f;
        painter.DrawRectangle({box.x - shift + layout.CaretAt(caret).x, box.Middle().y - height / 2,
                               CARET_WIDTH, height},
                              Faded(caretColor, opacity), toScreen);
    }
    if (moves)
        painter.PopClip();
}

} // namespace Kwy
