#include "engine/Window.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "engine/App.h"
#include "engine/Http.h"
#include "engine/Input.h"
#include "engine/Phone.h"
#include "engine/paint/SdlPainter.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cmath>

namespace Kwy {

namespace {

constexpr float NARROWEST = 4.0f / 3;    // width / height of a picture
constexpr float SHARE_OF_SCREEN = 0.75f; // that a window covers
constexpr double SECONDS_WHILE_HIDDEN = 0.1;
constexpr double SCREEN_SECONDS = 1.0 / 60, LONGEST_SHOWN = 1.0 / 30; // of a picture

struct KeyOf {
    SDL_Keycode code;
    Input::Key key;
};
constexpr KeyOf KEYS[] = {{SDLK_ESCAPE, Input::BACK},     {SDLK_AC_BACK, Input::BACK},
                          {SDLK_RETURN, Input::ENTER},    {SDLK_KP_ENTER, Input::ENTER},
                          {SDLK_BACKSPACE, Input::ERASE}, {SDLK_DELETE, Input::REMOVE},
                          {SDLK_LEFT, Input::LEFT},       {SDLK_RIGHT, Input::RIGHT},
                          {SDLK_HOME, Input::HOME},       {SDLK_END, Input::END}};

[[noreturn]] void Fail(const std::string& what) {
    throw Error("the window cannot be opened: " + what + " (" + SDL_GetError() + ")");
}

} // namespace

// The window and its renderer, which must be destroyed first.
struct Window::Screen {
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;
    SDL_Rect part = {}; // that the window covers unless it is the whole screen

    void SwitchWhole();
    ~Screen() {
        if (renderer)
            SDL_DestroyRenderer(renderer);
        if (window)
            SDL_DestroyWindow(window);
    }
};

// The window's old place is kept here, since not every window manager does that.
void Window::Screen::SwitchWhole() {
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) {
        SDL_SetWindowFullscreen(window, 0);
        SDL_SetWindowSize(window, part.w, part.h);
        SDL_SetWindowPosition(window, part.x, part.y);
    } else {
        SDL_GetWindowSize(window, &part.w, &part.h);
        SDL_GetWindowPosition(window, &part.x, &part.y);
        SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    }
}

Window::Window(Options opened) : options(std::move(opened)) {
    // The game draws in large batches already, so SDL need not collect them again.
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "0");
    SDL_SetHint(SDL_HINT_RENDER_OPENGL_SHADERS, "0"); // only films need them, and they take 12 MB
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    // Ctrl-C closes a window like its own button. Without a shown window it must end the program at
    // once, so SDL must not catch it.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, options.showsFrames ? "0" : "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        Fail("there is no screen");
    // Without a display SDL would choose a driver that shows nothing. That is only right if it was
    // asked for.
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    if ((driver == "offscreen" || driver == "dummy") && !SDL_getenv("SDL_VIDEODRIVER"))
        throw Error("the window cannot be opened: no display answers");
    SDL_DisplayMode mode;
    Vector2 size = options.size;
    if (size == Vector2{} && SDL_GetDesktopDisplayMode(0, &mode) == 0)
        size = {float(mode.w), float(mode.h)};
    if (size.x < 1 || size.y < 1)
        Fail("the screen has no size");
    picture = {0, 0, size.x, size.y};
    painter = std::make_shared<SdlPainter>([this] {
        Open();
        return std::shared_ptr<SDL_Renderer>(screen, screen->renderer);
    });
    painter->SetShowsFrames(options.showsFrames);
    FitPicture();
}

