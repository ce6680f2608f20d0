#include "career/SingleObjectiveController.h"

#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(SingleObjectiveController);

namespace {

constexpr int NO_RESULT = -1;

struct Wish {
    std::string icon, text;
    int target = 0, current = 0;
    bool isRank = false;
};

// A tier may have several goals; the first one is shown.
Wish FirstWish(const EtapeObjectiveTierStaticData& tier, const EtapeObjectivesData& record,
               bool lastRun) {
    if (tier.BeTopX >= 1) {
        const int rank = lastRun ? record.BeTopXRank_LastRun : record.BeTopXRank;
        const std::string text = Localized("OBJECTIVE_BE_TOP_X_PARTICULAR_AMOUNT_OF_TIMES");
        return {"2", ReplaceAll(text, "{1}", NumberText(tier.BeTopX)), tier.BeTopX,
                rank < 1 ? NO_RESULT : rank, true};
    }
    if (tier.SprintPointsToGather >= 1)
        return {
            "4",
            Localized("OBJECTIVE_GATHER_X_SPRINT_POINTS", {NumberText(tier.SprintPointsToGather)}),
            tier.SprintPointsToGather,
            lastRun ? record.SprintPointsGathered_LastRun : record.SprintPointsGathered};
    if (tier.MountainPointsToGather >= 1)
        return {"5",
                Localized("OBJECTIVE_GATHER_X_MOUNTAIN_POINTS",
                          {NumberText(tier.MountainPointsToGather)}),
                tier.MountainPointsToGather,
                lastRun ? record.MountainPointsGathered_LastRun : record.MountainPointsGathered};
    return {};
}

} // namespace

void SingleObjectiveController::Wire(Wiring& w) {
    WIRE(currentValue);
    WIRE_OPTIONAL(nextValue);
    WIRE(description);
    WIRE_OPTIONAL(check, cross);
    WIRE(ObjectiveImage, doneColor, openColor);
}

bool SingleObjectiveController::IsDone(bool rankObjective, int current, int target) {
    return rankObjective ? current > 0 && current <= target : current >= target;
}

bool SingleObjectiveController::drawStageObjective(const EtapeObjectivesStaticData& objectives,
                                                   const EtapeObjectivesData& record,
                                                   CompetitionType competitionType, int tier,
                                                   bool lastRun) {
    if (objectives.Objectives.empty())
        return false;
    const std::size_t place =
        tier == -1 ? std::size_t(EtapeObjectiveTier::STARS_3) : std::size_t(tier);
    const EtapeObjectiveTierStaticData& star =
        objectives.Objectives[std::min(place, objectives.Objectives.size() - 1)];
    const Wish wish = FirstWish(star, record, lastRun);
    // The player keeps a star even if a newer table asks for more.
    const bool isDone = IsDone(wish.isRank, wish.current, wish.target) ||
                        (!lastRun && record.IsStarAchieved(star.StarNumber));
    description->text = wish.text;
    if (!wish.icon.empty())
        SpriteLoader::LoadSprite(ObjectiveImage,
                                 competitionType == CompetitionType::OSTRANA_RULES_COMPETITION
                                     ? "objectives-icons-ostrana"
                                     : "objectives-icons-kwy",
                                 wish.icon);
    // A rank as high as this means that nobody of the team has finished.
    const bool hasResult = wish.current >= 0 && wish.current < 1'000'000;
    const std::string prefix = wish.isRank ? "TOP " : "";
    const std::string current = hasResult ? prefix + NumberText(wish.current) : "-";
    const std::string target = "/ " + prefix + NumberText(wish.target);
    currentValue->text = nextValue ? current : current + " " + target;
    if (nextValue)
        nextValue->text = target;
    currentValue->color = isDone ? doneColor : openColor;
    if (check)
        check->SetActive(isDone);
    if (cross)
        cross->SetActive(!isDone);
    return isDone;
}

} // namespace Kwy
