#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/SceneFile.h"
#include "engine/paint/Fonts.h"
#include "engine/paint/TextData.h"

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/ushape.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace Kwy {

namespace {

constexpr float SMALLEST_SIZE = 36; // nothing smaller can be read on a phone
constexpr float SMALLEST_SHARE = 0.8f;
constexpr float LINE_HEIGHT = 1.3f;
// Texts are centred on the middle of their capitals, this share of the size above the baseline.
constexpr float MIDDLE_OF_CAPITALS = 0.3555f;
constexpr float ROUNDING = 0.01f;
constexpr float UNLIMITED = std::numeric_limits<float>::infinity();

// A letter before it has a place.
struct Piece {
    const Letter* letter;
    float size;
    float width;  // with the gap to the next one
    float indent; // of its line, as a share of the width
    int color;
    std::uint32_t character;
};

// A line from `begin` to `end`. The next one begins at `next`, behind the blanks between them.
struct Span {
    std::size_t begin, end, next;
    float width;
    float size; // of its largest letter
    bool hasDots = false;
};

// A colour of the theme, a common one or a number such as "#FFD906".
std::optional<Color> ReadColor(std::string_view text) {
    if (const auto ours = Theme::Current().FindColor(text))
        return ours;
    static constexpr std::pair<std::string_view, unsigned> NAMES[] = {
        {"yellow", 0xFFEB04}, {"green", 0x00FF00}, {"red", 0xFF0000},
        {"white", 0xFFFFFF},  {"black", 0x000000}, {"blue", 0x0000FF}};
    for (const auto& [name, rgb] : NAMES)
        if (text == name)
            return Color::Hex(rgb);
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9) ||
        text.find_first_not_of("0123456789abcdef", 1) != std::string_view::npos)
        return std::nullopt;
    const unsigned long digits = std::stoul(std::string(text.substr(1)), nullptr, 16);
    if (text.size() == 7)
        return Color::Hex(unsigned(digits));
    return Color::Hex(unsigned(digits >> 8), float(digits & 255) / 255);
}

bool RunsLeft(char32_t character) {
    return (character >= 0x590 && character < 0x900) || (character >= 0xFB1D && character < 0xFEFD);
}

// Arabic letters look different where they join.
std::vector<char32_t> Joined(std::string_view text) {
    std::vector<char32_t> characters = Characters(text);
    if (std::ranges::none_of(characters, RunsLeft))
        return characters;
    const auto written = icu::UnicodeString::fromUTF32(
        reinterpret_cast<const UChar32*>(characters.data()), int32_t(characters.size()));
    icu::UnicodeString joined;
    UErrorCode error = U_ZERO_ERROR;
    const int32_t room = written.length() * 2;
    joined.releaseBuffer(u_shapeArabic(written.getBuffer(), written.length(),
                                       joined.getBuffer(room), room,
                                       U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_GROW_SHRINK, &error));
    std::string bytes;
    return U_FAILURE(error) ? characters : Characters(joined.toUTF8String(bytes));
}

// One sign for two letters that the player has typed.
bool IsPair(char32_t character) {
    return character >= 0xFEF5 && character <= 0xFEFC;
}

// The letters of one line as they are seen, where Hebrew and Arabic run from right to left.
struct Seen {
    std::size_t place; // in the line as it is written
    char32_t character;
    bool runsLeft;
};
std::vector<Seen> InOrderOfSight(const std::vector<char32_t>& line, bool beginsAtRight) {
    icu::UnicodeString written;
    std::vector<std::size_t> placeOf; // of each unit
    for (std::size_t i = 0; i < line.size(); ++i) {
        written.append(UChar32(line[i]));
        placeOf.resize(std::size_t(written.length()), i);
    }
    std::vector<Seen> seen;
    std::vector<int32_t> units(placeOf.size());
    UErrorCode error = U_ZERO_ERROR;
    UBiDi* const order = ubidi_open();
    ubidi_setPara(order, written.getBuffer(), written.length(), beginsAtRight ? 1 : 0, nullptr,
                  &error);
    ubidi_getVisualMap(order, units.data(), &error);
    for (const int32_t unit : units) {
        const std::size_t place = placeOf[std::size_t(unit)];
        const bool runsLeft = ubidi_getLevelAt(order, unit) % 2 == 1;
        if (seen.empty() || seen.back().place != place)
            seen.push_back({place,
                            runsLeft ? char32_t(u_charMirror(UChar32(line[place]))) : line[place],
                            runsLeft});
    }
    ubidi_close(order);
    return seen;
}

