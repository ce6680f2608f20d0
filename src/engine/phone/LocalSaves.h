#pragma once

#include "base/Database.h"
#include "engine/Phone.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

namespace Kwy {

// All saves in one file. They are read once and then answered from memory; a thread of its own
// writes what each frame has changed, as one transaction, so that no frame waits for the disk.
class LocalSaves : public SaveStore {
public:
    explicit LocalSaves(const std::string& path);
    ~LocalSaves() override;

    std::optional<std::string> Read(std::string_view key) override;
    void Write(std::string_view key, std::string_view text) override;
    bool Has(std::string_view key) override { return texts.contains(key); }
    void Remove(std::string_view key) override;
    std::vector<std::string> Keys(std::string_view prefix) override;

    std::uint64_t Frame() override { return frame; }
    Fate FateOf(std::uint64_t asked) override;
    void RunFrame() override;
    void Finish() override;

private:
    using Changes = std::map<std::string, std::optional<std::string>>; // none: removed

    void Open();
    void WriteFrames();                   // the thread
    void WriteDown(const Changes& batch); // throws where the disk refuses

    const std::string file;
    std::unique_ptr<Database> database; // none while it cannot be opened: all stays in memory
    std::map<std::string, std::string, std::less<>> texts;
    Changes changes; // of this frame
    std::uint64_t frame = 1;

    std::mutex lock; // of all below
    std::condition_variable news;
    Changes toWrite; // of the frames up to `lastFrame`
    std::uint64_t lastFrame = 0, keptFrame = 0;
    bool isRefused = false, isWriting = false, isOver = false;
    std::thread writer;
};

} // namespace Kwy
