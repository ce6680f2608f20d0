#include "race/view/InGameObjectives.h"

#include "data/RankingRules.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "race/engine/Race.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(InGameObjectives);

void InGameObjectives::Wire(Wiring& w) {
    WIRE(Icon, background, CurrentValue, GreenBackground, currentHighlight, tutorialGlow,
         sprintColor, mountainColor, timeColor, ostranaSprintColor, ostranaMountainColor,
         ostranaTimeColor);
}

static const EtapeObjectiveTierStaticData& TierOf(const Race& race, int tier) {
    return race.Map.StaticData->ObjectivesStaticData.Objectives[std::size_t(tier)];
}

void InGameObjectives::Build(const Race& race, int tier) {
    objectiveTier = tier;
    const EtapeObjectiveTierStaticData& wish = TierOf(race, tier);
    const bool isSprint = wish.BeTopX <= 0 && wish.SprintPointsToGather > 0;
    Icon->sprite = Picture::Named(wish.BeTopX > 0 ? "icons/trophy"
                                  : isSprint      ? "icons/sprint"
                                                  : "icons/mountain");
    const bool isOstrana = race.Setup.CompetitionType == CompetitionType::OSTRANA_RULES_COMPETITION;
    const Color &time = isOstrana ? ostranaTimeColor : timeColor,
                &sprint = isOstrana ? ostranaSprintColor : sprintColor,
                &mountain = isOstrana ? ostranaMountainColor : mountainColor;
    background->color = wish.BeTopX > 0 ? time : isSprint ? sprint : mountain;
    UpdateValues(race, 0, 0);
}

// The best place of the player's riders who are in; none yet: -1.
static int BestPlace(const Race& race) {
    const std::vector<int>& ranking = race.Map.EtapeGatesData.back().Ranking;
    for (std::size_t place = 0; place < ranking.size(); ++place)
        for (const Cyclist* rider : race.PlayerCyclists)
            if (rider->AssignedId == ranking[place])
                return int(place) + 1;
    return -1;
}

void InGameObjectives::UpdateValues(const Race& race, int sprintPoints, int mountainPoints) {
    const EtapeObjectiveTierStaticData& wish = TierOf(race, objectiveTier);
    const FoughtObjective fought = race.CurrentlyFoughtObjective;
    bool isMet = false, isFought = false;
    if (wish.BeTopX > 0) {
        const int place = BestPlace(race);
        isMet = place > 0 && place <= wish.BeTopX;
        isFought = fought == FoughtObjective::FINISH && place > wish.BeTopX;
        CurrentValue->text =
            fmt::format("{} / TOP {}", place < 0 ? "-" : fmt::format("TOP {}", place), wish.BeTopX);
    } else {
        const bool isSprint = wish.SprintPointsToGather > 0;
        const int target = isSprint ? wish.SprintPointsToGather : wish.MountainPointsToGather;
        const int value = isSprint ? sprintPoints : mountainPoints;
        isMet = value >= target;
        isFought = fought ==
                   (isSprint ? FoughtObjective::SPRINT_POINTS : FoughtObjective::MOUNTAIN_POINTS);
        CurrentValue->text = fmt::format("{} / {}", value, target);
    }
    GreenBackground->SetActive(isMet);
    currentHighlight->SetActive(isFought && !isMet && race.AutoplayOn());
}

void InGameObjectives::ShowTutorialGlow(bool show) {
    tutorialGlow->SetActive(show);
}

} // namespace Kwy
