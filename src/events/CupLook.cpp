#include "events/CupLook.h"

#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "events/CompetitionEventData.h"
#include "events/SpecialEvents.h"
#include "menu/KWYScreenManager.h"

namespace Kwy {

CupLook::Kind CupLook::KindOf(std::int64_t etapeId) {
    const EtapePtr stage = SpecialEvents::FindStage(etapeId);
    switch (stage ? stage->SubType : EtapeSubType::NORMAL_FLAT) {
    case EtapeSubType::NORMAL_MOUNTAIN:
        return {EtapeSubType::NORMAL_MOUNTAIN, CyclistType::CLIMBER, {}};
    case EtapeSubType::NORMAL_BUMPY:
        return {EtapeSubType::NORMAL_BUMPY, CyclistType::BAROUDEUR, {}};
    default:
        return {EtapeSubType::NORMAL_FLAT, CyclistType::SPRINTER, CyclistType::ROULEUR};
    }
}

DateTime CupLook::RewardsTime(const CompetitionEventData& cup) {
    constexpr double MINUTES = 15;
    return cup.StaticData()->EndTime + TimeSpan::FromMinutes(MINUTES);
}

std::string CupLook::RewardsTitle() {
    return UpperCase(Localized("ID_REWARDS_TITLE")) + " " +
           UpperCase(Localized("ID_LEAGUE_GROUP_TOP_REWARDS_TIMER"));
}

void CupLook::OpenScreen(bool secondSlot) {
    MultiplayerStateData& state = GameDataManager::Instance().MultiplayerStateData();
    state.IsPlayingCompetitionEventSecondSlot = secondSlot;
    if (const auto menu = KWYScreenManager::Instance())
        menu->GoTo(KWYScreenManager::SpecialEventsScreen);
}

} // namespace Kwy
