#pragma once

#include "backend/client/IRequest.h"
#include "backend/model/Resources.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// A download, as seen by what shows its progress.
class IOrbituneDownloader : public Component {
public:
    virtual float DownloadProgress() const = 0; // 0 to 1
    virtual std::int64_t DownloadSize() const = 0;
    virtual std::vector<std::string> FilesToLoad() const = 0;
    virtual void Abort() = 0;
};

namespace ResourcesManagement::Loading {

// A cached file is gone. The loading has started over already, so this need not be reported.
struct LostFileError : Error {
    using Error::Error;
};

// A file of the backend, together with the way to its content: downloaded now, or cached before.
struct FileHandlerWithLocalContent : Larkvane::Orbitune::Entities::FileHandler {
    using File = Larkvane::Orbitune::Entities::FileHandler;
    explicit FileHandlerWithLocalContent(File file);
    explicit FileHandlerWithLocalContent(std::string label) { Label = std::move(label); }

    // Its name in the cache. The backend tells the quality of a bundle by its kind of file.
    std::string FileName() const;
    std::optional<DateTime> LastChange() const { return Updated ? Updated : Created; }
    std::int64_t FileSize() const { return Size().value_or(0); }
    float DownloadProgress() const;
    bool HasContent() const;
    std::string Content() const; // LostFileError
    // What arrived may be cut short, or be another file's.
    bool IsWhole(const std::string& bytes) const;

    bool needUpdate = false;
    Larkvane::Orbitune::RequestPtr<std::string> downloadRequest;
};

// Downloads a list of files into the cache, one after the other. Copies that are up to date stay.
// Derived classes decide what becomes of the files.
class OrbituneFileDownloader : public IOrbituneDownloader {
public:
    using StartCallback = Callback<void(Ref<IOrbituneDownloader>)>;

    // `start` is called when a file really has to be fetched.
    virtual void RunDownloadingProcess(Callback<> success = {}, ErrorCallback failure = {},
                                       StartCallback start = {});
    void Retry();                                      // from the beginning, for the same callers
    void RunFor(const OrbituneFileDownloader& other) { // with the callbacks of that one
        RunDownloadingProcess(other.onDownloadingDone, other.onDownloadingFail,
                              other.OnDownloadingStart);
    }
    void Abort() override; // ends in the failure callback
    void SetFilesToDownload(std::vector<std::string> labels) { filesToLoad = std::move(labels); }

    float DownloadProgress() const override; // of the file that is worked on
    std::int64_t DownloadSize() const override;
    std::vector<std::string> FilesToLoad() const override { return filesToLoad; }

protected:
    using HandlerPtr = std::shared_ptr<FileHandlerWithLocalContent>;

    void Wire(Wiring& w) override;
    void OnStart() override;

    virtual Task DownloadFiles();
    virtual Task PostDownloading(); // all are there: uses them, and reports success
    // Under which label the backend has a file, and what the file is called here.
    virtual std::string LabelOf(const std::string& file) const { return file; }
    virtual void GetResourceSuccess(FileHandlerWithLocalContent& handler) {}
    virtual void OnFileLoaded() {}
    virtual void Fail(const ErrorPtr& error);

    void Begin(Task task); // instead of what it does now
    Task BringAll();
    TaskOf<bool> Bring(std::string file); // whether it is there now
    TaskOf<bool> Fetch(HandlerPtr handler);

    std::vector<std::string> filesToLoad;
    std::vector<HandlerPtr> fileHandlers; // in the order in which they were found
    Callback<> onDownloadingDone;
    ErrorCallback onDownloadingFail;
    StartCallback OnDownloadingStart;

private:
    Task ReadStartUpPack();
    TaskOf<HandlerPtr> Find(std::string label); // none after a failure

    bool downloadAtStart = false;
    TaskHandle work;
};

// Several downloaders side by side, as one.
class OrbituneFileGroupDownloader : public IOrbituneDownloader {
public:
    // Without callbacks it keeps those that it has.
    void StartDownloaders(Callback<> success = {}, ErrorCallback failure = {});
    void StopDownloaders();

    float DownloadProgress() const override;
    std::int64_t DownloadSize() const override;
    std::vector<std::string> FilesToLoad() const override;
    void Abort() override; // for good and without a callback: the group is empty afterwards

    Callback<void(Ref<IOrbituneDownloader>)> OnDownloadingStart;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

private:
    void OnDownloaderDone();
    void OnDownloaderFail(const ErrorPtr& error);

    bool downloadAtStart = false;
    std::vector<Ref<OrbituneFileDownloader>> downloaders;
    std::size_t downloadersDoneCount = 0;
    bool isStopping = false; // the members fail now because the group stops them
    Callback<> onDownloadersDone;
    ErrorCallback onDownloadersFailed;
};

} // namespace ResourcesManagement::Loading

using ResourcesManagement::Loading::FileHandlerWithLocalContent;
using ResourcesManagement::Loading::OrbituneFileDownloader;
using ResourcesManagement::Loading::OrbituneFileGroupDownloader;

} // namespace Kwy
