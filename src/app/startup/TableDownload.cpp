#include "app/startup/TableDownload.h"

#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Resources.h"
#include "base/Formats.h"
#include "base/Value.h"
#include "data/DownloadedSpreadsheetData.h"
#include "engine/App.h"

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

constexpr const char* START_FILES = "kwy2016_start_files";
constexpr int AT_ONCE = 16; // downloads

Task TableDownload::Run() {
    failure = nullptr;
    DownloadedSpreadsheetData::BeginDownload();
    Value files;
    co_await Bring(START_FILES, files);
    if (failure)
        co_return;
    for (const Value& file : files.Items())
        if (file["Type"].TextOr("") == "Spreadsheet")
            labels.push_back(file["FileName"].TextOr(""));
    std::vector<TaskHandle> lanes(AT_ONCE);
    for (TaskHandle& lane : lanes)
        App::Current().Runner().Start(lane, BringNext());
    for (const TaskHandle& lane : lanes)
        co_await lane;
    if (!failure)
        DownloadedSpreadsheetData::SetSpreadsheetsLoaded(true);
}

Task TableDownload::BringNext() {
    while (!labels.empty() && !failure) {
        const std::string label = std::move(labels.back());
        labels.pop_back();
        Value rows;
        co_await Bring(label, rows);
        if (!rows.IsNone())
            DownloadedSpreadsheetData::SaveSpreadsheet(label, std::move(rows));
    }
}

Task TableDownload::Bring(std::string label, Value& rows) {
    const auto file =
        Registry::FileResourceRequestFactory().PrepareGetResourceByLabelRequest(label);
    co_await file->Send();
    if (file->Error()) {
        failure = file->Error();
        co_return;
    }
    const auto download = Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(
        file->Result().Path.value_or(""));
    co_await download->Send();
    if (download->Error()) {
        failure = download->Error();
        co_return;
    }
    const auto serializer = Registry::ProtocolSerializer.Shared();
    ErrorPtr broken;
    co_await OnAnotherThread([&] {
        try {
            rows = serializer->DeserializeMany(DecodeText(download->Result()));
        } catch (const Error& error) {
            broken = error.Share();
        }
    });
    if (broken)
        failure = std::make_shared<FormatError>("the table " + label + " cannot be read", broken);
}

} // namespace Kwy
