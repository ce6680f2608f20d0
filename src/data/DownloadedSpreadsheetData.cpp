#include "data/DownloadedSpreadsheetData.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/PerRun.h"

#include <algorithm>
#include <map>

namespace Kwy::ResourcesManagement {

namespace {

struct Store {
    std::map<std::string, Value, std::less<>> spreadsheets;
    std::vector<std::string> allNames;
    bool loaded = false;
};
PerRun<Store> store;

// Labels also name files, and they come from outside.
bool IsSafe(std::string_view name) {
    return !name.empty() && name.find("..") == std::string_view::npos &&
           std::ranges::all_of(name, [](unsigned char c) {
               return std::isalnum(c) || c == '_' || c == '-' || c == '.';
           });
}

} // namespace

void DownloadedSpreadsheetData::BeginDownload() {
    store->loaded = false;
}

void DownloadedSpreadsheetData::AddName(const std::string& name) {
    if (!Contains(store->allNames, name))
        store->allNames.push_back(name);
}

void DownloadedSpreadsheetData::SaveSpreadsheet(const std::string& name, Value rows) {
    if (!IsSafe(name)) {
        Log::Error("DownloadedSpreadsheetData::SaveSpreadsheet - refused the name \"" +
                   name.substr(0, 100) + "\"");
        return;
    }
    if (store->spreadsheets.contains(name))
        Log::Warning("[DownloadedSpreadsheetData] [SaveSpreadsheet] Overriding spreadsheet: " +
                     name);
    store->spreadsheets.insert_or_assign(name, std::move(rows));
    AddName(name);
}

Value DownloadedSpreadsheetData::LoadSpreadsheet(std::string_view name) {
    const auto found = store->spreadsheets.find(name);
    return found != store->spreadsheets.end() && found->second.IsList() ? found->second : Value();
}

void DownloadedSpreadsheetData::RemoveSpreadsheet(std::string_view name) {
    if (const auto found = store->spreadsheets.find(name); found != store->spreadsheets.end())
        store->spreadsheets.erase(found);
}

bool DownloadedSpreadsheetData::SpreadsheetsLoaded() {
    return store->loaded;
}
void DownloadedSpreadsheetData::SetSpreadsheetsLoaded(bool loaded) {
    store->loaded = loaded;
}
const std::vector<std::string>& DownloadedSpreadsheetData::AllSpreadsheetsNames() {
    return store->allNames;
}

} // namespace Kwy::ResourcesManagement
