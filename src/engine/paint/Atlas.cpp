#include "engine/paint/Atlas.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Log.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <list>

namespace Kwy {

namespace {

constexpr std::uint32_t CLEAR_WHITE = 0x00FFFFFF;
constexpr std::uint32_t OPAQUE_BLACK = 0xFF000000;
constexpr int LARGEST_BLUR = 2; // times its own size that a copy may be drawn while it grows
// Pictures that were not shown for so many frames may be dropped when room is needed.
constexpr int FRAMES_UNTIL_UNUSED = 120;
// Large pictures may take so much memory together. Beyond that, a new one drops the unused ones.
constexpr std::size_t MOST_LARGE_PIXELS = (64 << 20) / sizeof(std::uint32_t);
constexpr std::size_t MOST_COPIES_AT_ONCE = 4;
// A turned picture is shown up to so much larger than it was painted.
constexpr float LARGEST_GROWTH = 1.3f;
constexpr int ROWS_OF_A_STRIP = 200;
// A frame waits a moment for the few pictures that appear in it, such as that of a pressed button.
// Those of a whole scene take several frames, and so do its letters.
constexpr double SECONDS_TO_WAIT = 0.002;
constexpr int MOST_TO_WAIT_FOR = 10;
constexpr double SECONDS_FOR_LETTERS = 0.002;

std::uint32_t Grey(std::uint32_t pixel) {
    const std::uint32_t light =
        ((pixel & 255) * 54 + (pixel >> 8 & 255) * 183 + (pixel >> 16 & 255) * 19) >> 8;
    return (pixel & OPAQUE_BLACK) | light << 16 | light << 8 | light;
}

} // namespace

// A picture on its way into a texture, painted in strips by several threads.
struct Atlas::Painting {
    Painting(const PaintedPicture& picture, const Spot& spot, bool isGrey, bool isUrgent)
        : source(picture.source), part(picture.part), spot(spot), isGrey(isGrey),
          isUrgent(isUrgent),
          pixels(new std::uint32_t[std::size_t(Width()) * std::size_t(Height())]) {}

    const std::shared_ptr<const PictureSource> source;
    const Rect part;
    Spot spot;
    const bool isGrey;
    const bool isUrgent; // nothing else can be shown in its place
    bool isSolid = false;
    std::atomic<int> stripsLeft = 0;
    std::atomic<bool> isDone = false, isWanted = true;

    // With the margin. The memory comes from the main thread, which can use it again afterwards.
    std::unique_ptr<std::uint32_t[]> pixels;
    int Width() const { return spot.width + 2 * MARGIN; }
    int Height() const { return spot.height + 2 * MARGIN; }

    void PaintStrip(int first, int last) {
        if (isWanted)
            try {
                const float unit = part.height / float(spot.height);
                source->Paint({part.x, part.Top() - float(last) * unit, part.width,
                               float(last - first) * unit},
                              {Row(first) + MARGIN, spot.width, last - first, Width()});
            } catch (const std::exception& error) {
                Log::Error(std::string("Atlas - a picture stays empty: ") + error.what());
                std::fill(Row(first), Row(last), 0);
            }
        if (--stripsLeft == 0) {
            if (isWanted)
                FinishPixels();
            isDone = true;
        }
    }

private:
    std::uint32_t* Row(int y) { return pixels.get() + std::ptrdiff_t(y + MARGIN) * Width(); }

    void FinishPixels() {
        std::uint32_t* const end = Row(spot.height + MARGIN);
        if (isGrey)
            std::transform(pixels.get(), end, pixels.get(), Grey);
        for (int y = 0; y < spot.height; ++y) {
            std::uint32_t* row = Row(y);
            row[0] = row[MARGIN];
            row[spot.width + MARGIN] = row[spot.width];
        }
        std::copy_n(Row(0), Width(), Row(-1));
        std::copy_n(Row(spot.height - 1), Width(), Row(spot.height));
        isSolid = std::all_of(pixels.get(), end,
                              [](std::uint32_t pixel) { return pixel >= OPAQUE_BLACK; });
    }
};

// One picture in one size.
struct Atlas::Copy {
    int width = 0, height = 0;
    bool isGrey = false;
    std::int64_t lastShown = 0;
    int framesWished = 0;
    std::shared_ptr<Painting> painting; // none: only wished for