Window::~Window() {
    painter.reset();
    screen.reset();
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

std::shared_ptr<Kwy::Painter> Window::Painter() const {
    return painter;
}

Vector2 Window::PictureSize() const {
    return picture.Size();
}

void Window::Open() {
    screen = std::make_shared<Screen>();
    const bool isWhole = options.size == Vector2{};
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_RESIZABLE |
                         (isWhole ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // everything is drawn from back to front
    // The size includes the bars, so that it fills the screen even without a window manager.
    screen->window =
        SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                         int(picture.width), int(picture.height + 2 * picture.y), flags);
    if (!screen->window)
        Fail("no window");
    constexpr int MIDDLE = SDL_WINDOWPOS_CENTERED;
    screen->part = {MIDDLE, MIDDLE, int(picture.width * SHARE_OF_SCREEN),
                    int(picture.height * SHARE_OF_SCREEN)};
    screen->renderer = SDL_CreateRenderer(
        screen->window, -1,
        SDL_RENDERER_ACCELERATED | (options.waitsForScreen ? SDL_RENDERER_PRESENTVSYNC : 0));
    if (!screen->renderer)
        Fail("no renderer");
}

void Window::FitPicture() {
    int width = int(options.size.x), height = int(options.size.y);
    if (screen)
        SDL_GetRendererOutputSize(screen->renderer, &width, &height);
    else if (width == 0) {
        width = int(picture.width);
        height = int(picture.height);
    }
    const float high = std::min(float(height), std::floor(float(width) / NARROWEST));
    picture = {0, std::floor((float(height) - high) / 2), float(width), high};
    painter->SetCorner(int(picture.x), int(picture.y));
}

void Window::SetFrameRate(int framesPerSecond) {
    frameSeconds = 1.0 / std::clamp(framesPerSecond, 1, 240);
}

void Window::Run(App& app) {
    double last = MeasuredSeconds();
    while (!app.IsQuitting()) {
        const double begin = MeasuredSeconds();
        Frame(app, begin - last);
        last = begin;
    }
}

// Input is read at the very end, so that the next frame can react to it without delay. The graphics
// card draws meanwhile.
void Window::Frame(App& app, double seconds) {
    const double begin = MeasuredSeconds();
    // A game that asks for more frames than the screen can show is waiting for answers, so few of
    // them are drawn.
    const bool isShown = frameSeconds >= SCREEN_SECONDS || begin - lastShown >= LONGEST_SHOWN;
    if (isShown)
        lastShown = begin;
    painter->SetShowsFrames(options.showsFrames && isShown);
    app.Frame(seconds);
    // Not every driver waits for the screen. Without this pause the game would use all of the
    // processor.
    const double rest = frameSeconds - (MeasuredSeconds() - begin);
    if (options.waitsForScreen && rest > 0.001)
        SDL_Delay(Uint32(rest * 1000));
    if (screen)
        HandleEvents(app);
}

void Window::HandleEvents(App& app) {
    const auto toPicture = [&](int x, int y) {
        int width = 1, height = 1;
        SDL_GetWindowSize(screen->window, &width, &height);
        const float pixels = picture.width / float(width); // more than one on fine screens
        return Vector2{float(x) * pixels - picture.x,
                       picture.height - (float(y) * pixels - picture.y)};
    };
    const auto handle = [&](const SDL_Event& event) {
        switch (event.type) {
        case SDL_QUIT:
            isClosed = true;
            app.Quit();
            break;
        case SDL_MOUSEMOTION:
            if (pressing.value_or(event.motion.which) == event.motion.which)
                app.Input().PointerMoved(toPicture(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button != SDL_BUTTON_LEFT)
                break;
            pressing = event.button.which;
            app.Input().PointerPressed(toPicture(event.button.x, event.button.y));
            break;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT || pressing != event.button.which)
                break;
            pressing.reset();
            app.Input().PointerReleased(toPicture(event.button.x, event.button.y));
            break;
        case SDL_MOUSEWHEEL:
            app.Input().WheelTurned(toPicture(event.wheel.mouseX, event.wheel.mouseY),
                                    {event.wheel.preciseX, event.wheel.preciseY});
            break;
        case SDL_TEXTINPUT:
            app.Input().TextTyped(event.text.text);
            break;
        case SDL_KEYDOWN:
            for (const KeyOf& one : KEYS)
                if (event.key.keysym.sym == one.code &&
                    !(one.key == Input::BACK && event.key.repeat))
                    app.Input().KeyPressed(one.key);
            if (event.key.keysym.sym == SDLK_F11 && !event.key.repeat)
                screen->SwitchWhole();
            if (event.key.keysym.sym == SDLK_v && (event.key.keysym.mod & KMOD_CTRL))
                if (char* text = SDL_GetClipboardText()) {
                    app.Input().TextTyped(text);
                    SDL_free(text);
                }
            break;
        case SDL_WINDOWEVENT:
            painter->DrawAgain();
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                FitPicture();
                app.SetPictureSize(PictureSize());
            } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST ||
                       event.window.event == SDL_WINDOWEVENT_MINIMIZED ||
                       event.window.event == SDL_WINDOWEVENT_HIDDEN) {
                app.Pause(true);
                app.Input().PointerLost(); // another window may get its release
                pressing.reset();
            } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED ||
                       event.window.event == SDL_WINDOWEVENT_RESTORED ||
                       event.window.event == SDL_WINDOWEVENT_SHOWN) {
                app.Pause(false);
            }
            break;
        default:
            break;
        }
    };
    SDL_Event event;
    while (SDL_PollEvent(&event))
        handle(event);
    // While nobody can see the window the game sleeps. Only answers are read as they come, since an
    // exchange that nobody looks after runs out of its time.
    while (!runsInBackground && !app.IsQuitting() &&
           (SDL_GetWindowFlags(screen->window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN))) {
        if (SDL_WaitEventTimeout(&event, int(SECONDS_WHILE_HIDDEN * 1000)))
            handle(event);
        app.Phone().http->RunFrame();
    }
}

void Window::SavePicture(const std::string& path) {
    std::vector<std::uint32_t> pixels = painter->Pixels();
    const int width = int(picture.width), height = int(picture.height);
    if (pixels.size() != std::size_t(width) * std::size_t(height))
        throw FileError("there is no frame to save in " + path);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32,
                                                              width * 4, SDL_PIXELFORMAT_RGBA32);
    const bool saved = surface && IMG_SavePNG(surface, path.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!saved)
        throw FileError("the picture " + path + " cannot be written: " + SDL_GetError());
}

} // namespace Kwy
