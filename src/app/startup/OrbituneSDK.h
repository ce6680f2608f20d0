#pragma once

#include "app/startup/BackendPlace.h"
#include "base/PerRun.h"
#include "engine/Component.h"

#include <functional>

namespace Kwy {

// Connects the game with its backend, once in each run. It is kept when scenes change.
class OrbituneSDK : public Component {
public:
    // Finds the backend of this run. The program sets it at its start, tests set their own.
    using Search = std::function<TaskOf<BackendPlace>()>;
    static const PerRun<Search> FindBackend;

protected:
    void OnCreate() override;

private:
    Task ConfigureClient();
    Task TellAndWait(ErrorPtr failure); // until the player wants to try again
};

} // namespace Kwy