    bool IsReady() const { return painting && painting->spot.isReady; }
};

// The sizes in which one picture is shown. Their places are free once the picture has gone.
struct Atlas::Copies : PaintedPicture::Painted {
    explicit Copies(Atlas& atlas) : atlas(&atlas) { atlas.pictures.insert(this); }
    ~Copies() override {
        if (!atlas)
            return;
        for (const Copy& copy : all)
            Drop(copy);
        atlas->pictures.erase(this);
    }

    void Drop(const Copy& copy) {
        if (!copy.painting)
            return;
        copy.painting->isWanted = false;
        atlas->returned.push_back(copy.painting->spot);
    }

    // Replaces a copy that was never painted and is no longer asked for.
    Copy& Add(const Copy& copy) {
        for (Copy& old : all)
            if (!old.painting && old.lastShown < atlas->frame - 1)
                return old = copy;
        return all.emplace_back(copy);
    }

    Atlas* atlas; // none once it has gone
    std::list<Copy> all;

    // The last result of FindTurned: the parts of riders are asked for again and again in one
    // frame.
    struct {
        const Spot* spot = nullptr;
        std::int64_t frame = -1;
        float least = 0, most = 0; // pixels that it serves
        bool isGrey = false;
    } turned;
};

Atlas::Atlas() = default;

Atlas::~Atlas() {
    for (Copies* copies : pictures)
        copies->atlas = nullptr;
    for (const Page& page : pages)
        if (page.texture)
            SDL_DestroyTexture(page.texture);
}

Atlas::Copies& Atlas::CopiesOf(const PaintedPicture& picture) {
    auto* copies = static_cast<Copies*>(picture.painted.get());
    if (!copies || copies->atlas != this) {
        picture.painted = std::make_unique<Copies>(*this);
        copies = static_cast<Copies*>(picture.painted.get());
    }
    return *copies;
}

bool Atlas::Has(const PaintedPicture& picture) const {
    const auto* copies = static_cast<const Copies*>(picture.painted.get());
    return copies && copies->atlas == this && !copies->all.empty();
}

const Atlas::Spot& Atlas::Find(const PaintedPicture& picture, int width, int height, bool isGrey) {
    Copies& copies = CopiesOf(picture);
    const bool hasMany = copies.all.size() >= MOST_COPIES_AT_ONCE;
    Copy* exact = nullptr;
    // The copy to show until the exact one is ready. Those that are ready come first, then the
    // smallest one that is larger, then the largest.
    Copy* nearest = nullptr;
    const auto isNearer = [&nearest, width](const Copy& copy) {
        if (!nearest || copy.IsReady() != nearest->IsReady())
            return !nearest || copy.IsReady();
        return nearest->width < width ? copy.width > nearest->width
                                      : copy.width >= width && copy.width < nearest->width;
    };
    for (Copy& copy : copies.all) {
        if (copy.isGrey != isGrey)
            continue;
        if (copy.width == width && copy.height == height)
            exact = &copy;
        else if ((copy.IsReady() || (hasMany && copy.painting)) && isNearer(copy))
            nearest = &copy;
    }
    if (!exact)
        exact = &copies.Add({width, height, isGrey});
    if (!exact->painting && exact->lastShown != frame)
        exact->framesWished = exact->lastShown == frame - 1 ? exact->framesWished + 1 : 1;
    // Set before painting, which drops pictures that are not shown if it needs their room.
    exact->lastShown = frame;
    // Copies that are much smaller would look blurred. A turning card, for example, first shows its
    // pictures when they are a few pixels wide.
    const auto isSharp = [=](const Copy& copy) {
        return copy.painting && copy.isGrey == isGrey && copy.width * LARGEST_BLUR >= width &&
               copy.height * LARGEST_BLUR >= height;
    };
    if (!exact->painting && (!nearest || exact->framesWished >= FRAMES_OF_REST ||
                             std::ranges::none_of(copies.all, isSharp))) {
        if (nearest)
            nearest->lastShown = frame;
        exact->painting = Paint(picture, *exact, !nearest);
    }
    if (!nearest || exact->IsReady())
        return exact->painting->spot;
    nearest->lastShown = frame;
    return nearest->painting->spot;
}

const Atlas::Spot& Atlas::FindTurned(const PaintedPicture& picture, float pixels, float unit,
                                     bool isGrey) {
    auto& last = CopiesOf(picture).turned;
    if (last.frame == frame && last.isGrey == isGrey && pixels > last.least && pixels <= last.most)
        return *last.spot;
    float perUnit = unit;
    while (perUnit * LARGEST_GROWTH < pixels)
        perUnit *= 2;
    while (perUnit * LARGEST_GROWTH / 2 >= pixels && pixels > 0)
        perUnit /= 2;
    const float painted = picture.isDrawing ? perUnit : std::min(perUnit, 1.0f);
    const auto size = [painted](float units) {
        return std::clamp(int(std::lrint(units * painted)), 1, MOST_PIXELS);
    };
    const Spot& spot = Find(picture, size(picture.part.width), size(picture.part.height), isGrey);
    last = {&spot, frame, perUnit * LARGEST_GROWTH / 2, perUnit * LARGEST_GROWTH, isGrey};
    return spot;
}

std::shared_ptr<Atlas::Painting> Atlas::Paint(const PaintedPicture& picture, const Copy& copy,
                                              bool isUrgent) {
    const auto painting =
        std::make_shared<Painting>(picture, Take(copy.width, copy.height), copy.isGrey, isUrgent);
    paintings.push_back(painting);
    const int strips = copy.width < ROWS_OF_A_STRIP ? 1 : 1 + copy.height / ROWS_OF_A_STRIP;
    painting->stripsLeft = strips;
    for (int i = 0; i < strips; ++i)
        workers.Add([painting, first = copy.height * i / strips,
                     last = copy.height * (i + 1) / strips] { painting->PaintStrip(first, last); });
    return painting;
}

const Atlas::PaintedLetter* Atlas::Find(const Letter& letter, float pixels, float shift) {
    const auto quarters = std::uint64_t(std::lrint(pixels * 4));
    const std::uint64_t key = std::uint64_t(letter.id) << 32 | quarters << 1 | (shift > 0);
    if (const auto known = letters.find(key); known != letters.end()) {
        known->second.lastShown = frame;
        return &known->second;
    }
    if (secondsForLetters <= 0)
        return nullptr;
    const double begin = MeasuredSeconds();
    PaintLetter(letter, float(quarters) / 4, shift, letters[key]);
    secondsForLetters -= MeasuredSeconds() - begin;
    return &letters[key];
}

void Atlas::PaintLetter(const Letter& letter, float pixels, float shift, PaintedLetter& painted) {
    painted.lastShown = frame;
    const LetterImage image = Fonts::Paint(letter, pixels, shift);
    if (image.width == 0 || image.height == 0)
        return;
    painted.left = image.left;
    painted.top = image.top;
    Pixels white{image.width + 2 * MARGIN, image.height + 2 * MARGIN, {}};
    white.rgba.assign(std::size_t(white.width) * white.height, CLEAR_WHITE);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            white.rgba[std::size_t(y + MARGIN) * white.width + x + MARGIN] |=
                std::uint32_t(image.coverage[std::size_t(y) * image.width + x]) << 24;
    // Taking a place may drop other letters, but never one of this frame.
    painted.spot = Take(image.width, image.height);
    painted.spot.isReady = true;
    newLetters.emplace_back(painted.spot, std::move(white));
}

// --- Places on the pages

void Atlas::BeginFrame(bool isComplete) {
    ++frame;
    secondsForLetters = isComplete ? 1e9 : SECONDS_FOR_LETTERS;
    std::erase_if(paintings, [](const auto& one) { return !one->isWanted; });
    for (const Spot& spot : returned)
        GiveBack(spot);
    returned.clear();
}

Atlas::Spot Atlas::Take(int width, int height) {
    const int fullWidth = width + 2 * MARGIN, fullHeight = height + 2 * MARGIN;
    if (fullWidth > SIDE || fullHeight > SIDE || fullWidth * fullHeight > SIDE * SIDE / 8) {
        if (LargePixels() > MOST_LARGE_PIXELS)
            DropUnused();
        return SpotOn(AddPage(fullWidth, fullHeight, false), 0, 0, width, height);
    }
    if (const auto spot = TakeFromPages(width, height))
        return *spot;
    DropUnused();
    if (const auto spot = TakeFromPages(width, height))
        return *spot;
    AddPage(SIDE, SIDE, true);
    return *TakeFromPages(width, height);
}

std::size_t Atlas::LargePixels() const {
    std::size_t pixels = 0;
    for (const Page& page : pages)
        if (!page.sheet)
            pixels += std::size_t(page.width) * std::size_t(page.height);
    return pixels;
}

Atlas::Spot Atlas::SpotOn(int page, int x, int y, int width, int height) const {
    const float perWidth = 1 / float(PageAt(page).width),
                perHeight = 1 / float(PageAt(page).height);
    return {page,
            x + MARGIN,
            y + MARGIN,
            width,
            height,
            {float(x + MARGIN) * perWidth, float(y + MARGIN) * perHeight, float(width) * perWidth,
             float(height) * perHeight}};
}

std::optional<Atlas::Spot> Atlas::TakeFromPages(int width, int height) {
    for (std::size_t i = 0; i < pages.size(); ++i)
        if (pages[i].sheet)
            if (const auto at = pages[i].sheet->Take(width + 2 * MARGIN, height + 2 * MARGIN))
                return SpotOn(int(i), at->x, at->y, width, height);
    return std::nullopt;
}

int Atlas::AddPage(int width, int height, bool isCommon) {
    auto page = std::ranges::find_if(pages, [](const Page& one) { return !one.width; });
    if (page == pages.end())
        page = pages.insert(page, Page());
    page->width = width;
    page->height = height;
    if (isCommon) {
        page->sheet = std::make_unique<Sheet>(SIDE);
        page->sheet->Take(2 * WHITE, 2 * WHITE);
    }
    return int(page - pages.begin());
}

int Atlas::CommonPage() {
    const auto common =
        std::ranges::find_if(pages, [](const Page& page) { return page.sheet != nullptr; });
    return common != pages.end() ? int(common - pages.begin()) : AddPage(SIDE, SIDE, true);
}

void Atlas::GiveBack(const Spot& spot) {
    Page& page = pages[std::size_t(spot.page)];
    if (page.sheet) {
        page.sheet->GiveBack(
            {spot.x - MARGIN, spot.y - MARGIN, spot.width + 2 * MARGIN, spot.height + 2 * MARGIN});
        return;
    }
    if (page.texture)
        SDL_DestroyTexture(page.texture);
    page = Page();
}

void Atlas::DropUnused() {
    const std::int64_t before = frame - FRAMES_UNTIL_UNUSED;
    std::erase_if(letters, [&](const auto& entry) {
        const PaintedLetter& letter = entry.second;
        if (letter.lastShown >= before)
            return false;
        if (letter.spot.page >= 0)
            GiveBack(letter.spot);
        return true;
    });
    for (Copies* copies : pictures)
        copies->all.remove_if([&](const Copy& copy) {
            if (copy.lastShown < before)
                copies->Drop(copy);
            return copy.lastShown < before;
        });
    for (const Spot& spot : returned) // which no frame shows any more
        GiveBack(spot);
    returned.clear();
}

// --- Into the textures

bool Atlas::Upload(SDL_Renderer* renderer, bool complete) {
    const auto missing = std::ranges::count_if(
        paintings, [](const auto& one) { return one->isUrgent && !one->isDone; });
    if (complete)
        workers.Finish();
    else if (missing > 0 && missing <= MOST_TO_WAIT_FOR)
        workers.WaitFor(SECONDS_TO_WAIT);
    // The white corner of the common page colours plain areas, even where nothing else is shown.
    for (Page& page : pages)
        if (page.sheet)
            HasTexture(renderer, page);
    bool isNew = !newLetters.empty();
    for (const auto& [spot, pixels] : newLetters)
        Fill(renderer, spot, pixels.rgba.data());
    newLetters.clear();
    for (const auto& painting : paintings)
        if (painting->isDone && painting->isWanted) {
            isNew = true;
            Fill(renderer, painting->spot, painting->pixels.get());
            painting->pixels.reset();
            painting->spot.isReady = true;
            if (Page& page = pages[std::size_t(painting->spot.page)]; !page.sheet)
                page.isSolid = painting->isSolid;
        }
    std::erase_if(paintings, [](const auto& one) { return one->spot.isReady; });
    return isNew;
}

bool Atlas::IsMissing(const Spot& spot) const {
    return std::ranges::any_of(paintings, [&spot](const auto& one) {
        return one->spot.page == spot.page && one->spot.x == spot.x && one->spot.y == spot.y;
    });
}

SDL_Texture* Atlas::MakeTexture(SDL_Renderer* renderer, int access, int width, int height) {
    SDL_Texture* const texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, access, width, height);
    if (texture) // SDL forgets that it has switched all textures off to make this one
        SDL_GL_BindTexture(texture, nullptr, nullptr);
    return texture;
}

