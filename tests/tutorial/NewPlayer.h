#pragma once

#include "StartedGame.h"

#include <string>
#include <vector>

namespace Kwy {

// A simulated new player. He reads each sentence for a while, taps the highlighted element, and
// accepts what popups offer. His taps hit what a finger would hit.
class NewPlayer {
public:
    struct Habits {
        double readingSeconds = 2.5;
        bool tapsBeside = false; // the first tap on each highlighted element misses
        bool tapsTwice = false;  // taps everything twice
    };
    explicit NewPlayer(StartedGame& game) : NewPlayer(game, Habits{}) {}
    NewPlayer(StartedGame& game, Habits habits) : game(game), habits(habits) {}

    // Plays until the condition holds. If he gets stuck, a std::runtime_error names the lesson.
    void PlayUntil(const std::function<bool()>& condition, double seconds = 600);

    int taps = 0;

private:
    bool Act(); // false if there is nothing to do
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
