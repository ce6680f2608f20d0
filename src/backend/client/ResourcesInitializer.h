#pragma once

#include "backend/model/Achievements.h"
#include "backend/model/Boards.h"
#include "backend/model/Gacha.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/Resources.h"
#include "base/Errors.h"
#include "engine/Task.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Larkvane::Orbitune {
class IExternalDownloadRequestFactory;
class ILocalFileStore;
class ITextProtocolSerializer;
template <typename T>
class IResourceRequestFactory;
} // namespace Larkvane::Orbitune

namespace Larkvane::Resources {

namespace Entities = Orbitune::Entities;

// Reads the whole catalogue at the start of the game: one zip, which is kept, and downloaded again
// when it has changed. A list that the pack does not have is absent, not empty.
class ResourcesInitializer {
public:
    ResourcesInitializer(
        std::shared_ptr<Orbitune::IResourceRequestFactory<Entities::FileHandler>> files,
        std::shared_ptr<Orbitune::IExternalDownloadRequestFactory> downloads,
        std::shared_ptr<Orbitune::ITextProtocolSerializer> serializer, std::string urlScheme,
        std::shared_ptr<Orbitune::ILocalFileStore> fileStore)
        : files(std::move(files)), downloads(std::move(downloads)),
          serializer(std::move(serializer)), urlScheme(std::move(urlScheme)),
          fileStore(std::move(fileStore)) {}

    ::Kwy::Task Initialize(std::optional<std::uint32_t> version = {});
    ::Kwy::Task InitializeFromZip(std::string bytes);

    bool IsFinished() const { return isFinished; }
    bool IsSuccessful() const { return isFinished && !error; }
    ::Kwy::ErrorPtr Error() const { return error; }
    ::Kwy::ErrorPtr CachingError() const { return cachingError; } // never stops the run

    template <typename T>
    using List = std::optional<std::vector<T>>;
    List<Entities::Achievement> Achievements;
    List<Entities::Currency> Currencies;
    List<Entities::FileHandler> FileHandles;
    List<Entities::IAPPackage> IAPPackages;
    List<Entities::Item> Items;
    List<Entities::ItemPackage> ItemPackages;
    List<Entities::Setting> Settings;
    List<Entities::GachaConfig> GachaConfigs;
    List<Entities::PromotionPackage> PromotionPackages;
    List<Entities::PeriodicRewardConfiguration> PeriodicRewardConfigs;
    std::optional<Entities::LeaguesConfiguration> LeaguesConfig;
    List<Entities::CustomResource> OtherResources;

private:
    ::Kwy::TaskOf<std::string> FindBytes(std::optional<std::uint32_t> version); // sets `error`
    void Store(std::uint32_t version, const std::string& checksum, const std::string& bytes);
    ::Kwy::Task ReadEntry(const std::string& name, ::Kwy::Value elements);

    std::shared_ptr<Orbitune::IResourceRequestFactory<Entities::FileHandler>> files;
    std::shared_ptr<Orbitune::IExternalDownloadRequestFactory> downloads;
    std::shared_ptr<Orbitune::ITextProtocolSerializer> serializer;
    std::string urlScheme;
    std::shared_ptr<Orbitune::ILocalFileStore> fileStore;
    bool isFinished = false;
    ::Kwy::ErrorPtr error, cachingError;
};

} // namespace Larkvane::Resources
