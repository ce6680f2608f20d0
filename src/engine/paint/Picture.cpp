#include "base/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Texts.h"
#include "engine/Bundle.h"
#include "engine/SceneFile.h"
#include "engine/paint/Pixels.h"

#include <SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <optional>
#include <set>

namespace Kwy {

namespace {

constexpr std::size_t MOST_FILE_BYTES = 8 << 20;
constexpr int MOST_SIDE = 4096;

using SurfacePtr = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

void Copy(SurfacePtr surface, const PixelArea& into) {
    if (surface && surface->format->format != SDL_PIXELFORMAT_RGBA32)
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface)
        throw FormatError(std::string("a picture cannot be read: ") + SDL_GetError());
    for (int y = 0; y < std::min(surface->h, into.height); ++y)
        std::memcpy(into.Row(y), static_cast<const char*>(surface->pixels) + y * surface->pitch,
                    std::size_t(std::min(surface->w, into.width)) * 4);
}

// A drawing as text. Its first tag says how large it is and which part of it is shown, so a new
// first tag makes the reader paint any part at any size.
class Drawing : public PictureSource {
public:
    explicit Drawing(std::string svg) {
        const std::size_t begin = svg.find("<svg");
        const std::size_t end = svg.find('>', begin);
        if (begin == std::string::npos || end == std::string::npos)
            throw FormatError("this is no drawing");
        const std::string_view tag = std::string_view(svg).substr(begin, end - begin);
        size = {Number(tag, " width=\""), Number(tag, " height=\"")};
        if (size.x <= 0 || size.y <= 0)
            throw FormatError("the drawing does not say its width and height");
        content = svg.substr(end + 1);
    }

    Vector2 Size() const override { return size; }
    bool IsDrawing() const override { return true; }

    void Paint(const Rect& part, const PixelArea& into) const override {
        const std::string sized = fmt::format(
            R"(<svg width="{}" height="{}" viewBox="{} {} {} {}" preserveAspectRatio="none">{})",
            into.width, into.height, part.x, size.y - part.Top(), part.width, part.height, content);
        SDL_RWops* const reader = SDL_RWFromConstMem(sized.data(), int(sized.size()));
        SurfacePtr surface(IMG_LoadSVG_RW(reader), &SDL_FreeSurface);
        SDL_RWclose(reader);
        Copy(std::move(surface), into);
    }

private:
    static float Number(std::string_view tag, std::string_view attribute) {
        const std::size_t at = tag.find(attribute);
        if (at == std::string_view::npos)
            return 0;
        const std::string_view value = tag.substr(at + attribute.size());
        return float(TryParseDouble(value.substr(0, value.find('"'))).value_or(0));
    }

    std::string content; // without the first tag
    Vector2 size;
};

// Pixels from a photo or from code. Painted smaller, each new pixel is the mean of those that it
// covers.
class Photo : public PictureSource {
public:
    explicit Photo(Pixels pixels) : pixels(std::move(pixels)) {}

    Vector2 Size() const override { return {float(pixels.width), float(pixels.height)}; }
    bool IsDrawing() const override { return false; }

    void Paint(const Rect& part, const PixelArea& into) const override {
        const auto edges = [](float first, float length, int count, int most) {
            std::vector<int> places;
            for (int i = 0; i <= count; ++i)
                places.push_back(std::clamp(
                    int(std::lround(first + length * float(i) / float(count))), 0, most));
            return places;
        };
        const float top = float(pixels.height) - part.Top();
        const std::vector<int> columns = edges(part.x, part.width, into.width, pixels.width);
        const std::vector<int> rows = edges(top, part.height, into.height, pixels.height);
        for (int y = 0; y < into.height; ++y)
            for (int x = 0; x < into.width; ++x)
                into.Row(y)[x] = Mean(columns[x], columns[x + 1], rows[y], rows[y + 1]);
    }

private:
    std::uint32_t Mean(int left, int right, int top, int bottom) const {
        left = std::min(left, pixels.width - 1);
        top = std::min(top, pixels.height - 1);
        if (right - left <= 1 && bottom - top <= 1)
            return pixels.rgba[std::size_t(top) * pixels.width + left];
        std::uint64_t red = 0, green = 0, blue = 0, opacity = 0, count = 0;
        for (int y = top; y < std::max(bottom, top + 1); ++y)
            for (int x = left; x < std::max(right, left + 1); ++x) {
                const std::uint32_t pixel = pixels.rgba[std::size_t(y) * pixels.width + x];
                const std::uint32_t weight = pixel >> 24;
                red += (pixel & 255) * weight;
                green += (pixel >> 8 & 255) * weight;
                blue += (pixel >> 16 & 255) * weight;
                opacity += weight;
                ++count;
            }
        if (opacity == 0)
            return 0;
        return std::uint32_t(red / opacity | green / opacity << 8 | blue / opacity << 16 |
                             opacity / count << 24);
    }

