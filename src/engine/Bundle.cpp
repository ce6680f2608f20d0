#include "engine/Bundle.h"

#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "base/Value.h"

#include <algorithm>
#include <filesystem>
#include <map>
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
        for (const Value& asset : index.At("assets").Items()) {
            const std::string& file = asset.At("file").Text();
            if (!zip.Has(file))
                throw FormatError("its index names " + file + ", which it does not hold");
            const auto kind =
                std::find_if(std::begin(KINDS), std::end(KINDS),
                             [&](const auto& one) { return one.first == asset.At("kind").Text(); });
            if (kind == std::end(KINDS)) // from a later version of the game
                continue;
            names[kind->second].push_back(asset.At("name").Text());
            files.emplace(std::pair(kind->second, asset.At("name").Text()), file);
        }
    }

    std::vector<std::string> Names(AssetKind kind) const override {
        const auto found = names.find(kind);
        return found == names.end() ? std::vector<std::string>() : found->second;
    }
    bool Has(AssetKind kind, std::string_view asset) const override {
        return files.contains(std::pair(kind, std::string(asset)));
    }
    const std::vector<std::string>& Needs() const override { return needs; }
    std::string Read(AssetKind kind, std::string_view asset) const override {
        const auto found = files.find(std::pair(kind, std::string(asset)));
        if (found == files.end())
            throw MissingKeyError("the bundle " + name + " has no " + std::string(asset));
        return zip.Read(found->second);
    }

private:
    ZipReader zip;
    std::vector<std::string> needs;
    std::map<AssetKind, std::vector<std::string>> names;
    std::map<std::pair<AssetKind, std::string>, std::string> files;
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
    for (const auto& bundle : *open)
        if (bundle->Name() == name)
            return bundle;
    return nullptr;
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

// What the game was shipped with serves until a download brings something newer.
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

// Built into the game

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

void BuiltIn::SetFolder(std::string folder) {
    TheIndex() = ReadIndex(std::move(folder));
}

const std::string& BuiltIn::Folder() {
    return TheIndex().folder;
}

} // namespace Kwy
