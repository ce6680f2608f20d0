#include "HeadlessGame.h"
#include "engine/Http.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "engine/Window.h"
#include "engine/paint/Pixels.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <future>

#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#endif

namespace Kwy {
namespace {

constexpr std::uint32_t RED = 0xFF0000FF, GREEN = 0xFF00FF00, BLUE = 0xFFFF0000, BLACK = 0xFF000000,
                        WHITE = 0xFFFFFFFF;

// A window that nobody sees, and the pixels of its last frame.
class SdlPainterTest : public testing::Test {
protected:
    SdlPainterTest() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
#if __has_feature(address_sanitizer)
        __lsan_disable(); // graphics drivers never free everything
#endif
        window = std::make_unique<Window>(Window::Options{"Test", {64, 48}, false});
        painter = window->Painter();
    }
    ~SdlPainterTest() override {
        painter.reset();
        window.reset();
#if __has_feature(address_sanitizer)
        __lsan_enable();
#endif
    }

    // One frame in which a unit is a pixel.
    template <typename Draw>
    void Show(const Draw& draw) {
        painter->Begin(window->PictureSize(), {0, 0, 0, 1});
        draw();
        painter->End();
        pixels = painter->Pixels();
        ASSERT_EQ(pixels.size(), 64u * 48u);
    }
    std::uint32_t At(int x, int y) const {
        return pixels[std::size_t(47 - y) * 64 + std::size_t(x)];
    }

