#include "engine/phone/LocalSaves.h"

#include "base/Log.h"

namespace Kwy {

constexpr DatabaseForm FORM = {"The game's store", 0x4b575953, 1,
                               "CREATE TABLE IF NOT EXISTS saves (key TEXT PRIMARY KEY, text TEXT "
                               "NOT NULL) WITHOUT ROWID"};

LocalSaves::LocalSaves(const std::string& path) : file(path) {
    try {
        Open();
        for (Rows rows = database->Read("SELECT key, text FROM saves"); rows.Next();)
            texts.emplace(rows.Text(0), rows.Text(1));
    } catch (const Error& error) {
        Log::Error("LocalSaves - nothing can be kept in " + file + " yet: " + error.FullText());
        database.reset();
    }
    writer = std::thread([this] { WriteFrames(); });
}

void LocalSaves::Open() {
    database = std::make_unique<Database>(file, FORM);
    database->Read("PRAGMA synchronous = FULL").Next(); // what is kept survives a power cut, too
}

LocalSaves::~LocalSaves() {
    Finish();
    {
        const std::lock_guard guard(lock);
        isOver = true;
    }
    news.notify_all();
    writer.join();
}

std::optional<std::string> LocalSaves::Read(std::string_view key) {
    const auto found = texts.find(key);
    return found == texts.end() ? std::nullopt : std::optional(found->second);
}

void LocalSaves::Write(std::string_view key, std::string_view text) {
    if (const auto now = texts.find(key); now != texts.end() && now->second == text)
        return;
    texts.insert_or_assign(std::string(key), std::string(text));
    changes.insert_or_assign(std::string(key), std::string(text));
}

void LocalSaves::Remove(std::string_view key) {
    if (const auto now = texts.find(key); now != texts.end()) {
        texts.erase(now);
        changes.insert_or_assign(std::string(key), std::nullopt);
    }
}

std::vector<std::string> LocalSaves::Keys(std::string_view prefix) {
    std::vector<std::string> keys;
    for (auto text = texts.lower_bound(prefix);
         text != texts.end() && text->first.starts_with(prefix); ++text)
        keys.push_back(text->first);
    return keys;
}

SaveStore::Fate LocalSaves::FateOf(std::uint64_t asked) {
    const std::lock_guard guard(lock);
    if (asked <= keptFrame)
        return Fate::KEPT;
    return isRefused ? Fate::REFUSED : Fate::WAITS;
}

void LocalSaves::RunFrame() {
    {
        const std::lock_guard guard(lock);
        lastFrame = frame++;
        if (changes.empty()) {
            if (toWrite.empty() && !isWriting)
                keptFrame = lastFrame;
            return;
        }
        for (auto& [key, text] : changes)
            toWrite.insert_or_assign(key, std::move(text));
        changes.clear();
        isRefused = false; // what was refused is tried again with it
    }
    news.notify_all();
}

void LocalSaves::Finish() {
    RunFrame();
    std::unique_lock guard(lock);
    isRefused = false; // tries again: there may be room by now
    news.notify_all();
    news.wait(guard, [this] { return (toWrite.empty() || isRefused) && !isWriting; });
}

void LocalSaves::WriteFrames() {
    std::unique_lock guard(lock);
    while (true) {
        news.wait(guard, [this] { return isOver || (!toWrite.empty() && !isRefused); });
        if (toWrite.empty() || isRefused)
            return;
        Changes batch = std::exchange(toWrite, {});
        const std::uint64_t last = lastFrame;
        isWriting = true;
        guard.unlock();
        ErrorPtr failure;
        try {
            WriteDown(batch);
        } catch (const Error& error) {
            failure = error.Share();
        }
        guard.lock();
        isWriting = false;
        if (failure) {
            Log::Warning("LocalSaves::WriteFrames - not kept yet: " + failure->FullText());
            isRefused = true;
            toWrite.merge(batch); // newer changes win
        } else {
            keptFrame = toWrite.empty() ? lastFrame : last;
        }
        news.notify_all();
    }
}

void LocalSaves::WriteDown(const Changes& batch) {
    if (!database)
        Open();
    database->Begin();
    try {
        for (const auto& [key, text] : batch)
            if (text)
                database->Change("INSERT OR REPLACE INTO saves VALUES (?, ?)", {key, *text});
            else
                database->Change("DELETE FROM saves WHERE key = ?", {key});
        database->Commit();
    } catch (...) {
        database->Rollback();
        throw;
    }
}

} // namespace Kwy
