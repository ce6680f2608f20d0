#include "Figure.h"
#include "StartedGame.h"
#include "backend/TestClient.h"

#include <algorithm>

// What a later start on the same day costs, with the backend in the process.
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

FIGURE("start, requests until the hub", "") {
    StartedGame& game = LaterStart();
    game.KillAndStart();
    return double(dynamic_cast<DirectHttp&>(*game.Phone().http).sent.size());
}

FIGURE("start, files downloaded", "") {
    StartedGame& game = LaterStart();
    game.KillAndStart();
    const auto& sent = dynamic_cast<DirectHttp&>(*game.Phone().http).sent;
    return double(std::ranges::count_if(sent, [](const std::string& request) {
        return request.starts_with("GET /files/") && !request.ends_with("/FilesVersionNumber");
    }));
}

} // namespace Kwy
