#pragma once

#include "engine/Ref.h"
#include "engine/Task.h"

namespace Kwy {

// Tries again what has failed. The pauses double, up to ten minutes, since each failure may open a
// popup:
//
//     void Camp::OnFailed() { again.Later(Bind([this] { Load(); })); }
//     void Camp::OnLoaded() { again.HasWorked(); }
class TryAgain : public Tracked {
public:
    explicit TryAgain(double firstPause = 10) : firstPause(firstPause) {}

    void Later(Callback<> action); // once, however often it is asked for in the same pause
    void HasWorked();              // the next pause is the first one again

private:
    double firstPause, pause = 0; // seconds
    TaskHandle next;
};

} // namespace Kwy
