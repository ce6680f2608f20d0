#include "app/startup/WholeStart.h"

#include "engine/App.h"
#include "online/GDPRService.h"
#include "runtime/Controller.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"

#include <chrono>
#include <thread>

namespace Kwy {

// Without a window frames take no time, so this waits a little after each one for the backend.
void LoadGame(App& app) {
    Controller::Instance();
    ServiceLocator::Instance().GDPR->SetAllDeclined();
    app.LoadScene(Globals::START_SCENE_NAME);
    while (app.ActiveScene() != Globals::OUTGAME_SCENE_NAME) {
        app.Frame(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

} // namespace Kwy
