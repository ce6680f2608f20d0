#include "data/SheetDownloaders.h"

#include "backend/client/Protocol.h"
#include "backend/client/Registry.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "data/DownloadedSpreadsheetData.h"
#include "engine/Wiring.h"
#include "online/OrbiTuneFilesDecoder.h"

#include <algorithm>

namespace Kwy::ResourcesManagement::Loading {

using Larkvane::Orbitune::Services::Registry;

REGISTER_COMPONENT(OrbituneSheetDownloader);
REGISTER_COMPONENT(OrbituneStartFilesSheetDownloader);

namespace {

struct Sheet {
    std::string label, bytes;
    Value rows;
};

struct Sheets {
    std::vector<Sheet> all;
    ErrorPtr error;
};

} // namespace

Task OrbituneSheetDownloader::PostDownloading() {
    if (IsStored()) {
        // A reload without anything new keeps the tables.
        const bool isNew =
            std::ranges::any_of(fileHandlers, &FileHandlerWithLocalContent::needUpdate);
        if (!isNew && DownloadedSpreadsheetData::SpreadsheetsLoaded())
            co_return onDownloadingDone();
        DownloadedSpreadsheetData::BeginDownload();
    }
    const auto sheets = std::make_shared<Sheets>();
    for (const HandlerPtr& handler : fileHandlers) {
        // Known before it is read: a restart must delete the very table that is broken.
        DownloadedSpreadsheetData::AddName(*handler->Label);
        sheets->all.push_back({*handler->Label, handler->Content(), {}});
    }
    co_await OnAnotherThread([sheets, serializer = Registry::ProtocolSerializer.Shared()] {
        for (Sheet& sheet : sheets->all)
            try {
                sheet.rows =
                    serializer->DeserializeMany(OrbiTuneFilesDecoder::ContentToText(sheet.bytes));
            } catch (const Error& error) {
                sheets->error = std::make_shared<FormatError>(
                    "the table " + sheet.label + " cannot be read", error.Share());
                return;
            }
    });
    if (sheets->error) {
        Log::Error("OrbituneSheetDownloader - " + sheets->error->FullText());
        co_return Fail(sheets->error);
    }
    for (Sheet& sheet : sheets->all)
        ReadSpreadsheet(sheet.label, std::move(sheet.rows));
    DownloadedSpreadsheetData::SetSpreadsheetsLoaded(IsStored());
    onDownloadingDone();
}

void OrbituneSheetDownloader::ReadSpreadsheet(const std::string& label, const Value& rows) {
    DownloadedSpreadsheetData::SaveSpreadsheet(label, rows);
}

void OrbituneStartFilesSheetDownloader::Wire(Wiring& w) {
    OrbituneSheetDownloader::Wire(w);
    WIRE(StaticDataDownloader, NetworkDataDownloader, AssetBundleDownloader);
}

void OrbituneStartFilesSheetDownloader::ReadSpreadsheet(const std::string& label,
                                                        const Value& rows) {
    const auto hand = [&](const char* type, const Ref<OrbituneFileDownloader>& to) {
        std::vector<std::string> files;
        for (const Value& row : rows.Items())
            if (row["Type"].TextOr("") == type && !row["FileName"].TextOr("").empty())
                files.push_back(row["FileName"].Text());
        if (to)
            to->SetFilesToDownload(std::move(files));
    };
    for (const Value& row : rows.Items())
        if (!row["Type"].IsText() || !row["FileName"].IsText())
            Log::Warning("OrbituneStartFilesSheetDownloader - " + label +
                         " has a row without "
                         "\"Type\" or \"FileName\"");
    hand("Spreadsheet", StaticDataDownloader);
    hand("AINetwork", NetworkDataDownloader);
    hand("AssetBundle", AssetBundleDownloader);
}

} // namespace Kwy::ResourcesManagement::Loading
