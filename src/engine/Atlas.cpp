#include "engine/Atlas.h"

#include "base/Errors.h"
#include "base/Log.h"

#include <malloc.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <list>
#include <mutex>

namespace Kwy {

namespace {

constexpr std::uint32_t CLEAR_WHITE = 0x00FFFFFF;
constexpr std::uint32_t OPACITY = 0xFF000000;
// A size that was asked for in so many frames on end has come to rest.
constexpr int FRAMES_OF_REST = 3;
// What was not shown for so many frames makes room when room is needed.
constexpr int FRAMES_UNTIL_UNUSED = 120;
constexpr std::size_t MOST_COPIES_AT_ONCE = 4;
constexpr int ROWS_OF_A_STRIP = 200;
constexpr double SECONDS_TO_WAIT = 0.002;

std::uint32_t Grey(std::uint32_t pixel) {
    const std::uint32_t light =
        ((pixel & 255) * 54 + (pixel >> 8 & 255) * 183 + (pixel >> 16 & 255) * 19) >> 8;
    return (pixel & OPACITY) | light << 16 | light << 8 | light;
}

} // namespace

// A picture on its way into a texture, painted in strips by several threads.
struct Atlas::Painting {
    std::shared_ptr<const PictureSource> source;
    Rect part;
    bool isGrey = false;
    Spot spot;
    bool isUrgent = false; // nothing else can be shown in its place
    bool isBlank = false;  // its place in the texture has been cleared
    bool isReady = false;  // it is in its texture
    Pixels pixels;         // with the margin
    std::atomic<int> stripsLeft = 0;
    std::atomic<bool> isWanted = true;
    bool isSolid = false;

    void PaintStrip(int first, int last) {
        std::call_once(hasRoom, [this] {
            pixels.rgba.resize(std::size_t(pixels.width) * std::size_t(pixels.height));
        });
        if (isWanted)
            try {
                const float unit = part.height / float(spot.height);
                const Rect strip{part.x, part.Top() - float(last) * unit, part.width,
                                 float(last - first) * unit};
                const Pixels painted = source->Paint(strip, spot.width, last - first);
                for (int y = 0; y < std::min(last - first, painted.height); ++y)
                    std::copy_n(&painted.rgba[std::size_t(y) * painted.width],
                                std::min(spot.width, painted.width), Row(first + y) + MARGIN);
            } catch (const Error& error) {
                Log::Error("Atlas - a picture stays empty: " + error.FullText());
            }
        if (--stripsLeft == 0)
            FinishPixels();
    }

    bool IsDone() const { return stripsLeft == 0; }

private:
    std::once_flag hasRoom;
    std::uint32_t* Row(int y) { return &pixels.rgba[std::size_t(y + MARGIN) * pixels.width]; }

    void FinishPixels() {
        if (isGrey)
            for (std::uint32_t& pixel : pixels.rgba)
                pixel = Grey(pixel);
        for (int y = 0; y < spot.height; ++y) {
            std::uint32_t* row = Row(y);
            row[0] = row[MARGIN];
            row[spot.width + MARGIN] = row[spot.width];
        }
        std::copy_n(Row(0), pixels.width, Row(-1));
        std::copy_n(Row(spot.height - 1), pixels.width, Row(spot.height));
        isSolid = std::all_of(pixels.rgba.begin(), pixels.rgba.end(),
                              [](std::uint32_t pixel) { return pixel >= OPACITY; });
    }
};

// One picture in one size.
struct Atlas::Copy {
    int width = 0, height = 0;
    bool isGrey = false;
    std::int64_t lastShown = 0;
    int framesWished = 0;
    std::shared_ptr<Painting> painting; // none: only wished for

    bool IsReady() const { return painting && painting->isReady; }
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

    // Takes the place of a wish that nobody repeats.
    Copy& Add(const Copy& copy) {
        for (Copy& old : all)
            if (!old.painting && old.lastShown < atlas->frame - 1)
                return old = copy;
        return all.emplace_back(copy);
    }

