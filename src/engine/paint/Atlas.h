#pragma once

#include "engine/Workers.h"
#include "engine/paint/Fonts.h"
#include "engine/paint/Pixels.h"
#include "engine/paint/Sheet.h"

#include <SDL_render.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Kwy {

// Everything that is drawn, as pixels in textures: letters and small pictures side by side on
// common pages, so that a screen needs few draw calls, and each large picture on a page of its own.
// Other threads paint the pictures in just the size in which they are shown.
class Atlas {
public:
    static constexpr int SIDE = 1024;        // of a common page
    static constexpr int MARGIN = 1;         // around each picture, a copy of its edge
    static constexpr int MOST_PIXELS = 4096; // a side of a picture
    static constexpr int FRAMES_OF_REST = 3; // in one size, until a picture is painted in it

    // A rectangle on a page, without its margin.
    struct Spot {
        int page = -1;
        int x = 0, y = 0, width = 0, height = 0;
        Rect share;           // the same in shares of the page, from its upper left
        bool isReady = false; // else its pixels are still on their way
    };
    struct PaintedLetter {
        Spot spot;
        int left = 0, top = 0; // see LetterImage
        std::int64_t lastShown = 0;
    };
    struct Page {
        int width = 0, height = 0; // 0: unused
        SDL_Texture* texture = nullptr;
        std::unique_ptr<Sheet> sheet; // none: a single picture
        bool isSolid = false;         // nothing shines through
        bool isSmooth = false;        // how the texture is read now
    };

    Atlas();
    ~Atlas();

    // A frame may leave out what cannot be painted in time, unless it must be complete.
    void BeginFrame(bool isComplete);

    // The place of a picture that is shown in this size. While its size changes from frame to
    // frame, this is a copy in another size; a new one is painted when it comes to rest.
    const Spot& Find(const PaintedPicture& picture, int width, int height, bool isGrey);
    // The same for one that is turned, by the pixels for each of its units. A few sizes serve all,
    // since turned pictures are smoothed anyway; `unit` is one of them.
    const Spot& FindTurned(const PaintedPicture& picture, float pixels, float unit, bool isGrey);
    bool Has(const PaintedPicture& picture) const; // in any size
    // `pixels` is the size of the text; `shift`, 0 or 0.5, moves the letter by a part of a pixel.
    // None if this frame has painted as many letters as it has time for.
    const PaintedLetter* Find(const Letter& letter, float pixels, float shift);
    bool HasAllLetters() const { return secondsForLetters > 0; } // that this frame has asked for

    const Page& PageAt(int page) const { return pages[std::size_t(page)]; }
    // Plain colours are drawn with the white pixels around this point of any common page.
    static constexpr int WHITE = 2;
    int CommonPage();

    // Brings what is new into the textures. Whatever is not painted in time appears in a later
    // frame, unless this one must be complete. Gives whether anything was new.
    bool Upload(SDL_Renderer* renderer, bool complete);
    bool IsMissing(const Spot& spot) const; // also after that
    // None while it has nothing to show. Opaque colours on a solid picture need no blending.
    SDL_Texture* TextureOf(int page, bool isSmooth, bool isOpaque);
    static SDL_Texture* MakeTexture(SDL_Renderer* renderer, int access, int width, int height);

private:
    struct Painting;
    struct Copy;
    struct Copies;

    Copies& CopiesOf(const PaintedPicture& picture);
    std::shared_ptr<Painting> Paint(const PaintedPicture& picture, const Copy& copy, bool isUrgent);
    Spot Take(int width, int height);
    Spot SpotOn(int page, int x, int y, int width, int height) const;
    std::optional<Spot> TakeFromPages(int width, int height);
    void GiveBack(const Spot& spot);
    std::size_t LargePixels() const; // of all pages with a single picture
    int AddPage(int width, int height, bool isCommon);
    void DropUnused();
    void PaintLetter(const Letter& letter, float pixels, float shift, PaintedLetter& painted);
    static bool HasTexture(SDL_Renderer* renderer, Page& page); // makes it if need be
    void Fill(SDL_Renderer* renderer, const Spot& spot,
              const std::uint32_t* pixels); // with the margin

    Workers workers{4}; // at most
    std::vector<Page> pages;
    std::set<Copies*> pictures;
    std::unordered_map<std::uint64_t, PaintedLetter> letters;
    std::vector<std::pair<Spot, Pixels>> newLetters;
    std::vector<std::shared_ptr<Painting>> paintings; // until they are in their textures
    std::vector<Spot> returned;                       // still shown by the last frame
    std::int64_t frame = 0;
    double secondsForLetters = 0; // that this frame has left
};

} // namespace Kwy
