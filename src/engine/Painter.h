#pragma once

#include "engine/Geometry.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

class Picture;
using PicturePtr = std::shared_ptr<const Picture>;

// The borders of a picture that do not stretch, in its own units.
struct Borders {
    float left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const Borders&) const = default;
};

// A drawing or a photo that widgets, sprites and riders show. It lives as long as something shows
// it. Drawings (SVG) are painted at the size of the window's pixels, and again when that changes.
class Picture {
public:
    // By the name under which the game or an open bundle holds it: "button-primary", "icons/gift",
    // "portraits-gfx/portrait_12". None, with one logged error, for an unknown name.
    static PicturePtr Named(std::string_view name);
    static bool Exists(std::string_view name);
    // Bytes from outside: none if it is no picture or too large (8 MB, 4096 pixels a side).
    static PicturePtr Decode(std::string_view bytes);
    static PicturePtr FromPixels(int width, int height, std::span<const std::uint32_t> rgba);
    // A part of it, measured from the lower left.
    static PicturePtr Cut(const PicturePtr& from, Rect part);

    virtual ~Picture() = default;
    virtual Vector2 Size() const = 0;         // in its own units, which are canvas units
    virtual Kwy::Borders Borders() const = 0; // from the list of the theme
    const std::string& Name() const { return name; }

protected:
    std::string name;
};

enum class Font { TITLE, LABEL, SMALL, BODY };
enum class Alignment { LEFT, CENTER, RIGHT };
enum class VerticalAlignment { TOP, MIDDLE, BOTTOM };

struct TextStyle {
    Font font = Font::BODY;
    float size = 44;
    float smallest = 0;   // 0: 80 % of size, but it does not shrink below 36
    float lineHeight = 0; // 0: 1.3 times the size
    Alignment alignment = Alignment::CENTER;
    VerticalAlignment vertical = VerticalAlignment::MIDDLE;
    bool markup = false;
    bool wraps = true;
    bool operator==(const TextStyle&) const = default;
};

// A text broken into lines and glyphs for a box. Texts in Font::BODY wrap before they shrink, all
// others shrink before they wrap; what still does not fit ends with "…". It is laid out again only
// when something about it changes.
class TextLayout {
public:
    TextLayout();
    ~TextLayout();
    TextLayout(TextLayout&&) noexcept;
    TextLayout& operator=(TextLayout&&) noexcept;

    void Set(std::string_view text, const TextStyle& style, Vector2 box);
    Vector2 Size() const;    // of what is shown
    float ShownSize() const; // the size of the letters after shrinking
    int Lines() const;
    bool IsCut() const; // lost its end
    // Where the caret stands in front of a character (the middle of its line, from the lower left
    // of the box), and the character nearest to such a place.
    Vector2 CaretAt(std::size_t character) const;
    std::size_t CharacterAt(Vector2 point) const;

    struct Data;

private:
    std::unique_ptr<Data> data;
    friend class SdlPainter;
};

// The width of a text in one line, and the size that it would like to have in lines of a width.
float TextWidth(std::string_view text, const TextStyle& style);
Vector2 WishedTextSize(std::string_view text, const TextStyle& style, float width);
// Makes a text from outside, such as a player's name, harmless in a label that knows markup.
std::string EscapeMarkup(std::string_view text);

enum class Tint { PLAIN, GREY, BRONZE, SILVER, GOLD, PLATINUM, DIAMOND, MASTER };
enum class Fill { NONE, RIGHT, UP, QUARTER, CIRCLE };

struct PictureLook {
    Color color;
    Tint tint = Tint::PLAIN;
    bool sliced = false;
    Fill fill = Fill::NONE;
    float filled = 1; // share of it that is drawn
};

struct Vertex {
    Vector2 at;
    Color color;
    Vector2 from; // in the picture, from its lower left, in its units
};

// Draws one frame. The transform given with each piece turns its own units into pixels; opacity is
// part of the colours. Without a painter nothing is drawn, but texts and pictures have their
// real sizes.
class Painter {
public:
    virtual ~Painter() = default;

    virtual void Begin(Vector2 pictureSize, Color ground) = 0;
    virtual void End() = 0;
    // The last frame stays on the screen until the new scene is complete, but only for a moment.
    virtual void BeginScene() {}

    virtual void DrawPicture(const Picture& picture, const Transform& toScreen, const Rect& area,
                             const PictureLook& look) = 0;
    // The box of the layout begins at this lower left corner.
    virtual void DrawText(const TextLayout& text, const Transform& toScreen, Vector2 corner,
                          const std::array<Color, 4>& corners) = 0;
    // Three corners each; without a picture plain colours.
    virtual void DrawTriangles(std::span<const Vertex> corners, const Picture* picture,
                               const Transform& toScreen) = 0;
    // A line through the points, without gaps at the corners; the colours run across its width.
    virtual void DrawLine(std::span<const Vector2> points, float width,
                          std::span<const Color> across, const Transform& toScreen) = 0;
    void DrawRectangle(const Rect& area, const Color& color, const Transform& toScreen);

    // What is drawn in between fades like one picture: the lower parts do not shine through the
    // upper ones.
    virtual void BeginGroup(float opacity) {}
    virtual void EndGroup() {}

    // Nothing outside is drawn until the matching Pop. In pixels.
    virtual void PushClip(const Rect& pixels) = 0;
    virtual void PopClip() = 0;

    // The last frame as rows of RGBA from the top; none from a painter that draws nothing.
    virtual std::vector<std::uint32_t> Pixels() { return {}; }
};

} // namespace Kwy