// What the tags of a text say at the place that has been read so far.
class Markup {
public:
    Markup(float size, std::vector<Color>& colors) : colors(colors), sizes{size} {}

    float Size() const { return sizes.back(); }
    float Indent() const { return indents.back(); }
    int Color() const { return colorNumbers.back(); }

    // Whether this is a tag; anything else in angle brackets is a plain text.
    bool Read(std::string_view tag) {
        const std::string low = LowerCase(tag);
        if (low == "/color")
            return Close(colorNumbers);
        if (low == "/size")
            return Close(sizes);
        if (low == "/indent")
            return Close(indents);
        const std::size_t sign = std::min(low.find('='), low.size());
        return Open(low.substr(0, sign), low.substr(std::min(sign + 1, low.size())));
    }

private:
    template <typename T>
    static bool Close(std::vector<T>& open) {
        if (open.size() > 1)
            open.pop_back();
        return true;
    }

    bool Open(const std::string& name, std::string value) {
        if (name == "color") {
            const auto color = ReadColor(value);
            if (!color)
                return false;
            colorNumbers.push_back(int(colors.size()));
            colors.push_back(*color);
            return true;
        }
        const bool isShare = value.ends_with('%');
        if (isShare)
            value.pop_back();
        const auto number = TryParseDouble(value);
        if (!number)
            return false;
        if (name == "size" && !isShare) {
            const bool relative = value.starts_with('+') || value.starts_with('-');
            sizes.push_back(
                std::clamp((relative ? sizes.front() : 0) + float(*number), 1.0f, LARGEST_SIZE));
            return true;
        }
        if (name == "indent" && isShare) {
            indents.push_back(std::clamp(float(*number) / 100, 0.0f, 0.9f));
            return true;
        }
        return false;
    }

    static constexpr float LARGEST_SIZE = 400;

    std::vector<Kwy::Color>& colors;
    std::vector<float> sizes, indents{0};
    std::vector<int> colorNumbers{-1};
};

// Breaks one text into lines and puts its letters in their places.
class Setter {
public:
    explicit Setter(TextLayout::Data& data)
        : data(data), style(data.style), box(data.box), pieces(Room().pieces), lines(Room().lines) {
        pieces.clear();
        ReadPieces();
    }

    void Run() {
        ChooseSize();
        data.shownSize = style.size * ratio;
        data.size = {Widest(), Height(lines.size())};
        PlaceLetters();
    }

    // In its full size, in lines of this width.
    Vector2 WishedSize() {
        Break(box.x > 0 ? box.x : UNLIMITED, true);
        return {Widest(), Height(lines.size())};
    }

private:
    // Texts are laid out one after another, so they can use the same memory.
    struct Lists {
        std::vector<Piece> pieces;
        std::vector<Span> lines;
    };
    static Lists& Room() {
        static Lists lists;
        return lists;
    }

    void ReadPieces() {
        Markup markup(style.size, data.colors);
        std::string_view rest = data.text;
        std::uint32_t character = 0;
        while (style.markup && !rest.empty()) {
            const std::size_t open = std::min(rest.find('<'), rest.size());
            ReadPlain(rest.substr(0, open), markup, character);
            rest.remove_prefix(open);
            const std::size_t end = rest.find('>');
            if (end != std::string_view::npos && markup.Read(rest.substr(1, end - 1))) {
                character += std::uint32_t(Length(rest.substr(0, end + 1)));
                rest.remove_prefix(end + 1);
            } else if (!rest.empty()) {
                ReadPlain(rest.substr(0, 1), markup, character);
                rest.remove_prefix(1);
            }
        }
        ReadPlain(rest, markup, character);
        if (runsLeft) { // the first letter decides where lines begin
            const auto first = std::ranges::find_if(pieces, [](const Piece& piece) {
                return u_isalpha(UChar32(piece.letter->character));
            });
            beginsAtRight = first != pieces.end() && RunsLeft(first->letter->character);
        }
        for (std::size_t i = 0; i + 1 < pieces.size(); ++i)
            if (pieces[i].size == pieces[i + 1].size)
                pieces[i].width +=
                    Fonts::Kerning(*pieces[i].letter, *pieces[i + 1].letter) * pieces[i].size;
    }

