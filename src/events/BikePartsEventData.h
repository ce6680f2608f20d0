#pragma once

#include "data/EventTables.h"
#include "multiplayer/EventRecordOf.h"

#include <string>
#include <vector>

namespace Kwy {

// The player's part in a workshop: a row of stages, each of which he rides until he has won it. All
// races bring points. At the end they win him parts for his bikes.
class BikePartsEventData : public EventRecordOf<BikePartsEventStaticData> {
public:
    int CurrentScore = 0;
    int PreviousScore = 0; // before the last race, for bars that grow; not saved
    int NumberOfTries = 0;
    int NumberOfWins = 0; // also the number of stages that he has passed

    void Init(const BikePartsEventStaticData* row) override;
    void AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints);
    const BikePartsEventsStageConfigStaticData* NextStage() const; // none if the event is unknown

    const BikePartsRewardStaticData* GetWonRewards() const; // none below the first tier
    bool WonAnyReward() const;
    // Draws what he has won, owes it, and removes the record in the same frame. Answers false if
    // the payment waits for the backend: another call joins the same payment. A popup shows what
    // has arrived.
    static constexpr const char* REWARD_SOURCE = "BikePartsEvent";
    void ClaimEventRewardsAndFinish(Callback<void(bool)> callback);
    void SendEventAnalytics(const std::string& wonPackId, int softReward, int hardReward) const;

    bool MayHaveWon() const override { return WonAnyReward(); }
    void ReportLoss() const override { SendEventAnalytics("", 0, 0); }
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<BikePartsEventStaticData>& Rows() const override;
};

} // namespace Kwy
