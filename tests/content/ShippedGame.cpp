#include "content/ShippedGame.h"

#include "app/startup/BackendPlace.h"
#include "base/Clock.h"
#include "content/StartFiles.h"
#include "data/DownloadedSpreadsheetData.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Bundle.h"

#include <filesystem>

namespace Kwy {

namespace {

void ThrowIf(const ErrorPtr& failure) {
    if (failure)
        throw std::runtime_error(failure->FullText());
}

} // namespace

ShippedGame::ShippedGame(std::string_view date)
    : now(ParseDate(date)), client([this](const auto& request) { return Answer(request); }),
      scope(client.run) {
    logBefore = Log::SetPlace([this](LogLevel level, const std::string& text) {
        if (level != LogLevel::INFO)
            complaints.push_back(text);
    });
    DeviceClock::SetSource([this] { return now; });
    LocalBackend::Options options = LocalBackend::TestOptions(HomeBackend::ShippedContent());
    options.clock = [this] { return now; };
    backend = std::make_unique<LocalBackend::Backend>(std::move(options));

    ErrorPtr failure;
    client.Run(ReadStartUpPack(failure));
    ThrowIf(failure);
    TableDownload download;
    client.Run(download.Run());
    ThrowIf(download.Failure());
    for (const std::string& label : DownloadedSpreadsheetData::AllSpreadsheetsNames())
        tables[label] = DownloadedSpreadsheetData::LoadSpreadsheet(label);
    std::erase_if(files, [this](const auto& file) { return !tables.contains(file.first); });
}

ShippedGame::~ShippedGame() {
    Log::SetPlace(logBefore);
}

void ShippedGame::Load() {
    GameDataManager::Instance().Load();
    ErrorPtr failure;
    Component& runner = App::Current().Runner();
    ItemDatabase::Instance().LoadItemDatabase(
        runner.Bind([] {}), runner.Bind([&](ErrorPtr error) { failure = error; }));
    ThrowIf(failure);
}

LocalBackend::Response ShippedGame::Answer(const LocalBackend::Request& request) {
    LocalBackend::Response answer = backend->Handle(request);
    if (request.target.starts_with("/files/"))
        files[std::filesystem::path(request.target).stem().string()] = answer.body;
    return answer;
}

} // namespace Kwy
