#include "engine/paint/SdlPainter.h"

#include "base/Log.h"
#include "engine/SceneFile.h"
#include "engine/paint/TextData.h"

#include <SDL_opengl.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <utility>

namespace Kwy {

namespace {

constexpr float CANVAS_HEIGHT = 1536; // in units
// Within this range around the size of a canvas a picture is thought to be growing or shrinking,
// and is painted in the size that it will rest in.
constexpr float SMALLEST_MOTION = 0.7f, LARGEST_MOTION = 1.3f;
// A picture that is stretched much more in one direction is not painted any finer for that.
constexpr float LARGEST_STRETCH = 2;
constexpr int MOST_EMPTY_FRAMES = 3;
constexpr int FEW_CORNERS = 200;
// Enough corners for a full screen, so that the memory need not grow while a screen opens.
constexpr std::size_t FIRST_ROOM = 32768;

Uint8 ByteOf(float share) {
    return Uint8(std::clamp(share, 0.0f, 1.0f) * 255 + 0.5f);
}

SDL_Color ToSdl(const Color& color) {
    return {ByteOf(color.r), ByteOf(color.g), ByteOf(color.b), ByteOf(color.a)};
}

float Round(float pixels) {
    return float(std::lrint(pixels));
}

// Marks in the colour of a rarity; frames and cards have pictures of their own.
Color ColorOf(Tint tint) {
    static constexpr const char* NAMES[] = {"bronze",   "silver",  "gold",
                                            "platinum", "diamond", "master"};
    if (tint < Tint::BRONZE)
        return {};
    return Theme::ColorNamed(NAMES[int(tint) - int(Tint::BRONZE)]);
}

// A place on a line, and the way from there to its edge. Between two ribs it is straight.
struct Rib {
    Vector2 at, side;
};

// The pieces of a line meet in one rib, so long that they are welded together without a gap. At
// sharp corners, where that rib would be very long, there are three instead.
std::vector<Rib> FindRibs(const std::vector<Vector2>& way) {
    constexpr float LONGEST = 2;
    const auto normal = [&way](std::size_t i) { // of the piece that ends at this point
        const Vector2 along = way[i] - way[i - 1];
        return Vector2{along.y, -along.x} / along.Length();
    };
    const std::size_t last = way.size() - 1;
    const bool isClosed = (way[last] - way[0]).Length() < 0.01f;
    std::vector<Rib> ribs;
    for (std::size_t i = 0; i <= last; ++i) {
        const Vector2 before = i > 0 ? normal(i) : isClosed ? normal(last) : normal(1);
        const Vector2 after = i < last ? normal(i + 1) : isClosed ? normal(1) : normal(last);
        const Vector2 sum = before + after;
        const float length = sum.Length();
        if (length * LONGEST >= 2) {
            ribs.push_back({way[i], sum * (2 / (length * length))});
            continue;
        }
        ribs.push_back({way[i], before});
        if (length > 0.01f)
            ribs.push_back({way[i], sum / length});
        ribs.push_back({way[i], after});
    }
    return ribs;
}

} // namespace

// SDL copies each rectangle several times on its way to OpenGL. Long lists go there directly, with
// the settings that SDL has made for the rectangle before them.
class SdlPainter::Card {
public:
    void Find(SDL_Renderer* renderer) {
        SDL_RendererInfo info;
        if (SDL_GetRendererInfo(renderer, &info) != 0 || std::string_view(info.name) != "opengl" ||
            !SDL_GL_ExtensionSupported("GL_ARB_texture_non_power_of_two"))
            return;
        Load(vertexPointer, "glVertexPointer");
        Load(colorPointer, "glColorPointer");
        Load(texCoordPointer, "glTexCoordPointer");
        Load(drawArrays, "glDrawArrays");
        Load(enableArray, "glEnableClientState");
        Load(disableArray, "glDisableClientState");
    }
    bool IsKnown() const {
        return vertexPointer && colorPointer && texCoordPointer && drawArrays && enableArray &&
               disableArray;
    }
    void Draw(const SDL_Vertex* corners, int count) const {
        vertexPointer(2, GL_FLOAT, sizeof(SDL_Vertex), &corners->position);
        colorPointer(4, GL_UNSIGNED_BYTE, sizeof(SDL_Vertex), &corners->color);
        texCoordPointer(2, GL_FLOAT, sizeof(SDL_Vertex), &corners->tex_coord);
        for (const GLenum array : {GL_VERTEX_ARRAY, GL_COLOR_ARRAY, GL_TEXTURE_COORD_ARRAY})
            enableArray(array);
        drawArrays(GL_QUADS, 0, count);
        for (const GLenum array : {GL_VERTEX_ARRAY, GL_COLOR_ARRAY, GL_TEXTURE_COORD_ARRAY})
            disableArray(array); // as SDL leaves them
    }

private:
    template <typename Function>
    static void Load(Function& function, const char* name) {
        function = reinterpret_cast<Function>(SDL_GL_GetProcAddress(name));
    }
    using Pointer = void(APIENTRY*)(GLint, GLenum, GLsizei, const void*);
    Pointer vertexPointer = nullptr, colorPointer = nullptr, texCoordPointer = nullptr;
    void(APIENTRY* drawArrays)(GLenum, GLint, GLsizei) = nullptr;
    void(APIENTRY* enableArray)(GLenum) = nullptr;
    void(APIENTRY* disableArray)(GLenum) = nullptr;
};

// How one side of a picture is copied from its page to the screen: it is stretched between these
// points. There are four where borders keep their size, else two.
struct SdlPainter::Span {
    int count;
    float to[4], from[4];

