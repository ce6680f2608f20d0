#include "engine/Bundle.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "base/Value.h"

#include <algorithm>
#include <filesystem>
#include <set>

namespace Kwy {

namespace {

constexpr std::pair<std::string_view, AssetKind> KINDS[] = {
    {"sprite", AssetKind::SPRITE}, {"texture", AssetKind::TEXTURE},   {"text", AssetKind::TEXT},
    {"scene", AssetKind::SCENE},   {"template", AssetKind::TEMPLATE}, {"sound", AssetKind::SOUND}};

// A zip with an index: {"assets": [{"name", "kind", "file"}], "needs": [names]}.
class ZipBundle : public Bundle {
public:
    ZipBundle(std::string bundleName, ZipReader content) : zip(std::move(content)) {
        name = std::move(bundleName);
        const Value index = ParseJson(zip.Read("index.json"));
        for (const Value& need :
             index["needs"].IsList() ? index["needs"].Items() : std::vector<Value>())
            needs.push_back(need.Text());
        const std::set<std::string_view> held(zip.Names().begin(), zip.Names().end());
        const auto& listed = index.At("assets").Items();
        assets.reserve(listed.size());
        for (const Value& asset : listed) {
            const auto file = held.find(asset.At("file").Text());
            if (file == held.end())
                throw FormatError("its index names " + asset.At("file").Text() +
                                  ", which it does not hold");
            const auto kind =
                std::find_if(std::begin(KINDS), std::end(KINDS),
                             [&](const auto& one) { return one.first == asset.At("kind").Text(); });
            if (kind != std::end(KINDS)) // others come from later versions of the game
                assets.push_back({kind->second, asset.At("name").Text(), *file});
        }
    }

    std::vector<std::string> Names(AssetKind kind) const override {
        std::vector<std::string> names;
        for (const Asset& asset : assets)
            if (asset.kind == kind)
                names.push_back(asset.name);
        return names;
    }
    bool Has(AssetKind kind, std::string_view asset) const override { return Find(kind, asset); }
    const std::vector<std::string>& Needs() const override { return needs; }
    std::string Read(AssetKind kind, std::string_view asset) const override {
        const Asset* const found = Find(kind, asset);
        if (!found)
            throw MissingKeyError("the bundle " + name + " has no " + std::string(asset));
        return zip.Read(found->file);
    }

private:
    struct Asset {
        AssetKind kind;
        std::string name;
        std::string_view file; // one of the zip's own names
    };

    // A bundle has some hundred assets at most: looking at each is quick, and an index by name
    // would cost more memory than the names.
    const Asset* Find(AssetKind kind, std::string_view asset) const {
        return FindWhere(assets,
                         [&](const Asset& one) { return one.kind == kind && one.name == asset; });
    }

    ZipReader zip;
    std::vector<std::string> needs;
    std::vector<Asset> assets; // in the order of the index
};

PerRun<std::vector<std::shared_ptr<Bundle>>> open;
PerRun<Callback<void(std::string)>> source;

template <typename Zip>
std::shared_ptr<Bundle> OpenZip(const std::string& name, Zip zip) {
    try {
        return std::make_shared<ZipBundle>(name, zip());
    } catch (const Error& error) {
        throw FormatError("the bundle " + name + " cannot be read", error.Share());
    }
}

std::shared_ptr<Bundle> FindOpen(std::string_view name) {
    return FindBy(*open, &Bundle::Name, name);
}

} // namespace

std::shared_ptr<Bundle> Bundle::Open(std::string name, std::string bytes) {
    return OpenZip(name, [&bytes] { return ZipReader(std::move(bytes)); });
}

void Bundle::Register(std::shared_ptr<Bundle> bundle) {
    Close(bundle->Name());
    open->push_back(std::move(bundle));
}

void Bundle::Close(std::string_view name) {
    std::erase_if(*open, [name](const auto& bundle) { return bundle->Name() == name; });
}

std::shared_ptr<Bundle> Bundle::Find(std::string_view name) {
    if (auto bundle = FindOpen(name))
        return bundle;
    (*source)(std::string(name));
    const auto newer = FindOpen(name);
    return newer ? newer : FindShipped(name);
}

void Bundle::SetSource(Callback<void(std::string)> newSource) {
    *source = std::move(newSource);
}

// The bundle that the game was shipped with is used until a newer one is downloaded.
std::shared_ptr<Bundle> Bundle::FindShipped(std::string_view name) {
    const std::string path = BuiltIn::Folder() + "/../bundles/" + std::string(name) + ".hd";
    std::error_code error;
    if (!IsPlainFileName(name) || !std::filesystem::exists(path, error))
        return nullptr;
    try {
        open->push_back(OpenZip(std::string(name), [&path] { return ZipReader::OfFile(path); }));
        return open->back();
    } catch (const Error& failure) {
        Log::Error("Bundle - " + failure.FullText());
        return nullptr;
    }
}

const std::vector<std::shared_ptr<Bundle>>& Bundle::AllOpen() {
    return *open;
}

// --- Built into the game

namespace {

struct Index {
    std::string folder;
    std::set<std::string, std::less<>> names;
};

Index ReadIndex(std::string folder) {
    Index index{std::move(folder), {}};
    std::error_code error;
    const std::filesystem::path root = index.folder;
    for (auto file = std::filesystem::recursive_directory_iterator(root, error);
         !error && file != std::filesystem::recursive_directory_iterator(); file.increment(error))
        if (file->is_regular_file(error))
            index.names.insert(file->path().lexically_relative(root).generic_string());
    return index;
}

// Beside the program: build/release/kwy finds build/release/content/game.
std::string FolderBesideProgram() {
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return (program.parent_path() / "content" / "game").string();
}

Index& TheIndex() {
    static Index index = ReadIndex(FolderBesideProgram());
    return index;
}

} // namespace

bool BuiltIn::Has(std::string_view name) {
    return TheIndex().names.contains(name);
}

std::string BuiltIn::Read(std::string_view name) {
    if (!Has(name))
        throw MissingKeyError("the game has no content named " + std::string(name));
    return ReadFile(TheIndex().folder + "/" + std::string(name));
}

std::vector<std::string> BuiltIn::Names(std::string_view folder) {
    std::vector<std::string> found;
    const auto& names = TheIndex().names;
    for (auto name = names.lower_bound(folder); name != names.end() && name->starts_with(folder);
         ++name)
        found.push_back(*name);
    return found;
}

const std::string& BuiltIn::Folder() {
    return TheIndex().folder;
}

} // namespace Kwy
