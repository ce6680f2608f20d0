#pragma once

#include "engine/Painter.h"

#include <cstdint>
#include <vector>

namespace Kwy {

class FontFile;

// One letter of a font. Its measures are shares of the text size.
struct Letter {
    FontFile* file = nullptr;
    char32_t character = 0;
    std::uint32_t glyph = 0; // its number in the file
    std::uint32_t id = 0;    // its number among all letters in use
    float advance = 0;
    bool isBlank = false;
};

// A letter in pixels: how much of each pixel it covers, in rows from the top.
struct LetterImage {
    int left = 0,
        top = 0; // of its upper left pixel, from its point on the baseline; up is positive
    int width = 0, height = 0;
    std::vector<std::uint8_t> coverage;
};

// The letters of the game's four fonts. What they lack comes from the fonts of the machine, since
// players write their names in all alphabets; where these lack it too, a box stands for it.
class Fonts {
public:
    static const Letter& Find(Font font, char32_t character);
    // Added to the distance between two neighbours, as a share of their size; mostly below 0.
    static float Kerning(const Letter& left, const Letter& right);
    // `shift` moves it to the right by a part of a pixel.
    static LetterImage Paint(const Letter& letter, float pixels, float shift);
};

} // namespace Kwy
