#include "DrawnFrames.h"
#include "Figure.h"
#include "base/Clock.h"
#include "base/Formats.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Phone.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "engine/Window.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <string>

namespace Kwy {
namespace {

constexpr Vector2 TABLET{2048, 1536};
constexpr int WIDGETS = 500;

double Milliseconds(const std::function<void()>& work) {
    const double begin = MeasuredSeconds();
    work();
    return (MeasuredSeconds() - begin) * 1000;
}

// The longest frame in the two seconds after a change to this scene.
double LongestFrameOf(const std::string& scene) {
    Window window({"Frames", TABLET, false});
    App app({window.PictureSize(), window.Painter(), std::make_shared<SilentPhone>(), 1});
    const auto play = [&](const std::string& name) {
        app.LoadScene(name);
        return LongestFrame(window, app, 120);
    };
    play(scene == "MainMenu" ? "Peloton" : "MainMenu");
    return play(scene);
}

FIGURE("longest frame, Showcase", "ms") {
    return LongestFrameOf("Showcase");
}
FIGURE("longest frame, MainMenu", "ms") {
    return LongestFrameOf("MainMenu");
}
FIGURE("longest frame, Peloton", "ms") {
    return LongestFrameOf("Peloton");
}

// Buttons with a caption, half of the widgets each.
std::string SceneOfWidgets() {
    std::string xml = "<Scene>";
    for (int i = 0; i < WIDGETS / 2; ++i)
        xml += fmt::format(
            R"(<Button style="primary" at="bottom left" position="{} {}" size="190 120">)"
            R"(<Text style="button" text="Ride {}"/></Button>)",
            i % 10 * 200, i / 10 * 60, i);
    return xml + "</Scene>";
}

FIGURE("500 widgets drawn", "ms") {
    Window window({"Widgets", TABLET, false});
    App app({window.PictureSize(), window.Painter(), std::make_shared<SilentPhone>(), 1});
    const RunScope scope(app.OwnRun());
    const auto file = ParseScene("widgets", SceneOfWidgets());
    SceneBuilder(app).Build(*file, app.Scenes().front()->Root());
    std::vector<double> times;
    for (int frame = 0; frame < 60; ++frame)
        times.push_back(FrameMilliseconds(window, app));
    return Median(times);
}

FIGURE("500 widgets without drawing", "ms") {
    App app;
    const RunScope scope(app.OwnRun());
    const auto file = ParseScene("widgets", SceneOfWidgets());
    SceneBuilder(app).Build(*file, app.Scenes().front()->Root());
    std::vector<double> times;
    for (int frame = 0; frame < 200; ++frame)
        times.push_back(Milliseconds([&] { app.Frame(1.0 / 60); }));
    return Median(times);
}

FIGURE("list of 50 rows scrolled", "ms") {
    std::string xml =
        R"(<ScrollView id="list" at="stretch"><Column id="content" at="stretch top" fitsContent="true">)";
    for (int i = 0; i < 50; ++i)
        xml += fmt::format(R"(<Row size="1600 120" spacing="8"><Text style="label" text="{}"/>)"
                           R"(<Image sprite="jersey/body"/><Text style="label" text="Rider {}"/>)"
                           R"(<Image sprite="icons/star"/><Text style="label" text="1'{}"/></Row>)",
                           i + 1, i, i + 10);
    App app;
    const RunScope scope(app.OwnRun());
    ScrollView& list = *SceneBuilder(app)
                            .Build(*ParseScene("rows", xml + "</Column></ScrollView>"),
                                   app.Scenes().front()->Root())
                            .Find<ScrollView>();
    std::vector<double> times;
    for (int frame = 0; frame < 200; ++frame)
        times.push_back(Milliseconds([&] {
            list.velocity = {0, 1200};
            app.Frame(1.0 / 60);
        }));
    return Median(times);
}

FIGURE("scene of 500 elements built", "ms") {
    App app;
    const RunScope scope(app.OwnRun());
    const std::string xml = SceneOfWidgets();
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        Object& parent = app.Scenes().front()->Root().AddChild("Built");
        times.push_back(Milliseconds([&] {
            const auto file = ParseScene("widgets", xml);
            SceneBuilder(app).Build(*file, parent);
        }));
        parent.Destroy();
        app.Frame(1.0 / 60);
    }
    return Median(times);
}

FIGURE("bundle opened", "ms") {
    const std::string bytes = ReadFile(BuiltIn::Folder() + "/../bundles/portraits-gfx.hd");
    std::vector<double> times;
    for (int i = 0; i < 20; ++i)
        times.push_back(Milliseconds([&] { Bundle::Open("portraits-gfx", bytes); }));
    return Median(times);
}

} // namespace
} // namespace Kwy
