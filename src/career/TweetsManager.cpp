#include "career/TweetsManager.h"

#include "base/Texts.h"
#include "career/CareerStateData.h"
#include "career/CareerTweetModal.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/RiderTables.h"
#include "engine/Painter.h"
#include "player/PlayerProfile.h"
#include "runtime/RunningLesson.h"
#include "ui/ModalManager.h"

#include <vector>

namespace Kwy {

void TweetsManager::DisplayTweetMessages(const EtapeDataPtr& stage) {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    SetFlags(stage);
    const CareerTweetData* first = SelectFirstTweet();
    const auto popup = ModalManager::Find<CareerTweetModal>();
    if (first && popup)
        popup->Setup(first, SelectSecondTweet(*first));
}

void TweetsManager::SetFlags(const EtapeDataPtr& stage) {
    const CareerStateData& career = Career();
    const CompetitionStatePtr race =
        stage ? stage->CompetitionStateDataReference.lock() : career.GetCurrentCompetition();
    const EtapeObjectivesPtr record =
        race->FindObjectives(stage ? stage->StaticData->EtapeId : career.SelectedEtapeId);
    playerWonLastStage = career.PlayerWonLastStage;
    playerAlmostLostLastStage = career.PlayerAlmostLostLastStage;
    playerAlmostWonLastStage = career.PlayerAlmostWonLastStage;
    lastStageType = career.LastStageWasFlat ? StageTypeFinished::FLAT : StageTypeFinished::MOUNTAIN;
    lastStageObjectiveAchieved = record && record->GetAchievedStarsAllTime() > 0;
    const bool isOver = race->StageObjectives.back()->GetAchievedStarsAllTime() > 0;
    const auto finished = [&](int id) {
        return isOver && race->StaticData->CompetitionId == id ? CompetitionFinished::YES
                                                               : CompetitionFinished::NO;
    };
    firstCompetitionFinished =
        race->SeasonNumber == 1 ? finished(Globals::FIRST_COMPETITION_ID) : CompetitionFinished::NO;
    kwyCompetitionFinished = finished(Globals::VELMARRE_COMPEITITION_ID);
    ostranaCompetitionFinished = finished(Globals::OSTRANA_COMPEITITION_ID);
    closestEnemyTeam = career.ClosestEnemyTeam;
    playerTeamName = PlayerProfile::Instance().UniqueTeamName();
    competitionName = race->StaticData->Name;
}

static const CareerTweetData* ChooseTweet(TweetsManager& manager, Random& random,
                                          const CareerTweetData* firstTweet) {
    std::vector<const CareerTweetData*> fitting;
    for (const CareerTweetData& tweet : GameDataManager::Instance().TweetsStaticDataList)
        if (manager.IsTweetAvailable(tweet, firstTweet))
            fitting.push_back(&tweet);
    return fitting.empty() ? nullptr : random.Choice(fitting);
}

const CareerTweetData* TweetsManager::SelectFirstTweet() {
    return ChooseTweet(*this, random, nullptr);
}

const CareerTweetData* TweetsManager::SelectSecondTweet(const CareerTweetData& firstTweet) {
    return ChooseTweet(*this, random, &firstTweet);
}

bool TweetsManager::IsTweetAvailable(const CareerTweetData& tweet,
                                     const CareerTweetData* firstTweet) {
    if (tweet.availableAuthors.empty())
        return false; // a message needs an author
    if (!firstTweet)
        return FitsAsFirst(tweet);
    return FitsAsSecond(tweet, firstTweet) && tweet.displayedAsSecondTweet &&
           tweet.probabilityOfDisplaying >= random.Between(0, 99);
}

static bool IsAboutARace(const CareerTweetData& tweet) {
    constexpr int YES = int(TweetsManager::CompetitionFinished::YES);
    return tweet.firstCompetitionFinished == YES || tweet.kwyCompetitionFinished == YES ||
           tweet.ostranaCompetitionFinished == YES;
}

// A condition that is 0 means that this must not have happened.
bool TweetsManager::FitsAsFirst(const CareerTweetData& tweet) const {
    if (tweet.stageObjReachedRequired != lastStageObjectiveAchieved ||
        tweet.stageWonRequired != playerWonLastStage || IsAboutARace(tweet))
        return false;
    const bool wasClose = tweet.stageAlmostLost || tweet.stageAlmostWon;
    if (tweet.stageObjReachedRequired && !wasClose)
        return true;
    return tweet.stageAlmostLost == playerAlmostLostLastStage &&
           tweet.stageAlmostWon == playerAlmostWonLastStage &&
           StageTypeFinished(tweet.stageTypeFinished) == StageTypeFinished::NO_MATTER;
}

bool TweetsManager::FitsAsSecond(const CareerTweetData& tweet,
                                 const CareerTweetData* firstTweet) const {
    constexpr CompetitionFinished YES = CompetitionFinished::YES;
    if (firstCompetitionFinished == YES || kwyCompetitionFinished == YES ||
        ostranaCompetitionFinished == YES)
        return IsAboutARace(tweet) &&
               (tweet.firstCompetitionFinished == int(firstCompetitionFinished) ||
                tweet.kwyCompetitionFinished == int(kwyCompetitionFinished) ||
                tweet.ostranaCompetitionFinished == int(ostranaCompetitionFinished));
    const bool isGeneric =
        !IsAboutARace(tweet) && tweet.stageWonRequired == playerWonLastStage &&
        tweet.stageAlmostLost == playerAlmostLostLastStage && &tweet != firstTweet &&
        tweet.stageAlmostWon == playerAlmostWonLastStage &&
        StageTypeFinished(tweet.stageTypeFinished) == StageTypeFinished::NO_MATTER;
    return isGeneric || (tweet.stageObjReachedRequired == lastStageObjectiveAchieved &&
                         tweet.stageWonRequired == playerWonLastStage &&
                         StageTypeFinished(tweet.stageTypeFinished) == lastStageType);
}

// --- The texts

std::string TweetsManager::GetTweetAuthor(const CareerTweetData& tweet) {
    const std::string& author = random.Choice(tweet.availableAuthors);
    if (author == "{1}")
        return closestEnemyTeam;
    if (author != "{2}")
        return author;
    std::vector<std::string> stars;
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (rider->AvailableInShop && rider->LeagueLevel >= LeagueCategory::GOLD)
            stars.push_back(rider->Name);
    return stars.empty() ? closestEnemyTeam : random.Choice(stars);
}

std::string TweetsManager::GetTweetMessage(const CareerTweetData& tweet) const {
    const auto marked = [](const std::string& name) {
        return "<color=#58C1FF>" + EscapeMarkup(name) + "</color>";
    };
    return Format(Localized(tweet.messageLocId),
                  {marked("@" + playerTeamName), marked("@" + closestEnemyTeam),
                   marked("#Velmarre"), marked("#Ostrana")});
}

std::string TweetsManager::GetFormatedHashtags(const std::string& author) const {
    const auto tag = [](const std::string& name) {
        return "#" + EscapeMarkup(ReplaceAll(name, " ", ""));
    };
    return "<color=#00A0FF><size=30>" + tag(author) + " " + tag(competitionName) +
           "</size></color>";
}

} // namespace Kwy
