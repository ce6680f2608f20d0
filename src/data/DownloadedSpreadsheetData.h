#pragma once

#include "base/Value.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kwy::ResourcesManagement {

// The design tables between their download and their loaders, one run long. Each loader takes its
// table out, so a table is parsed once a download.
class DownloadedSpreadsheetData {
public:
    // A new download begins: what is there may be half of two versions until all is stored.
    static void BeginDownload();
    static void AddName(const std::string& name); // of a table that is about to come
    static void SaveSpreadsheet(const std::string& name,
                                Value rows);             // refuses names that leave a folder
    static Value LoadSpreadsheet(std::string_view name); // none when unknown or no list
    static void RemoveSpreadsheet(std::string_view name);

    static bool SpreadsheetsLoaded(); // every table of a download is stored
    static void SetSpreadsheetsLoaded(bool loaded);
    static const std::vector<std::string>&
    AllSpreadsheetsNames(); // ever added or stored in this run, each once
};

} // namespace Kwy::ResourcesManagement

namespace Kwy {
using ResourcesManagement::DownloadedSpreadsheetData;
}
