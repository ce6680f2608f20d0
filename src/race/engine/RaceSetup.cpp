#include "race/engine/RaceSetup.h"

#include "data/CareerTables.h"

namespace Kwy {

const CyclistStaticData* FindRiderTemplate(const RaceSetup& setup, CyclistType type) {
    const LeagueCategory rarity = setup.Etape->GetBikePartsRarity(setup.Season);
    for (const CyclistPtr& rider : *setup.Tables.BasicCyclistsTemplates)
        if (rider->LeagueLevel == rarity && rider->Type == type)
            return rider.get();
    return nullptr;
}

} // namespace Kwy
