#include "backend/client/ResourcesInitializer.h"

#include "backend/client/FileStore.h"
#include "backend/client/Protocol.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "base/Clock.h"
#include "base/Formats.h"

namespace Larkvane::Resources {

using namespace ::Kwy;
using namespace Orbitune::EntityFactories;
using Orbitune::EntityFactory;

namespace {

constexpr const char* PACK = "GAME_INITIALIZATION";
constexpr double FRAME_SHARE = 0.008; // seconds that reading may take of one frame
constexpr std::size_t MD5_DIGITS = 32;
constexpr std::size_t LONGEST_PACK = 32u << 20; // bytes of all entries, unpacked

struct Entry {
    std::string name;
    Value elements;
};

// What was read up to the first broken entry, and what is wrong with that one.
struct Entries {
    std::vector<Entry> entries;
    ErrorPtr error;
};

// Runs on another thread, since it takes most of the time.
Entries Unpack(std::string bytes, const Orbitune::ITextProtocolSerializer& serializer) {
    Entries unpacked;
    try {
        const ZipReader zip(std::move(bytes));
        std::size_t left = LONGEST_PACK;
        for (const std::string& name : zip.Names()) {
            const std::string entry = zip.Read(name, left);
            left -= entry.size();
            unpacked.entries.push_back({name, serializer.DeserializeMany(DecodeText(entry))});
        }
    } catch (...) {
        unpacked.error = CaughtError();
    }
    return unpacked;
}

template <typename T, typename TFactory = EntityFactory<T>>
Task ReadEntities(Value elements, std::optional<std::vector<T>>& into, TFactory factory = {}) {
    std::vector<T> read;
    double begin = MeasuredSeconds();
    for (const Value& element : Orbitune::Fields::DictionariesOf(elements)) {
        if (MeasuredSeconds() - begin > FRAME_SHARE) {
            co_await NextFrame();
            begin = MeasuredSeconds();
        }
        read.push_back(factory.FromDictionary(element));
    }
    into = std::move(read);
}

Task ReadFirst(Value elements, std::optional<Entities::LeaguesConfiguration>& into) {
    std::optional<std::vector<Entities::LeaguesConfiguration>> all;
    co_await ReadEntities(std::move(elements), all);
    if (all->empty())
        throw ArgumentError("the pack has a list of league configurations without any");
    into = std::move(all->front());
}

Task Ignore() {
    co_return;
}

} // namespace

Task ResourcesInitializer::Initialize(std::optional<std::uint32_t> version) {
    std::string bytes = co_await FindBytes(version);
    if (error)
        isFinished = true;
    else
        co_await InitializeFromZip(std::move(bytes));
}

TaskOf<std::string> ResourcesInitializer::FindBytes(std::optional<std::uint32_t> version) {
    const auto request = files->PrepareGetResourceByLabelRequest(PACK, version);
    co_await request->Send();
    error = request->Error();
    if (error)
        co_return "";
    const Entities::FileHandler& file = request->Result();
    const std::uint32_t wanted = version.value_or(file.Version);
    cachingError = nullptr;
    std::string checksum;
    std::optional<std::string> cached;
    try {
        checksum = file.Checksum().value_or("");
        cached = fileStore->TryLoadContent(PACK, wanted, checksum);
    } catch (const Kwy::Error&) { // a file that is gone is no different from one never stored
    }
    if (cached)
        co_return std::move(*cached);
    cachingError = std::make_shared<Orbitune::NotInCacheException>();
    const auto download = downloads->PrepareDownloadBinaryRequest(file.Path.value_or(""));
    co_await download->Send();
    error = download->Error();
    if (!error)
        Store(wanted, checksum, download->Result());
    co_return download->Result();
}

// A download that was cut short must not be found again at the next start.
void ResourcesInitializer::Store(std::uint32_t version, const std::string& checksum,
                                 const std::string& bytes) {
    try {
        if (checksum.size() == MD5_DIGITS && checksum != Md5(bytes))
            throw FormatError("the downloaded pack does not match its checksum " + checksum);
        fileStore->StoreFile(PACK, version, checksum, bytes);
    } catch (const Kwy::Error&) {
        cachingError = CaughtError();
    }
}

Task ResourcesInitializer::InitializeFromZip(std::string bytes) {
    try {
        Entries unpacked =
            co_await OnAnotherThread([bytes = std::move(bytes), serializer = serializer]() mutable {
                return Unpack(std::move(bytes), *serializer);
            });
        for (Entry& entry : unpacked.entries) {
            co_await ReadEntry(entry.name, std::move(entry.elements));
            co_await NextFrame();
        }
        error = unpacked.error;
    } catch (...) {
        error = CaughtError();
    }
    if (error)
        fileStore->Forget(PACK);
    isFinished = true;
}

Task ResourcesInitializer::ReadEntry(const std::string& name, Value elements) {
    if (name == "achievements.json")
        return ReadEntities(std::move(elements), Achievements);
    if (name == "currencies.json")
        return ReadEntities(std::move(elements), Currencies);
    if (name == "files.json")
        return ReadEntities(std::move(elements), FileHandles, FileHandlerFactory(urlScheme));
    if (name == "iap_packages.json")
        return ReadEntities(std::move(elements), IAPPackages);
    if (name == "items.json")
        return ReadEntities(std::move(elements), Items);
    if (name == "item_packages.json")
        return ReadEntities(std::move(elements), ItemPackages);
    if (name == "settings.json")
        return ReadEntities(std::move(elements), Settings);
    if (name == "gacha_configs.json")
        return ReadEntities(std::move(elements), GachaConfigs);
    if (name == "promotion_packages.json")
        return ReadEntities(std::move(elements), PromotionPackages);
    if (name == "periodic_reward_configs.json")
        return ReadEntities(std::move(elements), PeriodicRewardConfigs);
    if (name == "leagues_config.json")
        return ReadFirst(std::move(elements), LeaguesConfig);
    if (name == "other.json")
        return ReadEntities(std::move(elements), OtherResources);
    return Ignore();
}

} // namespace Larkvane::Resources
