#include "engine/phone/LocalStores.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "engine/phone/LocalFolders.h"
#include "engine/phone/LocalSaves.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <future>
#include <set>

#include <fcntl.h>
#include <sys/file.h>

namespace Kwy {

namespace {

std::string MakeFolder(const char* variable, const char* fallback) {
    const char* own = std::getenv(variable);
    const char* home = std::getenv("HOME");
    const std::filesystem::path base =
        own && *own ? std::filesystem::path(own)
                    : std::filesystem::path(home && *home ? home : "/tmp") / fallback;
    const std::string folder = (base / "kwy").string();
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    static std::set<std::string> complained; // every store comes here: one error is enough
    if (error && complained.insert(folder).second)
        Log::Error("Folders - nothing can be kept in " + folder + ": " + error.message());
    return folder;
}

// What cannot be read counts as empty, but is kept beside the file, so that nothing is lost for
// good.
Value ReadObject(const std::string& path) {
    std::error_code error;
    if (!std::filesystem::exists(path, error))
        return Value::Object();
    try {
        Value read = ParseJson(ReadFile(path));
        if (read.IsObject())
            return read;
        throw FormatError("it holds no object");
    } catch (const Error& failure) {
        Log::Error("Stores - " + path + " is broken and begins anew: " + failure.FullText());
        std::filesystem::rename(path, path + ".broken", error);
        return Value::Object();
    }
}

// Gives why it could not be written, or "".
std::string WriteText(const std::string& path, const std::string& text, bool ownerOnly) {
    try {
        WriteFile(path, text, ownerOnly);
        return "";
    } catch (const Error& failure) {
        return failure.FullText();
    }
}

// What a killed game was writing. Another one may be writing right now.
void RemoveUnfinishedFiles(const std::string& folder) {
    std::error_code error;
    const auto now = std::filesystem::file_time_type::clock::now();
    std::vector<std::filesystem::path> unfinished;
    for (const auto& file : std::filesystem::directory_iterator(folder, error))
        if (file.path().extension() == ".new" &&
            now - file.last_write_time(error) > std::chrono::minutes(1))
            unfinished.push_back(file.path());
    for (const auto& file : unfinished)
        std::filesystem::remove(file, error);
}

class LocalPreferences : public Preferences {
public:
    LocalPreferences() : path(DataFolder() + "/preferences.json"), values(ReadObject(path)) {}
    ~LocalPreferences() override { Save(); }

    std::string Text(std::string_view key, std::string_view fallback) override {
        const Value* value = values.Find(key);
        return value && value->IsText() ? value->Text() : std::string(fallback);
    }
    int Number(std::string_view key, int fallback) override {
        const Value* value = values.Find(key);
        return value && value->IsNumber() ? value->IntOr(fallback) : fallback;
    }
    void SetText(std::string_view key, std::string_view value) override { Set(key, Value(value)); }
    void SetNumber(std::string_view key, int value) override { Set(key, Value(value)); }
    bool Has(std::string_view key) override { return values.Has(key); }
    void Delete(std::string_view key) override { changed |= values.Remove(key); }
    void DeleteAll() override {
        values = Value::Object();
        changed = true;
    }
    void Save() override {
        EndWriting();
        nextTry = 0;
        RunFrame();
        EndWriting();
    }
    // No frame waits for the disk. What a full disk refused is tried again later.
    void RunFrame() override {
        if (writing.valid() &&
            writing.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            EndWriting();
        if (!changed || writing.valid() || MeasuredSeconds() < nextTry)
            return;
        changed = false;
        writing = std::async(std::launch::async, WriteText, path, WriteJson(values), false);
    }

private:
    void Set(std::string_view key, Value value) {
        if (const Value* now = values.Find(key); now && *now == value)
            return;
        values.Set(key, std::move(value));
        changed = true;
    }
    void EndWriting() {
        if (!writing.valid())
            return;
        const std::string problem = writing.get();
        changed |= !problem.empty();
        nextTry = problem.empty() ? 0 : MeasuredSeconds() + SECONDS_BETWEEN_TRIES;
        if (!problem.empty() && !complained)
            Log::Error("Preferences - cannot write " + path + " yet: " + problem);
        complained = !problem.empty();
    }
    static constexpr double SECONDS_BETWEEN_TRIES = 1;

    std::string path;
    Value values;
    bool changed = false, complained = false;
    double nextTry = 0;
    std::future<std::string> writing; // why it could not be written, or ""
};

// Without them the player's team is out of reach, so they are kept twice, each time with a digest
// that shows a wrong letter. Only their owner may read the files; a cipher whose key lay beside
// them would add nothing.
class LocalCredentials : public Credentials {
public:
    LocalCredentials() {
        const std::string folder = DataFolder();
        std::vector<Value> files;
        for (const char* name : {"/credentials.json", "/credentials-2.json"}) {
            const std::string& path = paths.emplace_back(folder + name);
            const Value file = files.emplace_back(ReadObject(path));
            const bool isOlderForm =
                std::all_of(file.Pairs().begin(), file.Pairs().end(),
                            [](const auto& pair) { return pair.second.IsText(); }); // secrets alone
            const int itsNumber = file["number"].IntOr(0);
            const Value& itsValues = isOlderForm ? file : file["values"];
            const bool isWhole =
                isOlderForm || file["digest"].TextOr("") == Digest(itsNumber, itsValues);
            if (isWhole && (itsNumber > number || values.Empty())) {
                number = itsNumber;
                values = itsValues;
            }
        }
        if (files[0] != files[1] && !values.Empty()) {
            Log::Warning("Credentials - a file was damaged, and is written anew from the other");
            Keep();
        }
    }

