#include "Figure.h"

#include "NothingCut.h"
#include "app/startup/DaysAhead.h"
#include "app/startup/HomeGame.h"
#include "app/startup/WholeStart.h"
#include "base/Log.h"
#include "engine/Phone.h"
#include "engine/Tour.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"

#include <fmt/format.h>

#include <cstdio>
#include <map>

namespace Kwy {

namespace {

constexpr int FRAMES_BETWEEN_LOOKS = 10;

using CutTexts = std::map<std::string, std::string>; // with the place of each

bool IsSeen(const Object& object) {
    for (const Object* at = &object; at; at = at->Parent())
        if (at->opacity <= 0 || at->name == "Showcase") // has one that is cut on purpose
            return false;
    return object.IsActive();
}

// Notes cut texts while the tour goes on.
Task ReadAlong(CutTexts& cut) {
    for (int frame = 0;; ++frame) {
        co_await NextFrame();
        if (frame % FRAMES_BETWEEN_LOOKS != 0)
            continue;
        for (const Text* text : App::Current().FindAll<Text>())
            if (!text->text.empty() && IsSeen(*text->object) && text->Layout().IsCut())
                cut.try_emplace(text->text, text->Describe());
    }
}

CutTexts Read(const std::string& language) {
    CutTexts cut;
    for (const std::string& part : Tour::Parts("")) {
        HomeGame game(nullptr, HomeGame::Progress::ENDS);
        DaysAhead::Set(0);
        *Hub::IS_QUIET = true;
        static_cast<SilentPhone&>(game.TheApp().Phone()).facts->language = language;
        if (!part.empty())
            LoadGame(game.TheApp());
        game.TheApp().Runner().Start(ReadAlong(cut));
        Tour::Play(game.TheApp(), part, "", [](const std::string&) {});
    }
    return cut;
}

} // namespace

// Plays the whole tour in each language, and prints the texts that are cut off; `./bench texts
// German` only in German.
LONG_FIGURE("texts that are cut", "") {
    std::size_t all = 0;
    const Log::Place log = Log::SetPlace([](LogLevel, const std::string&) {});
    for (const std::string language : ALL_LANGUAGES) {
        if (!FigureArgument().empty() && FigureArgument() != language)
            continue;
        const CutTexts cut = Read(language);
        for (const auto& [text, place] : cut)
            fmt::print("{}: {} | {}\n", language, text, place);
        std::fflush(stdout);
        all += cut.size();
    }
    Log::SetPlace(log);
    IsInRange("all languages", double(all), 0, 0);
    return double(all);
}

} // namespace Kwy
