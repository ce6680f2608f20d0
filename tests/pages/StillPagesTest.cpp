#include "engine/Input.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "engine/Window.h"
#include "pages/Pages.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#endif

namespace Kwy {
namespace {

// Draws with the painter of a window, and compares what is on the screen with the whole frame
// whenever that painter has left the screen as it was.
class Witness : public Painter {
public:
    explicit Witness(std::shared_ptr<Painter> painter) : painter(std::move(painter)) {}
    int stillFrames = 0, wrongFrames = 0;

    void Begin(Vector2 pictureSize, Color ground) override { painter->Begin(pictureSize, ground); }
    void End() override {
        painter->End();
        SDL_Renderer* const renderer = SDL_GetRenderer(SDL_GL_GetCurrentWindow());
        if (!renderer) // the window opens with the first picture
            return;
        std::vector<std::uint32_t> now = Read(renderer);
        if (now != marked) {
            screen = std::move(now);
        } else {
            ++stillFrames;
            painter->Pixels();
            wrongFrames += !LooksLike(Read(renderer));
        }
        // A frame that is drawn covers this.
        SDL_SetRenderTarget(renderer, nullptr);
        SDL_RenderSetClipRect(renderer, nullptr);
        SDL_SetRenderDrawColor(renderer, 255, 0, 255, 255);
        SDL_RenderClear(renderer);
        if (marked.empty())
            marked = Read(renderer);
    }
    // A new scene would wait for all its pictures before it is drawn.
    void BeginScene() override {}

    void DrawPicture(const Picture& picture, const Transform& toScreen, const Rect& area,
                     const PictureLook& look) override {
        painter->DrawPicture(picture, toScreen, area, look);
    }
    void DrawText(const TextLayout& text, const Transform& toScreen, Vector2 corner,
                  const std::array<Color, 4>& corners) override {
        painter->DrawText(text, toScreen, corner, corners);
    }
    void DrawTriangles(std::span<const Vertex> corners, const Picture* picture,
                       const Transform& toScreen) override {
        painter->DrawTriangles(corners, picture, toScreen);
    }
    void DrawLine(std::span<const Vector2> points, float width, std::span<const Color> across,
                  const Transform& toScreen) override {
        painter->DrawLine(points, width, across, toScreen);
    }
    void BeginGroup(float opacity) override { painter->BeginGroup(opacity); }
    void EndGroup() override { painter->EndGroup(); }
    void PushClip(const Rect& pixels) override { painter->PushClip(pixels); }
    void PopClip() override { painter->PopClip(); }

private:
    static std::vector<std::uint32_t> Read(SDL_Renderer* renderer) {
        int width = 0, height = 0;
        SDL_GetRendererOutputSize(renderer, &width, &height);
        std::vector<std::uint32_t> pixels(std::size_t(width) * std::size_t(height));
        SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_RGBA32, pixels.data(), width * 4);
        return pixels;
    }
    // What moves by less than a hundredth of a pixel changes a colour by one of 255 steps.
    bool LooksLike(const std::vector<std::uint32_t>& whole) const {
        return std::ranges::equal(whole, screen, [](std::uint32_t a, std::uint32_t b) {
            const auto isNear = [a, b](int from) {
                return std::abs(int(a >> from & 255) - int(b >> from & 255)) <= 1;
            };
            return a == b || (isNear(0) && isNear(8) && isNear(16));
        });
    }
    std::shared_ptr<Painter> painter;
    std::vector<std::uint32_t> screen, marked;
};

class StillPagesTest : public testing::Test {
protected:
    StillPagesTest() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
#if __has_feature(address_sanitizer)
        __lsan_disable(); // graphics drivers never free everything
#endif
    }
    ~StillPagesTest() override {
#if __has_feature(address_sanitizer)
        __lsan_enable();
#endif
    }
    void Look(DeedGame& game, double seconds) {
        witness->wrongFrames = 0;
        for (double left = seconds; left > 0; left -= FRAME)
            game.Frame(FRAME);
        EXPECT_EQ(witness->wrongFrames, 0);
    }
    static constexpr double FRAME = 1.0 / 16;
    Window window{{"Test", {400, 300}, false}};
    std::shared_ptr<Witness> witness = std::make_shared<Witness>(window.Painter());
};

// The painter leaves the screen as it is while nothing changes. Whatever changes must be seen.
TEST_F(StillPagesTest, ShowAllThatChanges) {
    DeedGame game;
    ComeFar(game);
    game.LendPainter(witness);
    game.KillAndStart();
    game.TheApp().SetPictureSize(window.PictureSize());
    game.Settle();
    for (const Page& page : AllPages()) {
        SCOPED_TRACE(page.name);
        GoHome(game);
        page.open(game);
        Look(game, 3);
    }
    GoHome(game);
    GameplayController::Enter(SampleRace(100101, 1, 7), true);
    game.WaitUntil([] {
        const GameplayController* race = GameplayController::Instance();
        return race && race->IsStarted();
    });
    Look(game, 5);
    game.Back();
    Look(game, 1);
    witness->stillFrames = 0;
    Look(game, 5);
    EXPECT_GT(witness->stillFrames, 5 / FRAME / 2); // a paused race costs next to nothing
    game.Back();
    Look(game, 2);
}

} // namespace
} // namespace Kwy
