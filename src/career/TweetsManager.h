#pragma once

#include "base/Random.h"
#include "data/RaceTables.h"
#include "runtime/Singleton.h"

#include <memory>
#include <string>

namespace Kwy {

class EtapeData;

// Chooses what fans and rivals write after the last stage of a race: one message that fits its
// outcome, and perhaps a second one.
class TweetsManager : public Singleton<TweetsManager> {
public:
    enum class CompetitionFinished { NO_MATTER, YES, NO };
    enum class StageTypeFinished { NO_MATTER, MOUNTAIN, FLAT };

    // About that stage, whose outcome the career remembers; none: the selected one.
    void DisplayTweetMessages(const std::shared_ptr<EtapeData>& stage = nullptr);

    void SetFlags(const std::shared_ptr<EtapeData>& stage = nullptr);
    const CareerTweetData* SelectFirstTweet();
    const CareerTweetData* SelectSecondTweet(const CareerTweetData& firstTweet);
    bool IsTweetAvailable(const CareerTweetData& tweet, const CareerTweetData* firstTweet);

    std::string GetTweetAuthor(const CareerTweetData& tweet);
    std::string GetTweetMessage(const CareerTweetData& tweet) const;
    std::string GetFormatedHashtags(const std::string& author) const;

private:
    bool FitsAsFirst(const CareerTweetData& tweet) const;
    bool FitsAsSecond(const CareerTweetData& tweet, const CareerTweetData* firstTweet) const;

    bool playerWonLastStage = false, playerAlmostLostLastStage = false,
         playerAlmostWonLastStage = false, lastStageObjectiveAchieved = false;
    CompetitionFinished firstCompetitionFinished = CompetitionFinished::NO,
                        kwyCompetitionFinished = CompetitionFinished::NO,
                        ostranaCompetitionFinished = CompetitionFinished::NO;
    StageTypeFinished lastStageType = StageTypeFinished::FLAT;
    std::string closestEnemyTeam, playerTeamName, competitionName;
    Random random;
};

} // namespace Kwy