    void ReadPlain(std::string_view text, const Markup& markup, std::uint32_t& character) {
        const auto add = [&](char32_t one) {
            const Letter& letter = Fonts::Find(style.font, one);
            pieces.push_back({&letter, markup.Size(), letter.advance * markup.Size(),
                              markup.Indent(), markup.Color(), character});
            character += IsPair(one) ? 2 : 1;
        };
        const auto isSimple = [](char byte) { return byte >= 0; };
        if (std::ranges::all_of(text, isSimple)) // numbers that change all the time
            std::for_each(text.begin(), text.end(), add);
        else
            for (const char32_t one : Joined(text)) {
                add(one);
                runsLeft |= RunsLeft(one);
            }
    }

    // In one line first, smaller if need be; then in several, as large as they fit; then without
    // its end. Sentences go into several lines before they shrink.
    void ChooseSize() {
        const float width = box.x > 0 ? box.x : UNLIMITED;
        Break(UNLIMITED, false);
        const float widest = Widest();
        if (widest <= width + ROUNDING && FitsHeight())
            return;
        const float least = LeastSize();
        if (style.font != Font::BODY || !style.wraps) {
            // Whole sizes, so that many texts share their letters.
            const float size = std::floor(style.size * std::min(1.0f, width / widest));
            ratio = std::max(size, least) / style.size;
            Break(UNLIMITED, false);
            if (Widest() <= width + ROUNDING && FitsHeight())
                return;
        }
        for (float size = style.size; style.wraps && size >= least; --size) {
            ratio = size / style.size;
            if (Break(width, false) && FitsHeight())
                return;
        }
        // Long words in texts that players write may be broken; those in captions are not.
        ratio = least / style.size;
        Break(style.wraps ? width : UNLIMITED, style.font == Font::BODY);
        Cut(width);
    }

    float LeastSize() const {
        const float least = style.smallest > 0
                                ? style.smallest
                                : std::max(style.size * SMALLEST_SHARE, SMALLEST_SIZE);
        return std::min(least, style.size);
    }

    // Gives whether every word fits. One that does not goes on in the next line only where
    // `breaksWords` says so.
    bool Break(float width, bool breaksWords) {
        lines.clear();
        bool fits = true;
        std::size_t begin = 0;
        while (begin <= pieces.size()) {
            lines.push_back(FindLine(begin, width, breaksWords));
            fits = fits && lines.back().width <= width + ROUNDING;
            begin = lines.back().next;
        }
        return fits;
    }

    Span FindLine(std::size_t begin, float width, bool breaksWords) const {
        Span line{begin, begin, begin, 0, 0};
        Span shorter = line; // up to the last place where it could end
        bool canBeShorter = false;
        for (std::size_t at = begin; at < pieces.size(); ++at) {
            const Piece& piece = pieces[at];
            if (piece.letter->character == '\n')
                break;
            const float x = PenAt(at, begin, line.width);
            const float end = x + piece.width * ratio;
            if (end > width + ROUNDING && !piece.letter->isBlank) {
                if (canBeShorter)
                    return shorter;
                if (breaksWords && at > begin)
                    return line;
            }
            if (piece.letter->character == ' ') {
                if (!canBeShorter || shorter.next != at)
                    shorter = line;
                shorter.next = at + 1;
                canBeShorter = true;
            }
            line = {begin, at + 1, at + 1, end, std::max(line.size, piece.size)};
            if (BreaksBehind(piece.letter->character)) {
                shorter = line;
                canBeShorter = true;
            }
        }
        line.next = line.end + 1; // behind the line break, or past the end
        if (line.size == 0)
            line.size = style.size;
        return line;
    }

