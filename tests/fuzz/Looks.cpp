// Pictures and texts from outside: what was sent instead of a picture, and what players write. The
// first byte chooses.
#include "base/Errors.h"
#include "base/Texts.h"
#include "engine/Painter.h"
#include "engine/paint/Pixels.h"

#include <algorithm>

using namespace Kwy;

static void ReadPicture(std::string_view bytes) {
    const PicturePtr picture = Picture::Decode(bytes);
    if (!picture)
        return;
    const Vector2 size = picture->Size();
    ASSERT(size.x >= 1 && size.y >= 1 && size.x <= 4096 && size.y <= 4096, "a size beyond limits");
    PaintPicture(*picture, 7, 5);
}

static void SetText(std::uint8_t shape, std::string_view text) {
    const TextStyle style{Font(shape & 3),
                          float(20 + (shape >> 2 & 3) * 20),
                          0,
                          0,
                          Alignment::LEFT,
                          VerticalAlignment::MIDDLE,
                          (shape & 64) != 0,
                          (shape & 128) != 0};
    const Vector2 box{float(60 + (shape >> 4 & 3) * 200), float(40 + (shape >> 2 & 3) * 60)};
    TextLayout layout;
    layout.Set(text, style, box);
    ASSERT(layout.Size().IsFinite() && layout.Lines() > 0, "a text without a size");
    if (!style.markup) // tags may ask for letters larger than the box
        ASSERT(layout.Size().x <= box.x + 60, "a text far outside its box");
    const std::size_t length = Length(text);
    for (std::size_t i = 0; i <= std::min<std::size_t>(length, 20); ++i)
        ASSERT(layout.CharacterAt(layout.CaretAt(i)) <= length, "a caret behind the end");
    ASSERT(std::abs(TextWidth(EscapeMarkup(text), {style.font, 40, 0, 0, {}, {}, true}) -
                    TextWidth(text, {style.font, 40})) < 1,
           "an escaped text looks different");
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 2)
        return 0;
    const std::string_view bytes(reinterpret_cast<const char*>(data) + 2, size - 2);
    if (data[0] == 'p')
        ReadPicture(bytes);
    else if (data[0] == 't')
        SetText(data[1], bytes);
    return 0;
}
