#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Larkvane::Orbitune {

class IKeyValueStore {
public:
    virtual ~IKeyValueStore() = default;
    virtual std::string Get(const std::string& key) = 0; // "" for one that was never set
    virtual void Set(const std::string& key, const std::string& text) = 0;
};

// Keeps the values in the phone's preferences, saved at once.
class LocalKeyValueStore : public IKeyValueStore {
public:
    std::string Get(const std::string& key) override;
    void Set(const std::string& key, const std::string& text) override;
};

// Keeps downloaded files by label, and remembers which version it has, so that a file need not be
// downloaded again while the backend has the same one.
class ILocalFileStore {
public:
    virtual ~ILocalFileStore() = default;
    virtual void StoreFile(const std::string& label, std::uint32_t version,
                           const std::string& checksum, const std::string& bytes) = 0;
    virtual std::optional<std::string> TryLoadContent(const std::string& label,
                                                      std::uint32_t version,
                                                      const std::string& checksum) = 0;
    virtual void Forget(const std::string& label) = 0; // so that it is downloaded again
};

class LocalFileStore : public ILocalFileStore {
public:
    // The folder with its separator at the end.
    LocalFileStore(std::string cacheDirectory, std::shared_ptr<IKeyValueStore> keyValueStore)
        : CacheDirectory(std::move(cacheDirectory)), store(std::move(keyValueStore)) {}
    const std::string CacheDirectory;

    void StoreFile(const std::string& label, std::uint32_t version, const std::string& checksum,
                   const std::string& bytes) override;
    std::optional<std::string> TryLoadContent(const std::string& label, std::uint32_t version,
                                              const std::string& checksum) override;
    void Forget(const std::string& label) override;
    // Whether this version was stored; the path in any case.
    bool TryGetFileLocation(const std::string& label, std::uint32_t version,
                            const std::string& checksum, std::string& path);
    bool IsFileAvailable(const std::string& label, std::uint32_t version,
                         const std::string& checksum);

private:
    std::string PathOf(const std::string& label) const;
    std::shared_ptr<IKeyValueStore> store;
};

} // namespace Larkvane::Orbitune
