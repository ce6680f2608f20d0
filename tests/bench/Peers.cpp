#include "DrawnFrames.h"
#include "Figure.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/Window.h"
#include "engine/World.h"

#include <fmt/format.h>

#include <array>
#include <cmath>

namespace Kwy {
namespace {

constexpr int FRAMES = 100;
constexpr Vector2 SIZE{1366, 768};
constexpr float UNIT = 50; // pixels to one of the world
constexpr float DEGREES = 57.29577951308232f;

// A race as other engines are measured with: 110 riders of 14 turned sprites, 3 layers of scenery,
// 300 road tiles, 40 panels and 60 labels that change in every frame. Places are in pixels, y
// counted down, as it was written for them.
class PeersRace {
public:
    explicit PeersRace(App& app)
        : world(app.Scenes().front()->Root().AddChild("World")),
          canvas(app.Scenes().front()->Root().AddChild("Canvas")) {
        world.SetSpace(Object::Space::WORLD);
        canvas.FillParent();
        Object& view = world.AddChild("Camera");
        view.Add<Camera>();
        view.SetPosition({SIZE.x / UNIT / 2, -SIZE.y / UNIT / 2});
        DrawAtlas();
        AddLayer(sky, Piece(0, 0, 512, 768), 0);
        AddLayer(hills, Piece(0, 768, 512, 128), 1);
        AddLayer(trees, Piece(0, 896, 512, 128), 2);
        const PicturePtr tile = Piece(512, 0, 32, 32);
        for (int i = 0; i < 300; ++i)
            tiles.push_back(&Add(tile, 3));
        std::array<PicturePtr, 14> shapes;
        for (int part = 0; part < 14; ++part)
            shapes[std::size_t(part)] = Piece(512 + 40 * (part % 12), 32, 40, 24);
        for (int i = 0; i < 110; ++i)
            for (int part = 0; part < 14; ++part) {
                parts.push_back(&Add(shapes[std::size_t(part)], 4));
                Put(*parts.back(), float(20 + 12 * i + 20 * (part % 5)),
                    float(460 + 20 * (i % 9) + 40 * (part / 5)));
            }
        AddPanelsAndLabels();
    }

    void Show(int frame) {
        const float at = float(frame);
        for (int i = 0; i < 4; ++i) {
            const float x = 256 + 512 * float(i);
            Put(*sky[std::size_t(i)], x - std::fmod(at / 2, 512.0f), 384);
            Put(*hills[std::size_t(i)], x - std::fmod(at, 512.0f), 364);
            Put(*trees[std::size_t(i)], x - std::fmod(at * 2, 512.0f), 364);
        }
        for (int i = 0; i < 300; ++i)
            Put(*tiles[std::size_t(i)], 16 + 32 * float(i % 43) - std::fmod(at * 3, 32.0f),
                480 + 32 * float(i / 43));
        for (int i = 0; i < 110; ++i)
            for (int part = 0; part < 14; ++part)
                parts[std::size_t(i * 14 + part)]->SetAngle(-(at * 0.1f + float(part + i)) *
                                                            DEGREES);
        for (int i = 0; i < 60; ++i)
            labels[std::size_t(i)]->text = fmt::format("Rider {:02} {:03}", i, frame);
    }

private:
    void DrawAtlas() {
        std::vector<std::uint32_t> pixels;
        for (unsigned y = 0; y < 1024; ++y)
            for (unsigned x = 0; x < 1024; ++x) {
                const unsigned opacity = x < 512 && y < 768 ? 255 : 191; // only the sky is solid
                pixels.push_back(opacity << 24 | (x ^ y) % 256 << 16 | y / 3 % 256 << 8 |
                                 x / 2 % 256);
            }
        atlas = Picture::FromPixels(1024, 1024, pixels);
    }
    PicturePtr Piece(float x, float y, float width, float height) const {
        return Picture::Cut(atlas, {x, 1024 - y - height, width, height});
    }

    Object& Add(const PicturePtr& picture, int order) {
        Object& object = world.AddChild("Sprite");
        Sprite& sprite = object.Add<Sprite>();
        sprite.sprite = picture;
        sprite.order = order;
        sprite.size = picture->Size() / UNIT;
        return object;
    }
    void AddLayer(std::vector<Object*>& layer, const PicturePtr& picture, int order) {
        for (int i = 0; i < 4; ++i)
            layer.push_back(&Add(picture, order));
    }
    static void Put(Object& object, float x, float y) { object.SetPosition({x / UNIT, -y / UNIT}); }

    void AddPanelsAndLabels() {
        const float unit = SIZE.y / 1536;
        const auto place = [&](float x, float y, Vector2 size, Vector2 pivot) -> Object& {
            Object& object = canvas.AddChild("Widget");
            object.SetAnchors({0, 1}, {0, 1});
            object.SetPivot(pivot);
            object.SetPosition({x / unit, -y / unit});
            object.SetSize(size / unit);
            return object;
        };
        const PicturePtr panel = Piece(512, 64, 160, 60);
        for (int i = 0; i < 40; ++i)
            place(float(85 + 170 * (i % 8)), float(40 + 70 * (i / 8)), {160, 60}, {0.5f, 0.5f})
                .Add<Image>()
                .sprite = panel;
        for (int i = 0; i < 60; ++i) {
            Text& label =
                place(float(16 + 135 * (i % 10)), float(13 + 60 * (i / 10)), {120, 14}, {0, 1})
                    .Add<Text>();
            label.style = {Font::BODY, 12 / unit, 0, 0, Alignment::LEFT};
            labels.push_back(&label);
        }
    }

    Object& world;
    Object& canvas;
    PicturePtr atlas;
    std::vector<Object*> sky, hills, trees, tiles, parts;
    std::vector<Text*> labels;
};

FIGURE("peers", "ms") {
    Window window({"Peers", SIZE, false});
    App app({window.PictureSize(), window.Painter(), std::make_shared<SilentPhone>(), 1});
    const RunScope scope(app.OwnRun());
    PeersRace race(app);
    std::vector<double> times;
    for (int frame = 0; frame < FRAMES; ++frame)
        times.push_back(FrameMilliseconds(window, app, [&] { race.Show(frame); }));
    return Median(times);
}

} // namespace
} // namespace Kwy
