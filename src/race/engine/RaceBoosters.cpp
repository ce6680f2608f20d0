#include "race/engine/RaceBoosters.h"

#include "base/Find.h"
#include "race/engine/Race.h"

#include <algorithm>

namespace Kwy {

namespace {

const BoosterStaticData* DataOf(const Race& race, BoosterType type) {
    return FindBy(*race.Setup.Tables.BoostersDataList, &BoosterStaticData::Type, type);
}

} // namespace

RaceBoosters::RaceBoosters(Race& race) : race(race) {
    for (std::size_t i = 0; i < slots.size(); ++i) {
        slots[i].type = race.Setup.Boosters[i];
        slots[i].isUsed = slots[i].type == BoosterType::NONE;
    }
}

const RaceBoosters::Slot* RaceBoosters::Find(BoosterType type) const {
    return FindBy(slots, &Slot::type, type);
}

// Once all his riders are in, it would help nobody.
bool RaceBoosters::IsAvailable(BoosterType type) const {
    const Slot* slot = Find(type);
    return slot && !slot->isUsed &&
           std::ranges::any_of(race.PlayerCyclists,
                               [](const Cyclist* cyclist) { return !cyclist->Finished; });
}

float RaceBoosters::Start(BoosterType type) {
    if (!IsAvailable(type))
        return 0;
    Slot& slot = *FindBy(slots, &Slot::type, type);
    const BoosterStaticData* data = DataOf(race, type);
    slot.isUsed = true;
    slot.timer = data ? data->GameEffectTime : 0;
    slot.target = FindTarget(type);
    longest = std::max(longest, slot.timer);
    race.Events().BoosterStarted(type);
    return slot.timer;
}

// The first of the player's riders in sight, or the first rival in the peloton, who still rides. A
// rider who has finished may be far ahead of all others.
Cyclist* RaceBoosters::FindTarget(BoosterType type) const {
    switch (type) {
    case BoosterType::BOOSTER_TYPE_1_CANNONBALL:
    case BoosterType::BOOSTER_TYPE_4_DANCER:
    case BoosterType::BOOSTER_TYPE_5_SHARK:
        for (Cyclist* cyclist : race.PlayerCyclists)
            if (!cyclist->Finished &&
                (race.CameraFollowedCyclist->Finished || !cyclist->IsNotInMainPlayerGroup()))
                return cyclist;
        return nullptr;
    case BoosterType::BOOSTER_TYPE_9_ALLIES:
        for (Cyclist* cyclist : race.Peloton->Cyclists)
            if (!cyclist->Finished && !cyclist->IsPlayerCyclist)
                return cyclist;
        return nullptr;
    default:
        return nullptr;
    }
}

bool RaceBoosters::IsOngoing(BoosterType type) const {
    return IsAnyOngoing() && std::ranges::any_of(slots, [&](const Slot& slot) {
               return slot.type == type && slot.timer > 0;
           });
}

float RaceBoosters::SecondsLeft(BoosterType type) const {
    const Slot* slot = Find(type);
    return slot ? std::max(0.0f, slot->timer) : 0;
}

float RaceBoosters::Modifier(BoosterType type) const {
    const BoosterStaticData* data = DataOf(race, type);
    return data ? data->GameEffectModifier : 1;
}

Cyclist* RaceBoosters::TargetCyclist(BoosterType type) const {
    const Slot* slot = Find(type);
    return slot ? slot->target : nullptr;
}

void RaceBoosters::Update(float seconds) {
    for (Slot& slot : slots)
        slot.timer -= seconds;
    longest -= seconds;
}

} // namespace Kwy
