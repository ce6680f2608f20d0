#pragma once

#include "StartedGame.h"
#include "engine/Widgets.h"

#include <gtest/gtest.h>

namespace Kwy {

constexpr const char* ALL_LANGUAGES[] = {"Danish",     "Dutch",   "English",   "French",
                                         "German",     "Italian", "Norwegian", "Polish",
                                         "Portuguese", "Spanish"};

// Each text that stands on the screen now is there to its end.
inline void ExpectNothingCut(StartedGame& game, const std::string& where) {
    for (const Text* text : game.TheApp().FindAll<Text>())
        EXPECT_FALSE(text->Layout().IsCut()) << text->text << " is cut " << where;
}

} // namespace Kwy