    std::optional<std::string> Read(std::string_view name) override {
        const Value* value = values.Find(name);
        return value && value->IsText() ? std::optional(value->Text()) : std::nullopt;
    }
    bool Write(std::string_view name, std::string_view secret) override {
        if (isKept && Read(name) == secret) // each start notes anew who plays
            return true;
        values.Set(name, Value(secret));
        return Keep();
    }
    bool Remove(std::string_view name) override { return !values.Remove(name) || Keep(); }

private:
    static std::string Digest(int number, const Value& values) {
        return Sha256(std::to_string(number) + WriteJson(values));
    }
    bool Keep() {
        ++number;
        const std::string file = WriteJson(Value::Object(
            {{"digest", Digest(number, values)}, {"number", number}, {"values", values}}));
        isKept = false;
        for (const std::string& path : paths) {
            const std::string problem = WriteText(path, file, true);
            if (!problem.empty())
                Log::Error("Credentials - cannot write " + path + ": " + problem);
            isKept |= problem.empty();
        }
        return isKept;
    }
    std::vector<std::string> paths;
    int number = 0;     // of the last change: the higher one counts
    bool isKept = true; // that change
    Value values = Value::Object();
};

class LocalCache : public CacheFiles {
public:
    LocalCache() : folder(CacheFolder() + "/files") {
        std::error_code error;
        std::filesystem::create_directories(folder, error);
        RemoveUnfinishedFiles(folder);
    }
    bool Has(std::string_view name) override {
        std::error_code error;
        return IsAllowed(name) && std::filesystem::exists(PathOf(name), error);
    }
    std::optional<std::string> Read(std::string_view name) override {
        if (!Has(name))
            return std::nullopt;
        try {
            return ReadFile(PathOf(name));
        } catch (const Error& failure) {
            Log::Error("CacheFiles - " + failure.FullText());
            return std::nullopt;
        }
    }
    bool Write(std::string_view name, std::string_view bytes) override {
        if (!IsAllowed(name))
            return false;
        std::error_code error; // the system may have emptied the cache, folder and all
        std::filesystem::create_directories(folder, error);
        // This does not wait for the disk: what a power cut takes is downloaded again.
        const std::string beside = PathOf(name) + ".new";
        std::ofstream file(beside, std::ios::binary);
        file.write(bytes.data(), std::streamsize(bytes.size()));
        file.close();
        if (file)
            std::filesystem::rename(beside, PathOf(name), error);
        if (!file || error) {
            Log::Error("CacheFiles - " + PathOf(name) + " cannot be written");
            std::filesystem::remove(beside, error);
            return false;
        }
        return true;
    }
    void Delete(std::string_view name) override {
        std::error_code error;
        if (IsAllowed(name))
            std::filesystem::remove(PathOf(name), error);
    }
    std::int64_t Size(std::string_view name) override {
        std::error_code error;
        return Has(name) ? std::int64_t(std::filesystem::file_size(PathOf(name), error)) : 0;
    }
    std::vector<std::string> Names() override {
        std::vector<std::string> names;
        std::error_code error;
        for (const auto& file : std::filesystem::directory_iterator(folder, error))
            names.push_back(file.path().filename().string());
        std::ranges::sort(names);
        return names;
    }

private:
    std::string PathOf(std::string_view name) const { return folder + "/" + std::string(name); }
    std::string folder;
};

} // namespace

std::string DataFolder() {
    return MakeFolder("XDG_DATA_HOME", ".local/share");
}

std::string CacheFolder() {
    return MakeFolder("XDG_CACHE_HOME", ".cache");
}

// The folder is never closed: the system releases the lock when the process ends, in whatever way.
void KeepDataFolderForThisGame() {
    const std::string path = DataFolder();
    const int folder = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (folder >= 0 && flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        throw Error("the game is open already: another window plays with " + path);
}

void AddLocalStores(Phone& phone) {
    RemoveUnfinishedFiles(DataFolder());
    phone.preferences = std::make_shared<LocalPreferences>();
    phone.credentials = std::make_shared<LocalCredentials>();
    phone.saves = std::make_shared<LocalSaves>(DataFolder() + "/saves.sqlite");
    phone.cache = std::make_shared<LocalCache>();
}

} // namespace Kwy
