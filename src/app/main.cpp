#include "app/Simulation.h"
#include "app/startup/BackendPlace.h"
#include "app/startup/DaysAhead.h"
#include "app/startup/HomeGame.h"
#include "app/startup/StartSceneLoader.h"
#include "app/startup/WholeStart.h"
#include "base/Dates.h"
#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Phone.h"
#include "engine/SceneFile.h"
#include "engine/Tour.h"
#include "engine/Window.h"
#include "engine/phone/LocalFolders.h"
#include "menu/HubFeatures.h"
#include "online/GDPRService.h"
#include "race/view/GameplayController.h"
#include "race/view/SampleRaceStarter.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"

#include <malloc.h>

#include <cstdio>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {
namespace {

constexpr Vector2 TOUR_SIZE{2048, 1536};
constexpr DateFields DAY_OF_TOUR{2027, 1, 22, 10}; // a Friday, on which weekly events and a cup run
constexpr const char* RACE_SCENE = "Race";
constexpr double SECONDS_INTO_RACE = 8; // by then the riders have spread

struct Arguments {
    std::string scene;                        // empty: the game from its start
    std::optional<std::string> tour, picture; // a folder; a file
    std::string only;                 // plays only steps of the tour with this word in their names
    std::string language = "English"; // of the tour's phone
    std::optional<Vector2> size;
    std::optional<int> backendPort;
    std::optional<int> daysAhead;
    bool simulates = false;
    RaceChoice race;
};

Vector2 ParseSize(const std::string& text) {
    const std::vector<std::string> sides = Split(text, 'x');
    const auto width = TryParseInt(sides.front()), height = TryParseInt(sides.back());
    if (sides.size() != 2 || !width || !height || *width < 64 || *height < 64 || *width > 8192 ||
        *height > 8192)
        throw ArgumentError("--size takes a width and a height such as 2400x1080, not " + text);
    return {float(*width), float(*height)};
}

std::string ParseLanguage(const std::string& text) {
    const std::vector<std::string> languages = LocalizationManager::Languages();
    if (!Contains(languages, UpperCase(text)))
        throw ArgumentError("--language takes " + Join(languages, ", ") + ", not " + text);
    return text;
}

int ParseNumber(const std::string& name, const std::string& text) {
    const std::optional<int> number = TryParseInt(text);
    if (!number || *number < 0)
        throw ArgumentError(name + " takes a number, not " + text);
    return *number;
}

int ParsePort(const std::string& text) {
    const std::optional<int> port = TryParseInt(text);
    if (!port || *port < 0 || *port > 65535)
        throw ArgumentError("--backend takes a port such as 8080, not " + text);
    return *port;
}

Arguments Parse(const std::vector<std::string>& words) {
    Arguments arguments;
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string& name = words[i];
        const bool hasValue = i + 1 < words.size() && !words[i + 1].starts_with("--");
        const auto text = [&] {
            if (!hasValue)
                throw ArgumentError(name + " needs a value");
            return words[++i];
        };
        const auto number = [&] { return ParseNumber(name, text()); };
        if (name == "--scene")
            arguments.scene = text();
        else if (name == "--tour")
            arguments.tour = text();
        else if (name == "--picture")
            arguments.picture = text();
        else if (name == "--only")
            arguments.only = text();
        else if (name == "--language")
            arguments.language = ParseLanguage(text());
        else if (name == "--days")
            arguments.daysAhead = number();
        else if (name == "--simulate" || name == "--stage")
            arguments.race.stage = number();
        else if (name == "--season")
            arguments.race.season = number();
        else if (name == "--seed")
            arguments.race.seed = std::uint64_t(number());
        else if (name == "--size")
            arguments.size = ParseSize(text());
        else if (name == "--backend")
            arguments.backendPort = hasValue ? ParsePort(text()) : 0;
        else
            throw ArgumentError("there is no option " + name + "; see ./play --help");
        arguments.simulates |= name == "--simulate";
    }
    return arguments;
}

// The first line that it prints is its address.
int ServeBackend(int port) {
    HomeBackend backend(Setting("ApplicationKey"), HomeBackend::DatabaseOfPlayer(), port);
    const BackendPlace place = backend.Place();
    std::printf("backend %s key %s\n", place.address.c_str(), place.applicationKey.c_str());
    std::fflush(stdout);
    backend.Wait();
    return 0;
}

// A scene that is built into the game begins at once. One in a bundle needs a player, so the start
// runs first and ends there.
void Begin(App& app, const std::string& scene) {
    const bool isBuiltIn = BuiltIn::Has("scenes/" + scene + ".xml");
    if (!scene.empty() && !isBuiltIn) {
        if (!FindSceneFile(scene))
            throw ArgumentError("there is no scene " + scene);
        *Loaders::StartSceneLoader::otherTarget = scene;
    }
    app.LoadScene(isBuiltIn ? scene : Globals::START_SCENE_NAME);
}