    // A line may end behind hyphens and dashes, and behind any letter of alphabets without blanks.
    static bool BreaksBehind(char32_t character) {
        return character == '-' || character == 0x2013 || character == 0x2014 ||
               (character >= 0x2E80 && character < 0xFB00);
    }

    // An indent moves the pen at the beginning of each line, and where it is set.
    float PenAt(std::size_t at, std::size_t begin, float x) const {
        const float indent = pieces[at].indent;
        if (at == begin ? indent > 0 : indent > pieces[at - 1].indent)
            return std::max(x, indent * std::max(0.0f, box.x));
        return x;
    }

    float Widest() const {
        float widest = 0;
        for (const Span& line : lines)
            widest = std::max(widest, line.width);
        return widest;
    }

    float HeightOf(const Span& line) const {
        const float height = style.lineHeight > 0 ? style.lineHeight : style.size * LINE_HEIGHT;
        return height * ratio * line.size / style.size;
    }
    float Height(std::size_t count) const {
        float height = 0;
        for (std::size_t i = 0; i < count; ++i)
            height += HeightOf(lines[i]);
        return height;
    }

    // A single line always fits. Of several lines, all letters must fit, but not the space above
    // and below them.
    bool FitsHeight() const { return CountFitting() == lines.size(); }
    std::size_t CountFitting() const {
        const float around = HeightOf(lines.front()) - lines.front().size * ratio;
        std::size_t count = lines.size();
        while (count > 1 && box.y > 0 && Height(count) - around > box.y + ROUNDING)
            --count;
        return count;
    }

    // A text that leaves its box ends there, with dots.
    void Cut(float width) {
        std::size_t count = 0;
        while (count < lines.size() && lines[count].width <= width + ROUNDING)
            ++count;
        if (count == lines.size() && FitsHeight())
            return;
        lines.resize(std::min({lines.size(), count + 1, CountFitting()}));
        Span& line = lines.back();
        const float dots = Dots().advance * style.size * ratio;
        while (line.end > line.begin &&
               (line.width + dots > width || pieces[line.end - 1].letter->isBlank))
            line.width -= pieces[--line.end].width * ratio;
        line.width += dots;
        line.hasDots = true;
        data.isCut = true;
    }
    const Letter& Dots() const { return Fonts::Find(style.font, 0x2026); }

    void PlaceLetters() {
        const float height = data.size.y;
        float top = height;
        if (style.vertical == VerticalAlignment::TOP)
            top = box.y;
        else if (style.vertical == VerticalAlignment::MIDDLE)
            top = (box.y + height) / 2;
        for (const Span& line : lines) {
            const float middle = top - HeightOf(line) / 2;
            top -= HeightOf(line);
            float left = 0;
            if (style.alignment == Alignment::CENTER)
                left = (box.x - line.width) / 2;
            else if (style.alignment == Alignment::RIGHT)
                left = box.x - line.width;
            PlaceLine(line, left, middle);
        }
    }

    void PlaceLine(const Span& line, float left, float middle) {
        const float baseline = middle - MIDDLE_OF_CAPITALS * line.size * ratio;
        const std::size_t first = data.glyphs.size();
        float x = 0;
        for (std::size_t at = line.begin; at < line.end; ++at) {
            const Piece& piece = pieces[at];
            x = PenAt(at, line.begin, x);
            Place(*piece.letter, piece.size, piece.width, {left + x, baseline}, piece.color,
                  piece.character);
            x += piece.width * ratio;
        }
        if (line.hasDots)
            Place(Dots(), style.size, Dots().advance * style.size, {left + x, baseline},
                  line.end > line.begin ? pieces[line.end - 1].color : -1, std::uint32_t(line.end));
        if (runsLeft)
            Turn(first);
        data.lines.push_back({first, data.glyphs.size(), left, middle});
    }

    void Place(const Letter& letter, float size, float width, Vector2 at, int color,
               std::uint32_t character) {
        data.glyphs.push_back({&letter, at, size * ratio, width * ratio, character, color, false});
    }

