#pragma once

namespace Kwy {

class App;

// Runs the whole start at once, up to the hub. The tour and races without a window use it, since
// they need a loaded game and have no player. OrbituneSDK::FindBackend must be set.
void LoadGame(App& app);

} // namespace Kwy
