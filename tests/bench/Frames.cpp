#include "Figure.h"
#include "base/Clock.h"
#include "base/Formats.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Input.h"
#include "engine/Phone.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "engine/Window.h"

#include <SDL.h>
#include <fmt/format.h>

#include <functional>

namespace Kwy {
namespace {

constexpr Vector2 PICTURE{2048, 1536};
constexpr double FRAME = 1.0 / 60;
constexpr int TIMES = 50;

// The game in a window of its own, as large as the pictures of the tour.
class Shown {
public:
    Shown()
        : window({"Figures", PICTURE, false}),
          app({window.PictureSize(), window.Painter(), std::make_shared<SilentPhone>(), 1}),
          scope(app.OwnRun()) {}

    // The milliseconds of one frame, with all that the driver does for it.
    double Frame() {
        const double begin = MeasuredSeconds();
        window.Frame(app, FRAME);
        if (!finish)
            finish = reinterpret_cast<void (*)()>(SDL_GL_GetProcAddress("glFinish"));
        if (finish) // none before the first picture has opened the window
            finish();
        return (MeasuredSeconds() - begin) * 1000;
    }

    Window window;
    App app;
    RunScope scope;

private:
    void (*finish)() = nullptr;
};

double MedianOf(const std::function<void()>& work) {
    std::vector<double> times;
    for (int i = 0; i < TIMES; ++i) {
        const double begin = MeasuredSeconds();
        work();
        times.push_back((MeasuredSeconds() - begin) * 1000);
    }
    return Median(times);
}

// A finger that goes through all that the scene has to show, so that new pictures and texts come
// into view. The first frame, which waits for the pictures of the scene, has a figure of its own.
double LongestFrame(const char* scene, void (*play)(Input& input, int frame)) {
    constexpr int FRAMES = 300;
    Shown game;
    game.app.LoadScene(scene);
    for (int i = 0; i < 3; ++i)
        game.Frame();
    double longest = 0;
    for (int i = 0; i < FRAMES; ++i) {
        play(game.app.Input(), i);
        longest = std::max(longest, game.Frame());
    }
    return longest;
}

double FirstFrame(const char* scene) {
    Shown game;
    game.Frame();
    game.app.LoadScene(scene);
    return game.Frame() + game.Frame(); // the scene is built at the end of the one before
}

FIGURE("first frame of Showcase", "ms") {
    return FirstFrame("Showcase");
}
FIGURE("first frame of MainMenu", "ms") {
    return FirstFrame("MainMenu");
}
FIGURE("first frame of Peloton", "ms") {
    return FirstFrame("Peloton");
}

FIGURE("longest frame of Showcase", "ms") {
    return LongestFrame("Showcase", [](Input& input, int frame) {
        if (frame % 10 == 0)
            input.WheelTurned(PICTURE / 2, frame < 150 ? -2 : 2);
    });
}

FIGURE("longest frame of MainMenu", "ms") {
    return LongestFrame("MainMenu", [](Input& input, int frame) {
        const Vector2 tile{140 + 230.0f * float(frame / 20 % 6), 100}; // of the dock
        if (frame % 20 == 0)
            input.PointerPressed(tile);
        else if (frame % 20 == 10)
            input.PointerReleased(tile);
    });
}

FIGURE("longest frame of Peloton", "ms") {
    return LongestFrame("Peloton", [](Input& input, int frame) {
        const Vector2 region{90, PICTURE.y - 80}, weather{PICTURE.x - 90, PICTURE.y - 80};
        if (frame % 20 == 0)
            input.PointerPressed(frame % 80 == 0 ? region : weather);
        else if (frame % 20 == 4)
            input.PointerReleased(frame % 80 == 4 ? region : weather);
    });
}

// As many as a full screen has, each with its own state.
std::string ManyWidgets() {
    std::string scene = R"(<Panel id="many">)";
    const char* const kinds[] = {
        R"(<Button style="primary" {}><Text style="button-ink" text="RIDE {}"/></Button>)",
        R"(<Image sprite="icons/team" {}><Text style="label" text="{}"/></Image>)",
        R"(<Image style="row" {}><Text style="body on-light" text="Rider {}"/></Image>)",
        R"(<Image style="bar-track" {}><Image style="bar-fill" name="{}" color="leaf"/></Image>)"};
    for (int i = 0; i < 250; ++i) // two widgets each
        scene += fmt::format(fmt::runtime(kinds[i % 4]),
                             fmt::format(R"(at="top left" position="{} {}" size="180 84")",
                                         i % 11 * 184, -i / 11 * 64),
                             i);
    return scene + "</Panel>";
}

FIGURE("500 widgets drawn", "ms") {
    Shown game;
    const auto file = ParseScene("many", ManyWidgets());
    SceneBuilder(game.app).Build(*file, game.app.Scenes().front()->Root());
    for (int i = 0; i < 3; ++i) // until all pictures are there
        game.Frame();
    return MedianOf([&] { game.Frame(); });
}

// What a typical component does in a frame: it looks at something and writes it down.
class Ticker : public Component {
protected:
    void OnUpdate() override {
        seconds += FrameSeconds();
        object->SetAngle(seconds);
    }

private:
    float seconds = 0;
};

FIGURE("frame of 500 components", "ms") {
    App app;
    const RunScope scope(app.OwnRun());
    for (int i = 0; i < 500; ++i)
        app.Scenes().front()->Root().AddChild("Ticker").Add<Ticker>();
    return MedianOf([&] { app.Frame(FRAME); });
}

FIGURE("scene of 500 elements built", "ms") {
    App app;
    const RunScope scope(app.OwnRun());
    const std::string text = ManyWidgets();
    return MedianOf([&] {
        const auto file = ParseScene("many", text);
        SceneBuilder(app).Build(*file, app.Scenes().front()->Root()).DestroyNow();
        app.Frame(FRAME);
    });
}

FIGURE("bundle opened", "ms") {
    const std::string bytes = ReadFile(BuiltIn::Folder() + "/../bundles/portraits-gfx.hd");
    return MedianOf([&] { Bundle::Open("portraits-gfx", bytes); });
}

} // namespace
} // namespace Kwy
