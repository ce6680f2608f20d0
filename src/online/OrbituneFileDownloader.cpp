#include "online/OrbituneFileDownloader.h"

#include "backend/client/FileStore.h"
#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/model/Errors.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Wiring.h"
#include "online/DownloadAssetsModalController.h"
#include "online/FileManager.h"
#include "online/OrbituneManager.h"
#include "runtime/Globals.h"
#include "ui/ModalManager.h"

#include <algorithm>
#include <utility>

namespace Kwy::ResourcesManagement::Loading {

using Larkvane::Orbitune::RequestPtr;
using Larkvane::Orbitune::Services::Registry;

REGISTER_COMPONENT(OrbituneFileDownloader);
REGISTER_COMPONENT(OrbituneFileGroupDownloader);

constexpr int MOST_TRIES = 3; // for a file that does not arrive whole

// --- One file

// The start-up pack gives the addresses of files relative to the backend.
static RequestPtr<std::string> PrepareDownload(const std::string& path) {
    return Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(
        WebAddress::Parse(Registry::PlatformURL()).Resolve(path).Text());
}

FileHandlerWithLocalContent::FileHandlerWithLocalContent(File file)
    : File(std::move(file)), downloadRequest(PrepareDownload(Path.value_or(""))) {}

std::string FileHandlerWithLocalContent::FileName() const {
    const bool isVariant = Mimetype == "sd" || Mimetype == "hd";
    return Label.value_or("") + (isVariant ? "." + *Mimetype : "");
}

float FileHandlerWithLocalContent::DownloadProgress() const {
    return !needUpdate ? 1 : downloadRequest ? downloadRequest->Progress() : 0;
}

bool FileHandlerWithLocalContent::HasContent() const {
    return needUpdate && downloadRequest && downloadRequest->IsFinished() &&
           downloadRequest->IsSuccessful();
}

std::string FileHandlerWithLocalContent::Content() const {
    if (HasContent())
        return downloadRequest->Result();
    std::optional<std::string> cached = FileManager::Instance().LoadFile(Label.value_or(""));
    if (!cached)
        throw LostFileError(Label.value_or("") + " is gone");
    return std::move(*cached);
}

bool FileHandlerWithLocalContent::IsWhole(const std::string& bytes) const {
    return !bytes.empty() && (!Size() || *Size() == std::int64_t(bytes.size())) &&
           (!Checksum() || EqualsIgnoringCase(*Checksum(), Md5(bytes)));
}

// --- A list of files

void OrbituneFileDownloader::Wire(Wiring& w) {
    WIRE_OPTIONAL(downloadAtStart, filesToLoad);
}

void OrbituneFileDownloader::OnStart() {
    if (downloadAtStart)
        RunDownloadingProcess();
}

void OrbituneFileDownloader::RunDownloadingProcess(Callback<> success, ErrorCallback failure,
                                                   StartCallback start) {
    onDownloadingDone = std::move(success);
    onDownloadingFail = std::move(failure);
    OnDownloadingStart = std::move(start);
    fileHandlers.clear();
    Begin(DownloadFiles());
}

void OrbituneFileDownloader::Retry() {
    RunDownloadingProcess(onDownloadingDone, onDownloadingFail, OnDownloadingStart);
}

void OrbituneFileDownloader::Abort() {
    work.Stop();
    for (const HandlerPtr& handler : std::exchange(fileHandlers, {}))
        if (handler->downloadRequest)
            handler->downloadRequest->Abort();
    onDownloadingFail(std::make_shared<Error>("Download aborted!"));
}

float OrbituneFileDownloader::DownloadProgress() const {
    return fileHandlers.empty() ? 0 : fileHandlers.back()->DownloadProgress();
}

std::int64_t OrbituneFileDownloader::DownloadSize() const {
    return fileHandlers.empty() ? 0 : fileHandlers.back()->FileSize();
}

void OrbituneFileDownloader::Begin(Task task) {
    work.Stop();
    Start(work, std::move(task));
}

// Nothing else may have noticed yet that the connection is lost.
void OrbituneFileDownloader::Fail(const ErrorPtr& error) {
    if (IsA<Larkvane::Orbitune::ServerUnreachableException>(error))
        OrbituneManager::Instance().HandleErrors(error, {});
    onDownloadingFail(error);
}

Task OrbituneFileDownloader::DownloadFiles() {
    ErrorPtr failure;
    try {
        if (*Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA) {
            co_await BringAll();
            co_return;
        }
        for (const std::string& label : filesToLoad)
            fileHandlers.push_back(std::make_shared<FileHandlerWithLocalContent>(label));
        co_await PostDownloading();
    } catch (const LostFileError&) {
    } catch (...) { // a file that its reader cannot use
        failure = CaughtError();
    }
    if (failure) {
        Log::Error("[OrbituneFileDownloader] " + failure->FullText());
        Fail(failure);
    }
}

Task OrbituneFileDownloader::BringAll() {
    co_await ReadStartUpPack();
    for (std::size_t place = 0; place < filesToLoad.size(); ++place) {
        if (!co_await Bring(filesToLoad[place]))
            co_return; // its failure was reported, or the player must make room first
        OnFileLoaded();
    }
    co_await PostDownloading();
}

// It describes most files, so that they need not be looked up one by one. The first downloader
// reads it for all; it must not end with that one.
Task OrbituneFileDownloader::ReadStartUpPack() {
    auto& shared = *OrbituneManager::ResourcesInitializer;
    if (!shared || (shared->IsFinished() && !shared->IsSuccessful())) {
        shared = std::make_shared<Larkvane::Resources::ResourcesInitializer>(
            Registry::FileResourceRequestFactory.Shared(),
            Registry::ExternalDownloadRequestFactory.Shared(),
            Registry::ProtocolSerializer.Shared(),
            WebAddress::Parse(Registry::PlatformURL()).scheme, Registry::FileStore.Shared());
        App::Current().Runner().Start(
            [](std::shared_ptr<Larkvane::Resources::ResourcesInitializer> pack) -> Task {
                co_await pack->Initialize(Globals::ASSET_VERSION);
            }(shared));
    }
    const auto pack = shared;
    co_await Until([pack] { return pack->IsFinished(); });
    if (!pack->IsSuccessful())
        Log::Warning("[OrbituneFileDownloader] GetResourceFail: " + pack->Error()->FullText());
}

TaskOf<OrbituneFileDownloader::HandlerPtr> OrbituneFileDownloader::Find(std::string label) {
    const auto pack = *OrbituneManager::ResourcesInitializer;
    if (pack && pack->FileHandles)
        for (const FileHandlerWithLocalContent::File& file : *pack->FileHandles)
            if (file.Label == label)
                co_return std::make_shared<FileHandlerWithLocalContent>(file);
    const auto request = Registry::FileResourceRequestFactory().PrepareGetResourceByLabelRequest(
        label, Globals::ASSET_VERSION);
    co_await request->Send();
    if (request->IsSuccessful())
        co_return std::make_shared<FileHandlerWithLocalContent>(request->Result());
    Log::Error("[OrbituneFileDownloader] GetResourceFail: " + request->Error()->FullText());
    Fail(request->Error());
    co_return nullptr;
}

TaskOf<bool> OrbituneFileDownloader::Bring(std::string file) {
    const HandlerPtr handler = co_await Find(LabelOf(file));
    if (!handler)
        co_return false;
    GetResourceSuccess(*handler);
    fileHandlers.push_back(handler);
    handler->needUpdate = FileManager::Instance().FileNeedUpdate(
        handler->FileName(), handler->LastChange(), handler->Version, handler->Size(),
        handler->Checksum());
    co_return !handler->needUpdate || co_await Fetch(handler);
}

TaskOf<bool> OrbituneFileDownloader::Fetch(HandlerPtr handler) {
    OrbituneManager& facade = OrbituneManager::Instance();
    const std::optional<std::int64_t> available = Phone::Current().device->FreeBytes();
    if (available && handler->Size() && *handler->Size() >= *available) {
        Log::Error("No space left on disk");
        facade.OnNoFreeSpaceOnDevice(std::uint64_t(handler->FileSize()), std::uint64_t(*available));
        co_return false;
    }
    if (const auto popup = ModalManager::Find<DownloadAssetsModalController>())
        popup->SetDownloader(this);
    facade.OnDownloadStarted(this);
    OnDownloadingStart(this);
    for (int tries = 1;; ++tries) {
        co_await handler->downloadRequest->Send();
        const ErrorPtr error = handler->downloadRequest->Error();
        if (error) {
            Log::Error("[OrbituneFileDownloader] DownloadContentFail: " + error->FullText());
            Fail(error);
            co_return false;
        }
        const std::string& bytes = handler->downloadRequest->Result();
        if (handler->IsWhole(bytes)) {
            const bool isSaved = FileManager::Instance().SaveFile(
                handler->FileName(), handler->LastChange(), bytes, handler->Version);
            if (!isSaved)
                Fail(std::make_shared<FileError>(handler->FileName() + " cannot be saved"));
            co_return isSaved;
        }
        if (tries == MOST_TRIES) {
            Log::Error("[OrbituneFileDownloader] " + handler->FileName() + " arrives broken");
            Fail(std::make_shared<FormatError>(handler->FileName() + " arrives broken"));
            co_return false;
        }
        Log::Warning("REDOWNLOADING FILE " + handler->FileName());
        handler->downloadRequest = PrepareDownload(handler->Path.value_or(""));
    }
}

Task OrbituneFileDownloader::PostDownloading() {
    onDownloadingDone();
    co_return;
}

// --- Several lists

void OrbituneFileGroupDownloader::Wire(Wiring& w) {
    WIRE_OPTIONAL(downloadAtStart, downloaders);
}

void OrbituneFileGroupDownloader::OnStart() {
    if (downloadAtStart)
        StartDownloaders();
}

void OrbituneFileGroupDownloader::StartDownloaders(Callback<> success, ErrorCallback failure) {
    downloadersDoneCount = 0;
    if (success)
        onDownloadersDone = std::move(success);
    if (failure)
        onDownloadersFailed = std::move(failure);
    const auto members = downloaders;
    for (const Ref<OrbituneFileDownloader>& member : members)
        if (member)
            member->RunDownloadingProcess(
                Bind([this] { OnDownloaderDone(); }),
                Bind([this](ErrorPtr error) { OnDownloaderFail(error); }),
                Bind([this](Ref<IOrbituneDownloader>) { OnDownloadingStart(this); }));
}

void OrbituneFileGroupDownloader::OnDownloaderDone() {
    if (++downloadersDoneCount == downloaders.size())
        onDownloadersDone();
}

void OrbituneFileGroupDownloader::OnDownloaderFail(const ErrorPtr& error) {
    if (isStopping)
        return;
    Log::Warning("[GroupDownloader] GetResourceFail: " + error->Message());
    StopDownloaders();
    onDownloadersFailed(error);
}

void OrbituneFileGroupDownloader::StopDownloaders() {
    isStopping = true;
    for (const Ref<OrbituneFileDownloader>& member : downloaders)
        if (member)
            member->Abort();
    isStopping = false;
}

void OrbituneFileGroupDownloader::Abort() {
    StopDownloaders();
    downloaders.clear();
    downloadersDoneCount = 0;
}

float OrbituneFileGroupDownloader::DownloadProgress() const {
    float sum = 0;
    for (const Ref<OrbituneFileDownloader>& member : downloaders)
        sum += member ? member->DownloadProgress() : 0;
    return downloaders.empty() ? 0 : sum / float(downloaders.size());
}

std::int64_t OrbituneFileGroupDownloader::DownloadSize() const {
    std::int64_t sum = 0;
    for (const Ref<OrbituneFileDownloader>& member : downloaders)
        sum += member ? member->DownloadSize() : 0;
    return sum;
}

std::vector<std::string> OrbituneFileGroupDownloader::FilesToLoad() const {
    std::vector<std::string> all;
    for (const Ref<OrbituneFileDownloader>& member : downloaders)
        if (member) {
            const std::vector<std::string> labels = member->FilesToLoad();
            all.insert(all.end(), labels.begin(), labels.end());
        }
    return all;
}

} // namespace Kwy::ResourcesManagement::Loading
