#include "data/DynamicData.h"

#include "base/Errors.h"
#include "data/GameDataManager.h"

#include <array>

namespace Kwy {

namespace {

using Places = std::array<void (*)(), std::size_t(DynamicData::COUNT)>;

Places& AllPlaces() {
    static Places places{};
    return places;
}

} // namespace

bool TakeDynamicDataPlace(DynamicData place, void (*load)()) {
    auto& taken = AllPlaces()[std::size_t(place)];
    ASSERT(!taken, "two features want the same place among the dynamic data");
    taken = load;
    return true;
}

void GameDataManager::LoadDynamicData() {
    if (isDynamicDataLoaded)
        return;
    isDynamicDataLoaded = true;
    DynamicDataLoadedCorrectly = false;
    playerIs = Built::PARTLY;
    try {
        for (std::size_t place = 0; place < AllPlaces().size(); ++place) {
            if (DynamicData(place) == DynamicData::SAVES) {
                DynamicDataLoadedCorrectly = true;
                playerIs = Built::WHOLE;
            }
            if (const auto load = AllPlaces()[place])
                load();
        }
    } catch (...) {
        isDynamicDataLoaded = false;
        playerIs = Built::BROKEN;
        throw;
    }
}

} // namespace Kwy