    std::unique_ptr<Window> window;
    std::shared_ptr<Painter> painter;
    std::vector<std::uint32_t> pixels; // rows from the top
    const PicturePtr square =
        Picture::FromPixels(2, 2, std::array{RED, GREEN, BLUE, WHITE}); // red is upper left
};

TEST_F(SdlPainterTest, PutsPicturesOnWholePixels) {
    const PicturePtr plain = Picture::FromPixels(1, 1, std::array{WHITE});
    Show([&] {
        painter->DrawPicture(*square, {}, {10.3f, 5.4f, 2, 2}, {});
        painter->DrawPicture(*square, Transform::Of({22, 5}, 0, {-1, 1}), {0, 0, 2, 2}, {});
        painter->DrawPicture(*plain, {}, {30, 5, 4, 4}, {{1, 0.5f, 0, 1}});
        painter->DrawPicture(*plain, {}, {40, 5, 4, 4},
                             {{}, Tint::PLAIN, false, Fill::RIGHT, 0.5f});
        painter->DrawPicture(*plain, {}, {50, 5, 4, 4}, {{}, Tint::PLAIN, false, Fill::UP, 0.25f});
        painter->PushClip({10, 20, 2, 4});
        painter->DrawPicture(*plain, {}, {10, 20, 4, 4}, {});
        painter->PopClip();
        painter->PushClip({100, 20, 20, 20}); // wholly outside the picture
        painter->DrawPicture(*plain, {}, {20, 20, 4, 4}, {});
        painter->PopClip();
        painter->DrawPicture(*plain, Transform::Of({32, 30}, 45, {1, 1}), {-5, -5, 10, 10}, {});
        painter->DrawRectangle({50, 20, 4, 4}, {1, 1, 1, 0.5f}, {});
    });
    struct Case {
        const char* what;
        int x, y;
        std::uint32_t color;
    };
    const Case cases[] = {
        {"upper left", 10, 6, RED},
        {"upper right", 11, 6, GREEN},
        {"lower left", 10, 5, BLUE},
        {"lower right", 11, 5, WHITE},
        {"beside it", 12, 5, BLACK},
        {"mirrored", 20, 6, GREEN},
        {"mirrored", 21, 6, RED},
        {"tinted", 31, 6, 0xFF0080FF},
        {"filled half", 41, 6, WHITE},
        {"filled half", 42, 6, BLACK},
        {"filled upwards", 51, 5, WHITE},
        {"filled upwards", 51, 6, BLACK},
        {"inside the clip", 11, 21, WHITE},
        {"outside", 12, 21, BLACK},
        {"behind a clip outside", 21, 21, BLACK},
        {"turned: its tip", 32, 36, WHITE},
        {"turned: beside it", 37, 35, BLACK},
        {"half clear", 51, 21, 0xFF808080},
    };
    for (const Case& c : cases)
        EXPECT_EQ(At(c.x, c.y), c.color) << c.what << " at " << c.x << ", " << c.y;
}

// Long lists reach the graphics card in another way than short ones.
TEST_F(SdlPainterTest, DrawsManyPicturesLikeFew) {
    const auto draw = [&] {
        for (int y = 0; y < 48; y += 2)
            for (int x = 0; x < 64; x += 2)
                painter->DrawPicture(*square, {}, {float(x), float(y), 2, 2}, {});
    };
    const auto expectSquares = [&] {
        for (int y = 0; y < 48; y += 2)
            for (int x = 0; x < 64; x += 2)
                ASSERT_TRUE(At(x, y + 1) == RED && At(x + 1, y + 1) == GREEN && At(x, y) == BLUE &&
                            At(x + 1, y) == WHITE)
                    << x << ", " << y;
    };
    Show(draw);
    expectSquares();
    Show([&] {
        painter->BeginGroup(1);
        draw();
        painter->EndGroup();
    });
    expectSquares();
}

TEST_F(SdlPainterTest, StretchesSlicesBetweenTheirBorders) {
    const PicturePtr badge = Picture::Named("badge"); // 64 x 64, with borders of 31
    ASSERT_TRUE(badge);
    PictureLook look;
    look.sliced = true;
    const Transform half = Transform::Of({0, 0}, 0, {0.5f, 0.5f});
    Show([&] { painter->DrawPicture(*badge, half, {0, 0, 64, 64}, look); });
    const std::vector<std::uint32_t> own = pixels;
    Show([&] { painter->DrawPicture(*badge, half, {0, 0, 120, 64}, look); });
    for (int x = 0; x < 14; ++x) // both ends are as they were
        for (int y = 0; y < 32; ++y) {
            EXPECT_EQ(At(x, y), own[std::size_t(47 - y) * 64 + std::size_t(x)]);
            EXPECT_EQ(At(59 - x, y), own[std::size_t(47 - y) * 64 + std::size_t(31 - x)]);
        }
}

TEST_F(SdlPainterTest, CentresTextsOnTheirCapitals) {
    TextLayout text;
    text.Set("H", {Font::LABEL, 40}, {64, 48});
    Show([&] { painter->DrawText(text, {}, {0, 0}, {Color{}, Color{}, Color{}, Color{}}); });
    int lowest = 48, highest = 0, left = 64, right = 0;
    for (int y = 0; y < 48; ++y)
        for (int x = 0; x < 64; ++x)
            if ((At(x, y) & 255) > 128) {
                lowest = std::min(lowest, y);
                highest = std::max(highest, y);
                left = std::min(left, x);
                right = std::max(right, x);
            }
    EXPECT_NEAR(highest - lowest, 40 * 0.711f, 1.5f);
    EXPECT_NEAR(highest + lowest, 47, 2);
    EXPECT_NEAR(left + right, 63, 2);
}

TEST_F(SdlPainterTest, FadesAGroupAsOne) {
    const Color red{1, 0, 0, 1}, white;
    Show([&] {
        painter->DrawRectangle({0, 0, 64, 48}, {0, 0, 1, 1}, {});
        painter->BeginGroup(0.5f);
        painter->DrawRectangle({10, 10, 20, 20}, red, {});
        painter->PushClip({20, 10, 20, 20});
        painter->DrawRectangle({0, 0, 64, 48}, white, {});
        painter->PopClip();
        painter->EndGroup();
        painter->DrawRectangle({50, 10, 5, 5}, red, {});
    });
    EXPECT_EQ(At(5, 15), BLUE);
    EXPECT_EQ(At(15, 15), 0xFF7F0080);
    EXPECT_EQ(At(25, 15), 0xFFFF8080); // no red shines through
    EXPECT_EQ(At(52, 12), RED);
}

// A new scale mode binds its texture without SDL's knowledge: the next picture might be cut from
// it.
TEST_F(SdlPainterTest, ShowsPicturesBesideALateOne) {
    struct LateSource : PictureSource {
        Vector2 Size() const override { return {10, 10}; }
        bool IsDrawing() const override { return false; }
        void Paint(const Rect&, const PixelArea&) const override { mayPaint.wait(); }
        std::shared_future<void> mayPaint;
    };
    std::promise<void> paint;
    const auto source = std::make_shared<LateSource>();
    source->mayPaint = paint.get_future().share();
    const PaintedPicture late("late", source, {0, 0, 10, 10}, {});
    constexpr int SIDE = 500; // so large that it has a texture of its own
    const PicturePtr red =
        Picture::FromPixels(SIDE, SIDE, std::vector<std::uint32_t>(SIDE * SIDE, RED));
    const auto drawRed = [&](float x) { painter->DrawPicture(*red, {}, {x, 0, SIDE, SIDE}, {}); };
    Show([&] { drawRed(32); });
    painter->Begin(window->PictureSize(), {0, 0, 0, 1});
    drawRed(32);
    painter->DrawPicture(late, Transform::Of({32, 30}, 45, {1, 1}), {-5, -5, 10, 10}, {});
    drawRed(0);
    painter->End();
    // Pixels() would wait for the late one.
    std::uint32_t shown = 0;
    const SDL_Rect place{5, 5, 1, 1};
    SDL_RenderReadPixels(SDL_GetRenderer(SDL_GL_GetCurrentWindow()), &place, SDL_PIXELFORMAT_RGBA32,
                         &shown, 4);
    EXPECT_EQ(shown | BLACK, RED);
    paint.set_value();
}

// A new picture may push others out of the texture, but never itself.
TEST_F(SdlPainterTest, MakesRoomForNewPictures) {
    for (int frame = 0; frame < 200; ++frame)
        Show([this] { painter->DrawRectangle({0, 0, 64, 48}, {}, {}); });
    std::vector<PicturePtr> many;
    for (int i = 0; i < 40; ++i) { // four pages full
        many.push_back(Picture::FromPixels(1, 1, std::array{i % 2 ? RED : GREEN}));
        Show([&] { painter->DrawPicture(*many.back(), {}, {0, 0, 300, 300}, {}); });
        EXPECT_EQ(At(5, 5), i % 2 ? RED : GREEN);
    }
}

// A window that opens in front of the game gets the release instead of it. And a finger on the
// screen does not share a drag with the mouse.
TEST_F(SdlPainterTest, FollowsOnePointerAsLongAsItHasTheFocus) {
    HeadlessGame game({.picture = window->PictureSize(), .painter = painter});
    game.Build(R"(<ScrollView id="list" content="column" at="center" size="2048 1536">
        <Column id="column" at="top" size="2048 4000"><Button id="row" size="2048 4000"/></Column>
        </ScrollView>)");
    // Gives where the list is then, once nothing glides any more.
    const auto happens = [&](std::uint32_t type, int y, std::uint32_t which = 0) {
        SDL_Event event{.type = type};
        if (type == SDL_MOUSEMOTION)
            event.motion = {.type = type, .which = which, .x = 30, .y = y};
        else if (type == SDL_WINDOWEVENT)
            event.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
        else
            event.button = {
                .type = type, .which = which, .button = SDL_BUTTON_LEFT, .x = 30, .y = y};
        SDL_PushEvent(&event);
        window->Frame(game.TheApp(), 1.0 / 64);
        game.Step(2);
        return game.Find<ScrollView>("list").NormalisedPosition().y;
    };
    happens(SDL_MOUSEBUTTONDOWN, 40);
    happens(SDL_MOUSEMOTION, 30);
    const float left = happens(SDL_WINDOWEVENT, 0);
    EXPECT_LT(left, 1);
    EXPECT_EQ(happens(SDL_MOUSEMOTION, 10), left);
    EXPECT_FALSE(game.Find<Button>("row").IsPressed());

    happens(SDL_MOUSEBUTTONDOWN, 40);
    happens(SDL_MOUSEBUTTONDOWN, 20, SDL_TOUCH_MOUSEID);
    const float dragged = happens(SDL_MOUSEMOTION, 15, SDL_TOUCH_MOUSEID);
    EXPECT_LT(dragged, left);
    EXPECT_EQ(happens(SDL_MOUSEMOTION, 45), dragged);
    happens(SDL_MOUSEBUTTONUP, 45);
    EXPECT_LT(happens(SDL_MOUSEMOTION, 10, SDL_TOUCH_MOUSEID), dragged);
}

TEST_F(SdlPainterTest, ScrollsSidewaysWithTwoFingersOnATrackpad) {
    HeadlessGame game({.picture = window->PictureSize(), .painter = painter});
    game.Build(R"(<ScrollView id="list" horizontal="true" vertical="false" content="row" at="center"
        size="2048 1536"><Image id="row" at="left" size="8000 1536"/></ScrollView>)");
    game.Frame();
    SDL_Event event{.type = SDL_MOUSEWHEEL};
    event.wheel.preciseX = 2;
    event.wheel.mouseX = event.wheel.mouseY = 20;
    SDL_PushEvent(&event);
    window->Frame(game.TheApp(), 1.0 / 64);
    game.Frame();
    EXPECT_GT(game.Find<ScrollView>("list").NormalisedPosition().x, 0);
}

// Or the answer that it waits for when it is minimised runs out of time.
TEST_F(SdlPainterTest, ReadsAnswersWhileItSleeps) {
    struct ShowingHttp : Http {
        std::shared_ptr<HttpExchange> Send(HttpRequest) override { return nullptr; }
        void RunFrame() override {
            if (--readings == 0)
                SDL_ShowWindow(SDL_GL_GetCurrentWindow());
        }
        int readings = 5;
    };
    HeadlessGame game({.picture = window->PictureSize(), .painter = painter});
    game.Build(R"(<Image size="100 100"/>)");
    window->Frame(game.TheApp(), 1.0 / 64);
    game.Phone().http = std::make_shared<ShowingHttp>();
    const auto close = [](Uint32, void*) -> Uint32 {
        SDL_Event event{.type = SDL_QUIT};
        SDL_PushEvent(&event);
        return 0;
    };
    const SDL_TimerID tooLate = SDL_AddTimer(5000, close, nullptr);
    SDL_HideWindow(SDL_GL_GetCurrentWindow());
    window->Frame(game.TheApp(), 1.0 / 64);
    EXPECT_FALSE(window->IsClosed());
    SDL_RemoveTimer(tooLate);
}

TEST(Window, KeepsPicturesFromBeingNarrow) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    EXPECT_EQ(Window({"Test", {2400, 1080}, false}).PictureSize(), (Vector2{2400, 1080}));
    EXPECT_EQ(Window({"Test", {600, 800}, false}).PictureSize(), (Vector2{600, 450}));
}

} // namespace
} // namespace Kwy