bool Atlas::HasTexture(SDL_Renderer* renderer, Page& page) {
    if (page.texture)
        return true;
    page.texture = MakeTexture(renderer, SDL_TEXTUREACCESS_STATIC, page.width, page.height);
    if (!page.texture) {
        Log::Error(std::string("Atlas - no room for pictures: ") + SDL_GetError());
        return false;
    }
    SDL_SetTextureBlendMode(page.texture, SDL_BLENDMODE_BLEND);
    if (page.sheet) {
        const std::vector<std::uint32_t> white(std::size_t(4) * WHITE * WHITE, 0xFFFFFFFF);
        const SDL_Rect area{0, 0, 2 * WHITE, 2 * WHITE};
        SDL_UpdateTexture(page.texture, &area, white.data(), 2 * WHITE * 4);
    }
    return true;
}

void Atlas::Fill(SDL_Renderer* renderer, const Spot& spot, const std::uint32_t* pixels) {
    Page& page = pages[std::size_t(spot.page)];
    if (!HasTexture(renderer, page))
        return;
    const SDL_Rect area{spot.x - MARGIN, spot.y - MARGIN, spot.width + 2 * MARGIN,
                        spot.height + 2 * MARGIN};
    SDL_UpdateTexture(page.texture, &area, pixels, area.w * 4);
}

SDL_Texture* Atlas::TextureOf(int number, bool isSmooth, bool isOpaque) {
    Page& page = pages[std::size_t(number)];
    if (!page.texture)
        return nullptr;
    if (page.isSmooth != isSmooth)
        SDL_SetTextureScaleMode(page.texture,
                                isSmooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
    page.isSmooth = isSmooth;
    SDL_SetTextureBlendMode(page.texture,
                            isOpaque && page.isSolid ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
    return page.texture;
}

} // namespace Kwy
