#pragma once

#include "app/startup/BackendPlace.h"
#include "base/PerRun.h"
#include "engine/Component.h"

#include <functional>

namespace Kwy {

// Points the game at its backend, once a run, and stays for all scenes.
class OrbituneSDK : public Component {
public:
    // Finds the backend of this run. The program's start sets it; tests bring their own.
    using Search = std::function<Task(BackendPlace& found)>;
    static const PerRun<Search> FindBackend;

protected:
    void OnCreate() override;

private:
    Task ConfigureClient();
    Task TellAndWait(ErrorPtr failure); // until the player wants another try
};

} // namespace Kwy
