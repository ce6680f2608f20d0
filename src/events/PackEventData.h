#pragma once

#include "data/EventTables.h"
#include "data/InventoryItem.h"
#include "multiplayer/EventRecordOf.h"
#include "multiplayer/MultiplayerMode.h"

#include <memory>
#include <vector>

namespace Kwy {

// The player's part in a hunt: one stage, which he may ride as often as he likes. Each race brings
// points. At the end they win him one of four packs.
class PackEventData : public EventRecordOf<PackEventStaticData> {
public:
    int CurrentScore = 0, NumberOfTries = 0;
    // The teams of the last race in the order of their finish, until he has seen them, and his
    // points there. Not saved.
    std::vector<EventOutcome::TeamPlace> LastRaceTeams;
    int LastRacePoints = 0;

    void Init(const PackEventStaticData* row) override;
    void AchievedScore(int bestStageRank, int sprintPoints, int mountainPoints);

    // None if he has too few points, or if the catalogue lacks the pack.
    std::shared_ptr<const ShopPackItem> GetWonPack() const;
    // Owes him that pack and removes the record in the same frame. Answers false if the payment
    // waits for the backend: another call joins the same payment.
    void ClaimPackEventsRewardsAndFinish(Callback<void(bool)> callback);
    void SendEventAnalytics(const ShopPackItem* wonPack) const;

    bool MayHaveWon() const override;
    void ReportLoss() const override { SendEventAnalytics(nullptr); }
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

protected:
    const std::vector<PackEventStaticData>& Rows() const override;
};

} // namespace Kwy
