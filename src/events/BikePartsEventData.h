#pragma once

#include "data/EventTables.h"
#include "multiplayer/EventRecordOf.h"

#include <string>
#include <vector>

namespace Kwy {

// The player's part in a workshop: a row of stages, each ridden until it is won, then the next. All
// races bring points, and when it ends they win him parts for his bikes.
class BikePartsEventData : public EventRecordOf<BikePartsEventStaticData> {
public:
    int CurrentScore = 0;
    int PreviousScore = 0; // before the last race, for the bars that grow. Not saved
    int NumberOfTries = 0;
    int NumberOfWins = 0; // also how many stages lie behind him

    void Init(const BikePartsEventStaticData* row) override;
    void AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints);
    const BikePartsEventsStageConfigStaticData* NextStage() const; // none without its event

    const BikePartsRewardStaticData* GetWonRewards() const; // none below the first tier
    bool WonAnyReward() const;
    // Draws and owes what he has won, and gives up the record in the same frame. Answers false
    // while it waits for the backend: asking again joins the same payment. A popup follows it.
    static constexpr const char* REWARD_SOURCE = "BikePartsEvent";
    void ClaimEventRewardsAndFinish(Callback<void(bool)> callback);
    void SendEventAnalytics(const std::string& wonPackId, int softReward, int hardReward) const;

    bool EndsUnclaimed() override;
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<BikePartsEventStaticData>& Rows() const override;
};

} // namespace Kwy
