#pragma once

#include "StartedGame.h"

#include <string>
#include <vector>

namespace Kwy {

// Somebody who has never played: he reads each sentence for a while, taps what is lit, and takes
// what popups offer. His taps hit what a finger would hit.
class NewPlayer {
public:
    struct Habits {
        double readingSeconds = 2.5;
        bool tapsBeside = false; // first misses each thing that is lit
        bool tapsTwice = false;  // everything
    };
    explicit NewPlayer(StartedGame& game) : NewPlayer(game, Habits{}) {}
    NewPlayer(StartedGame& game, Habits habits) : game(game), habits(habits) {}

    // Until the condition holds; a std::runtime_error names the lesson in which he gets stuck.
    void PlayUntil(const std::function<bool()>& condition, double seconds = 600);

    int taps = 0;

private:
    bool Act(); // false while there is nothing to do
    void Tap(Vector2 pixels);
    bool TapLight();
    bool TapAnywhere();
    bool DragCard();
    bool DragBooster();
    void Drag(Vector2 from, Vector2 to);
    bool AnswerPopup();
    bool ClosePopup();
    std::string Where() const;

    StartedGame& game;
    Habits habits;
};

} // namespace Kwy