    static Span Whole(float to0, float to1, float from0, float from1) {
        return {2, {to0, to1}, {from0, from1}};
    }

    // Where there is no room for both borders, they share what there is.
    Span Sliced(float toFirst, float toLast, float fromFirst, float fromLast) const {
        const float room = std::abs(to[1] - to[0]);
        const float fit = std::min(1.0f, room / std::max(1.0f, toFirst + toLast));
        const float way = to[1] < to[0] ? -fit : fit, wayFrom = from[1] < from[0] ? -1 : 1;
        return {4,
                {to[0], to[0] + toFirst * way, to[1] - toLast * way, to[1]},
                {from[0], from[0] + fromFirst * wayFrom, from[1] - fromLast * wayFrom, from[1]}};
    }

    // Keeps the first part of it, up to this share.
    void Cut(float share) {
        const float end = Mix(to[0], to[count - 1], std::clamp(share, 0.0f, 1.0f));
        for (int i = 1; i < count; ++i)
            if ((to[i] - end) * (to[count - 1] - to[0]) > 0) {
                from[i] = Mix(from[i - 1], from[i], (end - to[i - 1]) / (to[i] - to[i - 1]));
                to[i] = end;
                count = i + 1;
            }
    }

    void Mirror() {
        const float sum = to[0] + to[count - 1];
        for (int i = 0; i < count; ++i)
            to[i] = sum - to[i];
    }
};

SdlPainter::SdlPainter(OpenWindow openWindow)
    : openWindow(std::move(openWindow)), card(std::make_unique<Card>()) {}

SdlPainter::~SdlPainter() {
    for (SDL_Texture* picture : groupPictures)
        SDL_DestroyTexture(picture);
}

void SdlPainter::SetCorner(int toLeft, int toTop) {
    left = toLeft;
    top = toTop;
}

// --- A frame

void SdlPainter::Begin(Vector2 pictureSize, Color groundColor) {
    if (std::exchange(isDrawn, false)) {
        std::swap(drawn.corners, corners);
        std::swap(drawn.batches, batches);
        std::swap(drawn.clips, clips);
        drawn.count = count;
        drawn.ground = ground;
        corners.resize(room);
    }
    size = pictureSize;
    ground = groundColor;
    unit = size.y / CANVAS_HEIGHT;
    atlas.BeginFrame(!renderer);
    isSceneNew = std::chrono::steady_clock::now() - sceneBegan < LONGEST_WAIT;
    count = 0;
    batches.assign(1, {-1, 0, false, false, 0}); // never drawn: nothing fits into this batch
    lastLook = -1;
    late.clear();
    clips.assign(1, {left, top, int(size.x), int(size.y)});
    openClips.assign(1, 0);
    openGroups.clear();
}

void SdlPainter::End() {
    // The window waits a few frames for something to show: pictures can be painted without it.
    if (!renderer && count == 0 && ++emptyFrames < MOST_EMPTY_FRAMES)
        return;
    // The first frame is shown complete, not piece by piece.
    const bool isFirst = !renderer;
    if (isFirst) {
        renderer = openWindow();
        card->Find(renderer.get());
    }
    Upload(isFirst);
    if (!showsFrames)
        return;
    if (isSceneNew && (!late.empty() || !atlas.HasAllLetters()))
        return;
    if (late.empty() && !hasNewPixels && IsOnScreen())
        return;
    DrawBatches();
    SDL_RenderPresent(renderer.get());
    drawn.at = std::chrono::steady_clock::now();
    isDrawn = true;
    hasNewPixels = false;
}

std::vector<std::uint32_t> SdlPainter::Pixels() {
    if (!renderer)
        return {};
    Upload(true);
    DrawBatches();
    const SDL_Rect area = clips.front();
    std::vector<std::uint32_t> pixels(std::size_t(area.w) * std::size_t(area.h));
    if (SDL_RenderReadPixels(renderer.get(), &area, SDL_PIXELFORMAT_RGBA32, pixels.data(),
                             area.w * 4) != 0)
        Log::Error(std::string("SdlPainter::Pixels - ") + SDL_GetError());
    for (std::uint32_t& pixel : pixels)
        pixel |= 0xFF000000; // the opacity that the card keeps means nothing
    return pixels;
}

void SdlPainter::Upload(bool complete) {
    hasNewPixels |= atlas.Upload(renderer.get(), complete);
    std::erase_if(late, [this](const Late& one) { return !atlas.IsMissing(one.spot); });
}

// Most pages stand still for most of the time. They are drawn again now and then all the same, in
// case the window has lost its picture without a word.
bool SdlPainter::IsOnScreen() const {
    constexpr float NO_MOTION = 0.01f; // pixels: the camera of a paused race trembles by less
    const auto isSame = [](const SDL_Vertex& a, const SDL_Vertex& b) {
        return std::abs(a.position.x - b.position.x) < NO_MOTION &&
               std::abs(a.position.y - b.position.y) < NO_MOTION &&
               std::memcmp(&a.color, &b.color, sizeof(a.color) + sizeof(a.tex_coord)) == 0;
    };
    return std::chrono::steady_clock::now() - drawn.at < LONGEST_WAIT && count == drawn.count &&
           ground == drawn.ground && batches == drawn.batches &&
           std::ranges::equal(
               clips, drawn.clips,
               [](const SDL_Rect& a, const SDL_Rect& b) { return SDL_RectEquals(&a, &b); }) &&
           std::equal(corners.begin(), corners.begin() + std::ptrdiff_t(count),
                      drawn.corners.begin(), isSame);
}

void SdlPainter::DrawBatches() {
    const SDL_Color color = ToSdl(ground);
    const bool hasBars = left > 0 || top > 0;
    SDL_RenderSetClipRect(renderer.get(), nullptr);
    if (hasBars)
        SDL_SetRenderDrawColor(renderer.get(), 0, 0, 0, 255);
    else
        SDL_SetRenderDrawColor(renderer.get(), color.r, color.g, color.b, 255);
    SDL_RenderClear(renderer.get());
    if (hasBars) {
        SDL_SetRenderDrawColor(renderer.get(), color.r, color.g, color.b, 255);
        SDL_RenderFillRect(renderer.get(), &clips.front());
    }

    // Two triangles for each rectangle.
    while (order.size() < count / 4 * 6) {
        const int first = int(order.size() / 6 * 4);
        for (const int corner : {0, 1, 2, 0, 2, 3})
            order.push_back(first + corner);
    }
    int clip = hasBars ? -1 : 0; // the whole picture needs none
    std::size_t depth = 0;
    auto missing = late.begin();
    for (std::size_t i = 1; i < batches.size(); ++i) {
        const Batch& batch = batches[i];
        if (batch.page == BEGIN || batch.page == END) {
            if (batch.page == BEGIN)
                OpenGroup(depth++);
            else
                CloseGroup(--depth, batch.opacity);
            clip = -1;
            continue;
        }
        if (batch.clip != clip) {
            clip = batch.clip;
            SDL_RenderSetClipRect(renderer.get(), &clips[std::size_t(clip)]);
        }
        const std::size_t end = i + 1 < batches.size() ? batches[i + 1].begin : count;
        std::size_t begin = batch.begin;
        for (; missing != late.end() && missing->begin < end; ++missing) {
            DrawCorners(batch, begin, missing->begin);
            begin = missing->end;
        }
        DrawCorners(batch, begin, end);
    }
}

// --- Groups

void SdlPainter::BeginGroup(float opacity) {
    openGroups.push_back(opacity);
    lastLook = -1;
    batches.push_back({BEGIN, 0, false, false, count});
}

void SdlPainter::EndGroup() {
    lastLook = -1;
    batches.push_back({END, 0, false, false, count, openGroups.back()});
    openGroups.pop_back();
}

void SdlPainter::OpenGroup(std::size_t depth) {
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(renderer.get(), &width, &height);
    if (depth == groupPictures.size())
        groupPictures.push_back(nullptr);
    SDL_Texture*& picture = groupPictures[depth];
    int oldWidth = 0, oldHeight = 0;
    if (picture)
        SDL_QueryTexture(picture, nullptr, nullptr, &oldWidth, &oldHeight);
    if (width != oldWidth || height != oldHeight) {
        if (picture)
            SDL_DestroyTexture(picture);
        picture = Atlas::MakeTexture(renderer.get(), SDL_TEXTUREACCESS_TARGET, width, height);
        // What is drawn into it comes out multiplied with its opacity.
        SDL_SetTextureBlendMode(picture,
                                SDL_ComposeCustomBlendMode(
                                    SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
                                    SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
                                    SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD));
    }
    SDL_SetRenderTarget(renderer.get(), picture);
    SDL_RenderSetClipRect(renderer.get(), nullptr);
    SDL_SetRenderDrawColor(renderer.get(), 0, 0, 0, 0);
    SDL_RenderClear(renderer.get());
}

void SdlPainter::CloseGroup(std::size_t depth, float opacity) {
    SDL_Texture* const picture = groupPictures[depth];
    SDL_SetRenderTarget(renderer.get(), depth > 0 ? groupPictures[depth - 1] : nullptr);
    SDL_RenderSetClipRect(renderer.get(), nullptr);
    const auto share = Uint8(std::lrint(std::clamp(opacity, 0.0f, 1.0f) * 255));
    SDL_SetTextureColorMod(picture, share, share, share);
    SDL_SetTextureAlphaMod(picture, share);
    SDL_RenderCopy(renderer.get(), picture, nullptr, nullptr);
}

void SdlPainter::DrawCorners(const Batch& batch, std::size_t begin, std::size_t end) {
    if (begin >= end)
        return;
    // Not earlier: a new scale mode binds the texture without SDL's knowledge. If nothing were
    // drawn with it then, SDL would draw the next thing with it.
    SDL_Texture* const texture = atlas.TextureOf(batch.page, batch.isSmooth, batch.isOpaque);
    if (!texture)
        return;
    const SDL_Vertex* first = &corners[begin];
    const int vertices = int(end - begin);
    const auto draw = [&](int count) {
        SDL_RenderGeometryRaw(renderer.get(), texture, &first->position.x, sizeof(SDL_Vertex),
                              &first->color, sizeof(SDL_Vertex), &first->tex_coord.x,
                              sizeof(SDL_Vertex), count, order.data(), count / 4 * 6, sizeof(int));
    };
    if (vertices < FEW_CORNERS || !card->IsKnown()) {
        draw(vertices);
        return;
    }
    draw(4); // sets texture, blending and clip
    card->Draw(first + 4, vertices - 4);
}

void SdlPainter::PrepareQuads(int page, bool isSmooth, bool isOpaque) {
    const Batch batch{page, openClips.back(), isSmooth, isOpaque, count};
    if (!batch.Continues(batches.back()))
        batches.push_back(batch);
    if (count == room) {
        room = std::max(FIRST_ROOM, room * 2);
        corners.resize(room);
    }
    lastLook = page * 4 + isSmooth * 2 + isOpaque;
}

void SdlPainter::NoteLate(const Atlas::Spot& spot) {
    late.push_back({spot, count, count + 4});
}

void SdlPainter::DropFrom(std::size_t corner) {
    count = corner;
    while (batches.back().begin > count)
        batches.pop_back();
    lastLook = -1;
}

SDL_Vertex* SdlPainter::AddPlainQuad() {
    const bool fits = batches.back().page >= 0 && atlas.PageAt(batches.back().page).sheet;
    SDL_Vertex* quad = AddQuad(fits ? batches.back().page : atlas.CommonPage(),
                               fits && batches.back().isSmooth, false);
    constexpr float WHITE = float(Atlas::WHITE) / Atlas::SIDE;
    for (int i = 0; i < 4; ++i)
        quad[i].tex_coord = {WHITE, WHITE};
    return quad;
}

// The window counts y downwards.
Transform SdlPainter::ToWindow(const Transform& toScreen) const {
    return {toScreen.a,
            -toScreen.b,
            toScreen.c,
            -toScreen.d,
            toScreen.x + float(left),
            float(top) + size.y - toScreen.y};
}

void SdlPainter::PushClip(const Rect& pixels) {
    const SDL_Rect& outer = clips[std::size_t(openClips.back())];
    const int x = int(std::lrint(pixels.x)), right = int(std::lrint(pixels.Right()));
    const int y = int(std::lrint(size.y - pixels.Top())), low = int(std::lrint(size.y - pixels.y));
    const SDL_Rect own{left + x, top + y, right - x, low - y};
    SDL_Rect shared;
    if (!SDL_IntersectRect(&outer, &own, &shared))
        shared = {-1, -1, 1, 1}; // an empty one would clip nothing
    const auto same = std::ranges::find_if(
        clips, [&](const SDL_Rect& known) { return SDL_RectEquals(&known, &shared); });
    openClips.push_back(int(same - clips.begin()));
    lastLook = -1;
    if (same == clips.end())
        clips.push_back(shared);
}

void SdlPainter::PopClip() {
    openClips.pop_back();
    lastLook = -1;
}

SDL_Color SdlPainter::ToCard(const Color& color) {
    if (color != lastColor) {
        lastColor = color;
        lastOnCard = ToSdl(color);
    }
    return lastOnCard;
}

// --- Pictures

void SdlPainter::DrawPicture(const Picture& picture, const Transform& toScreen, const Rect& area,
                             const PictureLook& look) {
    const auto& painted = static_cast<const PaintedPicture&>(picture);
    const SDL_Color color =
        ToCard(look.tint < Tint::BRONZE ? look.color : look.color * ColorOf(look.tint));
    if ((color.a == 0 && !isSceneNew) || (look.fill != Fill::NONE && look.filled <= 0))
        return;
    if (!toScreen.IsUpright())
        DrawTurned(painted, toScreen, area, look, color);
    else if (look.sliced)
        DrawSliced(painted, toScreen, area, look, color);
    else
        DrawUpright(painted, toScreen, area, look, color);
}

const Atlas::Spot& SdlPainter::FindCopy(const PaintedPicture& picture, Vector2 pixelsPerUnit,
                                        float scale, bool isGrey) {
    if (const float motion = scale / unit;
        motion != 1 && motion > SMALLEST_MOTION && motion < LARGEST_MOTION && !atlas.Has(picture))
        pixelsPerUnit = pixelsPerUnit / motion;
    const float most = picture.isDrawing
                           ? std::min(pixelsPerUnit.x, pixelsPerUnit.y) * LARGEST_STRETCH
                           : 1; // its own pixels are all that it has
    const auto pixels = [most](float length, float perUnit) {
        return std::clamp(int(std::lrint(length * std::min(perUnit, most))), 1, Atlas::MOST_PIXELS);
    };
    return atlas.Find(picture, pixels(picture.part.width, pixelsPerUnit.x),
                      pixels(picture.part.height, pixelsPerUnit.y), isGrey);
}

bool SdlPainter::IsOutside(const Rect& inWindow) const {
    const SDL_Rect& clip = clips[std::size_t(openClips.back())];
    return inWindow.width <= 0 || inWindow.height <= 0 || inWindow.x >= float(clip.x + clip.w) ||
           inWindow.y >= float(clip.y + clip.h) || inWindow.Right() <= float(clip.x) ||
           inWindow.Top() <= float(clip.y);
}

namespace {

// From the page to the window, both with y counted down. The colours are those of the lower left,
// upper left, upper right and lower right corner.
void SetUpright(SDL_Vertex* quad, const Rect& to, const Rect& from,
                const std::array<SDL_Color, 4>& colors) {
    quad[0] = {{to.x, to.Top()}, colors[0], {from.x, from.Top()}};
    quad[1] = {{to.x, to.y}, colors[1], {from.x, from.y}};
    quad[2] = {{to.Right(), to.y}, colors[2], {from.Right(), from.y}};
    quad[3] = {{to.Right(), to.Top()}, colors[3], {from.Right(), from.Top()}};
}

// An upright area in whole pixels, y counted down. Neighbours round to the same edge, so no gap
// opens between them.
Rect OnPixels(const Transform& toWindow, const Rect& area) {
    const Vector2 a = toWindow * Vector2{area.x, area.y};
    const Vector2 b = toWindow * Vector2{area.Right(), area.Top()};
    const float x = Round(std::min(a.x, b.x)), y = Round(std::min(a.y, b.y));
    return {x, y, Round(std::max(a.x, b.x)) - x, Round(std::max(a.y, b.y)) - y};
}

} // namespace

void SdlPainter::DrawUpright(const PaintedPicture& picture, const Transform& toScreen,
                             const Rect& area, const PictureLook& look, SDL_Color color) {
    const Rect there = OnPixels(ToWindow(toScreen), area);
    if (IsOutside(there))
        return;
    const Vector2 pixelsPerUnit{std::abs(toScreen.a) * area.width / picture.part.width,
                                std::abs(toScreen.d) * area.height / picture.part.height};
    const Atlas::Spot& spot =
        FindCopy(picture, pixelsPerUnit, std::abs(toScreen.d), look.tint == Tint::GREY);

    // A pixel more or less comes from rounding, and the copy is stretched by it.
    const float width = float(spot.width), height = float(spot.height);
    const bool isExact = std::abs(there.width - width) <= 1 && std::abs(there.height - height) <= 1;
    if (isExact && look.fill == Fill::NONE && toScreen.a > 0 && toScreen.d > 0) { // most of them
        SetUpright(AddQuad(spot, false, color.a == 255 && !atlas.PageAt(spot.page).sheet), there,
                   spot.share, {color, color, color, color});
        return;
    }
    Span x = Span::Whole(there.x, there.Right(), float(spot.x), float(spot.x) + width);
    Span y = Span::Whole(there.Top(), there.y, float(spot.y) + height, float(spot.y));
    if (toScreen.a < 0)
        x.Mirror();
    if (toScreen.d < 0)
        y.Mirror();
    AddSpans(x, y, spot, !isExact, look, color, {});
}

void SdlPainter::DrawSliced(const PaintedPicture& picture, const Transform& toScreen,
                            const Rect& area, const PictureLook& look, SDL_Color color) {
    const Rect there = OnPixels(ToWindow(toScreen), area);
    if (IsOutside(there))
        return;
    const Borders borders = picture.Borders();
    // Without borders above and below it grows with its height, so that leaning ends keep their
    // angle.
    const bool grows = borders.top == 0 && borders.bottom == 0;
    const float scale = std::abs(toScreen.d);
    const float perUnit = grows ? scale * area.height / picture.part.height : scale;
    const Atlas::Spot& spot = FindCopy(picture, {perUnit, perUnit}, scale, look.tint == Tint::GREY);

    const float painted = float(spot.width) / picture.part.width;
    const bool isExact = std::abs(painted / perUnit - 1) < 0.05f;
    const auto onScreen = [&](float border) { return Round(border * perUnit); };
    const auto onPage = [&](float border) {
        return isExact ? Round(border * perUnit) : border * painted;
    };
    Span x = Span::Whole(there.x, there.Right(), float(spot.x), float(spot.x + spot.width))
                 .Sliced(onScreen(borders.left), onScreen(borders.right), onPage(borders.left),
                         onPage(borders.right));
    Span y = Span::Whole(there.Top(), there.y, float(spot.y + spot.height), float(spot.y))
                 .Sliced(onScreen(borders.bottom), onScreen(borders.top), onPage(borders.bottom),
                         onPage(borders.top));
    if (toScreen.a < 0)
        x.Mirror();
    if (toScreen.d < 0)
        y.Mirror();
    AddSpans(x, y, spot, !isExact, look, color, {});
}

void SdlPainter::DrawTurned(const PaintedPicture& picture, const Transform& toScreen,
                            const Rect& area, const PictureLook& look, SDL_Color color) {
    const float scale = std::sqrt(toScreen.c * toScreen.c + toScreen.d * toScreen.d);
    const float wished = look.sliced ? scale : scale * area.height / picture.part.height;
    const Atlas::Spot& spot = atlas.FindTurned(picture, wished, unit, look.tint == Tint::GREY);
    if (look.sliced || look.fill != Fill::NONE) {
        DrawTurnedPieces(picture, spot, toScreen, area, look, color);
        return;
    }
    // Most parts of all riders come this way.
    SDL_Vertex* quad = AddQuad(spot, true, color.a == 255 && !atlas.PageAt(spot.page).sheet);
    const Transform toWindow = ToWindow(toScreen);
    const Vector2 corner = toWindow * Vector2{area.x, area.y};
    const Vector2 along{toWindow.a * area.width, toWindow.b * area.width};
    const Vector2 up{toWindow.c * area.height, toWindow.d * area.height};
    const Rect& from = spot.share;
    quad[0] = {{corner.x, corner.y}, color, {from.x, from.Top()}};
    quad[1] = {{corner.x + up.x, corner.y + up.y}, color, {from.x, from.y}};
    quad[2] = {
        {corner.x + up.x + along.x, corner.y + up.y + along.y}, color, {from.Right(), from.y}};
    quad[3] = {{corner.x + along.x, corner.y + along.y}, color, {from.Right(), from.Top()}};
}

void SdlPainter::DrawTurnedPieces(const PaintedPicture& picture, const Atlas::Spot& spot,
                                  const Transform& toScreen, const Rect& area,
                                  const PictureLook& look, SDL_Color color) {
    Span x = Span::Whole(area.x, area.Right(), float(spot.x), float(spot.x + spot.width));
    Span y = Span::Whole(area.y, area.Top(), float(spot.y + spot.height), float(spot.y));
    if (look.sliced) {
        const Borders borders = picture.Borders();
        const float painted = float(spot.width) / picture.part.width;
        x = x.Sliced(borders.left, borders.right, borders.left * painted, borders.right * painted);
        y = y.Sliced(borders.bottom, borders.top, borders.bottom * painted, borders.top * painted);
    }
    AddSpans(x, y, spot, true, look, color, ToWindow(toScreen));
}

void SdlPainter::AddSpans(Span x, Span y, const Atlas::Spot& spot, bool isSmooth,
                          const PictureLook& look, SDL_Color color, const Transform& toWindow) {
    if (look.filled < 1 && (look.fill == Fill::QUARTER || look.fill == Fill::CIRCLE)) {
        AddCircle(x, y, spot, look, color, toWindow);
        return;
    }
    if (look.fill == Fill::RIGHT)
        x.Cut(look.filled);
    if (look.fill == Fill::UP)
        y.Cut(look.filled);
    const Atlas::Page& page = atlas.PageAt(spot.page);
    const bool isOpaque = !page.sheet && color.a == 255;
    const float width = float(page.width), height = float(page.height);
    for (int j = 1; j < y.count; ++j)
        for (int i = 1; i < x.count; ++i) {
            if (x.to[i] == x.to[i - 1] || y.to[j] == y.to[j - 1])
                continue;
            SDL_Vertex* quad = AddQuad(spot, isSmooth, isOpaque);
            const auto corner = [&](int column, int row) {
                const Vector2 at = toWindow * Vector2{x.to[column], y.to[row]};
                *quad++ = {{at.x, at.y}, color, {x.from[column] / width, y.from[row] / height}};
            };
            corner(i - 1, j - 1);
            corner(i - 1, j);
            corner(i, j);
            corner(i, j - 1);
        }
}

// A part of a circle, clockwise from the top: around the middle, or a quarter around the lower left
// corner.
void SdlPainter::AddCircle(const Span& x, const Span& y, const Atlas::Spot& spot,
                           const PictureLook& look, SDL_Color color, const Transform& toWindow) {
    constexpr float CORNER = 0.7853981633974483f; // 45 degrees
    const bool isQuarter = look.fill == Fill::QUARTER;
    const float end = look.filled * CORNER * (isQuarter ? 2 : 8);
    const Vector2 middle = isQuarter ? Vector2{0, 0} : Vector2{0.5f, 0.5f};
    const auto onEdge = [&](float angle) {
        const Vector2 way{std::sin(angle), std::cos(angle)};
        return middle + way * ((isQuarter ? 1 : 0.5f) / std::max(std::abs(way.x), std::abs(way.y)));
    };
    const Atlas::Page& page = atlas.PageAt(spot.page);
    const auto corner = [&](Vector2 share) {
        const Vector2 at = toWindow * Vector2{Mix(x.to[0], x.to[x.count - 1], share.x),
                                              Mix(y.to[0], y.to[y.count - 1], share.y)};
        return SDL_Vertex{{at.x, at.y},
                          color,
                          {Mix(x.from[0], x.from[x.count - 1], share.x) / float(page.width),
                           Mix(y.from[0], y.from[y.count - 1], share.y) / float(page.height)}};
    };
    for (float angle = 0; angle < end;) {
        // Up to the next corner of the rectangle, or to the middle of a side.
        const float next = std::min(end, (std::floor(angle / CORNER + 0.001f) + 1) * CORNER);
        SDL_Vertex* quad = AddQuad(spot, true, false);
        quad[0] = corner(middle);
        quad[1] = corner(onEdge(angle));
        quad[2] = quad[3] = corner(onEdge(next));
        angle = next;
    }
}

// --- Texts

// The colours of the letters: one for all, one between four corners, or those of tags.
class SdlPainter::Ink {
public:
    Ink(const TextLayout::Data& data, const std::array<Color, 4>& corners)
        : data(data), corners(corners), one(ToSdl(corners[0])),
          isPlain(data.colors.empty() && corners[0] == corners[1] && corners[0] == corners[2] &&
                  corners[0] == corners[3]) {
        if (isPlain)
            return;
        area = {data.lines.front().left, data.lines.back().middle - data.shownSize / 2,
                std::max(1.0f, data.size.x),
                data.lines.front().middle - data.lines.back().middle + data.shownSize};
        for (const TextLayout::Data::Line& line : data.lines)
            area.x = std::min(area.x, line.left);
    }

