#include "AllTexts.h"
#include "HeadlessGame.h"
#include "base/Errors.h"
#include "engine/Bundle.h"
#include "engine/SceneFile.h"

#include <filesystem>
#include <set>

namespace Kwy {
namespace {

// Every scene and template of the game, by name.
std::vector<std::pair<std::string, std::string>> AllFiles() {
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
    return files;
}

// Builds all of them and reports all their mistakes at once.
TEST(SceneFiles, HaveNoMistakes) {
    HeadlessGame game;
    LoadAllTexts(); // some widgets ask for one as soon as they are made
    const auto files = AllFiles();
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

// An unknown text would show its id, and a tap for an unknown popup would do nothing.
TEST(SceneFiles, NameOnlyTextsAndPopupsThatExist) {
    HeadlessGame game;
    LoadAllTexts();
    std::set<std::string> names;
    const auto files = AllFiles();
    for (const auto& [name, xml] : files)
        names.insert(std::filesystem::path(name).stem().string());
    const auto check = [&](const auto& self, const SceneElement& element) -> void {
        for (const auto& [attribute, value] : element.attributes) {
            const std::string place = element.file + ":" + std::to_string(element.line) + ": ";
            if (value.starts_with("ID_") && value.find_first_of(", ") == std::string::npos &&
                Localized(value) == value)
                ADD_FAILURE() << place << "there is no text " << value;
            if (attribute == "tap" && value.starts_with("Open ") &&
                !names.contains(value.substr(5)) && !names.contains(value.substr(5) + "Modal"))
                ADD_FAILURE() << place << "nobody has the popup " << value.substr(5);
        }
        for (const auto& child : element.children)
            self(self, *child);
    };
    for (const auto& [name, xml] : files)
        check(check, *ParseScene(name, xml));
}

// Else the earlier of two would silently win.
TEST(SceneFiles, ThemeNamesEachThingOnce) {
    std::set<std::string> names;
    const auto theme = ParseScene("theme.xml", BuiltIn::Read("theme.xml"));
    for (const auto& entry : theme->children)
        if (const std::string* name = entry->Own("name"))
            EXPECT_TRUE(names.insert(entry->tag + " " + *name).second)
                << "line " << entry->line << " names " << *name << " again";
}

} // namespace
} // namespace Kwy