    // Puts the letters of a line, which stand as they are written, where they are seen.
    void Turn(std::size_t first) {
        std::vector<char32_t> written;
        for (std::size_t i = first; i < data.glyphs.size(); ++i)
            written.push_back(data.glyphs[i].letter->character);
        if (written.empty())
            return;
        float x = data.glyphs[first].at.x;
        for (const Seen& seen : InOrderOfSight(written, beginsAtRight)) {
            auto& glyph = data.glyphs[first + seen.place];
            if (seen.character != glyph.letter->character)
                glyph.letter = &Fonts::Find(style.font, seen.character);
            glyph.at.x = x;
            glyph.runsLeft = seen.runsLeft;
            x += glyph.width;
        }
    }

    TextLayout::Data& data;
    const TextStyle& style;
    const Vector2 box;
    bool runsLeft = false, beginsAtRight = false; // a part of the text; all its lines
    float ratio = 1;                              // of the shown size to that of the style
    std::vector<Piece>& pieces;
    std::vector<Span>& lines;
};

} // namespace

TextLayout::TextLayout() = default;
TextLayout::~TextLayout() = default;
TextLayout::TextLayout(TextLayout&&) noexcept = default;
TextLayout& TextLayout::operator=(TextLayout&&) noexcept = default;

void TextLayout::Set(std::string_view text, const TextStyle& style, Vector2 box) {
    if (!data)
        data = std::make_unique<Data>();
    else if (data->text == text && data->style == style && data->box == box)
        return;
    data->text = text;
    data->style = style;
    data->box = box;
    data->glyphs.clear();
    data->lines.clear();
    data->colors.clear();
    data->isCut = false;
    Setter(*data).Run();
}

Vector2 TextLayout::Size() const {
    return data ? data->size : Vector2{};
}

float TextLayout::ShownSize() const {
    return data ? data->shownSize : 0;
}

int TextLayout::Lines() const {
    return data ? int(data->lines.size()) : 0;
}

bool TextLayout::IsCut() const {
    return data && data->isCut;
}

Vector2 TextLayout::CaretAt(std::size_t character) const {
    if (!data)
        return {};
    const auto side = [](const Data::Glyph& glyph, bool behind) {
        return glyph.at.x + (behind != glyph.runsLeft ? glyph.width : 0);
    };
    for (const Data::Line& line : data->lines)
        for (std::size_t i = line.begin; i < line.end; ++i)
            if (data->glyphs[i].character >= character)
                return {side(data->glyphs[i], false), line.middle};
    const Data::Line& last = data->lines.back();
    if (last.begin == last.end)
        return {last.left, last.middle};
    return {side(data->glyphs.back(), true), last.middle};
}

std::size_t TextLayout::CharacterAt(Vector2 point) const {
    if (!data || data->glyphs.empty())
        return 0;
    const auto line = std::ranges::min_element(data->lines, [point](const auto& a, const auto& b) {
        return std::abs(a.middle - point.y) < std::abs(b.middle - point.y);
    });
    if (line->begin == line->end)
        return line->begin < data->glyphs.size() ? data->glyphs[line->begin].character
                                                 : Length(data->text);
    const auto from = [point](const Data::Glyph& glyph) {
        return point.x - (glyph.at.x + glyph.width / 2);
    };
    const auto nearest = std::min_element(
        data->glyphs.begin() + std::ptrdiff_t(line->begin),
        data->glyphs.begin() + std::ptrdiff_t(line->end),
        [from](const auto& a, const auto& b) { return std::abs(from(a)) < std::abs(from(b)); });
    const bool isBehind = (from(*nearest) >= 0) != nearest->runsLeft;
    return nearest->character + (isBehind ? 1 : 0);
}

float TextWidth(std::string_view text, const TextStyle& style) {
    return WishedTextSize(text, style, 0).x;
}

Vector2 WishedTextSize(std::string_view text, const TextStyle& style, float width) {
    TextLayout::Data data;
    data.text = text;
    data.style = style;
    data.box = {width, 0};
    return Setter(data).WishedSize();
}

std::string EscapeMarkup(std::string_view text) {
    // A joiner shows nothing, and makes a plain text of what would be a tag.
    return ReplaceAll(std::string(text), "<", "<\u2060");
}

} // namespace Kwy