    const Pixels pixels;
};

// Pictures from outside are looked at before anything is unpacked: a small file can claim to be
// a thousand times larger than the memory.
struct ImageSize {
    int width = 0, height = 0;
};

int TwoBytes(std::string_view bytes, std::size_t at) {
    return at + 1 < bytes.size() ? (bytes[at] & 255) << 8 | (bytes[at + 1] & 255) : 0;
}

std::optional<ImageSize> PngSize(std::string_view bytes) {
    if (!bytes.starts_with("\x89PNG\r\n\x1a\n") || bytes.size() < 24)
        return std::nullopt;
    if (TwoBytes(bytes, 16) != 0 || TwoBytes(bytes, 20) != 0) // the upper halves
        return ImageSize{MOST_SIDE + 1, MOST_SIDE + 1};
    return ImageSize{TwoBytes(bytes, 18), TwoBytes(bytes, 22)};
}

std::optional<ImageSize> JpegSize(std::string_view bytes) {
    if (!bytes.starts_with("\xFF\xD8"))
        return std::nullopt;
    for (std::size_t at = 2; at + 9 < bytes.size();
         at += 2 + std::size_t(TwoBytes(bytes, at + 2))) {
        const int mark = TwoBytes(bytes, at);
        const bool isFrame =
            mark >= 0xFFC0 && mark <= 0xFFCF && mark != 0xFFC4 && mark != 0xFFC8 && mark != 0xFFCC;
        if (isFrame)
            return ImageSize{TwoBytes(bytes, at + 7), TwoBytes(bytes, at + 5)};
        if (mark < 0xFF00)
            break;
    }
    return std::nullopt;
}

bool IsAllowed(const std::optional<ImageSize>& size) {
    return size && size->width > 0 && size->height > 0 && size->width <= MOST_SIDE &&
           size->height <= MOST_SIDE;
}

PicturePtr WholeOf(std::string name, std::shared_ptr<const PictureSource> source,
                   const Borders& borders = {}) {
    const Vector2 size = source->Size();
    return std::make_shared<PaintedPicture>(std::move(name), std::move(source),
                                            Rect{0, 0, size.x, size.y}, borders);
}

// Where the picture of a name is: in the game's own content, or in an open bundle, whose name may
// stand in front.
struct PictureFile {
    std::shared_ptr<Bundle> bundle; // none: the game's own
    AssetKind kind = AssetKind::SPRITE;
    std::string name;

