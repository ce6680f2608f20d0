#pragma once

#include "base/Formats.h"
#include "base/Value.h"
#include "data/DownloadedSpreadsheetData.h"
#include "data/LocalizationManager.h"
#include "engine/Bundle.h"

#include <string>

namespace Kwy {

// For scenes that stand before any download: all texts, from where the build has packed them.
inline void LoadAllTexts() {
    const std::string name = LocalizationManager::LOCALIZATION_SPREADSHEET_NAME;
    DownloadedSpreadsheetData::BeginDownload();
    DownloadedSpreadsheetData::SaveSpreadsheet(
        name, ParseJson(ReadFile(BuiltIn::Folder() + "/../texts/" + name + ".json")));
    DownloadedSpreadsheetData::SetSpreadsheetsLoaded(true);
    LocalizationManager::Instance().LoadLanguages();
}

} // namespace Kwy
