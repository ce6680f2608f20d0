#include "backend/model/Resources.h"
#include "base/Log.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "online/OrbituneManager.h"

#include <algorithm>

// Whether there are clubs at all: the backend may switch them off, and without an answer there are.
namespace Kwy {

DYNAMIC_DATA(CLUB_SETTINGS) {
    GameDataManager& data = GameDataManager::Instance();
    const auto isSwitchedOff = [](const Entities::Setting& setting) {
        return setting.Label == "CLUB_SETTING_KWY_CLUBS_ENABLED" && setting.Content &&
               setting.Content->Data && setting.Content->Data->IntOr(1) == 0;
    };
    OrbituneManager::Instance().GetClubSettings(
        data.Bind([&data, isSwitchedOff](std::vector<Entities::Setting> settings) {
            data.ClubsEnabled = std::ranges::none_of(settings, isSwitchedOff);
            if (!data.ClubsEnabled)
                Log::Warning("Clubs disabled!");
        }),
        data.Bind([&data] { data.ClubsEnabled = true; }));
}

} // namespace Kwy
