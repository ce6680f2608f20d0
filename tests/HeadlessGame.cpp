#include "HeadlessGame.h"
#include "TestSeed.h"

#include "base/Formats.h"
#include "engine/OtherThreads.h"
#include "engine/SceneFile.h"
#include "engine/Stage.h"
#include "engine/Taps.h"
#include "menu/HubFeatures.h"

#include <algorithm>

namespace Kwy {

// What a test creates before its game, such as a backend, starts at the same noon as the game. By
// the machine's clock, midnight could fall into the middle of the test.
struct Noon : testing::Environment {
    void SetUp() override {
        DeviceClock::SetSource([] { return ParseDate(HeadlessGame::Options{}.date); });
    }
};
static const testing::Environment* const noon = testing::AddGlobalTestEnvironment(new Noon);

HeadlessGame::HeadlessGame(Options given)
    : options(std::move(given)), phone(std::make_shared<SilentPhone>()) {
    logBefore = Log::SetPlace([this](LogLevel level, const std::string& text) {
        const auto wanted =
            std::find_if(expected.begin(), expected.end(), [&](const std::string& one) {
                return text.find(one) != std::string::npos;
            });
        if (wanted != expected.end())
            expected.erase(wanted);
        else if (level == LogLevel::ERROR)
            errors.push_back(text);
        else if (level == LogLevel::WARNING)
            warnings.push_back(text);
    });
    phone->facts->language = options.language;
    phone->facts->memoryMegabytes = options.memoryMegabytes;
    Launch();
    SetDate(options.date);
}

// Each launch has a seed, and so ids, of its own: the backend ignores an order whose id it knows.
void HeadlessGame::Launch() {
    app = std::make_unique<App>(App::Options{options.picture, options.painter, phone,
                                             options.seed + TestSeed() + launches++ * 1000});
    scope = std::make_unique<RunScope>(app->OwnRun());
    *Hub::IS_QUIET = true;
    *HAS_NO_OTHER_THREADS = true;
}

void HeadlessGame::KillAndLaunch() {
    const DateTime now = DeviceClock::UtcNow();
    phone->Die(); // what is not on the disk yet is lost
    const auto next = std::make_shared<SilentPhone>();
    std::swap(next->preferences, phone->preferences);
    std::swap(next->credentials, phone->credentials);
    std::swap(next->saves, phone->saves);
    next->SwitchOn();
    std::swap(next->cache, phone->cache);
    std::swap(next->http, phone->http);
    next->facts = phone->facts;
    next->record = phone->record;
    scope.reset();
    app.reset();
    phone = next;
    Launch();
    SetDate(now);
}

HeadlessGame::HeadlessGame(const std::string& scene, Options options) : HeadlessGame(options) {
    app->LoadScene(scene);
    Frame(0);
}

HeadlessGame::~HeadlessGame() {
    scope.reset();
    app.reset();
    Log::SetPlace(logBefore);
    for (const std::string& error : errors)
        ADD_FAILURE() << "The game logged an error: " << error;
    for (const std::string& text : expected)
        ADD_FAILURE() << "The game should have logged: " << text;
}

Object& HeadlessGame::Build(std::string_view xml) {
    const auto file = ParseScene("test", xml);
    return SceneBuilder(*app).Build(*file, app->Scenes().back()->Root());
}

void HeadlessGame::SetDate(std::string_view date) {
    SetDate(ParseDate(date));
}

void HeadlessGame::SetDate(DateTime date) {
    start = date;
    startSeconds = app->RealTime();
    DeviceClock::SetSource(
        [this] { return start + TimeSpan::FromSeconds(app->RealTime() - startSeconds); });
}

void HeadlessGame::Step(double seconds) {
    for (double left = seconds; left > 0; left -= 1.0 / 64)
        Frame();
}

Object& HeadlessGame::Find(std::string_view id) {
    if (Object* found = app->ById(id))
        return *found;
    throw MissingKeyError("no loaded scene has an element with the id " + std::string(id));
}

Vector2 HeadlessGame::MiddleOf(std::string_view id) {
    const Object& object = Find(id);
    const auto corners = object.Corners();
    return (corners[0] + corners[2]) / 2;
}

void HeadlessGame::TapAt(Vector2 pixels) {
    PressAt(pixels);
    Release();
}

// A player taps only what he has seen, so this waits while something has just appeared there.
void HeadlessGame::PressAt(Vector2 pixels) {
    const auto isNew = [&] {
        const Object* hit = Stage(*app).Look().At(pixels);
        return IsEchoOfTap(pixels) || (hit && hit->name == "ArrivalCover");
    };
    while (isNew())
        Frame();
    finger = pixels;
    app->Input().PointerPressed(finger);
    Frame();
}

void HeadlessGame::Move(Vector2 byPixels) {
    finger += byPixels;
    app->Input().PointerMoved(finger);
    Frame();
}

void HeadlessGame::Release() {
    app->Input().PointerReleased(finger);
    Frame();
}

void HeadlessGame::Drag(std::string_view id, Vector2 byPixels, double seconds) {
    Press(id);
    const int frames = std::max(2, int(seconds * 64));
    for (int i = 0; i < frames; ++i)
        Move(byPixels / float(frames));
    Release();
}

void HeadlessGame::Wheel(std::string_view id, Vector2 notches) {
    app->Input().WheelTurned(MiddleOf(id), notches);
    Frame();
}

void HeadlessGame::Type(std::string_view text) {
    app->Input().TextTyped(text);
    Frame();
}

void HeadlessGame::Key(int key) {
    app->Input().KeyPressed(key);
    Frame();
}

void HeadlessGame::Back() {
    Key(Input::BACK);
}

} // namespace Kwy
