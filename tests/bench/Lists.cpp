#include "DrawnFrames.h"
#include "Figure.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Window.h"
#include "ui/ScreenManager.h"
#include "ui/widgets/InfiniteScroll.h"

#include <algorithm>

namespace Kwy {
namespace {

// Rows with place, jersey, name and value, scrolled as fast as a thumb can.
FIGURE("10,000 rows scrolled, longest frame", "ms") {
    constexpr float SPEED = 5000; // units a second
    constexpr int SECONDS = 10, FRAMES = 60;
    Window window({"Rows", {2048, 1536}, false});
    App app({window.PictureSize(), window.Painter(), std::make_shared<SilentPhone>(), 1});
    const RunScope scope(app.OwnRun());
    app.LoadScene("Gallery");
    LongestFrame(window, app, FRAMES);
    LongestFrame(window, app, FRAMES, [] { ScreenManager::Instance()->GoTo("GalleryRows"); });
    InfiniteScroll& rows = *app.Find<InfiniteVerticalScroll>();
    double longest = 0;
    for (int i = 0; i < SECONDS * FRAMES; ++i) {
        rows.velocity = {0, SPEED};
        longest = std::max(longest, FrameMilliseconds(window, app));
    }
    return longest;
}

} // namespace
} // namespace Kwy
