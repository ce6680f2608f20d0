// Scene files and bundles from outside. The first byte says what the others are.
#include "base/Errors.h"
#include "base/Log.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Painter.h"
#include "engine/SceneFile.h"

using namespace Kwy;

class SilentPainter : public Painter {
    void Begin(Vector2, Color) override {}
    void End() override {}
    void DrawPicture(const Picture&, const Transform&, const Rect&, const PictureLook&) override {}
    void DrawText(const TextLayout&, const Transform&, Vector2,
                  const std::array<Color, 4>&) override {}
    void DrawTriangles(std::span<const Vertex>, const Picture*, const Transform&) override {}
    void DrawLine(std::span<const Vector2>, float, std::span<const Color>,
                  const Transform&) override {}
    void PushClip(const Rect&) override {}
    void PopClip() override {}
};

// Any scene is built from what can be understood, runs for some frames, and is destroyed.
static void BuildScene(std::string_view xml) {
    App app({{640, 480}, std::make_unique<SilentPainter>(), nullptr, 1});
    const RunScope scope(app.OwnRun());
    const auto file = ParseScene("fuzz", xml);
    SceneBuilder::Check(app, *file);
    SceneBuilder(app).Build(*file, app.Scenes().front()->Root());
    for (int frame = 0; frame < 3; ++frame)
        app.Frame(0.1);
}

static void ReadBundle(std::string_view bytes) {
    const auto bundle = Bundle::Open("fuzz", std::string(bytes));
    for (const AssetKind kind : {AssetKind::SPRITE, AssetKind::TEXTURE, AssetKind::TEXT,
                                 AssetKind::SCENE, AssetKind::TEMPLATE, AssetKind::SOUND})
        for (const std::string& name : bundle->Names(kind))
            try {
                bundle->Read(kind, name);
            } catch (const FormatError&) { // one broken file must not harm the others
            } catch (const OverflowError&) {
            }
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0)
        return 0;
    [[maybe_unused]] static const auto before = Log::SetPlace([](LogLevel, const std::string&) {});
    const std::string_view bytes(reinterpret_cast<const char*>(data) + 1, size - 1);
    try {
        switch (data[0]) {
        case 's':
            BuildScene(bytes);
            break;
        case 'b':
            ReadBundle(bytes);
            break;
        }
    } catch (const FormatError&) { // the only errors that a reader may throw for bytes from outside
    } catch (const OverflowError&) {
    }
    return 0;
}