    // Of its corners: lower left, upper left, upper right, lower right.
    std::array<SDL_Color, 4> Of(const TextLayout::Data::Glyph& glyph) const {
        if (isPlain)
            return {one, one, one, one};
        const Vector2 low = glyph.at, high = low + Vector2{glyph.width, glyph.size * CAPITALS};
        return {At(glyph, low), At(glyph, {low.x, high.y}), At(glyph, high),
                At(glyph, {high.x, low.y})};
    }

private:
    // `at` is a place in the box.
    SDL_Color At(const TextLayout::Data::Glyph& glyph, Vector2 at) const {
        const float x = std::clamp((at.x - area.x) / area.width, 0.0f, 1.0f);
        const float y = std::clamp((at.y - area.y) / area.height, 0.0f, 1.0f);
        const Color mixed = Mix(Mix(corners[0], corners[3], x), Mix(corners[1], corners[2], x), y);
        if (glyph.color < 0)
            return ToSdl(mixed);
        const Color& own = data.colors[std::size_t(glyph.color)];
        return ToSdl(own.WithOpacity(own.a * mixed.a));
    }

    static constexpr float CAPITALS = 0.71f; // their height, as a share of the size

    const TextLayout::Data& data;
    const std::array<Color, 4>& corners;
    const SDL_Color one;
    const bool isPlain;
    Rect area;
};

void SdlPainter::DrawText(const TextLayout& text, const Transform& toScreen, Vector2 corner,
                          const std::array<Color, 4>& corners) {
    const TextLayout::Data* data = text.data.get();
    if (!data || data->glyphs.empty())
        return;
    const float scale = std::sqrt(toScreen.c * toScreen.c + toScreen.d * toScreen.d);
    data->framesAtScale = data->shownScale == scale ? data->framesAtScale + 1 : 0;
    data->shownScale = scale;
    const Ink ink(*data, corners);
    const bool isUpright = toScreen.IsUpright() && toScreen.a == toScreen.d && toScreen.a > 0;
    if (isUpright && (scale == unit || data->framesAtScale >= Atlas::FRAMES_OF_REST))
        DrawRestingText(*data, ToWindow(toScreen), corner, ink);
    else
        DrawMovingText(*data, ToWindow(toScreen), corner, ink);
}

// On whole pixels, and sharp: each letter was painted for just this place.
void SdlPainter::DrawRestingText(const TextLayout::Data& data, const Transform& toWindow,
                                 Vector2 corner, const Ink& ink) {
    const float scale = toWindow.a;
    const std::size_t begin = count;
    for (const TextLayout::Data::Glyph& glyph : data.glyphs) {
        if (glyph.letter->isBlank)
            continue;
        const Vector2 at = toWindow * (corner + glyph.at);
        const float halves = Round(at.x * 2) / 2, whole = std::floor(halves);
        const Atlas::PaintedLetter* found =
            atlas.Find(*glyph.letter, glyph.size * scale, halves - whole);
        if (!found) { // no half words: a later frame shows all of it
            DropFrom(begin);
            return;
        }
        const Atlas::PaintedLetter& letter = *found;
        if (letter.spot.page < 0)
            continue;
        const Rect there{whole + float(letter.left), Round(at.y) - float(letter.top),
                         float(letter.spot.width), float(letter.spot.height)};
        SetUpright(AddQuad(letter.spot, false, false), there, letter.spot.share, ink.Of(glyph));
    }
}

// A text that is turned, or whose size changes, is drawn with letters of about its size, which are
// turned and stretched.
void SdlPainter::DrawMovingText(const TextLayout::Data& data, const Transform& toWindow,
                                Vector2 corner, const Ink& ink) {
    const float motion = data.shownScale / unit;
    const float painted =
        motion > SMALLEST_MOTION && motion < LARGEST_MOTION ? unit : data.shownScale;
    const std::size_t begin = count;
    for (const TextLayout::Data::Glyph& glyph : data.glyphs) {
        if (glyph.letter->isBlank)
            continue;
        const Atlas::PaintedLetter* found = atlas.Find(*glyph.letter, glyph.size * painted, 0);
        if (!found) {
            DropFrom(begin);
            return;
        }
        const Atlas::PaintedLetter& letter = *found;
        if (letter.spot.page < 0)
            continue;
        // With half of its clear margin, which smooths its edges: beyond it begin its neighbours.
        const float width = float(letter.spot.width), height = float(letter.spot.height);
        const std::array<SDL_Color, 4> colors = ink.Of(glyph);
        SDL_Vertex* quad = AddQuad(letter.spot, true, false);
        const auto set = [&](int i, float x, float y) { // from its upper left, in pixels
            const Vector2 place{(float(letter.left) + x) / painted,
                                (float(letter.top) - y) / painted};
            const Vector2 at = toWindow * (corner + glyph.at + place);
            quad[i] = {{at.x, at.y},
                       colors[std::size_t(i)],
                       {(float(letter.spot.x) + x) / Atlas::SIDE,
                        (float(letter.spot.y) + y) / Atlas::SIDE}};
        };
        constexpr float EDGE = Atlas::MARGIN / 2.0f;
        set(0, -EDGE, height + EDGE);
        set(1, -EDGE, -EDGE);
        set(2, width + EDGE, -EDGE);
        set(3, width + EDGE, height + EDGE);
    }
}

// --- Shapes

void SdlPainter::DrawTriangles(std::span<const Vertex> corners, const Picture* picture,
                               const Transform& toScreen) {
    const Transform toWindow = ToWindow(toScreen);
    const auto* painted = static_cast<const PaintedPicture*>(picture);
    const Atlas::Spot* spot = painted ? &FindCopy(*painted, {unit, unit}, unit, false) : nullptr;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        SDL_Vertex* quad = spot ? AddQuad(*spot, true, false) : AddPlainQuad();
        for (std::size_t j = 0; j < 4; ++j) {
            const Vertex& corner = corners[i + std::min<std::size_t>(j, 2)];
            const Vector2 at = toWindow * corner.at;
            quad[j].position = {at.x, at.y};
            quad[j].color = ToSdl(corner.color);
            if (!spot)
                continue;
            const Atlas::Page& page = atlas.PageAt(spot->page);
            const Vector2 share = corner.from / painted->Size();
            quad[j].tex_coord = {
                (float(spot->x) + share.x * float(spot->width)) / float(page.width),
                (float(spot->y) + (1 - share.y) * float(spot->height)) / float(page.height)};
        }
    }
}