    std::string name; // DBG
    Atlas* atlas; // none once it has gone
    std::list<Copy> all;
};

Atlas::Atlas() {
    // Painted pixels come and go by the megabyte. Blocks of this size go back to the system at once.
    mallopt(M_MMAP_THRESHOLD, 64 << 10);
}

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
        copies->name = picture.Name(); // DBG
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
    Copy* nearest = nullptr; // the smallest that is larger, or else the largest
    for (Copy& copy : copies.all) {
        if (copy.isGrey != isGrey)
            continue;
        if (copy.width == width && copy.height == height)
            exact = &copy;
        else if ((copy.IsReady() || (hasMany && copy.painting)) &&
                 (!nearest ||
                  (nearest->width < width ? copy.width > nearest->width
                                          : copy.width >= width && copy.width < nearest->width)))
            nearest = &copy;
    }
    if (!exact)
        exact = &copies.Add({width, height, isGrey});
    if (!exact->painting) {
        if (exact->lastShown != frame)
            exact->framesWished = exact->lastShown == frame - 1 ? exact->framesWished + 1 : 1;
        if (!nearest || exact->framesWished >= FRAMES_OF_REST)
            exact->painting = Paint(picture, *exact, !nearest);
    }
    exact->lastShown = frame;
    if (!nearest || exact->IsReady())
        return exact->painting->spot;
    nearest->lastShown = frame;
    return nearest->painting->spot;
}

std::shared_ptr<Atlas::Painting> Atlas::Paint(const PaintedPicture& picture, const Copy& copy,
                                              bool isUrgent) {
    auto painting = std::make_shared<Painting>();
    painting->source = picture.source;
    painting->part = picture.part;
    painting->isGrey = copy.isGrey;
    painting->isUrgent = isUrgent;
    painting->spot = Take(copy.width, copy.height);
    painting->pixels = {copy.width + 2 * MARGIN, copy.height + 2 * MARGIN, {}};
    paintings.push_back(painting);
    const int strips = copy.width < ROWS_OF_A_STRIP ? 1 : 1 + copy.height / ROWS_OF_A_STRIP;
    painting->stripsLeft = strips;
    for (int i = 0; i < strips; ++i)
        workers.Add([painting, first = copy.height * i / strips,
                     last = copy.height * (i + 1) / strips] { painting->PaintStrip(first, last); });
    return painting;
}

const Atlas::PaintedLetter& Atlas::Find(const Letter& letter, float pixels, float shift) {
    const auto quarters = std::uint64_t(std::lround(pixels * 4));
    const std::uint64_t key = std::uint64_t(letter.id) << 32 | quarters << 1 | (shift > 0);
    const auto [found, isNew] = letters.try_emplace(key);
    PaintedLetter& painted = found->second;
    painted.lastShown = frame;
    if (!isNew)
        return painted;
    const LetterImage image = Fonts::Paint(letter, float(quarters) / 4, shift);
    if (image.width == 0 || image.height == 0)
        return painted;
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
    newLetters.emplace_back(painted.spot, std::move(white));
    return painted;
}

// Places on the pages

void Atlas::BeginFrame() {
    ++frame;
    for (const Spot& spot : returned)
        GiveBack(spot);
    returned.clear();
}

Atlas::Spot Atlas::Take(int width, int height) {
    const int fullWidth = width + 2 * MARGIN, fullHeight = height + 2 * MARGIN;
    if (fullWidth > SIDE / 2 || fullHeight > SIDE / 2)
        return {AddPage(fullWidth, fullHeight, false), MARGIN, MARGIN, width, height};
    if (const auto spot = TakeFromPages(width, height))
        return *spot;
    DropUnused();
    if (const auto spot = TakeFromPages(width, height))
        return *spot;
    AddPage(SIDE, SIDE, true);
    return *TakeFromPages(width, height);
}

