#pragma once

#include "StartedGame.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <string>

namespace Kwy {

constexpr const char* ALL_LANGUAGES[] = {"Danish",     "Dutch",   "English",   "French",
                                         "German",     "Italian", "Norwegian", "Polish",
                                         "Portuguese", "Spanish"};

// Fails for each text on the screen that is cut off.
inline void ExpectNothingCut(StartedGame& game, const std::string& where) {
    for (const Text* text : game.TheApp().FindAll<Text>())
        EXPECT_FALSE(text->Layout().IsCut()) << text->text << " is cut " << where;
}

// A player on the hub, with the game in this language.
struct Visitor : StartedGame {
    explicit Visitor(const char* language) : StartedGame(In(language)), language(language) {
        WaitUntil([] { return ServerTime::IsUpdated() && KWYScreenManager::Instance(); });
        Step(1);
    }
    static Options In(const char* language) {
        Options options;
        options.language = language;
        return options;
    }
    void Look(const std::string& at) {
        Step(0.5);
        ExpectNothingCut(*this, fmt::format("{} in {}", at, language));
    }
    template <typename Popup>
    void LookAndClose(Popup& popup, const std::string& at) {
        Look(at);
        popup.Close();
        Step(0.5);
    }

    const char* language;
};

} // namespace Kwy
