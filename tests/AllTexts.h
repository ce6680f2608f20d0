#pragma once

#include "base/Formats.h"
#include "base/Value.h"
#include "data/DownloadedSpreadsheetData.h"
#include "data/LocalizationManager.h"
#include "engine/Bundle.h"

#include <string>

namespace Kwy {

// Loads all texts that the build has packed, for scenes that are shown before any download.
inline void LoadAllTexts() {
    const std::string name = LocalizationManager::LOCALIZATION_SPREADSHEET_NAME;
    DownloadedSpreadsheetData::BeginDownload();
    DownloadedSpreadsheetData::SaveSpreadsheet(
        name, ParseJson(ReadFile(BuiltIn::Folder() + "/../texts/" + name + ".json")));
    DownloadedSpreadsheetData::SetSpreadsheetsLoaded(true);
    LocalizationManager::Instance().LoadLanguages();
}

} // namespace Kwy
