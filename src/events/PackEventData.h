#pragma once

#include "data/EventTables.h"
#include "data/InventoryItem.h"
#include "multiplayer/EventRecordOf.h"

#include <memory>
#include <vector>

namespace Kwy {

// The player's part in a hunt: one stage, ridden as often as he likes. Each race brings points, and
// when the hunt ends they win him one of its four packs.
class PackEventData : public EventRecordOf<PackEventStaticData> {
public:
    int CurrentScore = 0, NumberOfTries = 0;
    // In the order of their arrival, until he has seen them, and what he has won there. Not saved.
    std::vector<EventOutcome::TeamPlace> LastRaceTeams;
    int LastRacePoints = 0;

    void Init(const PackEventStaticData* row) override;
    void AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints);

    // None for too few points, or when the catalogue lacks the pack.
    std::shared_ptr<const ShopPackItem> GetWonPack() const;
    // Owes him that pack and gives up the record in the same frame. Answers false while it waits
    // for the backend: asking again joins the same payment.
    void ClaimPackEventsRewardsAndFinish(Callback<void(bool)> callback);
    void SendEventAnalytics(const ShopPackItem* wonPack) const;

    bool EndsUnclaimed() override;
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<PackEventStaticData>& Rows() const override;
};

} // namespace Kwy
