#pragma once

#include "engine/Painter.h"
#include "engine/paint/Fonts.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Kwy {

// What a layout keeps, for the painter to draw.
struct TextLayout::Data {
    struct Glyph {
        const Letter* letter;
        Vector2 at; // its point on the baseline, from the lower left of the box
        float size;
        float width;
        std::uint32_t character; // its number in the text
        int color;               // in `colors`, or -1 for that of the text
        bool runsLeft;
    };
    struct Line {
        std::size_t begin, end; // of its glyphs
        float left, middle;     // middle: of its capitals
    };

    std::string text;
    TextStyle style;
    Vector2 box;

    std::vector<Glyph> glyphs;
    std::vector<Line> lines;
    std::vector<Color> colors;
    Vector2 size;
    float shownSize = 0;
    bool isCut = false;

    // How large a unit was when the painter last drew it, and for how many frames on end.
    mutable float shownScale = 0;
    mutable int framesAtScale = 0;
};

} // namespace Kwy
