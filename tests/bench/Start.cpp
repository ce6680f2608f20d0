#include "DrawnFrames.h"
#include "Figure.h"
#include "StartedGame.h"
#include "backend/TestClient.h"
#include "engine/OtherThreads.h"
#include "engine/Window.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <thread>

// The cost of another start on the same day, with the backend in this process.
namespace Kwy {

static StartedGame& LaterStart() {
    static StartedGame* game = nullptr;
    if (!game)
        game = new StartedGame; // lives as long as the figures
    return *game;
}

FIGURE("start, CPU until the hub", "ms") {
    StartedGame& game = LaterStart();
    const double begin = CpuMilliseconds();
    game.KillAndStart();
    return CpuMilliseconds() - begin;
}

FIGURE("start, requests that wait for each other", "") {
    StartedGame& game = LaterStart();
    game.KillAndStart();
    const auto& http = dynamic_cast<DirectHttp&>(*game.Phone().http);
    if (!FigureWord().empty())
        for (const std::string& request : http.sent)
            fmt::print("  {}\n", request);
    return http.answeredInARow;
}

FIGURE("start, files downloaded", "") {
    StartedGame& game = LaterStart();
    game.KillAndStart();
    const auto& sent = dynamic_cast<DirectHttp&>(*game.Phone().http).sent;
    return double(std::ranges::count_if(
        sent, [](const std::string& request) { return request.starts_with("GET /files/"); }));
}

// From the start scene, in a window that has just opened, to the end of the hub's first second.
FIGURE("start, longest frame", "ms") {
    Window window({"Start", {2048, 1536}, false});
    StartedGame::Options options;
    options.scene = "StartScene";
    StartedGame game(options);
    game.Frame();
    game.Tap("declineButton");
    game.WaitForScene("MainMenu");
    game.LendPainter(window.Painter());
    game.KillAndStart();
    *HAS_NO_OTHER_THREADS = false; // as for a player
    FrameMilliseconds(window, game.TheApp());
    FrameMilliseconds(window, game.TheApp());
    double longest = 0;
    for (int framesOfHub = 0; framesOfHub < 60;) {
        const double frame = FrameMilliseconds(window, game.TheApp());
        if (FigureWord() == "start, longest frame")
            fmt::print("  {:.1f}\n", frame);
        longest = std::max(longest, frame);
        framesOfHub += game.TheApp().ActiveScene() == "MainMenu";
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return longest;
}

} // namespace Kwy
