#include "ui/Monkey.h"

#include "TapTwice.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Stage.h"
#include "engine/Widgets.h"
#include "ui/ScreenManager.h"

#include <cmath>

namespace Kwy {

constexpr int FEW_OBJECTS = 20, MOST_GROWTHS = 12;
constexpr Vector2 TABLET{2048, 1536}, PHONE{2400, 1080};
constexpr double REST = 4; // seconds; longer than any movement or message

static int CountObjects(const Object& at) {
    int count = 1;
    for (const auto& child : at.Children())
        count += CountObjects(*child);
    return count;
}

void Monkey::Play(int steps) {
    for (int step = 1; step <= steps; ++step)
        try {
            Step();
            if (step % 100 == 0)
                CheckRest();
        } catch (const std::exception& error) {
            throw Error("step " + std::to_string(step) + ": " + error.what());
        }
}

Vector2 Monkey::SomeButton() {
    const std::vector<Button*> buttons = game.TheApp().FindAll<Button>();
    if (buttons.empty())
        return game.TheApp().PictureSize() / 2;
    const auto corners = random.Choice(buttons)->object->Corners();
    return (corners[0] + corners[2]) / 2;
}

void Monkey::Step() {
    const Vector2 picture = game.TheApp().PictureSize();
    const Vector2 anywhere = picture * Vector2{float(random.Share()), float(random.Share())};
    switch (random.Between(0, 9)) {
    case 0:
    case 1:
    case 2:
        game.TapAt(SomeButton());
        break;
    case 3:
        TapTwice(game, SomeButton());
        break;
    case 4:
        TapTwice(game, anywhere);
        break;
    case 5:
    case 6: { // a drag, or a flick when it takes few frames
        game.PressAt(anywhere);
        const int frames = random.Between(2, 20);
        const Vector2 way{random.Between(-900.0f, 900.0f), random.Between(-600.0f, 600.0f)};
        const bool resizes = random.Between(0, 9) == 0; // the window, under the finger
        for (int i = 0; i < frames; ++i) {
            if (resizes && i == frames / 2)
                game.TheApp().SetPictureSize(picture == TABLET ? PHONE : TABLET);
            game.Move(way / float(frames));
        }
        game.Release();
        break;
    }
    case 7:
    case 8:
        game.Step(random.Between(0.0f, 1.0f));
        break;
    default:
        game.Back();
    }
}

void Monkey::CheckRest() {
    game.Step(REST);
    const Ref<ScreenManager> manager = ScreenManager::Instance();
    if (!manager)
        return; // it has gone to a scene without screens
    const auto expect = [](bool holds, const std::string& sentence) {
        if (!holds)
            throw Error(sentence);
    };
    for (const Ref<AbstractScreen>& screen : manager->screenList) {
        const Object& object = *screen->object;
        const bool isCurrent = screen == manager->currentScreen;
        expect(object.IsActive() == isCurrent,
               object.name + (isCurrent ? " is current but hidden" : " is still there"));
        if (!isCurrent)
            continue;
        const Vector2 corner = object.Corners()[0];
        expect(object.opacity == 1 && std::abs(corner.x) < 1 && std::abs(corner.y) < 1,
               object.name + " has not come to its place");
    }
    for (const Ref<InteractiveElement>& element : manager->interactiveElementsList)
        if (element->object->IsActive())
            expect(element->IsStillOpen() && element->object->opacity == 1,
                   element->object->name + " lies over everything, but is not open");
    int count = 0;
    for (const auto& scene : game.TheApp().Scenes())
        count += CountObjects(scene->Root());
    // Screens and some of their objects are made when first shown. Steady growth means that
    // something is never released.
    if (count > mostObjects + FEW_OBJECTS) {
        mostObjects = count;
        expect(++timesGrown <= MOST_GROWTHS, "objects pile up: " + std::to_string(count));
    }
}

} // namespace Kwy
