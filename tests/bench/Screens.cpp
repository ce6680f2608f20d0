#include "DrawnFrames.h"
#include "Figure.h"
#include "HeadlessGame.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Window.h"
#include "ui/GenericPopups.h"
#include "ui/Monkey.h"
#include "ui/ScreenManager.h"

#include <malloc.h>

#include <cstdio>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Kwy {
namespace {

// The gallery in a window, with time to come to rest.
struct Gallery {
    Gallery() : app({window.PictureSize(), window.Painter(), std::make_shared<SilentPhone>(), 1}) {
        app.LoadScene("Gallery");
        LongestFrame(window, app, 60);
    }
    // The work that a tap starts is part of a frame, too.
    double LongestFrameAfter(const std::function<void()>& tap, int frames = 60) {
        const RunScope scope(app.OwnRun());
        return LongestFrame(window, app, frames, tap);
    }

    Window window{{"Screens", {2048, 1536}, false}};
    App app;
};

FIGURE("screen changed, longest frame", "ms") {
    Gallery gallery;
    return gallery.LongestFrameAfter([] { ScreenManager::Instance()->GoTo("GalleryRiders"); });
}

FIGURE("popup opened, longest frame", "ms") {
    Gallery gallery;
    gallery.LongestFrameAfter([] { ScreenManager::Instance()->GoTo("GalleryRiders"); }, 180);
    return gallery.LongestFrameAfter([] {
        ScreenManager::Instance()->ConfirmModal()->Setup("ATTACK?", "Do you want to?", "YES", "NO",
                                                         {});
    });
}

// What a screen keeps on the heap after it was left. Nothing is painted: the painter's pictures are
// shared by all screens.
FIGURE("hidden screen", "MB") {
    App app;
    const RunScope scope(app.OwnRun());
    const auto rest = [&app] {
        for (int frame = 0; frame < 120; ++frame)
            app.Frame(1.0 / 60);
        const auto heap = mallinfo2();
        return heap.uordblks + heap.hblkhd; // large blocks are counted apart
    };
    app.LoadScene("Gallery");
    const std::size_t before = rest();
    ScreenManager::Instance()->GoTo("GalleryRiders");
    rest();
    ScreenManager::Instance()->GoTo("GalleryIndex");
    return double(rest() - before) / (1 << 20);
}

// Seeds that a monkey plays in the gallery, 1,000 steps each: `./bench monkey 1-100`. What goes
// wrong is printed with its seed; the figure counts those.
FIGURE("monkey", "seeds with a fault") {
    const std::vector<std::string> ends =
        Split(FigureArgument().empty() ? "1-2" : FigureArgument(), '-');
    int faults = 0;
    for (int seed = ParseInt(ends.front()); seed <= ParseInt(ends.back()); ++seed)
        try {
            HeadlessGame game(
                "Gallery", {.picture = seed % 2 == 1 ? Vector2{2048, 1536} : Vector2{2400, 1080}});
            game.Step(1);
            Monkey(game, std::uint64_t(seed)).Play(1000);
        } catch (const Error& error) {
            ++faults;
            std::printf("seed %d, %s\n", seed, error.Message().c_str());
        }
    return faults;
}

} // namespace
} // namespace Kwy
