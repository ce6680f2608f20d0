#include "player/LocalRecords.h"

#include "engine/Phone.h"
#include "player/PlayerProfile.h"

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

} // namespace Kwy::SaveHelper