    std::string Read() const { return bundle ? bundle->Read(kind, name) : BuiltIn::Read(name); }
};

std::optional<PictureFile> FindPictureFile(std::string_view name) {
    for (const char* ending : {".svg", ".png"})
        if (std::string file = "sprites/" + std::string(name) + ending; BuiltIn::Has(file))
            return PictureFile{nullptr, AssetKind::SPRITE, std::move(file)};
    for (const auto& bundle : Bundle::AllOpen()) {
        std::string_view asset = name;
        if (asset.starts_with(bundle->Name() + "/"))
            asset.remove_prefix(bundle->Name().size() + 1);
        for (const AssetKind kind : {AssetKind::SPRITE, AssetKind::TEXTURE})
            if (bundle->Has(kind, asset))
                return PictureFile{bundle, kind, std::string(asset)};
    }
    return std::nullopt;
}

Borders BordersOf(std::string_view name) {
    const SceneElement* entry = Theme::Current().FindPicture(name);
    const std::string* text = entry ? entry->Own("borders") : nullptr;
    if (!text)
        return {};
    std::vector<float> sides;
    for (const std::string& side : SplitNonEmpty(*text, ' '))
        sides.push_back(ParseFloat(side));
    if (sides.size() == 1)
        return {sides[0], sides[0], sides[0], sides[0]};
    if (sides.size() == 4)
        return {sides[0], sides[1], sides[2], sides[3]};
    throw FormatError("borders are one number, or left, top, right and bottom: " + *text);
}

struct NamedPictures {
    std::map<std::string, std::weak_ptr<const Picture>, std::less<>> known;
    std::set<std::string, std::less<>> missing; // and already complained about
};
PerRun<NamedPictures> namedPictures;

} // namespace

PicturePtr Picture::Named(std::string_view name) {
    auto& known = namedPictures->known;
    if (const auto found = known.find(name); found != known.end())
        if (PicturePtr picture = found->second.lock())
            return picture;
    std::string reason = "there is none";
    try {
        if (const auto file = FindPictureFile(name)) {
            std::string bytes = file->Read();
            PicturePtr picture =
                PngSize(bytes)
                    ? Decode(bytes)
                    : WholeOf(std::string(name), std::make_shared<Drawing>(std::move(bytes)),
                              BordersOf(name));
            known.insert_or_assign(std::string(name), picture);
            return picture;
        }
    } catch (const Error& error) {
        reason = error.FullText();
    }
    if (namedPictures->missing.emplace(name).second)
        Log::Error("Picture::Named - no picture \"" + std::string(name) + "\": " + reason);
    return nullptr;
}

bool Picture::Exists(std::string_view name) {
    return FindPictureFile(name).has_value();
}

PicturePtr Picture::Decode(std::string_view bytes) {
    const bool isPng = IsAllowed(PngSize(bytes));
    if (bytes.size() > MOST_FILE_BYTES || (!isPng && !IsAllowed(JpegSize(bytes))))
        return nullptr;
    SDL_RWops* const reader = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
    SurfacePtr surface(isPng ? IMG_LoadPNG_RW(reader) : IMG_LoadJPG_RW(reader), &SDL_FreeSurface);
    SDL_RWclose(reader);
    if (!surface)
        return nullptr;
    Pixels pixels{surface->w, surface->h, {}};
    pixels.rgba.resize(std::size_t(pixels.width) * pixels.height);
    Copy(std::move(surface), {pixels.rgba.data(), pixels.width, pixels.height, pixels.width});
    return WholeOf("", std::make_shared<Photo>(std::move(pixels)));
}

PicturePtr Picture::FromPixels(int width, int height, std::span<const std::uint32_t> rgba) {
    ASSERT(width > 0 && height > 0 && rgba.size() == std::size_t(width) * height,
           "a picture needs as many pixels as it is large");
    return WholeOf("", std::make_shared<Photo>(Pixels{width, height, {rgba.begin(), rgba.end()}}));
}

PicturePtr Picture::Cut(const PicturePtr& from, Rect part) {
    const auto& whole = static_cast<const PaintedPicture&>(*from);
    part.x += whole.part.x;
    part.y += whole.part.y;
    const Rect inside = part.Shared(whole.part);
    ASSERT(inside.width > 0 && inside.height > 0, "a part of a picture lies outside of it");
    return std::make_shared<PaintedPicture>(whole.Name(), whole.source, inside, Kwy::Borders{});
}

Pixels PaintPicture(const Picture& picture, int width, int height) {
    Pixels pixels{width, height, {}};
    pixels.rgba.resize(std::size_t(width) * std::size_t(height));
    const auto& painted = static_cast<const PaintedPicture&>(picture);
    painted.source->Paint(painted.part, {pixels.rgba.data(), width, height, width});
    return pixels;
}

} // namespace Kwy
