#include "Figure.h"
#include "base/Clock.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Window.h"
#include "ui/ScreenManager.h"
#include "ui/widgets/InfiniteScroll.h"

#include <algorithm>

namespace Kwy {
namespace {

// Place, jersey, name and value a row, as fast as a thumb throws them.
FIGURE("10,000 rows scrolled, longest frame", "ms") {
    constexpr float SPEED = 5000; // units a second
    constexpr int SECONDS = 10, FRAMES = 60;
    Window window({"Rows", {2048, 1536}, false});
    App app({window.PictureSize(), window.Painter(), std::make_shared<SilentPhone>(), 1});
    const RunScope scope(app.OwnRun());
    const auto frame = [&] {
        const double begin = MeasuredSeconds();
        window.Frame(app, 1.0 / FRAMES);
        return (MeasuredSeconds() - begin) * 1000;
    };
    app.LoadScene("Gallery");
    for (int i = 0; i < FRAMES; ++i)
        frame();
    ScreenManager::Instance()->GoTo("GalleryRows");
    for (int i = 0; i < FRAMES; ++i)
        frame();
    InfiniteScroll& rows = *app.Find<InfiniteVerticalScroll>();
    double longest = 0;
    for (int i = 0; i < SECONDS * FRAMES; ++i) {
        rows.velocity = {0, SPEED};
        longest = std::max(longest, frame());
    }
    return longest;
}

} // namespace
} // namespace Kwy
