#include "career/CareerProgressTransition2019.h"

#include "backend/client/Criteria.h"
#include "backend/model/Relation.h"
#include "base/Sorting.h"
#include "career/CareerStateData.h"
#include "engine/App.h"
#include "online/OrbituneRelationRequests.h"
#include "online/PlayerSide.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "runtime/Helpers.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr int MOST_STAGES = 50;

static Value ParseOrNone(const std::string& text) {
    try {
        return ParseJson(text);
    } catch (const Error&) {
        return {};
    }
}

// --- Reading the old career

int CareerProgressTransition2019::StagesRidden(const Value& oldResults) {
    const Value results = oldResults.IsText() ? ParseOrNone(oldResults.Text()) : Value(oldResults);
    int lastPlayed = -1;
    for (int stage = 0; stage < MOST_STAGES && results.IsObject(); ++stage) {
        const Value& entry = results[fmt::format("S{}", stage)];
        if (entry.IsNone() || (entry.IsText() && entry.Text().empty()))
            break;
        const bool wasRidden = entry.IsText() ? !ParseOrNone(entry.Text()).IsNone()
                                              : entry.IsObject() && entry.Size() > 0;
        if (wasRidden)
            lastPlayed = stage + 1;
    }
    return lastPlayed;
}

static Task Convert(std::string relationId, int competitionId) {
    const auto criteria = std::make_shared<Larkvane::Orbitune::Criteria>();
    criteria->SetPropertyFilter("owner_profile_id", PlayerSide::ProfileId());
    criteria->SetPropertyFilter("tag", fmt::format("LVL3_{}", competitionId));
    Helpers::ShowWaitingPopup(true);
    int stages = -1;
    try {
        Answer<std::vector<OrbituneRelationRequests::Relation>> answer;
        OrbituneRelationRequests::GetRelationElements(relationId, answer, answer, criteria);
        auto elements = co_await answer;
        const auto property = [](const auto& element, const char* name) {
            return element.Properties ? (*element.Properties)[name] : Value();
        };
        SortBy(
            elements,
            [&property](const auto& element) {
                return Helpers::StringToDateTime(property(element, "timestamp").TextOr(""));
            },
            true);
        if (!elements.empty())
            stages = CareerProgressTransition2019::StagesRidden(property(elements[0], "jsonAD"));
    } catch (const FailedAnswer&) {
        // Without the old results only the races before this one count as won.
    }
    CareerProgressTransition2019::Finalize(competitionId, stages);
}

void CareerProgressTransition2019::CheckCareerProgressTransition() {
    const PlayerProfile& profile = PlayerProfile::Instance();
    if (profile.GetPropertyAsInt(CAREER_PROGRESS_TRANSITION_DONE_KEY) != 0)
        return;
    const auto progress = profile.GetPropertyAsString(CAREER_PROGRESS_FIELD_NAME);
    const Value relation = progress ? ParseOrNone(*progress) : Value();
    if (relation.IsObject() && relation["CRelId"].IsText())
        App::Current().Runner().Start(
            Convert(relation["CRelId"].Text(),
                    profile.GetPropertyAsInt(CAREER_PROGRESS_KEY, Globals::FIRST_COMPETITION_ID)));
}

// --- Writing the new one

void CareerProgressTransition2019::Set3StarsFor(EtapeObjectivesData& objectivesData) {
    int rank = 0, sprint = 0, mountain = 0;
    for (const EtapeObjectiveTierStaticData& tier :
         objectivesData.EtapeDataReference->StaticData->ObjectivesStaticData.Objectives) {
        if (tier.StarNumber < 1)
            continue;
        if (tier.BeTopX > 0)
            rank = rank < 1 ? tier.BeTopX : std::min(rank, tier.BeTopX);
        sprint = std::max(sprint, tier.SprintPointsToGather);
        mountain = std::max(mountain, tier.MountainPointsToGather);
    }
    objectivesData.UpdateObjectives(rank, sprint, mountain);
}

static void WinStages(CompetitionStateData& race, int count) {
    for (int stage = 0; stage < std::min(count, int(race.StageObjectives.size())); ++stage)
        CareerProgressTransition2019::Set3StarsFor(*race.StageObjectives[std::size_t(stage)]);
    race.SaveDynamicData({}, false);
}

// All of it is written in one frame, so that one push saves it together.
void CareerProgressTransition2019::Finalize(int competitionId, int give3StarsUntilStageNumber) {
    PlayerProfile& profile = PlayerProfile::Instance();
    CareerStateData& career = Career();
    const int oldSeason = profile.GetPropertyAsInt(CAREER_SEASON_KEY, 1);
    const CompetitionPtr oldRace = career.FindCompetitionStaticData(competitionId);
    for (int season = 1; season <= std::min(oldSeason, Globals::SEASONS_COUNT); ++season)
        for (const CompetitionStatePtr& race :
             career.CompetitionStateDataList[std::size_t(season - 1)]) {
            const bool isBefore =
                season < oldSeason || (oldRace && race->StaticData->Order < oldRace->Order);
            if (!race->StaticData->IsActive || !isBefore)
                continue;
            race->RewardsClaimed = true;
            WinStages(*race, int(race->StageObjectives.size()));
        }
    if (const CompetitionStatePtr race = career.GetCompetition(oldSeason, competitionId))
        WinStages(*race, give3StarsUntilStageNumber);
    career.SelectedSeason = career.GetLastUnlockedCompetition()->SeasonNumber;
    profile.SetProperty(CAREER_PROGRESS_TRANSITION_DONE_KEY, 1);

    Helpers::ShowWaitingPopup(true);
    profile.UpdateProfile(PlayerProfile::Push::NOW,
                          profile.Bind([] { Helpers::ShowWaitingPopup(false); }),
                          profile.Bind([](ErrorPtr) { Helpers::ShowWaitingPopup(false); }));
}

} // namespace Kwy