std::optional<Atlas::Spot> Atlas::TakeFromPages(int width, int height) {
    for (std::size_t i = 0; i < pages.size(); ++i)
        if (pages[i].sheet)
            if (const auto at = pages[i].sheet->Take(width + 2 * MARGIN, height + 2 * MARGIN))
                return Spot{int(i), at->x + MARGIN, at->y + MARGIN, width, height};
    return std::nullopt;
}

int Atlas::AddPage(int width, int height, bool isCommon) {
    auto page =
        std::find_if(pages.begin(), pages.end(), [](const Page& one) { return !one.width; });
    if (page == pages.end())
        page = pages.insert(page, Page());
    page->width = width;
    page->height = height;
    page->isReady = isCommon;
    if (isCommon) {
        page->sheet = std::make_unique<Sheet>(SIDE);
        page->sheet->Take(2 * WHITE, 2 * WHITE);
    }
    return int(page - pages.begin());
}

int Atlas::CommonPage() {
    const auto common = std::find_if(pages.begin(), pages.end(),
                                     [](const Page& page) { return page.sheet != nullptr; });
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

// Into the textures

void Atlas::Upload(SDL_Renderer* renderer, bool complete) {
    if (frame == 40 && getenv("DBG")) { // DBG
        for (const Page& p : pages) fprintf(stderr, "page %d x %d common %d\n", p.width, p.height, p.sheet != nullptr); // DBG
        for (Copies* c : pictures) for (auto& k : c->all) fprintf(stderr, "  %s %d x %d p%d\n", c->name.c_str(), k.width, k.height, k.painting ? k.painting->spot.page : -1); // DBG
    } // DBG
    const auto isLate = [](const auto& painting) {
        return painting->isUrgent && painting->isWanted && !painting->IsDone();
    };
    if (std::any_of(paintings.begin(), paintings.end(), isLate)) {
        if (complete)
            workers.Finish();
        else
            workers.WaitFor(SECONDS_TO_WAIT);
    }
    for (const auto& [spot, pixels] : newLetters)
        Fill(renderer, spot, pixels);
    newLetters.clear();
    for (const auto& painting : paintings) {
        if (!painting->isWanted)
            continue;
        Page& page = pages[std::size_t(painting->spot.page)];
        if (painting->IsDone()) {
            Fill(renderer, painting->spot, painting->pixels);
            painting->pixels = Pixels(); // which also frees the memory
            painting->isReady = page.isReady = true;
            page.isSolid = !page.sheet && painting->isSolid;
        } else if (painting->isUrgent && !painting->isBlank && page.sheet) {
            // Whatever was there before must not show.
            Pixels blank{painting->pixels.width, painting->pixels.height, {}};
            blank.rgba.resize(std::size_t(blank.width) * blank.height);
            Fill(renderer, painting->spot, blank);
            painting->isBlank = true;
        }
    }
    std::erase_if(paintings, [](const auto& one) { return one->isReady || !one->isWanted; });
}

void Atlas::Fill(SDL_Renderer* renderer, const Spot& spot, const Pixels& pixels) {
    Page& page = pages[std::size_t(spot.page)];
    if (!page.texture) {
        page.texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                                         page.width, page.height);
        if (!page.texture) {
            Log::Error(std::string("Atlas - no room for pictures: ") + SDL_GetError());
            return;
        }
        SDL_SetTextureBlendMode(page.texture, SDL_BLENDMODE_BLEND);
        if (page.sheet) {
            const std::vector<std::uint32_t> white(std::size_t(4) * WHITE * WHITE, 0xFFFFFFFF);
            const SDL_Rect area{0, 0, 2 * WHITE, 2 * WHITE};
            SDL_UpdateTexture(page.texture, &area, white.data(), 2 * WHITE * 4);
        }
    }
    const SDL_Rect area{spot.x - MARGIN, spot.y - MARGIN, pixels.width, pixels.height};
    SDL_UpdateTexture(page.texture, &area, pixels.rgba.data(), pixels.width * 4);
}

SDL_Texture* Atlas::TextureOf(int number, bool isSmooth, bool isOpaque) {
    Page& page = pages[std::size_t(number)];
    if (!page.texture || !page.isReady)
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