void SdlPainter::DrawLine(std::span<const Vector2> points, float width,
                          std::span<const Color> across, const Transform& toScreen) {
    const Transform toWindow = ToWindow(toScreen);
    std::vector<Vector2> way;
    for (const Vector2 point : points)
        if (const Vector2 at = toWindow * point; way.empty() || (at - way.back()).Length() > 0.01f)
            way.push_back(at);
    if (way.size() < 2 || across.empty())
        return;

    // The places across the line where the colour is set. Its edges fade within a pixel, or they
    // would look like stairs.
    struct Place {
        float distance; // from the middle
        SDL_Color color;
    };
    const float half = std::max(1.0f, width * std::sqrt(std::abs(toScreen.Determinant()))) / 2;
    std::vector<Place> places{{half + 0.5f, ToSdl(across.front().WithOpacity(0))}};
    for (std::size_t i = 0; i < std::max<std::size_t>(2, across.size()); ++i) {
        const float share = float(i) / float(std::max<std::size_t>(2, across.size()) - 1);
        places.push_back(
            {Mix(half - 0.5f, 0.5f - half, share), ToSdl(across[std::min(i, across.size() - 1)])});
    }
    places.push_back({-half - 0.5f, ToSdl(across.back().WithOpacity(0))});

    const std::vector<Rib> ribs = FindRibs(way);
    for (std::size_t i = 1; i < ribs.size(); ++i)
        for (std::size_t j = 1; j < places.size(); ++j) {
            SDL_Vertex* quad = AddPlainQuad();
            const auto set = [&quad](const Rib& rib, const Place& place) {
                const Vector2 at = rib.at + rib.side * place.distance;
                quad->position = {at.x, at.y};
                quad->color = place.color;
                ++quad;
            };
            set(ribs[i - 1], places[j - 1]);
            set(ribs[i], places[j - 1]);
            set(ribs[i], places[j]);
            set(ribs[i - 1], places[j]);
        }
}

} // namespace Kwy
