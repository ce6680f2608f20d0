#pragma once

#include "base/Dates.h"
#include "runtime/Singleton.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Kwy::FileManagement {

// What was known of a file when it was downloaded, to tell later whether the copy is still current.
struct FileHistoryEntry {
    std::optional<DateTime> fileCreationTime; // its last change on the backend
    std::string fileName;
    std::int64_t fileSize = 0;
    std::uint32_t version = 0;
    std::string checksum; // of its bytes; "" in a history from before there were any
};

// The records of the cached files, in a file beside them. If that cannot be read, there are none,
// and the files are downloaded again.
class FilesHistory {
public:
    FilesHistory() { LoadHistoryFile(); }

    void LoadHistoryFile();
    void SaveHistoryFile() const;
    void AddFileEntry(FileHistoryEntry entry); // saved at once
    const FileHistoryEntry* GetFileEntry(std::string_view fileName) const;
    bool HasAnyHistory() const; // whether there is a file, whatever it holds
    bool IsEmpty() const { return entries.empty(); }
    void RemoveHistoryFile(); // the records in memory stay until the next load

private:
    std::map<std::string, FileHistoryEntry, std::less<>> entries;
};

// The cache of downloaded files: one flat folder, which the system may empty at any time.
class FileManager : public Singleton<FileManager> {
public:
    // False when the disk does not take it.
    bool SaveFile(const std::string& fileName, std::optional<DateTime> creationTime,
                  std::string_view bytes, std::uint32_t version);
    // None when the file is missing or damaged. The loading then starts over, and checks every
    // file.
    std::optional<std::string> LoadFile(const std::string& fileName);
    bool FileExists(std::string_view fileName) const;
    bool DeleteFile(const std::string& fileName);

    // Whether the cached copy is older than, or different from, what the backend offers.
    bool FileNeedUpdate(const std::string& fileName, std::optional<DateTime> creationTime,
                        std::uint32_t version, std::optional<std::int64_t> size,
                        const std::optional<std::string>& checksum) const;

    bool HasAnyHistory() const { return filesHistoryFile.HasAnyHistory(); }
    bool KnowsItsFiles() const { return !filesHistoryFile.IsEmpty(); }
    void ClearFilesHistory() { filesHistoryFile.RemoveHistoryFile(); }
    void ReloadFilesHistory() { filesHistoryFile.LoadHistoryFile(); }

private:
    FilesHistory filesHistoryFile;
};

} // namespace Kwy::FileManagement

namespace Kwy {
using FileManagement::FileManager;
}
