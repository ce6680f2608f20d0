#include "player/LocalRecords.h"

#include "engine/Phone.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"

namespace Kwy::SaveHelper {

namespace {

std::string KeyOfPlayer(std::string_view key) {
    const Profile* profile = PlayerProfile::Instance().GetProfile();
    return std::string(key) + "_" + (profile ? profile->Id.value_or("") : "");
}

std::string KeyOfTimestamp(std::string_view key) {
    return KeyOfPlayer(key) + ".timestamp";
}

} // namespace

void SaveData(std::string_view key, std::string_view value) {
    Phone::Current().saves->Write(KeyOfPlayer(key), value);
}

void SaveTimestamp(std::string_view key, std::string_view value) {
    Phone::Current().saves->Write(KeyOfTimestamp(key), value);
}

bool HasSavedData(std::string_view key) {
    return Phone::Current().saves->Has(KeyOfPlayer(key));
}

std::optional<std::string> LoadData(std::string_view key) {
    return Phone::Current().saves->Read(KeyOfPlayer(key));
}

std::optional<std::string> LoadTimestamp(std::string_view key) {
    return Phone::Current().saves->Read(KeyOfTimestamp(key));
}

Task DiskAnswers() {
    SaveStore& saves = *Phone::Current().saves;
    const std::uint64_t frame = saves.Frame();
    co_await Until([&saves, frame] { return saves.FateOf(frame) != SaveStore::Fate::WAITS; });
}

TaskOf<bool> SaveSurely(std::string tag) {
    PlayerProfile::Instance().SaveRecord(tag, PlayerProfile::Push::NOW);
    SaveStore& saves = *Phone::Current().saves;
    const std::uint64_t frame = saves.Frame();
    co_await DiskAnswers();
    if (saves.FateOf(frame) == SaveStore::Fate::KEPT)
        co_return true;
    // Saved again, now that the disk is known to be full: then more is sent to the backend.
    Answer<> pushed;
    PlayerProfile::Instance().SaveRecord(tag, PlayerProfile::Push::NOW, pushed, pushed);
    try {
        co_await pushed;
        co_return true;
    } catch (const FailedAnswer&) {
        co_return false;
    }
}

} // namespace Kwy::SaveHelper
