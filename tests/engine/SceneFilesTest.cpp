#include "HeadlessGame.h"
#include "base/Errors.h"
#include "engine/Bundle.h"
#include "engine/SceneFile.h"

#include <filesystem>

namespace Kwy {
namespace {

// Builds every scene and template of the game and reports all their mistakes at once.
TEST(SceneFiles, HaveNoMistakes) {
    HeadlessGame game;
    std::vector<std::pair<std::string, std::string>> files;
    for (const char* folder : {"scenes/", "templates/"})
        for (const std::string& name : BuiltIn::Names(folder))
            files.emplace_back(name, BuiltIn::Read(name));
    const std::string bundles = BuiltIn::Folder() + "/../bundles";
    for (const auto& file : std::filesystem::directory_iterator(bundles)) {
        const auto bundle =
            file.path().extension() == ".hd" ? Bundle::Find(file.path().stem().string()) : nullptr;
        for (const AssetKind kind : {AssetKind::SCENE, AssetKind::TEMPLATE})
            for (const std::string& name :
                 bundle ? bundle->Names(kind) : std::vector<std::string>())
                files.emplace_back(bundle->Name() + "/" + name, bundle->Read(kind, name));
    }
    EXPECT_GE(files.size(), 4u);
    for (const auto& [name, xml] : files)
        try {
            for (const std::string& mistake :
                 SceneBuilder::Check(game.TheApp(), *ParseScene(name, xml)))
                ADD_FAILURE() << mistake;
        } catch (const Error& error) {
            ADD_FAILURE() << name << ": " << error.FullText();
        }
}

} // namespace
} // namespace Kwy
