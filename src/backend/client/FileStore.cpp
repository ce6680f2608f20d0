#include "backend/client/FileStore.h"

#include "base/Errors.h"
#include "base/Formats.h"
#include "engine/Phone.h"

namespace Larkvane::Orbitune {

using namespace ::Kwy;

std::string LocalKeyValueStore::Get(const std::string& key) {
    return Phone::Current().preferences->Text(key);
}

void LocalKeyValueStore::Set(const std::string& key, const std::string& text) {
    Phone::Current().preferences->SetText(key, text);
    Phone::Current().preferences->Save();
}

namespace {
std::string VersionKey(const std::string& label) {
    return "Larkvane.Orbitune.SDK.FileStore." + label;
}
std::string ChecksumKey(const std::string& label) {
    return VersionKey(label) + ".Checksum";
}
} // namespace

std::string LocalFileStore::PathOf(const std::string& label) const {
    if (!IsPlainFileName(label))
        throw ArgumentError("\"" + label + "\" is no name for a file");
    return CacheDirectory + label;
}

void LocalFileStore::StoreFile(const std::string& label, std::uint32_t version,
                               const std::string& checksum, const std::string& bytes) {
    Forget(label); // or a game that ends in between would leave these bytes under the old version
    WriteFile(PathOf(label), bytes);
    store->Set(VersionKey(label), std::to_string(version));
    store->Set(ChecksumKey(label), checksum);
}

bool LocalFileStore::IsFileAvailable(const std::string& label, std::uint32_t version,
                                     const std::string& checksum) {
    return store->Get(VersionKey(label)) == std::to_string(version) &&
           store->Get(ChecksumKey(label)) == checksum;
}

bool LocalFileStore::TryGetFileLocation(const std::string& label, std::uint32_t version,
                                        const std::string& checksum, std::string& path) {
    path = PathOf(label);
    return IsFileAvailable(label, version, checksum);
}

std::optional<std::string> LocalFileStore::TryLoadContent(const std::string& label,
                                                          std::uint32_t version,
                                                          const std::string& checksum) {
    std::string path;
    if (!TryGetFileLocation(label, version, checksum, path))
        return std::nullopt;
    return ReadFile(path);
}

void LocalFileStore::Forget(const std::string& label) {
    store->Set(VersionKey(label), "");
    store->Set(ChecksumKey(label), "");
}

} // namespace Larkvane::Orbitune
