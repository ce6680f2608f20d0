#include "online/FileManager.h"

#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Value.h"
#include "engine/Phone.h"
#include "online/Neighbours.h"

#include <fmt/format.h>

namespace Kwy::FileManagement {

constexpr const char* HISTORY_FILE = "FilesHistory.dat";
// These come with the game. No download replaces one that is there.
constexpr std::string_view ENVIRONMENT = "environment-";

static CacheFiles& Cache() {
    return *Phone::Current().cache;
}

void FilesHistory::LoadHistoryFile() {
    entries.clear();
    const auto text = Cache().Read(HISTORY_FILE);
    if (!text)
        return;
    try {
        const Value records = ParseJson(*text);
        for (const auto& [name, record] : records.Pairs()) {
            FileHistoryEntry entry{{},
                                   name,
                                   record["size"].ToLong(),
                                   record["version"].ToUnsigned(),
                                   record["checksum"].TextOr("")};
            if (record.Has("date"))
                entry.fileCreationTime = DateTime{record["date"].ToLong(), DateKind::UTC};
            entries.emplace(name, std::move(entry));
        }
    } catch (const Error& error) {
        Log::Warning("FilesHistory::LoadHistoryFile - all files count as old: " + error.Message());
        entries.clear();
    }
}

void FilesHistory::SaveHistoryFile() const {
    Value records = Value::Object();
    for (const auto& [name, entry] : entries) {
        Value record = Value::Object(
            {{"size", entry.fileSize}, {"version", entry.version}, {"checksum", entry.checksum}});
        if (entry.fileCreationTime)
            record.Set("date", entry.fileCreationTime->ticks);
        records.Set(name, std::move(record));
    }
    Cache().Write(HISTORY_FILE, WriteJson(records));
}

void FilesHistory::AddFileEntry(FileHistoryEntry entry) {
    const std::string name = entry.fileName;
    entries.insert_or_assign(name, std::move(entry));
    SaveHistoryFile();
}

const FileHistoryEntry* FilesHistory::GetFileEntry(std::string_view fileName) const {
    const auto found = entries.find(fileName);
    return found == entries.end() ? nullptr : &found->second;
}

bool FilesHistory::HasAnyHistory() const {
    return Cache().Has(HISTORY_FILE);
}

void FilesHistory::RemoveHistoryFile() {
    Cache().Delete(HISTORY_FILE);
}

bool FileManager::SaveFile(const std::string& fileName, std::optional<DateTime> creationTime,
                           std::string_view bytes, std::uint32_t version) {
    if (!Cache().Write(fileName, bytes))
        return false;
    filesHistoryFile.AddFileEntry(
        {creationTime, fileName, std::int64_t(bytes.size()), version, Md5(bytes)});
    return true;
}

std::optional<std::string> FileManager::LoadFile(const std::string& fileName) {
    std::optional<std::string> bytes = Cache().Read(fileName);
    if (!bytes) {
        Log::Error("[FileManager] File: " + fileName +
                   " does not exists! - Assuming game cache removed. Restarting loading without "
                   "skipping cached files.");
        Neighbours::RestartLoadingWithoughSkippingCachedFiles();
        return bytes;
    }
    const FileHistoryEntry* entry = filesHistoryFile.GetFileEntry(fileName);
    if (!entry || entry->checksum.empty() || entry->checksum == Md5(*bytes))
        return bytes;
    Log::Warning("[FileManager] File: " + fileName + " is damaged and will be downloaded again");
    DeleteFile(fileName);
    Neighbours::RestartLoadingWithoughSkippingCachedFiles();
    return std::nullopt;
}

bool FileManager::FileExists(std::string_view fileName) const {
    return Cache().Has(fileName);
}

bool FileManager::DeleteFile(const std::string& fileName) {
    if (!Cache().Has(fileName)) {
        Log::Info("File " + fileName + " does not exist!");
        return false;
    }
    Cache().Delete(fileName);
    const bool isGone = !Cache().Has(fileName);
    if (isGone)
        Log::Info("File " + fileName + " deleted!");
    else
        Log::Error("[FileManager] Failed to delete file " + fileName);
    return isGone;
}

bool FileManager::FileNeedUpdate(const std::string& fileName, std::optional<DateTime> creationTime,
                                 std::uint32_t version, std::optional<std::int64_t> size,
                                 const std::optional<std::string>& checksum) const {
    if (!FileExists(fileName))
        return true;
    if (fileName.find(ENVIRONMENT) != std::string::npos)
        return false;
    const FileHistoryEntry* entry = filesHistoryFile.GetFileEntry(fileName);
    if (!entry || !entry->fileCreationTime || !creationTime ||
        entry->fileCreationTime->ticks < creationTime->ticks || entry->version != version)
        return true;
    const std::int64_t actualSize = Cache().Size(fileName);
    if (size != actualSize) {
        Log::Warning(fmt::format("[FileManager] File {} has actual version and timestamp but size "
                                 "is different (expected size {}, file size {}). File need update",
                                 fileName, size.value_or(0), actualSize));
        return true;
    }
    const std::string actualChecksum = Md5(Cache().Read(fileName).value_or(""));
    if (checksum == actualChecksum)
        return false;
    Log::Warning(fmt::format("[FileManager] File {} has actual version and timestamp but checksum "
                             "is different (expected checksum {}, file checksum {}). File need "
                             "update",
                             fileName, checksum.value_or(""), actualChecksum));
    return true;
}

} // namespace Kwy::FileManagement