// Saves a picture of the scene once it has been shown for a moment, or of a race once the riders
// move, and quits.
Task SavePictureAndQuit(Window& window, std::string scene, std::string file) {
    App& app = App::Current();
    // The question of a first start is declined for the picture, and then reset, so that the player
    // is asked later.
    IGDPRService& consent = *ServiceLocator::Instance().GDPR;
    const bool isOpen = !BuiltIn::Has("scenes/" + scene + ".xml") && !consent.IsGDPRQuestionAsked();
    if (isOpen)
        consent.SetAllDeclined();
    co_await Until([&] { return app.ActiveScene() == scene; });
    if (isOpen)
        Phone::Current().preferences->Delete(GDPRService::HANDLED_KEY);
    if (scene == RACE_SCENE) {
        co_await Until([] {
            const GameplayController* race = GameplayController::Instance();
            return race && race->IsStarted();
        });
        co_await RealSeconds(SECONDS_INTO_RACE);
    }
    co_await RealSeconds(1);
    window.SavePicture(file);
    std::printf("%s\n", file.c_str());
    app.Quit();
}

// Each part of the tour has a new player. What failed is at the end, where a reader looks first.
int PlayTour(const Arguments& arguments, Window& window) {
    const std::vector<std::string> parts = Tour::Parts(arguments.only);
    if (parts.empty())
        throw ArgumentError("no step of the tour has " + arguments.only + " in its name");
    const std::string& folder = *arguments.tour;
    std::filesystem::create_directories(folder);
    int number = 0;
    std::vector<std::string> failed;
    for (const std::string& part : parts) {
        HomeGame game(&window, HomeGame::Progress::ENDS, arguments.language);
        DaysAhead::BeginAt(DateTime::From(DAY_OF_TOUR) +
                           TimeSpan::FromDays(arguments.daysAhead.value_or(0)));
        DaysAhead::Set(0); // from here on the steps of the tour can count their own days
        *Hub::IS_QUIET = true;
        if (!part.empty() || !arguments.only.empty()) // the skipped steps would have loaded it
            LoadGame(game.TheApp());
        const auto troubles =
            Tour::Play(game.TheApp(), part, arguments.only, [&](const std::string& name) {
                const std::string file = PaddedText(++number, 2) + "-" + name + ".png";
                window.SavePicture(folder + "/" + file);
                std::printf("%s\n", file.c_str());
            });
        failed.insert(failed.end(), troubles.begin(), troubles.end());
    }
    for (const std::string& trouble : failed)
        std::printf("FAILED %s\n", trouble.c_str());
    return !failed.empty();
}

// Runs the game until it quits. True if it has to be started again.
bool PlayGame(const Arguments& arguments, Window& window) {
    HomeGame game(&window, HomeGame::Progress::LASTS);
    App& app = game.TheApp();
    DaysAhead::Set(arguments.daysAhead.value_or(0));
    *Hub::IS_QUIET = arguments.picture.has_value(); // for a picture nobody closes popups
    SampleRaceStarter::Choose(arguments.race, arguments.picture.has_value());
    Begin(app, arguments.scene);
    if (arguments.picture)
        app.Runner().Start(SavePictureAndQuit(
            window, arguments.scene.empty() ? Globals::OUTGAME_SCENE_NAME : arguments.scene,
            *arguments.picture));
    window.Run(app);
    return game.BeginsAnew();
}

int Start(const Arguments& arguments) {
    if (arguments.backendPort)
        return ServeBackend(*arguments.backendPort);
    if (arguments.simulates) {
        Simulate(arguments.race);
        return 0;
    }
    const bool isTour = arguments.tour.has_value();
    if (arguments.daysAhead)
        DaysAhead::UseOwnProgress();
    if (!isTour) // two games would each create a team, and the next start would find only one
        KeepDataFolderForThisGame();
    Window window(
        {"KWY", arguments.size.value_or(isTour ? TOUR_SIZE : Vector2{}), !isTour, !isTour});
    if (isTour)
        return PlayTour(arguments, window);
    while (PlayGame(arguments, window) && !window.IsClosed())
        ;
    return 0;
}

} // namespace
} // namespace Kwy

int main(int count, char** words) {
    // By default each thread keeps memory for itself, and most threads run only for a moment.
    mallopt(M_ARENA_MAX, 1);
    try {
        return Kwy::Start(Kwy::Parse({words + 1, words + count}));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "kwy: %s\n", error.what());
        return 2;
    }
}
