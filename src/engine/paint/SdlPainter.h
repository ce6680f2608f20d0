#pragma once

#include "engine/Painter.h"
#include "engine/paint/Atlas.h"

#include <SDL_render.h>

#include <chrono>
#include <functional>
#include <memory>
#include <vector>

namespace Kwy {

// Draws with the graphics card. What a frame shows is gathered as rectangles, which go to the card
// in as few calls as their order allows.
class SdlPainter : public Painter {
public:
    // The window opens when the first frame is about to be shown: its pictures are painted by other
    // threads meanwhile.
    using OpenWindow = std::function<std::shared_ptr<SDL_Renderer>()>;
    explicit SdlPainter(OpenWindow openWindow);
    ~SdlPainter() override;

    // Where the picture is in the window, in pixels from its upper left.
    void SetCorner(int left, int top);
    // The window may have lost its picture: the next frame is drawn, whatever it shows.
    void DrawAgain() { drawn.at = {}; }
    // Hidden frames are not drawn, which saves time; Pixels() still draws the last one.
    void SetShowsFrames(bool shows) { showsFrames = shows; }

    void Begin(Vector2 pictureSize, Color ground) override;
    void End() override;
    void BeginScene() override { sceneBegan = std::chrono::steady_clock::now(); }
    void DrawPicture(const Picture& picture, const Transform& toScreen, const Rect& area,
                     const PictureLook& look) override;
    void DrawText(const TextLayout& text, const Transform& toScreen, Vector2 corner,
                  const std::array<Color, 4>& corners) override;
    void DrawTriangles(std::span<const Vertex> corners, const Picture* picture,
                       const Transform& toScreen) override;
    void DrawLine(std::span<const Vector2> points, float width, std::span<const Color> across,
                  const Transform& toScreen) override;
    void BeginGroup(float opacity) override;
    void EndGroup() override;
    void PushClip(const Rect& pixels) override;
    void PopClip() override;
    std::vector<std::uint32_t> Pixels() override;

private:
    static constexpr int BEGIN = -2, END = -3;
    static constexpr std::chrono::milliseconds LONGEST_WAIT{500};
    // Rectangles that go to the card in one call, or one end of a group.
    struct Batch {
        int page; // of the atlas, or BEGIN or END
        int clip; // in `clips`
        bool isSmooth;
        bool isOpaque;     // no colour lets anything shine through
        std::size_t begin; // of its corners
        float opacity = 1; // of the group that ends here
        bool operator==(const Batch&) const = default;
        bool Continues(const Batch& last) const {
            return page == last.page && clip == last.clip && isSmooth == last.isSmooth &&
                   isOpaque == last.isOpaque;
        }
    };
    // Corners of a picture that is still being painted.
    struct Late {
        Atlas::Spot spot;
        std::size_t begin, end;
    };
    struct Span;
    class Ink;
    class Card;

    void DrawUpright(const PaintedPicture& picture, const Transform& toScreen, const Rect& area,
                     const PictureLook& look, SDL_Color color);
    void DrawSliced(const PaintedPicture& picture, const Transform& toScreen, const Rect& area,
                    const PictureLook& look, SDL_Color color);
    void DrawTurned(const PaintedPicture& picture, const Transform& toScreen, const Rect& area,
                    const PictureLook& look, SDL_Color color);
    void DrawTurnedPieces(const PaintedPicture& picture, const Atlas::Spot& spot,
                          const Transform& toScreen, const Rect& area, const PictureLook& look,
                          SDL_Color color);
    const Atlas::Spot& FindCopy(const PaintedPicture& picture, Vector2 pixelsPerUnit, float scale,
                                bool isGrey);
    bool IsOutside(const Rect& inWindow) const;
    void AddSpans(Span x, Span y, const Atlas::Spot& spot, bool isSmooth, const PictureLook& look,
                  SDL_Color color, const Transform& toWindow);
    void AddCircle(const Span& x, const Span& y, const Atlas::Spot& spot, const PictureLook& look,
                   SDL_Color color, const Transform& toWindow);

    void DrawRestingText(const TextLayout::Data& data, const Transform& toWindow, Vector2 corner,
                         const Ink& ink);
    void DrawMovingText(const TextLayout::Data& data, const Transform& toWindow, Vector2 corner,
                        const Ink& ink);

    SDL_Vertex* AddQuad(const Atlas::Spot& spot, bool isSmooth, bool isOpaque) {
        if (!spot.isReady)
            NoteLate(spot);
        return AddQuad(spot.page, isSmooth, isOpaque);
    }
    SDL_Vertex* AddQuad(int page, bool isSmooth, bool isOpaque) {
        const int look = page * 4 + isSmooth * 2 + isOpaque;
        if (look != lastLook || count == room)
            PrepareQuads(page, isSmooth, isOpaque);
        SDL_Vertex* quad = corners.data() + count;
        count += 4;
        return quad;
    }
    void PrepareQuads(int page, bool isSmooth, bool isOpaque); // a batch, and room
    void NoteLate(const Atlas::Spot& spot);
    void DropFrom(std::size_t corner); // what was added last
    SDL_Vertex* AddPlainQuad();        // whose corners need no place in a picture
    SDL_Color ToCard(const Color& color);
    Transform ToWindow(const Transform& toScreen) const;
    void Upload(bool complete);
    bool IsOnScreen() const;
    void DrawBatches();
    void DrawCorners(const Batch& batch, std::size_t begin, std::size_t end);
    void OpenGroup(std::size_t depth);
    void CloseGroup(std::size_t depth, float opacity);

    OpenWindow openWindow;
    std::shared_ptr<SDL_Renderer> renderer;
    std::unique_ptr<Card> card;
    Atlas atlas;
    Vector2 size;
    float unit = 1; // of a canvas, in pixels
    Color ground;
    int left = 0, top = 0;
    bool showsFrames = true;
    int emptyFrames = 0; // before the window opens
    std::chrono::steady_clock::time_point sceneBegan;
    bool isSceneNew = false; // its frames show only whole
    // The frame that is on the screen.
    struct {
        std::vector<SDL_Vertex> corners;
        std::size_t count = 0;
        std::vector<Batch> batches;
        std::vector<SDL_Rect> clips;
        Color ground;
        std::chrono::steady_clock::time_point at;
    } drawn;
    bool isDrawn = false;      // the frame at hand
    bool hasNewPixels = false; // the textures, since a frame was drawn
    std::vector<SDL_Vertex> corners;
    std::size_t room = 0;   // for corners
    std::size_t count = 0;  // of those in use
    std::vector<int> order; // in which the card takes the corners of rectangles
    std::vector<Batch> batches;
    int lastLook = -1; // of the last rectangle; -1 asks for a new look at the batches
    std::vector<Late> late;
    std::vector<SDL_Rect> clips;
    std::vector<int> openClips;
    std::vector<float> openGroups;           // their opacities
    std::vector<SDL_Texture*> groupPictures; // by their depth, as large as the window
    Color lastColor;                         // most things have the colour of the one before
    SDL_Color lastOnCard{255, 255, 255, 255};
};

} // namespace Kwy
