#pragma once

#include "backend/TestClient.h"
#include "team/TeamGame.h"

#include <functional>
#include <memory>

namespace Kwy {

// A game whose phone dies in the middle of what the player does.
struct MortalGame : TeamGame {
    // Once this many requests have changed something.
    void DieAfter(int changes) {
        Phone().http =
            std::make_shared<DirectHttp>([this, changes](const LocalBackend::Request& request) {
                if (made >= changes)
                    return LocalBackend::Response{}; // never answered
                made += request.method != "GET";
                return Backend()->Handle(request);
            });
    }
    // What follows an action by itself, such as the end of a sale.
    void Settle(const std::function<bool()>& isOver = [] { return false; }) {
        for (int frames = 0; frames < 80 && !isOver(); ++frames)
            Frame(0.25);
    }
    int made = 0; // changes
};

} // namespace Kwy
