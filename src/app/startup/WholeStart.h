#pragma once

namespace Kwy {

class App;

// Runs the whole start at once, up to the hub, for whatever needs a loaded game and has no player:
// the tour and races without a window. OrbituneSDK must know where to find the backend.
void LoadGame(App& app);

} // namespace Kwy
