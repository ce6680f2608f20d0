#include "engine/Painter.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

TextLayout Lay(std::string_view text, const TextStyle& style, Vector2 box) {
    TextLayout layout;
    layout.Set(text, style, box);
    return layout;
}

TEST(TextLayout, ShrinksThenWrapsThenLosesItsEnd) {
    const TextStyle button{Font::LABEL, 52}, sentence{Font::BODY, 44, 0, 57};
    TextStyle oneLine = button;
    oneLine.wraps = false;
    const float width = TextWidth("START THE RACE", button);
    struct Case {
        const char* what;
        const char* text;
        TextStyle style;
        Vector2 box;
        float size;
        int lines;
        bool isCut;
    };
    const Case cases[] = {
        {"fits", "START THE RACE", button, {width, 60}, 52, 1, false},
        {"shrinks by whole units", "START THE RACE", button, {width * 0.9f, 60}, 46, 1, false},
        {"never below 80 %", "START THE RACE", button, {width * 0.7f, 60}, 41.6f, 1, true},
        {"wraps where there is room", "START THE RACE", button, {width * 0.7f, 140}, 52, 2, false},
        {"shrinks to wrap", "START THE RACE", button, {width * 0.7f, 112}, 48, 2, false},
        {"may not wrap", "START THE RACE", oneLine, {width * 0.7f, 140}, 41.6f, 1, true},
        {"nothing below 36", "START THE RACE", {Font::LABEL, 40}, {width * 0.6f, 40}, 36, 1, true},
        {"smaller by choice", "START THE RACE", {Font::LABEL, 30}, {0, 0}, 30, 1, false},
        {"without a box", "START THE RACE", button, {0, 0}, 52, 1, false},
        {"breaks of its own", "START\nTHE\nRACE", button, {width, 0}, 52, 3, false},
        {"a caption is not broken within a word",
         "STARTTHERACE",
         button,
         {100, 300},
         41.6f,
         1,
         true},
        {"a sentence wraps before it shrinks",
         "The stage will be lost for your team.",
         sentence,
         {500, 120},
         44,
         2,
         false},
        {"what players write without blanks goes on",
         "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa",
         sentence,
         {500, 120},
         36,
         2,
         false},
        {"empty", "", button, {width, 60}, 52, 1, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        const TextLayout layout = Lay(c.text, c.style, c.box);
        EXPECT_FLOAT_EQ(layout.ShownSize(), c.size);
        EXPECT_EQ(layout.Lines(), c.lines);
        EXPECT_EQ(layout.IsCut(), c.isCut);
        if (c.box.x > 0)
            EXPECT_LE(layout.Size().x, c.box.x + 0.1f);
    }
}

TEST(TextLayout, KnowsTags) {
    TextStyle style{Font::LABEL, 40};
    const float plain = TextWidth("Rider", style);
    const float twice = TextWidth("Rider", {Font::LABEL, 80});
    style.markup = true;
    struct Case {
        const char* text;
        float width;
    };
    const Case cases[] = {
        {"<color=red>Rider</color>", plain},
        {"<COLOR=#FF000000>Rider", plain}, // a transparent text keeps its room
        {"<size=80>Rider</size>", twice},
        {"<size=+40>Rider</SIZE>", twice},
        {"<size=80><size=-0>Rider</size></size>", plain},
        {"</color>Rider</nonsense", TextWidth("Rider</nonsense", {Font::LABEL, 40})},
        {"<b>Rider", TextWidth("<b>Rider", {Font::LABEL, 40})},
        {"<color=mud>Rider", TextWidth("<color=mud>Rider", {Font::LABEL, 40})},
        {"1 < 2 > 0", TextWidth("1 < 2 > 0", {Font::LABEL, 40})},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_NEAR(TextWidth(c.text, style), c.width, 0.01f);
    }
    // Markup in a player's name shows as it was typed.
    const std::string name = "<size=80>Rider";
    EXPECT_NEAR(TextWidth(EscapeMarkup(name), style), TextWidth(name, {Font::LABEL, 40}), 0.01f);

    style.alignment = Alignment::LEFT;
    const TextLayout list = Lay("1.<indent=25%>first second</indent>", style, {400, 200});
    EXPECT_FLOAT_EQ(list.CaretAt(14).x, 100); // the "f", behind a tag of 12 characters
}

TEST(TextLayout, PutsTheCaretBetweenCharacters) {
    const TextStyle style{Font::BODY, 44, 0, 0, Alignment::LEFT};
    const TextLayout layout = Lay("Łódź ", style, {600, 120});
    EXPECT_FLOAT_EQ(layout.CaretAt(0).x, 0);
    EXPECT_FLOAT_EQ(layout.CaretAt(0).y, 60);
    EXPECT_NEAR(layout.CaretAt(5).x, TextWidth("Łódź ", style), 0.01f); // also behind a blank
    for (std::size_t i = 0; i < 5; ++i) {
        EXPECT_LT(layout.CaretAt(i).x, layout.CaretAt(i + 1).x);
        EXPECT_EQ(layout.CharacterAt(layout.CaretAt(i)), i);
    }
    EXPECT_EQ(layout.CharacterAt({500, 60}), 5u);
    EXPECT_FLOAT_EQ(Lay("", {Font::BODY}, {600, 120}).CaretAt(0).x, 300);
}

TEST(TextLayout, HasLettersForAllNames) {
    // Our fonts have accents; for other alphabets there is at least a box.
    for (const char* text : {"ŘŐŻŞĞåßñ", "Ελλάδα", "Пётр", "山田", "\xF0\x9F\x9A\xB4"}) {
        SCOPED_TRACE(text);
        EXPECT_GT(TextWidth(text, {Font::SMALL, 42}), 10);
    }
    // Hebrew runs from right to left: its first letter stands last.
    const TextStyle left{Font::SMALL, 42, 0, 0, Alignment::LEFT};
    const TextLayout hebrew = Lay("\u05D5\u05E9", left, {300, 60});
    EXPECT_FLOAT_EQ(hebrew.CaretAt(1).x, TextWidth("\u05E9", left));
    // Neighbours that lean towards each other stand closer.
    const TextStyle style{Font::LABEL, 100};
    EXPECT_LT(TextWidth("AV", style), TextWidth("A", style) + TextWidth("V", style) - 1);
}

TEST(TextLayout, ReadsFromTheRightLineAfterLine) {
    TextStyle style{Font::LABEL, 40, 0, 0, Alignment::LEFT};
    style.markup = true;
    // Three words, of which two have room in a line: the first one is at the right end of the first
    // line, in any colour.
    struct Case {
        const char* text;
        std::size_t first, second, third; // where the words begin
    };
    const Case cases[] = {
        {"\u05D0\u05D0\u05D0 \u05D1\u05D1 \u05D2\u05D2\u05D2", 0, 4, 7},
        {"<color=red>\u05D0\u05D0\u05D0</color> \u05D1\u05D1 \u05D2\u05D2\u05D2", 11, 23, 26},
    };
    const float word = TextWidth("\u05D0\u05D0\u05D0", style);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        const TextLayout layout = Lay(c.text, style, {word * 2, 200});
        EXPECT_EQ(layout.Lines(), 2);
        EXPECT_GT(layout.CaretAt(c.first).y, layout.CaretAt(c.third).y);
        EXPECT_GT(layout.CaretAt(c.first).x, layout.CaretAt(c.second).x);
        EXPECT_EQ(layout.CharacterAt(layout.CaretAt(c.second) - Vector2{1, 0}), c.second);
    }
}

} // namespace
} // namespace Kwy
