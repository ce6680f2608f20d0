#include "StartedGame.h"
#include "backend/model/Errors.h"
#include "engine/Object.h"
#include "online/OrbituneManager.h"
#include "ui/AbstractModalController.h"

namespace Kwy {
namespace {

// A race does not tell him. The menu does so at its next request, once.
TEST(ErrorHandling, TellsTheMenuOfAConnectionThatWasLostInARace) {
    HeadlessGame game;
    OrbituneManager& backend = OrbituneManager::Instance();
    const auto lose = [&] {
        game.Expect("Can't connect to server!");
        backend.HandleErrors(
            std::make_shared<Larkvane::Orbitune::ServerUnreachableException>("no answer"), {});
    };
    lose();
    int told = 0;
    backend.OnInternetConnectionLost = backend.Bind([&told] { ++told; });
    lose();
    lose();
    EXPECT_EQ(told, 1);
}

// He taps on, and reads why nothing loads.
TEST(ErrorHandling, ShowsNoWheelOverTheLostConnection) {
    StartedGame game;
    game.Step(1);
    OrbituneManager& backend = OrbituneManager::Instance();
    game.Expect("Can't connect to server!");
    backend.HandleErrors(
        std::make_shared<Larkvane::Orbitune::ServerUnreachableException>("no answer"), {});
    backend.ShowWaitingPopup(true);
    EXPECT_EQ(backend.WaitingModal()->object->Parent()->Children().back()->id, "NoInternetModal");
}

} // namespace
} // namespace Kwy
