#include "events/CupLook.h"

#include "base/Texts.h"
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

std::string CupLook::StageName(const CompetitionEventStaticData& stage) {
    return Localized("ID_ETAPE_DETAILS_STAGE") + " " + std::to_string(stage.StageEventParam);
}

std::string CupLook::RewardsTitle() {
    return UpperCase(Localized("ID_REWARDS_TITLE")) + " " +
           UpperCase(Localized("ID_LEAGUE_GROUP_TOP_REWARDS_TIMER"));
}

void CupLook::ShowLogo(const Ref<Image>& logo, const CompetitionEventStaticData& event,
                       const Ref<Object>& iconInsteadOfLogo) {
    const char* name = "";
    if (event.ShowLogo && event.Type == CompetitionType::VELMARRE_RULES_COMPETITION)
        name = "Velmarre_logo.svg";
    else if (event.ShowLogo && event.Type == CompetitionType::OSTRANA_RULES_COMPETITION)
        name = "ostrana_big_logo";
    SpecialEvents::ShowLogo(logo, name, "login-scene-generic-assets", iconInsteadOfLogo);
}

std::string CupLook::NameOfMainReward(const CompetitionEventStaticData& event) {
    return Localized(event.RewardsHighlightType == 0   ? "ID_SHOP_SOFT_CURRENCY"
                     : event.RewardsHighlightType == 1 ? "ID_SHOP_HARD_CURRENCY"
                                                       : "ID_BUY_SHOP_REWARD_BIKEPARTS");
}

void CupLook::OpenScreen(bool secondSlot) {
    MultiplayerStateData& state = MultiplayerState();
    state.IsPlayingCompetitionEventSecondSlot = secondSlot;
    if (const auto menu = KWYScreenManager::Instance())
        menu->GoTo(KWYScreenManager::SpecialEventsScreen);
}

} // namespace Kwy
